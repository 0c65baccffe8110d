/** Which matches the shared scorer draws. The others, which only older records hold, get the classic screen. */
import type { MatchRecord } from '../../../data/records';
import { filled } from '../../../domain/sides/sides';
import { isMickey, variantOf } from '../engine';

/**
 * False for null, for a match that is not of type cricket and for one without an engine. The
 * engine is tested before variantOf is called.
 */
const plays = (match: MatchRecord | null, ...variants: string[]) =>
  match?.type === 'cricket' && Boolean(match.engine) && variants.includes(variantOf(match));

export const isMickeyInPlay = (match: MatchRecord | null): boolean => Boolean(match?.engine && isMickey(match));
export const m13dIsStandardCricket = (match: MatchRecord): boolean => plays(match, 'standard', 'no-score');
/**
 * Two variant names lead to the same spec, which then goes by scoringMode.
 */
export const m13eIsRandomCricket = (match: MatchRecord): boolean => plays(match, 'random') && filled(match.targets);
/**
 * Tactics, like Random, needs the targets saved on its record; an empty list sends the match to
 * the classic screen.
 */
export const m13fIsTacticsCricket = (match: MatchRecord): boolean => plays(match, 'tactics') && filled(match.targets);
export const m13gIsCutthroatCricket = (match: MatchRecord): boolean => plays(match, 'cutthroat');

/**
 * Accepts a match as soon as one of the five tests does. A new variant needs its test in this
 * list, or the shared scorer answers empty text for it.
 */
export const m13dIsSharedTargetMatch = (match: MatchRecord): boolean =>
  [isMickeyInPlay, m13dIsStandardCricket, m13eIsRandomCricket, m13fIsTacticsCricket, m13gIsCutthroatCricket].some(
    takes => takes(match),
  );
