/** What a game is, in one line: on its tile, and on its card. */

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
    'practice-random-checkout': 'Ten random outs',
    'practice-170': 'Repeat 170',
    'practice-cricket-countup': 'Marks count up',
    'practice-countup': 'Score for rounds',
    'practice-around-clock': '1 through Bull',
    'practice-99-at': 'Choose one target',
    'practice-jdc': '57-dart routine',
    'practice-round-world': 'S, D and T',
    'practice-41-60': 'Twenty checkouts',
    'practice-bobs-27': 'Double practice',
    'practice-catch-40': '61 through 100',
    'practice-nine-dart-out': 'Nine darts per out',
    'party-hammer-cricket': 'Weighted Cricket',
    'party-half-it': 'Miss and halve',
    'party-killer': 'Lives and targets',
    'party-shanghai': 'Single · Double · Treble',
    'party-bermuda': 'Ordered targets',
    'party-gotcha': 'Race to exactly 301',
    'party-total-darts': 'Five games at once',
    'party-golf': 'Front 9 · Back 9 · 18 holes',
  }),
);

/** The second line of a tile, by game id or by the key of a league stage's choice. */
export const gameSubLabel = (gameId: string): string => SUB_LABELS.get(gameId) ?? '';

const SUMMARIES = new Map(
  Object.entries({
    'practice-around-clock': 'Hit each target in order.',
    'practice-jdc': 'Complete the 57-dart challenge.',
    'practice-41-60': 'Check out 41–60 in three darts each.',
    'practice-catch-40': 'Check out 61–100 in six darts each.',
    'practice-nine-dart-out': 'Finish each target within nine darts.',
    'practice-99-at': 'Throw 99 darts at one target.',
    'practice-round-world': 'Hit singles, doubles and trebles from 1–20.',
    'practice-bobs-27': 'Start on 27 and work through the doubles.',
    'practice-random-checkout': 'Try ten random three-dart checkouts.',
    'practice-170': 'Try to check out 170 in three darts.',
    'practice-cricket-countup': 'Score as many Cricket marks as possible.',
    'practice-countup': 'Highest total wins.',
    'practice-bulls': 'Hit Bulls to reach the chosen goal.',
    'practice-20s': 'Hit the chosen number to reach your goal.',
    'cricket-standard': 'Close every target and lead on points.',
    'cricket-no-score': 'Be first to close every target.',
    'cricket-tactics': 'Cricket with double and treble targets.',
    'cricket-random': 'Play Cricket on random targets.',
    'cricket-cutthroat': 'Close every target with the lowest score.',
    'mickey-1': 'Close numbers, doubles, trebles and Bull.',
    'mickey-0': 'Close numbers, doubles, trebles and Bull.',
    'party-golf': 'Lowest score over the course wins.',
    'party-total-darts': 'Compete across five darts games.',
    'party-hammer-cricket': 'Score on changing targets; avoid three misses.',
    'party-half-it': 'Hit the target or halve your score.',
    'party-killer': 'Become a Killer and eliminate opponents.',
    'party-shanghai': 'Hit a single, double and treble to win.',
    'party-bermuda': 'Follow the targets; misses halve your score.',
    'party-gotcha': 'Reach 301 exactly; matching rivals resets them.',
  }),
);

export const vqGameSummary = (gameId: string): string =>
  SUMMARIES.get(gameId) ?? (gameId.startsWith('x01-') ? 'Count down to exactly zero.' : 'Play with your chosen rules.');
