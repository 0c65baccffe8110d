/** The league night that is being prepared. It lives in memory only: a reload begins anew. */

import { today } from '../../core/clock';
import { remembered } from '../../core/memory';
import { neighbour } from '../../core/neighbours';
import { state } from '../../data/document';
import type { Id, PlayerId, StagePlan } from '../../data/records';
import { chosenOptions } from '../../domain/nights/options';
import { MOST_STAGES } from '../../domain/nights/stages/plans';
import { draftedPlayers } from '../../domain/players/drafts';
import { resolvePlayerById } from '../../domain/players/record';
import { eligiblePlayers } from '../../domain/players/roster';
import { m14ResetSetupDraft, m14SetupUi, type SetupDraft } from '../../setup/draft/draft';
import { closeSetup } from '../../setup/leaving';
import { nightForm } from '../night-form/draft';

export const M15D_R3_STEPS = ['players', 'stages'] as const;

export interface StageSlot {
  number: number;
  /** What was saved last. */
  plan: StagePlan | null;
  /** What was entered last, saved or not. */
  draft: SetupDraft | null;
  step: number;
  maxStepReached: number;
  /** Why the last save failed. */
  error: string;
}

export const emptySlot = (number: number): StageSlot => ({
  number,
  plan: null,
  draft: null,
  step: 1,
  maxStepReached: 1,
  error: '',
});

const USUAL_STAGES = 3;

const freshSetup = () => ({
  active: false,
  leagueId: null as Id | null,
  name: '',
  nightType: 'league',
  scoringLocation: 'device',
  step: 'players',
  playerSearch: '',
  /** Those who may play in a stage of the night. */
  participantIds: [] as PlayerId[],
  stageCount: USUAL_STAGES,
  ...chosenOptions({ boardCount: 2, allowStageOverlap: true }),
  stages: [] as StageSlot[],
  date: today(),
  error: '',
  /** The number of the slot that is open in the shared setup. */
  editingStage: null as number | null,
});

export const m15dR3Ui: ReturnType<typeof freshSetup> & {
  generating?: boolean;
  /** Of the sign-up list that the players came from. */
  registrationScopeKey?: string;
} = remembered(freshSetup);

draftedPlayers.push(() => m15dR3Ui.participantIds);

/** The setup was looked at last. */
const lastSeen = remembered(() => ({ on: today() }));

export const slotOf = (number: unknown): StageSlot | undefined =>
  m15dR3Ui.stages.find(slot => slot.number === Number(number));

/** A slot keeps its content while its number is within the count. */
export function m15dR3EnsureStages(): StageSlot[] {
  const count = Math.min(MOST_STAGES, Math.max(1, Math.trunc(Number(m15dR3Ui.stageCount)) || USUAL_STAGES));
  m15dR3Ui.stageCount = count;
  m15dR3Ui.stages = Array.from({ length: count }, (_, place) => slotOf(place + 1) ?? emptySlot(place + 1));
  return m15dR3Ui.stages;
}

export const m15dR3InStage = (draft: SetupDraft | null = m14SetupUi.draft): boolean =>
  m15dR3Ui.active && m15dR3Ui.editingStage !== null && draft?.context === 'league-stage';

/** Takes the shared setup off the page, and leaves nothing of the stage in it. */
export function leaveStage(): void {
  m15dR3Ui.editingStage = null;
  m14ResetSetupDraft();
  closeSetup();
}

export function m15dR3Reset(leagueId: Id): typeof m15dR3Ui {
  if (m15dR3InStage() && m14SetupUi.active) leaveStage();
  const signedIn = neighbour('VqM22Sync')?.sessionInfo?.()?.activeOrganization;
  Object.assign(m15dR3Ui, freshSetup(), { active: true, leagueId, scoringLocation: signedIn ? 'boards' : 'device' });
  delete m15dR3Ui.registrationScopeKey;
  nightForm.stays = false;
  lastSeen.on = today();
  m15dR3EnsureStages();
  return m15dR3Ui;
}

export function m15dR3Ensure(leagueId: Id): typeof m15dR3Ui {
  if (!m15dR3Ui.active || m15dR3Ui.leagueId !== leagueId) return m15dR3Reset(leagueId);
  // Left on another day it is for today, unless a date was entered.
  if (m15dR3Ui.date === lastSeen.on) m15dR3Ui.date = today();
  lastSeen.on = today();
  // The setup outlives a visit to the roster, and an import.
  m15dR3Ui.participantIds = m15dR3Ui.participantIds.filter(id => resolvePlayerById(state, id));
  m15dR3EnsureStages();
  return m15dR3Ui;
}

/** False for somebody who is not on the roster. Nothing is drawn. */
export function togglePoolPlayer(playerId: PlayerId): boolean {
  if (!resolvePlayerById(state, playerId)) return false;
  const pool = new Set(m15dR3Ui.participantIds);
  if (!pool.delete(playerId)) pool.add(playerId);
  m15dR3Ui.participantIds = eligiblePlayers().flatMap(({ id }) => (pool.has(id) ? [id] : []));
  m15dR3Ui.error = '';
  return true;
}

export const inPool = (playerId: PlayerId): boolean => m15dR3Ui.participantIds.includes(playerId);

export const poolSuffices = (): boolean => m15dR3Ui.participantIds.length >= 2;
