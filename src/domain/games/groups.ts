/** How the picker groups the practice and party games. */

interface GroupedGame {
  /**
   * Ids carry their category as a prefix: `challengeFields` stores 'practice' for an id that
   * starts with 'practice-' and 'party' for anything else, and `isChallenge` tests the same two
   * prefixes.
   */
  readonly id: string;
  readonly label: string;
  /**
   * Kept apart from the text of `gameSubLabel`, so a change here does not reach it. For
   * 'party-golf' that function returns 'Front 9 · Back 9 · 18 holes', not the words below.
   */
  readonly subLabel: string;
}
export interface GameGroup {
  readonly title: string;
  /**
   * The order of the array is the order of the games within the group. `readonly` holds for the
   * type checker only, and importers share this one array.
   */
  readonly games: readonly GroupedGame[];
}

/**
 * Several of these ids, such as 'practice-bulls' and 'practice-20s', are also the `of` of rows in
 * `CHALLENGE_OPTIONS`. Those are matched by equality, so an id renamed only here would lose its
 * own options.
 */
export const V29_PRACTICE_GROUPS: readonly GameGroup[] = [
  {
    title: 'Accuracy',
    games: [
      { id: 'practice-around-clock', label: 'Around the Clock', subLabel: 'Sequence · section · hits' },
      { id: 'practice-99-at', label: '99 Darts at XX', subLabel: 'One target · 99 darts' },
      { id: 'practice-round-world', label: 'Round the World', subLabel: 'S · D · T through the board' },
      { id: 'practice-bulls', label: '10 Bulls', subLabel: 'Configurable Bull-point goal' },
      { id: 'practice-20s', label: '20s / Number Accuracy', subLabel: 'Three-dart accuracy visits' },
      { id: 'practice-cricket-countup', label: 'Cricket Count Up', subLabel: 'Marks over selected targets' },
    ],
  },
  {
    title: 'Checkout',
    games: [
      { id: 'practice-41-60', label: '41–60', subLabel: 'Twenty checkout targets' },
      { id: 'practice-catch-40', label: 'Catch 40', subLabel: '61–100 · up to six darts' },
      { id: 'practice-nine-dart-out', label: '9 Darts Double Out', subLabel: 'Base number progression' },
      { id: 'practice-random-checkout', label: 'Random Checkout', subLabel: 'Choose checkout range' },
      { id: 'practice-170', label: '170', subLabel: 'Repeat the biggest checkout' },
    ],
  },
  {
    title: 'Structured & scoring',
    games: [
      { id: 'practice-jdc', label: 'JDC Challenge', subLabel: 'Official 57-dart routine' },
      { id: 'practice-bobs-27', label: "Bob's 27", subLabel: 'Doubles pressure drill' },
      { id: 'practice-countup', label: 'Count Up', subLabel: 'Highest score over rounds' },
    ],
  },
];

/**
 * 'party-total-darts' has no entry here, while the label functions still know it for stored
 * matches. 'party-golf' keeps its full id; `stageGameCatalog` is what shortens it to 'golf' for
 * stages.
 */
export const V30_PARTY_GROUPS: readonly GameGroup[] = [
  {
    title: 'Party classics',
    games: [
      { id: 'party-half-it', label: 'Half It', subLabel: 'Called targets · blank visit halves' },
      { id: 'party-killer', label: 'Killer', subLabel: 'Lives · owned numbers · attack' },
      { id: 'party-shanghai', label: 'Shanghai', subLabel: 'Single · Double · Treble' },
      { id: 'party-bermuda', label: 'Bermuda', subLabel: 'Ordered targets · blank halves' },
      { id: 'party-gotcha', label: 'Gotcha 301', subLabel: 'Race upward · knock opponents back' },
    ],
  },
  {
    title: 'Cricket twist',
    games: [{ id: 'party-hammer-cricket', label: 'Hammer Cricket', subLabel: 'Weighted darts · changing targets' }],
  },
  {
    title: 'Vq formats',
    games: [{ id: 'party-golf', label: 'Darts Golf', subLabel: '18 holes · lowest score wins' }],
  },
];
