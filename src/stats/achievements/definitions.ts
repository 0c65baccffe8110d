/** The achievements, and how far a player has come with each. No unlock is stored: its date follows from the facts. */
import type { PlayerId } from '../../data/records';
import { type AchievementFact, type AchievementFacts, v48AchievementFacts } from './facts';

/**
 * Turns one player's dated facts into a row for each goal, with progress, target and the day it
 * was reached. The facts are gathered once, and every goal then reads the list that its kind
 * names. The days come out right only because those lists arrive in date order. Nothing is kept
 * between calls, so a goal locks again when the play behind it is gone from the history.
 */
type Tier = 'Bronze' | 'Silver' | 'Gold' | 'Platinum';

/** Earned by as many facts of its kind as the target says; a checkout, by one of that value. */
type Goal = [
  key: string,
  title: string,
  description: string,
  tier: Tier,
  kind: keyof AchievementFacts | null,
  target: number,
  note?: string,
];

/**
 * A target is a number of facts for every kind but checkouts, where it is the lowest finish that
 * counts. A goal with a null kind has no facts to count, so it stays at 0 and its note tells why.
 * The key also picks the face of the medal, so a new goal needs an entry there as well.
 */
const GOALS: Goal[] = [
  ['first180', 'First 180', 'Hit the first maximum 180.', 'Bronze', 'maximums', 1],
  ['180x10', 'Ten 180s', 'Record 10 maximums across Vq.', 'Silver', 'maximums', 10],
  ['180x50', 'Fifty 180s', 'Record 50 maximums across Vq.', 'Gold', 'maximums', 50],
  ['180x100', 'Century of 180s', 'Record 100 maximums across Vq.', 'Platinum', 'maximums', 100],
  ['co100', '100+ Checkout', 'Finish an X01 leg from 100 or more.', 'Bronze', 'checkouts', 100],
  ['co120', '120+ Checkout', 'Finish an X01 leg from 120 or more.', 'Silver', 'checkouts', 120],
  ['co150', '150+ Checkout', 'Finish an X01 leg from 150 or more.', 'Gold', 'checkouts', 150],
  ['co170', 'The Big Fish', 'Checkout 170.', 'Platinum', 'checkouts', 170],
  ['leaguewin', 'First League Win', 'Win a recorded league match.', 'Bronze', 'leagueWins', 1],
  ['leaguenight', 'League Night Winner', 'Finish first in a completed League Night.', 'Silver', 'leagueFirsts', 1],
  [
    'leaguechamp',
    'League Champion',
    'Win a formally completed league season.',
    'Platinum',
    null,
    1,
    'Needs explicit season-finalisation/champion data',
  ],
  ['tourwin', 'Tournament Winner', 'Win a completed Vq tournament.', 'Gold', 'tournamentWins', 1],
  ['golfhio', 'Golf Hole in One', 'Record a Golf hole in one.', 'Silver', 'holesInOne', 1],
  ['golfhio10', 'Golf Ace x10', 'Record 10 Golf holes in one.', 'Gold', 'holesInOne', 10],
  ['cricket9', 'Nine-Mark Turn', 'Record a nine-mark Cricket turn.', 'Gold', 'nineMarkTurns', 1],
  ['career25', 'Regular', 'Complete 25 recorded Vq activities.', 'Silver', 'participations', 25],
  ['career100', 'Centurion', 'Complete 100 recorded Vq activities.', 'Platinum', 'participations', 100],
];

export type AchievementDef = [
  key: string,
  title: string,
  description: string,
  tier: Tier,
  current: number,
  target: number,
  unlockedOn: string | null,
  note?: string,
];

/**
 * The nth fact is the one that reaches the target: for 10 it is the one at index 9. With only 7
 * facts that index is empty, and null means still locked.
 */
const v48NthDate = (facts: readonly AchievementFact[], n: number): string | null => facts[n - 1]?.date ?? null;

/**
 * The first match is the earliest day, as the list is in date order. Finishes of 80, 130 and 121
 * with a minimum of 120 give the day of the 130.
 */
const v48FirstValueDate = (facts: readonly AchievementFact[], minimum: number): string | null =>
  facts.find(({ value = 0 }) => value >= minimum)?.date ?? null;

export function v48AchievementDefs(playerId: PlayerId): AchievementDef[] {
  const all = v48AchievementFacts(playerId);
  // Progress towards a checkout goal is the best single finish, not their number: a best of 130
  // unlocks the goals at 100 and 120 and stands at 130 of 150. Starting from 0 covers a player
  // without any finish.
  const highestCheckout = all.checkouts.reduce((best, { value = 0 }) => Math.max(best, value), 0);
  return GOALS.map(([key, title, description, tier, kind, target, note]) => {
    const facts = kind ? all[kind] : [];
    const [current, unlockedOn] =
      kind === 'checkouts'
        ? [highestCheckout, v48FirstValueDate(facts, target)]
        : [facts.length, v48NthDate(facts, target)];
    return [key, title, description, tier, current, target, unlockedOn, note];
  });
}
