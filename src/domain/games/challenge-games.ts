/** The practice and party games: their names, and the rules in a sentence or two. */

export interface ChallengeGame {
  readonly key: string;
  readonly label: string;
  readonly rules: string;
}

export const PRACTICE_GAMES: readonly ChallengeGame[] = [
  {
    key: 'around-clock',
    label: 'Around the Clock',
    rules: 'Move from 1 through 20 and Bull. Choose entire, double, or treble sections.',
  },
  {
    key: 'jdc',
    label: 'JDC Challenge',
    rules: 'The official 57-dart three-part routine: Shanghai 10–15, doubles 1–20 plus Bull, then Shanghai 15–20.',
  },
  { key: '41-60', label: '41–60', rules: 'Attempt every checkout from 41 through 60 with three darts at each target.' },
  {
    key: 'catch-40',
    label: 'Catch 40',
    rules: 'Attempt checkouts 61–100 with up to six darts. Faster finishes earn more points.',
  },
  {
    key: 'nine-dart-out',
    label: '9 Darts Double Out',
    rules: 'Start at 121 or 81, finish within nine darts, gain or lose lives, and raise the target after success.',
  },
  { key: '99-at', label: '99 Darts at XX', rules: 'Throw exactly 99 darts at one selected target and count marks.' },
  {
    key: 'round-world',
    label: 'Round the World',
    rules: 'One dart each at the single, double, and treble of 1 through 20.',
  },
  {
    key: 'bobs-27',
    label: "Bob's 27",
    rules: 'Start at 27 and throw three darts at each double from D1 to D20, then Bull.',
  },
  {
    key: 'random-checkout',
    label: 'Random Checkout',
    rules: 'Ten saved random checkout targets, with three darts at each.',
  },
  { key: '170', label: '170', rules: 'Repeated three-dart attempts at the biggest standard checkout.' },
  {
    key: 'cricket-countup',
    label: 'Cricket Count Up',
    rules: 'Score Cricket marks for a fixed number of rounds; most marks wins.',
  },
  { key: 'countup', label: 'Count Up', rules: 'Add every dart for a fixed number of rounds; highest score wins.' },
  {
    key: 'bulls',
    label: '10 Bulls',
    rules:
      'Race to a configurable Bull-point goal. Single Bull scores 1 and Double Bull scores 2. The goal must be exact: if you are one point short and hit Double Bull, your score resets to 1.',
  },
  {
    key: '20s',
    label: '20s',
    rules:
      'Three darts per visit at the selected number. Doubles count as Singles for accuracy; Trebles earn the higher visit award. Reach the selected goal. Finish All can keep the game going until every player reaches it.',
  },
];

export const PARTY_GAMES: readonly ChallengeGame[] = [
  {
    key: 'hammer-cricket',
    label: 'Hammer Cricket',
    rules:
      'Count up on changing Cricket targets. Dart 1 scores ×1, dart 2 ×2, dart 3 ×3; three misses bring the hammer down.',
  },
  {
    key: 'half-it',
    label: 'Half It',
    rules:
      'Score on each called target; a visit that fails it halves your running total. Play the default targets, random ones, or 1 to 20 of your own.',
  },
  {
    key: 'killer',
    label: 'Killer',
    rules:
      'Each player owns a number and activates on the selected entire, double, or treble section. A Killer removes one life per qualifying hit; own hits use the selected penalty.',
  },
  {
    key: 'shanghai',
    label: 'Shanghai',
    rules: 'Score on the current number. A single, double, and treble in one turn wins instantly.',
  },
  { key: 'bermuda', label: 'Bermuda', rules: 'Follow the Bermuda target sequence; a blank turn halves the score.' },
  {
    key: 'gotcha',
    label: 'Gotcha 301',
    rules: 'Race upward to exactly 301. Matching another player’s total knocks that player back to zero.',
  },
];

export type ChallengeCategory = 'practice' | 'party';

export interface ChallengeDefinition extends ChallengeGame {
  readonly category: ChallengeCategory;
}

const defined = (category: ChallengeCategory, games: readonly ChallengeGame[]): ChallengeDefinition[] =>
  games.map(game => ({ ...game, key: `${category}-${game.key}`, category }));

const DEFINITIONS = [...defined('practice', PRACTICE_GAMES), ...defined('party', PARTY_GAMES)];

/** The game with this id. Darts Golf is a party game with a record of its own, and Total Darts is no longer offered. */
export const challengeDefinition = (gameId: unknown): ChallengeDefinition | undefined =>
  DEFINITIONS.find(game => game.key === gameId);
