/** An unstarted stage is played in singles, or by two teams. */
import { onClick } from '../../../core/controls';
import { $ } from '../../../core/dom';
import { messageOf } from '../../../core/errors';
import { clone } from '../../../core/json';
import { html } from '../../../core/markup';
import { remembered } from '../../../core/memory';
import { neighbour } from '../../../core/neighbours';
import { ops } from '../../../core/operations';
import type { Id, NightRecord, PlayerId, StagePlan } from '../../../data/records';
import { change } from '../../../data/save';
import { matchTitle } from '../../../domain/games/labels/match';
import type { StageTeam } from '../../../domain/nights/records';
import { isSharedNight } from '../../../domain/nights/shared-night';
import { mayPlayInTeams, putStage, teamsFor } from '../../../domain/nights/stages/changes';
import { stagePlanMatches } from '../../../domain/nights/stages/matches';
import { hasFixedMatches, stageByNumber, stageStarted } from '../../../domain/nights/stages/plans';
import { nightById } from '../../../domain/open-play';
import { modal } from '../../../page/dialog';
import { errorLine, field, type Option, options } from '../../../page/kit';
import { toast } from '../../../page/toast';
import { vq116AssertIdle } from '../administration';
import { confirmInDialog, tellInDialog } from '../dialog-work';
import { counted } from '../labels';
import { assignedTo, assignmentRows } from './assignment';

declare module '../../../core/operations' {
  interface Operations {
    /** Opens the Singles / Teams dialog of a stage, or tells why not. */
    vq116TeamStageEditor(night: NightRecord, number: number): void;
  }
}

/** A stage as it has been entered, which may not be in its night yet. */
interface EnteredStage {
  plan: StagePlan;
  /** The version that it was made from, as the league's service compares them. */
  seen?: string;
}

/** The editor of a stage fills this while it is open, and throws what the user has to change there first. */
export const stagePlaces = {
  entered: (_nightId: Id, _number: number): EnteredStage | undefined => undefined,
};

/** Whose teams are being chosen. */
const inHand = remembered(() => ({ stage: undefined as EnteredStage | undefined }));

const FORMATS: Option[] = [
  ['individual', 'Singles'],
  ['teams', 'Teams'],
];
const TEAMS = [
  ['A', 'Team A'],
  ['B', 'Team B'],
] as const;

/** Whoever has joined a stage of teams is in the smaller one; the players of any other stage alternate. */
function teamsOf({ teamSetup, participantIds }: StagePlan): StageTeam[] {
  if (teamSetup) return teamsFor(teamSetup.sides, participantIds);
  return TEAMS.map(([key, displayName], place) => ({
    key,
    displayName,
    playerIds: participantIds.filter((_, at) => at % 2 === place),
  }));
}

function refusal(night: NightRecord, plan: StagePlan): string | null {
  if (stageStarted(night, plan)) return 'Only an unstarted stage can be changed. Completed stages and stats are kept.';
  return mayPlayInTeams(plan) ? null : 'Teams are supported for X01, Cricket, Mickey Mouse and Half-It stages.';
}

ops.vq116TeamStageEditor = (night, number) => {
  const entered = stagePlaces.entered(night.id, number);
  const plan = entered?.plan ?? stageByNumber(night, number);
  if (!plan || hasFixedMatches(plan)) return;
  const refused = refusal(night, plan);
  if (refused) return toast(refused, 'bust');
  inHand.stage = entered;
  const teams = teamsOf(plan);
  const choices = TEAMS.map(([key, usual], place): Option => [key, teams[place]?.displayName || usual]);
  modal(html`
    <h2>Stage ${plan.number} · Singles / Teams</h2>
    <p class="note">${matchTitle(plan)} · ${counted(plan.participantIds.length, 'player')}</p>
    ${field('Format', html`<select id="stage-play-mode">${options(FORMATS, plan.playMode)}</select>`)}
    <div class="stack stage-teams">
      <p>Choose each player's team. Players rotate within each side. Completed stages stay unchanged.</p>
      ${assignmentRows(plan.participantIds, choices, id => (teams[1]?.playerIds.includes(id) ? 'B' : 'A'), { names: true })}
    </div>
    ${errorLine()}
    <div class="button-row">
      <button type="button" class="primary" data-save-team-stage="${plan.number}" data-night-id="${night.id}">Save stage</button>
      <button type="button" data-close-modal>Cancel</button>
    </div>`);
};

/** `teams` are the members of both teams, and end the stage's groups; without them it is played in singles. */
function playedBy(plan: StagePlan, teams: PlayerId[][] | null): StagePlan {
  const { teamSetup, vq46Groups, ...rest } = clone(plan);
  if (!teams) return { ...rest, ...(vq46Groups && { vq46Groups }), playMode: 'individual' };
  if (teams.some(members => !members.length)) throw new Error('Choose at least one player for each team.');
  const sides = teamsOf(plan).map((team, place) => ({ ...team, playerIds: teams[place]! }));
  return { ...rest, playMode: 'teams', teamSetup: { sides, startingSideKey: teamSetup?.startingSideKey ?? 'A' } };
}

/**
 * A shared night's stage changes on the backend first. An error is for the user, and nothing has changed. `seen` is the
 * version that the user has looked at; without it, the one that is here now.
 */
export async function putStageEverywhere(night: NightRecord, plan: StagePlan, seen?: string): Promise<void> {
  const matches = stagePlanMatches(plan);
  const receipt =
    isSharedNight(night) &&
    (await neighbour('VqM22Sync')!.replaceUpcomingStage!(night.id, plan.number, plan, matches, seen));
  // Shared data may have replaced the document meanwhile.
  const current = nightById(night.id);
  if (!current) return;
  change(() => {
    if (receipt) current.vqConfigurationRevision = receipt.revision;
    putStage(current, plan, matches);
  });
}

export async function setStageTeams(
  nightId: Id,
  number: number,
  teams: PlayerId[][] | null,
  entered?: EnteredStage,
): Promise<void> {
  const night = nightById(nightId);
  const standing = stageByNumber(night, number);
  const before = entered?.plan ?? standing;
  if (!night || !before) throw new Error('Stage could not be changed.');
  // At a venue somebody always plays. The backend refuses a stage that the boards have, and no other holds a score.
  if (!isSharedNight(night)) vq116AssertIdle(night);
  if (standing && stageStarted(night, standing)) throw new Error('This stage has started. Nothing changed.');
  await putStageEverywhere(night, playedBy(before, teams), entered?.seen);
}

onClick('data-vq116-team-stage', (number, button) => {
  const night = nightById(button.dataset.nightId);
  try {
    if (night) ops.vq116TeamStageEditor(night, Number(number));
  } catch (error) {
    tellInDialog(button, messageOf(error));
  }
});

onClick('data-save-team-stage', (number, button) => {
  const inTeams = $<HTMLSelectElement>('#stage-play-mode')!.value === 'teams';
  const teams = inTeams ? TEAMS.map(([key]) => assignedTo(key)) : null;
  void confirmInDialog(
    button,
    () => setStageTeams(button.dataset.nightId!, Number(number), teams, inHand.stage),
    'Stage could not be changed.',
  );
});
