/** The rules of each game, as players read them before and during play. */
import { challengeDefinition } from '../challenge-games';

/**
 * Looked up by the whole id and before any definition, so the text for 'party-golf' here hides the
 * `guide` and `rules` of its definition. Stage keys do not match: 'cricket:1' has to become
 * 'cricket-standard' first, as `stageDisplayKey` does.
 */
const RULES = new Map(
  Object.entries({
    'cricket-standard':
      'Cricket closes 20–15 and Bull. Choose Scoring for normal overflow points, or No scoring for a pure race to close every target.',
    'cricket-no-score': 'Close 20–15 and Bull. Extra marks do nothing; first player to close every target wins.',
    'cricket-random':
      'Six saved random numbers plus Bull become the Cricket targets for this match. Standard scoring applies.',
    'cricket-tactics':
      'Tactics adds separate Double and Treble objectives to Cricket. Choose 20–15, 20–13, or 20–12; Strict limits D/T credits to the selected number range, while Slop accepts any numbered double or treble. A dart qualifying twice must be allocated once.',
    'cricket-cutthroat':
      'Close standard Cricket targets. Overflow points are given to every opponent still open on that target; close everything with the lowest score to win.',
    'party-golf':
      'Choose Front 9 (holes 1–9), Back 9 (holes 10–18), or 18 Holes. Each hole targets its matching number; lowest total wins and ties use the existing Golf playoff.',
  }),
);

/** The rules that all games of a kind share, by the beginning of their ids. */
const SHARED_RULES = Object.entries({
  'x01-':
    'X01 counts down to exactly zero. The starting and finishing rules are enforced, and dart-by-dart entry checks the actual opening and checkout segments.',
  'mickey-':
    'Mickey Mouse uses 20–15, any treble, any double, and Bull. Each dart can be credited to only one eligible target.',
});

/**
 * Goes from the most specific text to the most general. 'x01-501' has no entry of its own and gets
 * the shared text for 'x01-'. There is no shared text for 'cricket-', so a new Cricket id needs
 * its own entry or a definition.
 */
export function gameRuleText(gameId: string): string {
  // The empty object lets an id without a definition through: both names are then undefined and
  // the last text is used.
  const { guide, rules } = challengeDefinition(gameId) ?? {};
  return (
    RULES.get(gameId) ??
    SHARED_RULES.find(([beginning]) => gameId.startsWith(beginning))?.[1] ??
    guide ??
    rules ??
    'Choose a game to see its working rule set.'
  );
}
