/** Tonight, for a night that is played on this device alone: one match at a time. */

import { opponentsOf, stageTitle } from '../../competition/night/labels';
import { vq116NightControls } from '../../competition/night/night-controls';
import { sheetStageLine } from '../../competition/night/scoresheet-play';
import { groupBadge } from '../../competition/night/standings/group-tables';
import { onClick } from '../../core/controls';
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { currentLanguage } from '../../core/neighbours';
import { ops } from '../../core/operations';
import type { MatchRecord, NightRecord, StagePlan } from '../../data/records';
import { matchFormat, matchTitle } from '../../domain/games/labels/match';
import { currentStage, stageDone } from '../../domain/nights/progress';
import { ensureStagePlans, golfGameOf, isGolfStage, isResolved, stageMatches } from '../../domain/nights/stages/plans';
import { activeNight, matchById } from '../../domain/open-play';
import { startGolfStage } from '../../games/golf/start';
import { askToConfirm } from '../../page/ask';
import { badge, card, fold, listRow, rowList } from '../../page/kit';
import { toast } from '../../page/toast';
import { PANEL } from './parts';

const isRunning = (match: MatchRecord) => match.status === 'in-progress';

/** The match in progress that one of this match's players is in. */
const vq55LocalConflict = (night: NightRecord, match: MatchRecord): MatchRecord | null =>
  night.matches.find(
    other => other !== match && isRunning(other) && other.playerIds.some(id => match.playerIds.includes(id)),
  ) ?? null;

function stateOf({ status, notPlayed }: MatchRecord): string {
  if (status === 'cancelled') return notPlayed ? 'Not played' : 'Cancelled';
  return { 'in-progress': 'In progress', completed: 'Complete' }[status as string] ?? 'Ready';
}

function actionOf(night: NightRecord, match: MatchRecord, first: boolean): MarkupPart {
  const remark = (text: string) => html`<small class="note">${text}</small>`;
  if (isRunning(match))
    return html`<button type="button" class="primary" data-vq55-local-continue="${match.id}">CONTINUE MATCH</button>`;
  if (match.status === 'cancelled') return remark('Cancelled · no result recorded');
  if (match.status !== 'not-started') return undefined;
  if (night.matches.some(isRunning))
    return remark(vq55LocalConflict(night, match) ? 'Waiting for player' : 'Finish the current match first');
  return html`<button type="button" class="${first && 'primary'}" data-vq55-local-play="${match.id}">PLAY HERE</button>`;
}

const matchRow = (night: NightRecord, match: MatchRecord, first = false): Markup =>
  listRow({
    kind: isRunning(match) ? 'is-selected' : '',
    title: html`${personName(opponentsOf(match))} ${groupBadge(match)}`,
    note: [matchTitle(match), matchFormat(match), stateOf(match)].filter(Boolean).join(' · '),
    trail: actionOf(night, match, first),
  });

function golfRow(night: NightRecord, plan: StagePlan): Markup {
  if (stageDone(night, plan)) return listRow({ title: stageTitle(plan), note: 'Complete' });
  const begun = golfGameOf(plan);
  return listRow({
    title: stageTitle(plan),
    note: begun ? 'In progress' : 'Ready',
    trail: html`<button type="button" class="primary" data-vq55-golf-stage="${plan.number}">${begun ? 'CONTINUE STAGE' : 'START STAGE'}</button>`,
  });
}

/** What has begun in another stage, which a correction leaves behind. It holds up this one, so it must be in reach. */
function runningElsewhere(night: NightRecord, shown: StagePlan): Markup[] {
  return ensureStagePlans(night)
    .filter(plan => plan !== shown)
    .flatMap(plan => {
      if (golfGameOf(plan) && !stageDone(night, plan)) return [golfRow(night, plan)];
      return stageMatches(night, plan)
        .filter(isRunning)
        .map(match => matchRow(night, match));
    });
}

/** What is running stands first, what is over is folded away: the next match is always at the top. */
function matchList(night: NightRecord, plan: StagePlan): Markup {
  const matches = stageMatches(night, plan);
  const over = matches.filter(isResolved);
  const open = [...matches.filter(isRunning), ...matches.filter(match => !isRunning(match) && !isResolved(match))];
  const rows = [...runningElsewhere(night, plan), ...open.map((match, place) => matchRow(night, match, place === 0))];
  const line = sheetStageLine(plan);
  return html`
    <div class="section-head">
      <h3>Available matches</h3>
      ${badge(`Stage ${plan.number}`)}
    </div>
    ${line && html`<p class="note">${line}</p>`}
    ${rows.length ? rowList(rows) : html`<p class="note">No matches are available in the current round.</p>`}
    ${over.length > 0 && fold(html`${over.length}/${matches.length} <span>matches resolved</span>`, rowList(over.map(match => matchRow(night, match))))}`;
}

export const pausedCard = (night: NightRecord): Markup =>
  card({ kind: PANEL, title: 'Night paused', note: 'Fixtures are saved for later.' }, vq116NightControls(night));

export function vq55LocalTonight(night: NightRecord): Markup {
  if (night.vqPaused) return pausedCard(night);
  const plan = currentStage(night) ?? ensureStagePlans(night).at(-1);
  const head = {
    kind: PANEL,
    title: 'Tonight',
    aside: html`<button type="button" data-vq17-manage>View night</button>`,
  };
  if (!plan) return card(head, html`${vq116NightControls(night)}<p class="note">No playable stage is available.</p>`);
  const stage = isGolfStage(plan)
    ? html`<h3>Current stage</h3>${rowList([runningElsewhere(night, plan), golfRow(night, plan)])}`
    : matchList(night, plan);
  return card(
    { ...head, eyebrow: 'Local League Night' },
    html`
      ${vq116NightControls(night)}
      ${stage}
      <p class="note small-print">No sign-in required · saved on this device</p>`,
  );
}

function playQuestion(match: MatchRecord): string {
  const chinese = currentLanguage() === 'zh-CN';
  return chinese ? `在此设备上进行 ${opponentsOf(match)}？` : `Play ${opponentsOf(match)} on this device?`;
}

onClick('data-vq55-local-play', id => {
  const night = activeNight();
  const match = matchById(night, id);
  if (!night || match?.status !== 'not-started') return;
  if (night.matches.some(isRunning)) {
    toast('Finish the current match first.', 'bust');
    ops.renderApp();
  } else if (askToConfirm(playQuestion(match))) ops.startMatch(night, match);
});

onClick('data-vq55-local-continue', id => {
  const night = activeNight();
  const match = matchById(night, id);
  if (night && match && isRunning(match)) ops.startMatch(night, match);
});

onClick('data-vq55-golf-stage', number => {
  const night = activeNight();
  if (night) startGolfStage(night, Number(number));
});
