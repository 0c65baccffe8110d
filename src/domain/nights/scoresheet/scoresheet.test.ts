/*
 * Checks the scoresheet from lineup to totals: the proposed default, the refusals of the
 * validator, and the games and points that the plans give. The refusals and the totals start from
 * the same confirmed lineup of five against six, because a short team brings in the extra-game
 * rules and the deduction. Players are single letters, so a whole round reads as one word.
 */
import { beforeEach, expect, it } from 'vitest';
import { aLeagueNight, award, useLeague } from '../../../testing/nights';
import type { ScoresheetLineup } from '../records';
import { vq46SheetDefault, vq46SheetPlans, vq46SheetValidate } from './lineup';
import { recordBullWinner, vq46SheetTotals } from './scoresheet';

// `void` drops the return value, since Vitest would run a returned function as cleanup.
beforeEach(() => void useLeague());

/** Five against six. */
const lineup = (): ScoresheetLineup => ({ ...vq46SheetDefault([...'abcde'], [...'ghijkl']), extrasConfirmed: true });

// The expected words are home round one, home round two, away round two and home doubles. With
// ghijk, h fills two away slots in round two; b met h before, so the last slot goes to k.
it.each([
  ['abcdef', 'ghijkl', 'abcdef abcdef hgjilk abcdef'],
  ['abcde', 'ghijk', 'abcdea abcdeb hgjihk abcdec'],
])('%s against %s meet nobody twice', (home, away, expected) => {
  const { round1, round2, doubles } = vq46SheetDefault([...home], [...away]);
  const lists = [round1.home, round2.home, round2.away, doubles.home.flat()];
  expect(lists.map(list => list.join('')).join(' ')).toBe(expected);
});

// Each row breaks one rule and leaves the checks before it satisfied, so its own message comes
// first. In the extra-game row, a plays twice in round one, once in round two and twice in
// doubles: five games, one too many.
it.each<[string, (lineup: ScoresheetLineup) => unknown]>([
  ['A Player can belong to only one team.', ({ away }) => away.push('a')],
  ['currently supports 5–12 players', ({ home }) => home.pop()],
  ['Choose existing Players.', ({ away }) => away.push('nobody')],
  ['Each singles round needs six valid entries.', ({ round2 }) => round2.home.fill('g', 5)],
  ['A Player can appear only once in each singles round.', ({ round2 }) => round2.away.fill('g')],
  ['Include all five players;', ({ round2 }) => round2.home.fill('a', 4)],
  ['First singles round must follow roster positions 1–6.', ({ round1 }) => round1.away.reverse()],
  ['Enter three pairs of two different team Players.', ({ doubles }) => doubles.away[0]!.fill('g')],
  ['A Player may play only one doubles game.', ({ doubles }) => doubles.away[0]!.fill('l', 1)],
  ['nobody gets more than one extra game', ({ doubles }) => doubles.home[2]!.fill('a', 1)],
  ['Confirm that the opposing captain', entered => Object.assign(entered, { extrasConfirmed: false })],
  [
    'Second singles round repeats an opponent.',
    entered => Object.assign(entered.round2, { away: entered.round1.away }),
  ],
])('refuses a lineup: %s', (message, spoil) => {
  // The lineup must pass before it is spoiled, which ties the error to the change.
  const entered = lineup();
  expect(vq46SheetValidate(entered)).toBe(true);
  spoil(entered);
  expect(() => vq46SheetValidate(entered)).toThrow(message);
});

it('gives 17 games for 23 points, and takes two from a team of five', () => {
  const night = aLeagueNight(vq46SheetPlans(lineup()));
  const kinds = night.matches.map(match => `${match.type}/${match.playerIds.length}`);
  // The whole teams play the first and last game, hence 5 + 6 = 11 players.
  expect(kinds).toEqual(['1001/11', ...Array(12).fill('501/2'), ...Array(3).fill('801/4'), 'mickey/11']);
  for (const match of night.matches) {
    recordBullWinner(match, 'away');
    award(match, match.playerIds[0]!);
  }
  expect(vq46SheetTotals(night)).toMatchObject({ home: -2, away: 23, played: 17, received: 0 });
  // Marking the 1001 as shared takes its two points from the 23 and moves it from played to
  // received.
  night.matches[0]!.venueCanonicalId = 'shared';
  expect(vq46SheetTotals(night)).toMatchObject({ away: 21, played: 16, received: 1 });
});
