/** What follows from a night's records, and what it says before its Golf stage starts. */
import { state } from '../../data/document';
import { settleSteps } from '../../data/save';
import { allNightDone, stageUnlocked, syncNightStages } from '../../domain/nights/progress';
import { stageByNumber } from '../../domain/nights/stages/plans';
import { activeLeagueNights, openPlay } from '../../domain/open-play';
import { golfStageGuards } from '../../games/golf/start';
import { ensureTieGroups } from './closing/ties';

/** Runs with every tap: closed nights are left alone, and no standings are counted while anything is scored. */
settleSteps.nightStages = () => {
  const { match, golf } = openPlay();
  for (const night of activeLeagueNights()) {
    syncNightStages(night);
    if (night.id === state.currentNightId && !match && !golf && allNightDone(night)) ensureTieGroups(night);
  }
};

golfStageGuards.nightPaused = night => Boolean(night.vqPaused || night.vqConcluded);
golfStageGuards.stageUnlocked = (night, number) => stageUnlocked(night, stageByNumber(night, number)!);
