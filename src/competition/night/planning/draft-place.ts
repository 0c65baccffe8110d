import type { PlayerId, StagePlan } from '../../../data/records';

/** The night that is being planned, as the dialogs for groups and the scoresheet reach it. Its setup fills this. */
export const nightDraft = {
  /** The night's players, in their order. */
  players: (): readonly PlayerId[] => [],
  /** The plan itself: groups are written into it. */
  planOf: (_stageNumber: number): StagePlan | null | undefined => undefined,
  /** These become the night's stages, each ready, and are shown. Not drawn there. */
  useStages: (_plans: StagePlan[]): void => {},
};
