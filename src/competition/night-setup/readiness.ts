/** Whether a stage can be played as it is saved, and what it lacks if not. */
import type { PlayerId, StagePlan } from '../../data/records';
import { isTargetGame, isX01 } from '../../domain/sides/sides';
import { holdsEach } from '../../setup/draft/teams';
import { m14TurnOrderValidation } from '../../setup/draft/turn-order';
import { inPool, m15dR3Ui, type StageSlot } from './state';

export interface StageReadiness {
  ready: boolean;
  label: 'READY' | 'INCOMPLETE';
  detail: string;
}

/**
 * Decides whether a saved plan needs a match format: a 501 without one is incomplete, while golf
 * is not held back by it.
 */
export const playedInLegs = (plan: StagePlan): boolean => isX01(plan) || isTargetGame(plan);

/**
 * The length is tested because every() is true for an empty list, which would let a stage without
 * players pass.
 */
const fromPool = (players: readonly PlayerId[] = []) => players.length > 0 && players.every(inPool);

function lackOfTeams({ teamSetup, participantIds }: StagePlan): string {
  const sides = teamSetup?.sides ?? [];
  if (sides.length !== 2 || sides.some(side => !side.playerIds?.length)) return 'ASSIGN BOTH TEAMS';
  const members = sides.flatMap(side => side.playerIds);
  if (!holdsEach(participantIds, members)) return 'CHECK TEAM PLAYERS';
  return sides.some(side => side.key === teamSetup?.startingSideKey) ? '' : 'CHOOSE THROW FIRST';
}

/**
 * The first lack found is the one told. The pool is read as it is now, so taking a player out of
 * it makes a saved stage incomplete again.
 */
function lackOfPlan(plan: StagePlan): string {
  if (!fromPool(plan.participantIds)) return 'SELECT PARTICIPANTS';
  if (!plan.type) return 'CHOOSE GAME';
  if (playedInLegs(plan) && !plan.matchFormat) return 'CHOOSE MATCH FORMAT';
  return plan.playMode === 'teams' ? lackOfTeams(plan) : '';
}

/**
 * Without a saved plan a stage is never ready: even a complete draft ends in COMPLETE SETUP. The
 * error of a failed save is told only when nothing before it is lacking.
 */
function lackOfDraft({ draft, error }: StageSlot): string {
  if (!draft?.game) return 'CHOOSE GAME';
  if (!draft.matchFormat) return 'CHOOSE MATCH FORMAT';
  if (!fromPool(draft.players)) return 'SELECT PARTICIPANTS';
  return (draft.mode === 'teams' && m14TurnOrderValidation(draft).errors[0]) || error || 'COMPLETE SETUP';
}

/**
 * A saved plan decides alone. Unsaved entries or a failed save beside it do not change the status.
 */
export function m15dR3StageStatus(slot: StageSlot): StageReadiness {
  const detail = slot.plan ? lackOfPlan(slot.plan) : lackOfDraft(slot);
  return { ready: !detail, label: detail ? 'INCOMPLETE' : 'READY', detail };
}

export const readyCount = (): number => m15dR3Ui.stages.filter(slot => m15dR3StageStatus(slot).ready).length;

/** A ready stage has players of the pool, so the pool is not empty then. */
export const m15dR3AllReady = (): boolean => m15dR3Ui.stages.length > 0 && readyCount() === m15dR3Ui.stages.length;
