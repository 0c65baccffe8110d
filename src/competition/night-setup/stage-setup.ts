/** A stage is configured in the setup of casual games, and saved into its slot in place of being started. */
import { messageOf } from '../../core/errors';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { StagePlan } from '../../data/records';
import { leagueById } from '../../domain/leagues';
import { vq46ValidateGroups } from '../../domain/nights/groups';
import { m15bRenderTargetOptions } from '../../games/cricket/setup/step';
import { m14RenderX01Options } from '../../games/x01/setup/step';
import { m14RenderSetupStep } from '../../setup/dialog';
import { m14CreateSetupDraft, m14ReadSetupDraft, m14SetupUi, type SetupDraft } from '../../setup/draft/draft';
import { listedOrder } from '../../setup/draft/turn-order';
import { refuseLaunch } from '../../setup/launch/launch';
import { policyPlaces } from '../../setup/policy';
import { stagePolicy } from '../../setup/stage-policy';
import { m14RenderGameStep } from '../../setup/steps/game';
import { m14RenderModeStep } from '../../setup/steps/mode';
import { m14RenderPlayersStep } from '../../setup/steps/players';
import { M14_STEPS } from '../../setup/steps/steps';
import { m14RenderTurnOrderStep } from '../../setup/steps/turn-order';
import { nightDraft } from '../night/planning/draft-place';
import { m15dR3DraftFromPlan, m15dR3PlanFromDraft } from './conversion';
import { emptySlot, inPool, leaveStage, m15dR3InStage, m15dR3Ui, type StageSlot, slotOf } from './state';

/** What a stage shares with a casual game, unchanged. */
export const m15dR3OwnerLock = Object.freeze({
  game: m14RenderGameStep,
  x01Options: m14RenderX01Options,
  targetOptions: m15bRenderTargetOptions,
  mode: m14RenderModeStep,
  players: m14RenderPlayersStep,
  turnOrder: m14RenderTurnOrderStep,
  stepRenderer: m14RenderSetupStep,
});

/**
 * Steps count from 1, so the number of steps is also the number of the last one.
 */
const EVERY_STEP = M14_STEPS.length;

/**
 * Everybody in the pool is proposed. The list is copied, so that taking a player out of the stage
 * leaves the pool alone.
 */
const m15dR3NewStageDraft = (): SetupDraft => ({
  ...m14CreateSetupDraft('league-stage'),
  players: [...m15dR3Ui.participantIds],
});

/** The setup lists the pool only, so whoever has left it could not be taken out of the stage there. */
function withinPool(draft: SetupDraft): SetupDraft {
  // With a gone from the pool, the order c, a, b becomes c, b. An empty order is not replaced, and
  // the draft keeps its own turnOrder.
  const order = listedOrder(draft);
  return {
    ...draft,
    players: draft.players.filter(inPool),
    teams: draft.teams.map(team => ({ ...team, playerIds: team.playerIds.filter(inPool) })),
    turnOrder: order.length ? { kind: 'individual', playerIds: order.filter(inPool) } : draft.turnOrder,
  };
}

export function m15dR3OpenStage(number: number): boolean {
  const slot = slotOf(number);
  if (!slot) return false;
  const { plan, step, maxStepReached } = slot;
  // The last entries come before the saved plan, and a new draft is the last choice. The clone
  // keeps changes in the open setup out of the slot until it is closed or saved.
  const draft = clone(slot.draft) ?? (plan && m15dR3DraftFromPlan(plan)) ?? m15dR3NewStageDraft();
  // The number of the open stage and the context "league-stage" set below belong together:
  // m15dR3InStage is true only with both, and closing with entries kept, saving and the stage
  // policy depend on it.
  Object.assign(m15dR3Ui, { editingStage: slot.number, step: 'stages', error: '' });
  Object.assign(m14SetupUi, {
    draft: { ...withinPool(draft), context: 'league-stage' },
    step: plan ? 1 : step,
    maxStepReached: plan ? EVERY_STEP : maxStepReached,
    familyView: draft.gameFamily ?? 'x01',
    playerSearch: '',
    active: true,
    normalRoute: false,
    launchInProgress: false,
    launchError: '',
  });
  // Drawn last, when both states describe this stage.
  ops.m14RenderSetupPreview();
  return true;
}

/** What is kept are the entries; the saved plan stays as it is. */
export function m15dR3CloseStage(keepDraft = true): true {
  const slot = slotOf(m15dR3Ui.editingStage);
  const { step, maxStepReached } = m14SetupUi;
  // The entries and the step are put into the slot before leaveStage resets the shared setup;
  // afterwards they could not be read any more.
  if (slot && keepDraft && m15dR3InStage()) Object.assign(slot, { draft: m14ReadSetupDraft(), step, maxStepReached });
  leaveStage();
  // Another page is being drawn already when its coming has closed the stage.
  if (state.ui.page === 'new-night') ops.renderApp();
  return true;
}

const recordCount = () => state.nights.length + state.golfGames.length;

function planFor({ number, plan: previous }: StageSlot, draft: SetupDraft): StagePlan {
  // Configuring must leave the numbers of nights and golf games as they were. The count is
  // compared after the conversion, and a difference stops the save.
  const before = recordCount();
  const plan = m15dR3PlanFromDraft(draft, number, previous);
  if (recordCount() !== before) throw new Error('Stage configuration must not create a game record.');
  // The groups are taken from the previous plan and not from the draft. They must fit the new
  // players, or the check throws and the save fails; the copy keeps the two plans apart.
  if (!previous?.vq46Groups) return plan;
  vq46ValidateGroups(plan, previous.vq46Groups);
  return { ...plan, vq46Groups: clone(previous.vq46Groups) };
}

/** On failure the setup stays open with the reason, and the slot keeps its plan. */
export function m15dR3SaveStage(): StagePlan | false {
  const slot = slotOf(m15dR3Ui.editingStage);
  // Refuses without an error text when no stage is open or a launch is already under way.
  if (!slot || !m15dR3InStage() || m14SetupUi.launchInProgress) return false;
  const draft = m14ReadSetupDraft();
  try {
    // Whatever planFor throws comes before the slot is changed, which is why the old plan survives
    // a failed save.
    const plan = planFor(slot, draft);
    Object.assign(slot, { plan, draft, step: EVERY_STEP, maxStepReached: EVERY_STEP, error: '' });
    // The draft is already in the slot, so closing need not store it again.
    m15dR3CloseStage(false);
    return plan;
  } catch (error) {
    // The reason is also kept in the slot, where the status of a stage without a plan can show it
    // after the setup is closed.
    slot.error = messageOf(error) || 'Complete the Stage setup.';
    return refuseLaunch(slot.error);
  }
}

// Asked anew each time. It gives null while no stage is open, so the narrowed choice and the
// saving in place of a start end with the stage.
policyPlaces.stage = () =>
  m15dR3InStage()
    ? stagePolicy({
        mayTakePart: player => inPool(player.id),
        context: `${leagueById(m15dR3Ui.leagueId)?.name || 'League'} · STAGE ${m15dR3Ui.editingStage}`,
        launch: m15dR3SaveStage,
        exit: () => void m15dR3CloseStage(),
      })
    : null;

nightDraft.players = () => m15dR3Ui.participantIds;
nightDraft.planOf = number => slotOf(number)?.plan;
// Replaces all slots at once, so entries that were not saved are gone. The count is set with them,
// and the pool is left as it is: a plan with a player from outside it shows as SELECT
// PARTICIPANTS.
nightDraft.useStages = plans => {
  const stages = plans.map((plan, place) => ({ ...emptySlot(place + 1), plan }));
  Object.assign(m15dR3Ui, { stages, stageCount: stages.length, step: 'stages', error: '' });
};
