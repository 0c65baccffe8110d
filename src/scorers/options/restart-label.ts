/*
 * Words the restart action by how much it takes back. Golf is settled first, by whether it is
 * paused; X01 has one wording, target games depend on their format, and the rest divide into
 * practice and other play.
 */
import { isPaused } from '../../domain/match/lifecycle';
import { hfFormatForMatch } from '../../domain/match-format';
import { isPracticeMatch } from '../../domain/players/match-counts';
import { isTargetGame, isX01 } from '../../domain/sides/sides';
import { type Game, ui653IsGolf } from '../../domain/sides/thrower';

export function ui653RestartLabel(game: Game): string {
  if (ui653IsGolf(game)) return isPaused(game) ? 'RESTART CURRENT LEG' : 'RESTART CURRENT HOLE';
  if (isX01(game)) return 'RESTART CURRENT LEG';
  if (isTargetGame(game)) return hfFormatForMatch(game).mode === 'off' ? 'RESTART GAME' : 'RESTART CURRENT LEG';
  return isPracticeMatch(game) ? 'RESTART ROUTINE' : 'RESTART ROUND / GAME';
}
