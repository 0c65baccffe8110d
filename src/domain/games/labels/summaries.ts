/** What a game is, in one line: on its tile, and on its card. */
import { challengeDefinition } from '../challenge-games';

/**
 * Keys are mostly game ids, but 'cricket:1' is a stage key and repeats the text of
 * 'cricket-standard'; change both together. An entry here wins over the `tag` of the game's
 * definition.
 */
const SUB_LABELS = new Map(
  Object.entries({
    'x01-301': 'Classic short format',
    'x01-501': 'Tournament standard',
    'x01-701': 'Long format',
    'x01-1001': 'Team-length format',
    'x01-custom': 'Choose 101–1501',
    'cricket-standard': 'Scoring or no scoring',
    'cricket:1': 'Scoring or no scoring',
    'cricket-no-score': 'First to close',
    'cricket-tactics': 'Numbers + D + T',
    'cricket-random': 'Saved random targets',
    'cricket-cutthroat': 'Give points away',
    'mickey-1': 'Scoring',
    'mickey-0': 'No scoring',
    'party-total-darts': 'Five games at once',
    'party-golf': 'Front 9 · Back 9 · 18 holes',
  }),
);

/** The second line of a tile, by game id or by the key of a league stage's choice. */
export const gameSubLabel = (gameId: string): string =>
  SUB_LABELS.get(gameId) ?? challengeDefinition(gameId)?.tag ?? '';

/**
 * Holds no X01 ids, since `vqGameSummary` covers them by their prefix. Both Mickey Mouse games
 * share one sentence here; it is `SUB_LABELS` that tells them apart by scoring.
 */
const SUMMARIES = new Map(
  Object.entries({
    'cricket-standard': 'Close every target and lead on points.',
    'cricket-no-score': 'Be first to close every target.',
    'cricket-tactics': 'Cricket with double and treble targets.',
    'cricket-random': 'Play Cricket on random targets.',
    'cricket-cutthroat': 'Close every target with the lowest score.',
    'mickey-1': 'Close numbers, doubles, trebles and Bull.',
    'mickey-0': 'Close numbers, doubles, trebles and Bull.',
    'party-golf': 'Lowest score over the course wins.',
    'party-total-darts': 'Compete across five darts games.',
  }),
);

/**
 * The prefix is tested last, so a summary in the table or in a definition would win over it.
 * Without either, 'x01-701' gives 'Count down to exactly zero.', and an unknown id still gets a
 * sentence, never an empty line.
 */
export const vqGameSummary = (gameId: string): string =>
  SUMMARIES.get(gameId) ??
  challengeDefinition(gameId)?.summary ??
  (gameId.startsWith('x01-') ? 'Count down to exactly zero.' : 'Play with your chosen rules.');
