/** The rules of each game, as players read them before and during play. */
import { challengeDefinition } from '../challenge-games';

const RULES = new Map(
  Object.entries({
    'practice-around-clock':
      'Work through the chosen sequence: 1→20 then Bull, 20→1 then Bull, or a saved random order. Each target needs the chosen number of hits in the chosen section. With Finish All off, the first to complete the sequence wins. With it on, every player finishes and places follow the finishing order.',
    'practice-jdc':
      '57 darts in three sections: Shanghai 10–15, doubles 1–20 plus Bull, then Shanghai 15–20. Complete the full routine; the highest score ranks first.',
    'practice-41-60':
      'Attempt every checkout from 41 through 60. You get one three-dart visit at each number; successful checkouts are counted.',
    'practice-catch-40': 'Attempt 61 through 100 with up to six darts per checkout. Faster finishes score more points.',
    'practice-nine-dart-out':
      'Start at 121 or 81 and try to finish within nine darts with the chosen out rule. A success advances the target; a miss applies the chosen fallback or life rule.',
    'practice-99-at':
      'Throw exactly 99 darts at the chosen number or Bull, in the chosen section. Matching hits score marks. All 99 darts are always played.',
    'practice-round-world':
      'For each number 1–20, throw one dart at Single, one at Double and one at Treble. Matching darts score; complete all 60 darts.',
    'practice-bobs-27':
      'Start on 27. Throw three darts at D1, then D2, up to D20, and Bull when chosen. Hits add the double’s value; a visit without a hit subtracts it.',
    'practice-random-checkout':
      'Ten checkout targets are generated once from the chosen range. Throw three darts at each with the chosen finishing rule.',
    'practice-170':
      'Repeated three-dart attempts at 170 for the selected number of attempts. Successful checkouts are counted.',
    'practice-cricket-countup':
      'Throw at the selected Cricket targets for the chosen rounds. S=1 mark, D=2, T=3; SB=1 and DB=2. Most marks wins.',
    'practice-countup':
      'Every dart scores its normal board value for the selected number of rounds. Highest total wins.',
    'practice-bulls':
      'Single Bull scores 1 and double Bull 2. Reach the chosen goal exactly: a double Bull when you are one point short resets your score to 1. Finish All can keep the game going until every player reaches the goal.',
    'practice-20s':
      'Throw three darts per visit at the chosen number. Doubles count as singles for accuracy; trebles earn the higher visit award. Reach the chosen goal. Finish All can keep the game going until every player reaches it.',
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

export const gameRuleText = (gameId: string): string =>
  RULES.get(gameId) ??
  SHARED_RULES.find(([beginning]) => gameId.startsWith(beginning))?.[1] ??
  challengeDefinition(gameId)?.rules ??
  'Choose a game to see its working rule set.';
