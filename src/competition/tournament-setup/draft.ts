/** The tournament that is being planned. It lives as long as its page is shown, and is never stored. */

import { today } from '../../core/clock';
import { remembered } from '../../core/memory';
import { inCurrentLanguage } from '../../core/neighbours';
import type { PlayerId } from '../../data/records';
import { eligiblePlayers } from '../../domain/players/roster';
import type { DraftEventStage } from '../../domain/tournaments/records';
import { v50NormaliseSeed } from '../../domain/tournaments/seeding';
import {
  v50CloneTemplate,
  v50NewDraftStage,
  v50StageDefaultGame,
  v50StageDefaultName,
} from '../../domain/tournaments/stage-types';

const blank = () => ({
  name: inCurrentLanguage('Vq Tournament'),
  date: '',
  logoData: '',
  playerIds: [] as PlayerId[],
  seeding: 'random',
  /** Empty until the page has been shown. */
  v50DraftStages: [] as DraftEventStage[],
  v50DraftSeed: [] as PlayerId[],
  /** Everybody was taken out, so whoever is chosen now stands in the order of the list. */
  undrawn: false,
  /** Why the step cannot be left. */
  message: '',
  /** Why the tournament was not created. */
  error: '',
});

export const tournamentDraft = remembered(blank);

export const offeredPlayers = () => eligiblePlayers(true);

/** In the roster's order, and none who has left it meanwhile. */
export const v50SelectedPlayerIds = (): PlayerId[] =>
  offeredPlayers()
    .map(player => player.id)
    .filter(id => tournamentDraft.playerIds.includes(id));

export function v50UpdatePlacement(randomise = false): void {
  const { seeding, v50DraftSeed, undrawn } = tournamentDraft;
  const placed = v50NormaliseSeed(v50SelectedPlayerIds(), seeding, randomise, v50DraftSeed);
  Object.assign(tournamentDraft, { v50DraftSeed: placed, undrawn: !placed.length || (undrawn && !randomise) });
}

/** A new field is drawn once, when its places are looked at first. Then it stays put. */
export const drawNewField = (): void => v50UpdatePlacement(tournamentDraft.undrawn);

/** Everybody in a straight knockout, freshly drawn. */
export function resetTournamentDraft(): void {
  const playerIds = offeredPlayers().map(player => player.id);
  Object.assign(tournamentDraft, blank(), { date: today(), playerIds, v50DraftStages: v50CloneTemplate('knockout') });
  v50UpdatePlacement(true);
}

export function setStageCount(count: number): void {
  const stages = tournamentDraft.v50DraftStages;
  tournamentDraft.v50DraftStages = Array.from(
    { length: count },
    (_, index) => stages[index] ?? v50NewDraftStage(index ? 'final' : 'knockout', index),
  );
}

/** A name that was typed stays. */
export function setStageType(stage: DraftEventStage, type: string): void {
  if (stage.name === v50StageDefaultName(stage.type)) stage.name = v50StageDefaultName(type);
  Object.assign(stage, { type, gameChoice: v50StageDefaultGame(type) });
}
