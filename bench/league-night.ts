/** A night of twelve players in three stages, the first played out, with a match open in the scorer. */
import { ops } from '../src/core/operations';
import { state } from '../src/data/document';
import { holdSaving } from '../src/data/save';
import { makeMatch } from '../src/domain/match/record';
import { aNight } from '../src/testing/documents';
import { playMatch } from '../src/testing/games/matches';
import { aLeagueNight, aStage, useLeague } from '../src/testing/nights';
import { throwVisit } from './season';

/** The open match is the night's next, or a casual game beside it. */
export function nightOfTwelve(open: 'league' | 'casual'): string {
  useLeague();
  holdSaving(() => {
    const stages = ['501:1', '501:1', 'cricket:1'].map(choice => aStage(choice, 'abcdefghijkl'));
    const night = aLeagueNight(stages, { allowStageOverlap: true, boardCount: 2 });
    for (const match of night.matches.filter(({ stage }) => stage === 1)) {
      playMatch(night, match, () => throwVisit(night, match));
    }
    const record = open === 'league' ? night : aNight('game', [makeMatch('a', 'b', 0, '501', null, 1)]);
    if (record !== night) state.nights.push(record);
    ops.startMatch(record, record.matches.find(({ status }) => status === 'not-started')!);
  });
  return JSON.stringify(state);
}
