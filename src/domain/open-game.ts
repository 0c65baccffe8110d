import { activeGolf, openMatch } from './open-play';
import type { Game } from './sides/thrower';

/** The golf game or the match that is being scored. */
export const ui653ActiveMatch = (): Game | null => activeGolf() ?? openMatch() ?? null;
