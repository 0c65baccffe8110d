/** An unstarted stage is played in singles, or by two teams. */
import { onClick } from '../../../core/controls';
import { $ } from '../../../core/dom';
import { clone } from '../../../core/json';
import { html } from '../../../core/markup';
import { neighbour } from '../../../core/neighbours';
import { ops } from '../../../core/operations';
import type { Id, NightRecord, PlayerId, StagePlan } from '../../../data/records';
import { change } from '../../../data/save';
import { isSharedNight } from '../../../domain/nights/shared-night';
import { mayPlayInTeams, putStage } from '../../../domain/nights/stages/changes';
import { stagePlanMatches } from '../../../domain/nights/stages/matches';
import { hasFixedMatches, stageByNumber, stageStarted } from '../../../domain/nights/stages/plans';
import { nightById } from '../../../domain/open-play';
import { modal } from '../../../page/dialog';
import { errorLine, field, type Option, options } from '../../../page/kit';
import { toast } from '../../../page/toast';
import { vq116AssertIdle } from '../administration';
import { confirmInDialog } from '../dialog-work';
import { assignedTo, assignmentRows } from './assignment';

declare module '../../../core/operations' {
  interface Operations {
    /** Opens the Singles / Teams dialog of a stage, or tells why not. */
    vq116TeamStageEditor(night: NightRecord, number: number): void;
  }
}

const FORMATS: Option[] = [
  ['individual', 'Singles'],
  ['teams', 'Teams'],
];
const TEAMS = [
  ['A', 'Team A'],
  ['B', 'Team B'],
] as const;

function teamOf({ teamSetup, participantIds }: StagePlan, id: PlayerId): string {
  const second = teamSetup && (teamSetup.sides.find(side => side.key === 'B') ?? teamSetup.sides[1]);
  return (second ? second.playerIds.includes(id) : participantIds.indexOf(id) % 2) ? 'B' : 'A';
}

function refusal(night: NightRecord, plan: StagePlan): string | null {
  if (stageStarted(night, plan)) return 'Only an unstarted stage can be changed. Completed stages and stats are kept.';
  return mayPlayInTeams(plan) ? null : 'Teams are supported for X01, Cricket, Mickey Mouse and Half-It stages.';
}

ops.vq116TeamStageEditor = (night, number) => {
  const plan = stageByNumber(night, number);
  if (!plan || hasFixedMatches(plan)) return;
  const refused = refusal(night, plan);
  if (refused) return toast(refused, 'bust');
  modal(html`
    <h2>Stage ${plan.number} · Singles / Teams</h2>
    ${field('Format', html`<select id="stage-play-mode">${options(FORMATS, plan.playMode)}</select>`)}
    <p>Choose each player's team. Players rotate within each side. Completed stages stay unchanged.</p>
    ${assignmentRows(plan.participantIds, TEAMS, id => teamOf(plan, id))}
    ${errorLine()}
    <div class="button-row">
      <button type="button" class="primary" data-save-team-stage="${plan.number}" data-night-id="${night.id}">Save stage</button>
      <button type="button" data-close-modal>Cancel</button>
    </div>`);
};

/** `teams` are the members of Team A and of Team B, and end its groups; without them the stage is played in singles. */
function playedBy(plan: StagePlan, teams: PlayerId[][] | null): StagePlan {
  const { teamSetup: _earlier, vq46Groups, ...rest } = clone(plan);
  if (!teams) return { ...rest, ...(vq46Groups && { vq46Groups }), playMode: 'individual' };
  if (teams.some(members => !members.length)) throw new Error('Choose at least one player for each team.');
  const sides = TEAMS.map(([key, displayName], place) => ({ key, displayName, playerIds: teams[place]! }));
  return { ...rest, playMode: 'teams', teamSetup: { sides, startingSideKey: 'A' } };
}

/** A shared night's stage changes on the backend first. An error is for the user, and nothing has changed. */
export async function putStageEverywhere(night: NightRecord, plan: StagePlan): Promise<void> {
  const matches = stagePlanMatches(plan);
  const receipt =
    isSharedNight(night) && (await neighbour('VqM22Sync')!.replaceUpcomingStage!(night.id, plan.number, plan, matches));
  // Shared data may have replaced the document meanwhile.
  const current = nightById(night.id);
  if (!current) return;
  change(() => {
    if (receipt) current.vqConfigurationRevision = receipt.revision;
    putStage(current, plan, matches);
  });
}

export async function setStageTeams(nightId: Id, number: number, teams: PlayerId[][] | null): Promise<void> {
  const night = nightById(nightId);
  const before = stageByNumber(night, number);
  if (!night || !before) throw new Error('Stage could not be changed.');
  vq116AssertIdle(night);
  if (stageStarted(night, before)) throw new Error('This stage has started. Nothing changed.');
  await putStageEverywhere(night, playedBy(before, teams));
}

onClick('data-vq116-team-stage', (number, { dataset }) => {
  const night = nightById(dataset.nightId);
  if (night) ops.vq116TeamStageEditor(night, Number(number));
});

onClick('data-save-team-stage', (number, button) => {
  const inTeams = $<HTMLSelectElement>('#stage-play-mode')!.value === 'teams';
  const teams = inTeams ? TEAMS.map(([key]) => assignedTo(key)) : null;
  void confirmInDialog(
    button,
    () => setStageTeams(button.dataset.nightId!, Number(number), teams),
    'Stage could not be changed.',
  );
});
