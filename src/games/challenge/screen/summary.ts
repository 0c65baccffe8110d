/** Where a competitor stands, in one figure and in one line. */
import type { CompetitorId, MatchRecord } from '../../../data/records';
import { type ChallengePlayerState, standingOf } from '../engine';
import { challengeTarget, isCheckoutDrill } from '../rules';
import { hitsNeeded, v29AtcSequence } from '../rules/drills';
import { KILLER } from '../rules/killer';
import { accuracyNumber, BULLS, goalOf, TWENTIES } from '../rules/races';
import { joined } from './log';

/**
 * Killer is counted in lives, so its score field is not shown as the figure on the cards.
 */
export const shownScore = (match: MatchRecord, own: ChallengePlayerState): number =>
  match.challengeGame === KILLER ? own.lives : own.score;

/** A Killer, or the number that makes one. */
export const killerMark = ({ killer, assignedNumber }: ChallengePlayerState): string =>
  killer ? 'KILLER' : `Own ${assignedNumber ?? '?'}`;

type Summary = (own: ChallengePlayerState, match: MatchRecord, id: CompetitorId) => string;

/**
 * Keyed by the id of the game. A game that is missing here is not an error: challengePlayerSummary
 * picks a general line for it. The count of hits appears only when a target needs more than one,
 * as in "1/2 hits".
 */
const SUMMARIES: Record<string, Summary> = {
  'practice-around-clock': ({ progress, targetHits = 0, darts }, match, id) =>
    joined(
      `${progress}/${v29AtcSequence(match).length} targets`,
      challengeTarget(match, id),
      hitsNeeded(match) > 1 && `${targetHits}/${hitsNeeded(match)} hits`,
      `${darts} darts`,
    ),
  [BULLS]: ({ score, darts }, match) => `${score}/${goalOf(match)} Bull points · ${darts} darts`,
  [TWENTIES]: ({ score, darts }, match) =>
    `${score}/${goalOf(match)} points · target ${accuracyNumber(match)} · ${darts} darts`,
  [KILLER]: own => `${own.lives} lives · ${killerMark(own)}`,
};

/**
 * With no successes the score is shown as the number of finishes. A remaining 32 gives "32 left",
 * while 0 or a missing value gives "checkout".
 */
const checkouts: Summary = ({ successes, score, remaining }) =>
  `${successes || score} finishes · ${remaining ? `${remaining} left` : 'checkout'}`;

const workload: Summary = ({ darts, turns }) => `${darts} darts · ${turns} turns`;

export function challengePlayerSummary(match: MatchRecord, id: CompetitorId): string {
  // The line of the game itself goes first, then the one for checkout drills, and darts and turns
  // serve for the rest.
  const summary = SUMMARIES[match.challengeGame ?? ''] ?? (isCheckoutDrill(match) ? checkouts : workload);
  return summary(standingOf(match, id), match, id);
}

/** The figure that the thrower plays for. */
export function v6536ChallengePrimary(match: MatchRecord, own: ChallengePlayerState): { label: string; value: number } {
  if (match.challengeGame === KILLER) return { label: 'LIVES', value: own.lives };
  // The test for a finite number lets a remaining 0 through but not a missing one, which is what
  // makes the assertion after it hold. A drill without the number falls through to SCORE.
  if (isCheckoutDrill(match) && Number.isFinite(own.remaining)) return { label: 'REMAINING', value: own.remaining! };
  if (match.challengeGame === 'practice-around-clock') return { label: 'PROGRESS', value: own.progress };
  return { label: 'SCORE', value: own.score };
}
