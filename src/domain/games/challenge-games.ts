/** The practice and party games. All that is known of one before it is played stands in its row. */

const PRACTICE_GROUPS = ['Accuracy', 'Checkout', 'Structured & scoring'] as const;
/**
 * The order here is the order of the groups in the picker, because `grouped` maps over these
 * titles. No row of `PARTY_GAMES` names 'Vq formats', so `grouped` gives that group an empty list
 * and `V30_PARTY_GROUPS` then finds it by this exact title to add golf. Change the title in both
 * places, or golf drops out of the picker.
 */
const PARTY_GROUPS = ['Party classics', 'Cricket twist', 'Vq formats'] as const;

/**
 * `Group` is narrowed to the real titles by `Drill` and by the check on `PARTY_GAMES`, so a
 * misspelt group fails to compile. At run time such a game would match no title and vanish from
 * the picker without an error. The default `string` lets `ChallengeDefinition` hold rows of both
 * kinds.
 */
interface ChallengeGame<Group extends string = string> {
  /**
   * Without the family prefix: 'jdc' becomes 'practice-jdc' here and in the catalogue. The table
   * of own fields in challenge-options is keyed by the prefixed id, so renaming a key also means
   * renaming its entry there.
   */
  readonly key: string;
  /**
   * The catalogue takes this one even where the tile has a longer label, so one game can read
   * '20s' there and '20s / Number Accuracy' in the picker.
   */
  readonly label: string;
  /** The id of its switch for playing on until everyone has finished; null when it ends with the first. */
  readonly finishAll: string | null;
  /** Its place among the games that two sides play as a relay; null when they cannot. */
  readonly sidesPlace: number | null;
  /** In the picker; `last` of its group whatever its own place. */
  readonly tile: {
    /**
     * Compared with the group titles by exact equality in `grouped`.
     */
    readonly group: Group;
    /** Its name where there is room for a longer one. */
    readonly label?: string;
    /**
     * Reaches the picker as `subLabel`.
     */
    readonly text: string;
    /**
     * The type allows only `true`, so a row leaves it out rather than setting it to false. Cricket
     * Count Up stands before 10 Bulls and 20s in its table, yet this puts it after both in
     * 'Accuracy'.
     */
    readonly last?: true;
  };
  /** In the catalogue of a league stage. */
  readonly tag: string;
  readonly summary: string;
  readonly rules: string;
}

/**
 * Party rows have neither of these two fields. `length` steers the rounds in two places:
 * `usualDrillRounds` gives 20 for 'limited' and 'rounds' and 0 otherwise, while `challengeFields`
 * stores `maxRounds: 0` for a 'race', whatever number of rounds was chosen.
 */
interface Drill extends ChallengeGame<(typeof PRACTICE_GROUPS)[number]> {
  /** What ends it: a goal alone, its own course, either that or the chosen rounds, or these alone. */
  readonly length: 'race' | 'course' | 'limited' | 'rounds';
  /** The rules in full. */
  readonly guide: string;
}

/**
 * `as const` keeps each key as a literal, from which `PracticeId` is built, and `satisfies` checks
 * the rows without widening them. The order of the rows is the order in the catalogue and, apart
 * from `last`, within each picker group. The relay order comes from `sidesPlace` instead: 7 to 20
 * here, following the 1 to 6 of the party games, so a new place must not repeat one of these.
 */
export const PRACTICE_GAMES = [
  {
    key: 'around-clock',
    label: 'Around the Clock',
    length: 'race',
    finishAll: 'atc-continue-all',
    sidesPlace: 7,
    tile: {
      group: 'Accuracy',
      text: 'Sequence · section · hits',
    },
    tag: '1 through Bull',
    summary: 'Hit each target in order.',
    rules: 'Move from 1 through 20 and Bull. Choose entire, double, or treble sections.',
    guide:
      'Work through the chosen sequence: 1→20 then Bull, 20→1 then Bull, or a saved random order. Each target needs the chosen number of hits in the chosen section. With Finish All off, the first to complete the sequence wins. With it on, every player finishes and places follow the finishing order.',
  },
  {
    key: 'jdc',
    label: 'JDC Challenge',
    length: 'course',
    finishAll: null,
    sidesPlace: 8,
    tile: {
      group: 'Structured & scoring',
      text: 'Official 57-dart routine',
    },
    tag: '57-dart routine',
    summary: 'Complete the 57-dart challenge.',
    rules: 'The official 57-dart three-part routine: Shanghai 10–15, doubles 1–20 plus Bull, then Shanghai 15–20.',
    guide:
      '57 darts in three sections: Shanghai 10–15, doubles 1–20 plus Bull, then Shanghai 15–20. Complete the full routine; the highest score ranks first.',
  },
  {
    key: '41-60',
    label: '41–60',
    length: 'course',
    finishAll: null,
    sidesPlace: 9,
    tile: {
      group: 'Checkout',
      text: 'Twenty checkout targets',
    },
    tag: 'Twenty checkouts',
    summary: 'Check out 41–60 in three darts each.',
    rules: 'Attempt every checkout from 41 through 60 with three darts at each target.',
    guide:
      'Attempt every checkout from 41 through 60. You get one three-dart visit at each number; successful checkouts are counted.',
  },
  {
    key: 'catch-40',
    label: 'Catch 40',
    length: 'course',
    finishAll: null,
    sidesPlace: 10,
    tile: {
      group: 'Checkout',
      text: '61–100 · up to six darts',
    },
    tag: '61 through 100',
    summary: 'Check out 61–100 in six darts each.',
    rules: 'Attempt checkouts 61–100 with up to six darts. Faster finishes earn more points.',
    guide: 'Attempt 61 through 100 with up to six darts per checkout. Faster finishes score more points.',
  },
  {
    key: 'nine-dart-out',
    label: '9 Darts Double Out',
    length: 'limited',
    finishAll: null,
    sidesPlace: 11,
    tile: {
      group: 'Checkout',
      text: 'Base number progression',
    },
    tag: 'Nine darts per out',
    summary: 'Finish each target within nine darts.',
    rules: 'Start at 121 or 81, finish within nine darts, gain or lose lives, and raise the target after success.',
    guide:
      'Start at 121 or 81 and try to finish within nine darts with the chosen out rule. A success advances the target; a miss applies the chosen fallback or life rule.',
  },
  {
    key: '99-at',
    label: '99 Darts at XX',
    length: 'course',
    finishAll: null,
    sidesPlace: 12,
    tile: {
      group: 'Accuracy',
      text: 'One target · 99 darts',
    },
    tag: 'Choose one target',
    summary: 'Throw 99 darts at one target.',
    rules: 'Throw exactly 99 darts at one selected target and count marks.',
    guide:
      'Throw exactly 99 darts at the chosen number or Bull, in the chosen section. Matching hits score marks. All 99 darts are always played.',
  },
  {
    key: 'round-world',
    label: 'Round the World',
    length: 'course',
    finishAll: null,
    sidesPlace: 13,
    tile: {
      group: 'Accuracy',
      text: 'S · D · T through the board',
    },
    tag: 'S, D and T',
    summary: 'Hit singles, doubles and trebles from 1–20.',
    rules: 'One dart each at the single, double, and treble of 1 through 20.',
    guide:
      'For each number 1–20, throw one dart at Single, one at Double and one at Treble. Matching darts score; complete all 60 darts.',
  },
  {
    key: 'bobs-27',
    label: "Bob's 27",
    length: 'course',
    finishAll: null,
    sidesPlace: 14,
    tile: {
      group: 'Structured & scoring',
      text: 'Doubles pressure drill',
    },
    tag: 'Double practice',
    summary: 'Start on 27 and work through the doubles.',
    rules: 'Start at 27 and throw three darts at each double from D1 to D20, then Bull.',
    guide:
      'Start on 27. Throw three darts at D1, then D2, up to D20, and Bull when chosen. Hits add the double’s value; a visit without a hit subtracts it.',
  },
  {
    key: 'random-checkout',
    label: 'Random Checkout',
    length: 'limited',
    finishAll: null,
    sidesPlace: 15,
    tile: {
      group: 'Checkout',
      text: 'Choose checkout range',
    },
    tag: 'Ten random outs',
    summary: 'Try ten random three-dart checkouts.',
    rules: 'Ten saved random checkout targets, with three darts at each.',
    guide:
      'Ten checkout targets are generated once from the chosen range. Throw three darts at each with the chosen finishing rule.',
  },
  {
    key: '170',
    label: '170',
    length: 'rounds',
    finishAll: null,
    sidesPlace: 16,
    tile: {
      group: 'Checkout',
      text: 'Repeat the biggest checkout',
    },
    tag: 'Repeat 170',
    summary: 'Try to check out 170 in three darts.',
    rules: 'Repeated three-dart attempts at the biggest standard checkout.',
    guide: 'Repeated three-dart attempts at 170 for the selected number of attempts. Successful checkouts are counted.',
  },
  {
    key: 'cricket-countup',
    label: 'Cricket Count Up',
    length: 'rounds',
    finishAll: null,
    sidesPlace: 17,
    tile: {
      group: 'Accuracy',
      text: 'Marks over selected targets',
      last: true,
    },
    tag: 'Marks count up',
    summary: 'Score as many Cricket marks as possible.',
    rules: 'Score Cricket marks for a fixed number of rounds; most marks wins.',
    guide:
      'Throw at the selected Cricket targets for the chosen rounds. S=1 mark, D=2, T=3; SB=1 and DB=2. Most marks wins.',
  },
  {
    key: 'countup',
    label: 'Count Up',
    length: 'rounds',
    finishAll: null,
    sidesPlace: 18,
    tile: {
      group: 'Structured & scoring',
      text: 'Highest score over rounds',
    },
    tag: 'Score for rounds',
    summary: 'Highest total wins.',
    rules: 'Add every dart for a fixed number of rounds; highest score wins.',
    guide: 'Every dart scores its normal board value for the selected number of rounds. Highest total wins.',
  },
  {
    key: 'bulls',
    label: '10 Bulls',
    length: 'race',
    finishAll: 'vq-bulls-continue-all',
    sidesPlace: 19,
    tile: {
      group: 'Accuracy',
      text: 'Configurable Bull-point goal',
    },
    tag: '',
    summary: 'Hit Bulls to reach the chosen goal.',
    rules:
      'Race to a configurable Bull-point goal. Single Bull scores 1 and Double Bull scores 2. The goal must be exact: if you are one point short and hit Double Bull, your score resets to 1.',
    guide:
      'Single Bull scores 1 and double Bull 2. Reach the chosen goal exactly: a double Bull when you are one point short resets your score to 1. Finish All can keep the game going until every player reaches the goal.',
  },
  {
    key: '20s',
    label: '20s',
    length: 'race',
    finishAll: 'vq-20s-continue-all',
    sidesPlace: 20,
    tile: {
      group: 'Accuracy',
      label: '20s / Number Accuracy',
      text: 'Three-dart accuracy visits',
    },
    tag: '',
    summary: 'Hit the chosen number to reach your goal.',
    rules:
      'Three darts per visit at the selected number. Doubles count as Singles for accuracy; Trebles earn the higher visit award. Reach the selected goal. Finish All can keep the game going until every player reaches it.',
    guide:
      'Throw three darts per visit at the chosen number. Doubles count as singles for accuracy; trebles earn the higher visit award. Reach the chosen goal. Finish All can keep the game going until every player reaches it.',
  },
] as const satisfies readonly Drill[];

/**
 * The rows' order and the relay order differ: Hammer Cricket comes first here but third by
 * `sidesPlace`, after Half It with 1 and Bermuda with 2. There is no `length` in these rows, so
 * `usualDrillRounds` gives 0 for them. Darts Golf has no row; the catalogue and the picker each
 * add it after these, so both must be changed together.
 */
export const PARTY_GAMES = [
  {
    key: 'hammer-cricket',
    label: 'Hammer Cricket',
    finishAll: null,
    sidesPlace: 3,
    tile: {
      group: 'Cricket twist',
      text: 'Weighted darts · changing targets',
    },
    tag: 'Weighted Cricket',
    summary: 'Score on changing targets; avoid three misses.',
    rules:
      'Count up on changing Cricket targets. Dart 1 scores ×1, dart 2 ×2, dart 3 ×3; three misses bring the hammer down.',
  },
  {
    key: 'half-it',
    label: 'Half It',
    finishAll: null,
    sidesPlace: 1,
    tile: {
      group: 'Party classics',
      text: 'Called targets · blank visit halves',
    },
    tag: 'Miss and halve',
    summary: 'Hit the target or halve your score.',
    rules:
      'Score on each called target; a visit that fails it halves your running total. Play the default targets, random ones, or 1 to 20 of your own.',
  },
  {
    key: 'killer',
    label: 'Killer',
    finishAll: null,
    sidesPlace: 6,
    tile: {
      group: 'Party classics',
      text: 'Lives · owned numbers · attack',
    },
    tag: 'Lives and targets',
    summary: 'Become a Killer and eliminate opponents.',
    rules:
      'Each player owns a number and activates on the selected entire, double, or treble section. A Killer removes one life per qualifying hit; own hits use the selected penalty.',
  },
  {
    key: 'shanghai',
    label: 'Shanghai',
    finishAll: null,
    sidesPlace: 4,
    tile: {
      group: 'Party classics',
      text: 'Single · Double · Treble',
    },
    tag: 'Single · Double · Treble',
    summary: 'Hit a single, double and treble to win.',
    rules: 'Score on the current number. A single, double, and treble in one turn wins instantly.',
  },
  {
    key: 'bermuda',
    label: 'Bermuda',
    finishAll: null,
    sidesPlace: 2,
    tile: {
      group: 'Party classics',
      text: 'Ordered targets · blank halves',
    },
    tag: 'Ordered targets',
    summary: 'Follow the targets; misses halve your score.',
    rules: 'Follow the Bermuda target sequence; a blank turn halves the score.',
  },
  {
    key: 'gotcha',
    label: 'Gotcha 301',
    finishAll: 'vq-gotcha-continue-all',
    sidesPlace: 5,
    tile: {
      group: 'Party classics',
      text: 'Race upward · knock opponents back',
    },
    tag: 'Race to exactly 301',
    summary: 'Reach 301 exactly; matching rivals resets them.',
    rules: 'Race upward to exactly 301. Matching another player’s total knocks that player back to zero.',
  },
] as const satisfies readonly ChallengeGame<(typeof PARTY_GROUPS)[number]>[];

/**
 * Derived from the rows, so a new drill widens the union by itself; the key '170' gives
 * 'practice-170'.
 */
export type PracticeId = `practice-${(typeof PRACTICE_GAMES)[number]['key']}`;
/**
 * 'party-golf' is not a member, as golf has no row, and so `challengeTitle` does not accept it.
 */
export type PartyId = `party-${(typeof PARTY_GAMES)[number]['key']}`;
/**
 * `challengeTitle` relies on this type: each member comes from a row that is also in `GAMES`,
 * which is why its lookup can be asserted to succeed. An id that is merely a string should go
 * through `challengeDefinition`, which may give undefined.
 */
export type ChallengeId = PracticeId | PartyId;

/**
 * The same word is the prefix of the id. `challengeFields` reads the category back from that
 * prefix, so the two must stay in step.
 */
export type ChallengeCategory = 'practice' | 'party';

/**
 * `length` and `guide` are optional because party games lack them; a reader needs a fallback, as
 * `usualDrillRounds` has with its empty string. The group is a plain string here, since both
 * tables end up in one list.
 */
export interface ChallengeDefinition extends ChallengeGame, Partial<Pick<Drill, 'length' | 'guide'>> {
  readonly id: ChallengeId;
  readonly category: ChallengeCategory;
}

/**
 * The spread is shallow: each definition shares its `tile` object with the row it came from, so a
 * tile must not be changed in place.
 */
const DRILLS: readonly ChallengeDefinition[] = PRACTICE_GAMES.map(game => ({
  ...game,
  id: `practice-${game.key}`,
  category: 'practice',
}));
/**
 * Kept apart from the drills because each list is grouped under its own titles.
 */
const PARTY: readonly ChallengeDefinition[] = PARTY_GAMES.map(game => ({
  ...game,
  id: `party-${game.key}`,
  category: 'party',
}));
/**
 * The prefixes keep ids of the two lists distinct, so `challengeDefinition` can search them as
 * one. The relay list sorts only the new array that `filter` returns, which leaves this order as
 * it is.
 */
const GAMES = [...DRILLS, ...PARTY];

/** The game with this id. Darts Golf is a party game with a record of its own, and Total Darts is no longer offered. */
export const challengeDefinition = (gameId: unknown): ChallengeDefinition | undefined =>
  GAMES.find(game => game.id === gameId);

/**
 * Shared by the options heading and the picker, so that both show the same name for a game.
 */
const titleOf = ({ label, tile }: ChallengeDefinition): string => tile.label ?? label;

/** What stands above its options. */
export const challengeTitle = (gameId: ChallengeId): string => titleOf(challengeDefinition(gameId)!);

/**
 * Also the fallback that challenge-options passes for both practice and party rounds. The constant
 * of the same name in cricket-targets is separate and is 50.
 */
export const USUAL_ROUNDS = 20;

/** Of a drill; 0 when no rounds are chosen for it. */
export const usualDrillRounds = (gameId: unknown): number =>
  ['limited', 'rounds'].includes(challengeDefinition(gameId)?.length ?? '') ? USUAL_ROUNDS : 0;

/** The games that two sides can play as a relay. */
export const T65_TEAM_CHALLENGES: readonly string[] = GAMES.filter(({ sidesPlace }) => sidesPlace)
  .sort((a, b) => a.sidesPlace! - b.sidesPlace!)
  .map(({ id }) => id);

/**
 * Holds only what a picker entry needs, so that golf, which has no `ChallengeDefinition`, can
 * stand beside the other games.
 */
interface GroupedGame {
  readonly id: string;
  /**
   * The longer tile label where there is one.
   */
  readonly label: string;
  readonly subLabel: string;
}
/**
 * A group is kept even when no game belongs to it, so `games` can be empty.
 */
export interface GameGroup {
  readonly title: string;
  readonly games: readonly GroupedGame[];
}

/**
 * Filters the games once per title and moves those marked `last` to the end. The flags sort as 0
 * and 1, and since the sort is stable the others keep their table order: 'Accuracy' gives Around
 * the Clock, 99 Darts at XX, Round the World, 10 Bulls, 20s and then Cricket Count Up. The sort
 * works on the filtered copy, so the list passed in is not reordered.
 */
function grouped(titles: readonly string[], games: readonly ChallengeDefinition[]): GameGroup[] {
  // Going by title rather than by game fixes the order of the groups; a game whose group is not
  // among the titles is left out.
  return titles.map(title => ({
    title,
    games: games
      .filter(({ tile }) => tile.group === title)
      .sort((a, b) => Number(a.tile.last ?? false) - Number(b.tile.last ?? false))
      .map(game => ({ id: game.id, label: titleOf(game), subLabel: game.tile.text })),
  }));
}

/** How the picker groups them. */
export const V29_PRACTICE_GROUPS: readonly GameGroup[] = grouped(PRACTICE_GROUPS, DRILLS);

/**
 * The id must equal the one the catalogue adds for golf; the test that compares picker and
 * catalogue fails otherwise.
 */
const GOLF = { id: 'party-golf', label: 'Darts Golf', subLabel: '18 holes · lowest score wins' };
/**
 * Golf is appended after grouping, to a copy of the group. As no row belongs to 'Vq formats', the
 * result there is golf alone; a row added to that group would come before it.
 */
export const V30_PARTY_GROUPS: readonly GameGroup[] = grouped(PARTY_GROUPS, PARTY).map(group =>
  group.title === 'Vq formats' ? { ...group, games: [...group.games, GOLF] } : group,
);
