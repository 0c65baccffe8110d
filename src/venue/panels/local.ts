/** Tonight, for a night that is played on this device alone: one match at a time. */

import { stageTitle } from '../../competition/night/labels';
import { vq116NightControls } from '../../competition/night/night-controls';
import { sheetStageLine } from '../../competition/night/scoresheet-play';
import { groupBadge } from '../../competition/night/standings/group-tables';
import { onClick } from '../../core/controls';
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { currentLanguage } from '../../core/neighbours';
import { ops } from '../../core/operations';
import type { MatchRecord, NightRecord, StagePlan } from '../../data/records';
import { matchFormat, matchTitle } from '../../domain/games/labels/match';
import type { Played } from '../../domain/match/result/shared';
import { allNightDone, currentStage, stageDone } from '../../domain/nights/progress';
import { eventKeyOf } from '../../domain/nights/shared-night';
import { ensureStagePlans, golfGameOf, isGolfStage, isResolved, stageMatches } from '../../domain/nights/stages/plans';
import { lastFinished, longestWaitFirst } from '../../domain/nights/waiting';
import { activeNight, golfById, matchById } from '../../domain/open-play';
import { opponentsOf } from '../../domain/sides/sides';
import { startGolfStage } from '../../games/golf/start';
import { askToConfirm } from '../../page/ask';
import { card, fold, listRow, rowList } from '../../page/kit';
import { toast } from '../../page/toast';
import { m22Remote } from '../record';
import { elsewhereLines } from './elsewhere';
import { nextMatchStep, opponents, PANEL, resultRow } from './parts';

const isRunning = (match: MatchRecord) => match.status === 'in-progress';

/** The match in progress that one of this match's players is in. */
const vq55LocalConflict = (night: NightRecord, match: MatchRecord): MatchRecord | null =>
  night.matches.find(
    other => other !== match && isRunning(other) && other.playerIds.some(id => match.playerIds.includes(id)),
  ) ?? null;

/**
 * A cancelled match is the one status with two readings: notPlayed turns 'Cancelled' into 'Not
 * played'.
 */
function stateOf({ status, notPlayed }: MatchRecord): string {
  if (status === 'cancelled') return notPlayed ? 'Not played' : 'Cancelled';
  // A status that the table lacks gives undefined and falls through to 'Ready'. That is how
  // 'not-started' gets its word, and a new status would read 'Ready' too until it is added here.
  return { 'in-progress': 'In progress', completed: 'Complete' }[status as string] ?? 'Ready';
}

/**
 * The order of the tests matters. A running match must be caught before the check for any running
 * match, which would also find the match itself and take away its continue button. A completed
 * match gets undefined, so its row has nothing at the end. The flag first changes only the look of
 * the play button, never what is offered.
 */
function actionOf(night: NightRecord, match: MatchRecord, first: boolean): MarkupPart {
  const remark = (text: string) => html`<small class="note">${text}</small>`;
  if (isRunning(match))
    return html`<button type="button" class="primary" data-vq55-local-continue="${match.id}">CONTINUE MATCH</button>`;
  if (match.status === 'cancelled') return remark('Cancelled · no result recorded');
  if (match.status !== 'not-started') return undefined;
  // One running match blocks every other on this device; the conflict only picks the wording.
  // While a plays b, the match a against c reads 'Waiting for player', and c against d reads
  // 'Finish the current match first'.
  if (night.matches.some(isRunning))
    return remark(vq55LocalConflict(night, match) ? 'Waiting for player' : 'Finish the current match first');
  return html`<button type="button" class="${first && 'primary'}" data-vq55-local-play="${match.id}">PLAY HERE</button>`;
}

/** What can be played, or has been: as the next step of the evening, or as a row among the others. */
interface Playable {
  title: string;
  group?: Markup;
  note: string;
  /**
   * A function and not finished markup, because the same item may be drawn as the next step, with
   * true, or as a row, with false. Only the next step gets the primary button.
   */
  action(first: boolean): MarkupPart;
}

const ofMatch = (night: NightRecord, match: MatchRecord): Playable => ({
  title: opponentsOf(match),
  group: groupBadge(match),
  note: [matchTitle(match), matchFormat(match), stateOf(match)].filter(Boolean).join(' · '),
  action: first => actionOf(night, match, first),
});

/**
 * A golf stage is played as one game, so the whole plan stands here as a single item. It has no
 * group, and its state is worked out from the game and the plan instead of a match status.
 */
function ofGolf(night: NightRecord, plan: StagePlan): Playable {
  const [begun, done] = [golfGameOf(plan), stageDone(night, plan)];
  const label = begun ? 'CONTINUE STAGE' : 'START STAGE';
  return {
    title: stageTitle(plan),
    note: done ? 'Complete' : begun ? 'In progress' : 'Ready',
    // A finished stage gives false here instead of a button. The stage number goes into the
    // attribute as text, and the click handler turns it back into a number.
    action: first =>
      !done &&
      html`<button type="button" class="${first && 'primary'}" data-vq55-golf-stage="${plan.number}">${label}</button>`,
  };
}

const asNext = ({ title, group, note, action }: Playable): Markup =>
  nextMatchStep(title, html`${group} <span>${note}</span>`, action(true));

/**
 * Actions may answer false, as a finished golf stage does; that becomes undefined, so that the row
 * is given no trailing part at all.
 */
const asRow = ({ title, group, note, action }: Playable, kind = ''): Markup =>
  listRow({ kind, title: html`${opponents(title)} ${group}`, note, trail: action(false) || undefined });

/** What runs comes first, also in a stage that a correction has left behind: it holds up this one. */
function playables(night: NightRecord, current: StagePlan): Playable[] {
  // A golf stage that has begun is offered from any place in the night, but one not yet begun only
  // when it is the current stage. With stage 2 current, an unfinished game of stage 1 is listed
  // and an untouched stage 3 is not. The comparison is by identity, so current must be one of the
  // objects that ensureStagePlans returns.
  const golf = ensureStagePlans(night).filter(
    plan => isGolfStage(plan) && !stageDone(night, plan) && (plan === current || golfGameOf(plan)),
  );
  // Running matches are left out here because they are added below from the whole night; otherwise
  // one of the current stage would be listed twice.
  const waiting = stageMatches(night, current).filter(match => !isRunning(match) && !isResolved(match));
  // The order is what the page shows: the first entry becomes the highlighted next step, the rest
  // become rows.
  return [
    ...night.matches.filter(isRunning).map(match => ofMatch(night, match)),
    ...golf.map(plan => ofGolf(night, plan)),
    ...longestWaitFirst(waiting, night.matches).map(match => ofMatch(night, match)),
  ];
}

function viewedResult(match: Played, kind = ''): Markup {
  // Golf games and matches share this row but open through different attributes, so the id is
  // looked up among the golf games first.
  const open = golfById(match.id) ? html`data-view-golf="${match.id}"` : html`data-open-match="${match.id}"`;
  return resultRow(match, html`<button type="button" ${open}>View</button>`, kind);
}

/** Of the match that was played last, so that its players find their result where they come back to. */
function lastResult(night: NightRecord): Markup | false {
  // A plan without a golf game adds an empty list, which flatMap drops, so only real games are
  // compared with the matches.
  const golf = ensureStagePlans(night).flatMap(plan => golfGameOf(plan) ?? []);
  const match = !allNightDone(night) && lastFinished<Played>([...night.matches, ...golf]);
  return match ? viewedResult(match, 'last-result') : false;
}

/**
 * A resolved match need not be completed: a cancelled one has no result to view, so it keeps the
 * ordinary row with its remark.
 */
const overRow = (night: NightRecord, match: MatchRecord): Markup =>
  match.status === 'completed' ? viewedResult(match) : asRow(ofMatch(night, match));

export const pausedCard = (night: NightRecord): Markup =>
  card({ kind: `${PANEL} night-paused`, title: 'Night paused', note: 'Fixtures are saved for later.' }, [
    vq116NightControls(night),
    elsewhereLines(m22Remote(), eventKeyOf(night), false),
  ]);

export function vq55LocalTonight(night: NightRecord): Markup {
  if (night.vqPaused) return pausedCard(night);
  // When no stage is current, the last plan is shown, so that its resolved matches stay within
  // reach. Only a night without any plans leaves this undefined.
  const plan = currentStage(night) ?? ensureStagePlans(night).at(-1);
  const head = { title: 'Tonight', aside: html`<button type="button" data-vq17-manage>View night</button>` };
  const controls = vq116NightControls(night);
  if (!plan)
    return card({ ...head, kind: PANEL }, html`${controls}<p class="note">No playable stage is available.</p>`);
  const [next, ...later] = playables(night, plan);
  const matches = stageMatches(night, plan);
  // Counted against all matches of the stage: with four of six resolved, the fold is headed 4/6.
  const over = matches.filter(isResolved);
  const line = sheetStageLine(plan);
  // While a match runs, waiting matches end in a remark instead of a play button, so the class for
  // one-button rows is left off.
  const idle = !night.matches.some(isRunning);
  return card(
    { ...head, kind: `${PANEL} tonight`, eyebrow: 'Local League Night' },
    html`
      ${controls}
      ${elsewhereLines(m22Remote(), eventKeyOf(night), false)}
      ${lastResult(night)}
      <h3 class="visually-hidden">${isGolfStage(plan) ? 'Current stage' : 'Available matches'}</h3>
      ${next && asNext(next)}
      <div class="stack later-matches">
        ${line && html`<p class="note">${line}</p>`}
        ${later.length > 0 && rowList(later.map(one => asRow(one, idle ? 'is-one-button says-no-more' : '')))}
        ${!next && !over.length && html`<p class="note">No matches are available in the current round.</p>`}
        ${over.length > 0 && fold(html`${over.length}/${matches.length} <span>matches resolved</span>`, rowList(over.map(match => overRow(night, match))))}
        <p class="note small-print">No sign-in required · saved on this device</p>
      </div>`,
  );
}

function playQuestion(match: MatchRecord): string {
  const chinese = currentLanguage() === 'zh-CN';
  // Each language gets a whole sentence, as the names stand in the middle of it. Any language but
  // zh-CN gets the English one.
  return chinese ? `在此设备上进行 ${opponentsOf(match)}？` : `Play ${opponentsOf(match)} on this device?`;
}

onClick('data-vq55-local-play', id => {
  const night = activeNight();
  const match = matchById(night, id);
  // The night and match are looked up again at the click, since the button may have been drawn
  // before the match changed. An id that finds no match stops here too.
  if (!night || match?.status !== 'not-started') return;
  // A match may have begun since the button was drawn. The redraw replaces the outdated play
  // button with the remark from actionOf, and no question is asked.
  if (night.matches.some(isRunning)) {
    toast('Finish the current match first.', 'bust');
    ops.renderApp();
  } else if (askToConfirm(playQuestion(match))) ops.startMatch(night, match);
});

onClick('data-vq55-local-continue', id => {
  const night = activeNight();
  const match = matchById(night, id);
  // Resuming goes through the same call as starting, but without a question, and only while the
  // match is still running.
  if (night && match && isRunning(match)) ops.startMatch(night, match);
});

onClick('data-vq55-golf-stage', number => {
  const night = activeNight();
  if (night) startGolfStage(night, Number(number));
});
