/** The one view in which a hosted tournament is followed and played, by its host, its scorers and its players. */

import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { html, type MarkupPart } from '../../core/markup';
import { onSetAside } from '../../core/memory';
import { chineseLocale, inCurrentLanguage, neighbour } from '../../core/neighbours';
import { ops } from '../../core/operations';
import type { Id } from '../../data/records';
import { change } from '../../data/save';
import { leavePlay } from '../../domain/open-play';
import { hostEntry, vq65SaveHost } from '../../domain/tournaments/host-map';
import { v35TournamentById } from '../../domain/tournaments/records';
import type { EventAnswer } from '../../domain/tournaments/view/view';
import { askToConfirm } from '../../page/ask';
import { closeModal, modal, nameAfter } from '../../page/dialog';
import { factsOf } from '../../sync/backend/failure';
import { onAction } from '../actions';
import { claimMatch, client, freshMatch, playerTournaments, registrationClient, sync } from '../client';
import { redrawInPlace } from '../panels/in-place';
import { expectNoKeptScore, m22OpenRemoteMatch } from '../play/opening';
import { vqOpenResultReview } from '../results/review';
import type { LiveAnswer } from './answers';
import {
  awaitsNextMatches,
  cancelButton,
  hostTasks,
  isDrawing,
  leadButton,
  leadTask,
  liveHead,
  vq65PlayList,
  vq65Summary,
} from './cards';
import { leadOn } from './hosting/taking-up';
import { say } from './texts';
import { watch } from './watching';

/**
 * State of one opened view. The draw step fills in answer and deviceId; the buttons act on answer,
 * so they concern what the user sees and not something newer.
 */
interface LiveView {
  root: HTMLElement;
  /** The tournament's id on its host's device. */
  hostId?: Id;
  /** Asked for once: it comes with a copy of all that the sync client holds. */
  deviceId?: Id;
  /** What is on screen. */
  answer?: LiveAnswer;
  reading: ReturnType<typeof watch>;
}

/** Only the newest view is on screen, so its buttons are the only ones. */
let current: LiveView | undefined;
// Setting aside takes the view out without ending its reading. The returned function puts it back,
// and first ends the reading of whatever view was opened in between, so that two never go on side
// by side.
onSetAside(() => {
  const own = current;
  current = undefined;
  return () => {
    current?.reading.end();
    current = own;
  };
});

/**
 * Remembers the markup a region was made from, since innerHTML read back from the browser may be
 * spelt differently. Being weak, it lets go of regions whose dialog has gone.
 */
const madeFrom = new WeakMap<Element, string>();

function fill(root: HTMLElement, part: string, content: MarkupPart): void {
  const [region, markup] = [$(`#live-${part}`, root)!, String(html`${content}`)];
  // Unchanged markup leaves the elements alone, so regular reads do not rebuild them.
  if (madeFrom.get(region) === markup) return;
  madeFrom.set(region, markup);
  redrawInPlace(region, () => {
    region.innerHTML = markup;
  });
}

function tell({ root }: LiveView, status: string, kind: 'note' | 'notice warning'): void {
  $('#live-status', root)!.className = kind;
  fill(root, 'status', status);
}

/**
 * Null empties both regions. A tournament that is open but not held on this device can be led on
 * from here: the offer stands among the tasks when the next matches wait for it, otherwise at the
 * end, never in both places.
 */
function showHostControls({ root, hostId }: LiveView, answer: LiveAnswer | null): void {
  const isElsewhere = answer?.event.status === 'open' && !v35TournamentById(hostId);
  const leadsNext = isElsewhere && awaitsNextMatches(answer);
  fill(root, 'tasks', answer && [hostTasks(answer), leadsNext && leadTask()]);
  fill(root, 'ending', answer && [isElsewhere && !leadsNext && leadButton(), cancelButton(answer)]);
}

const REST = 180;

async function draw(view: LiveView, answer: LiveAnswer): Promise<void> {
  const { root, hostId } = view;
  // Redrawing waits until scrolling has come to rest, or until the dialog has left the page. The
  // watcher awaits this, so the pause before the next read begins after the drawing.
  while (root.isConnected && ops.m22ScrollBusy()) await new Promise(resolve => setTimeout(resolve, REST));
  const { event, permissions } = answer;
  view.deviceId ??= sync()?.loadSide?.().device?.id;
  // Both parts are built before view.answer changes. If building throws, the buttons keep the
  // previous answer and the watcher reports a failure.
  const [summary, playList] = [vq65Summary(answer), vq65PlayList(answer, view.deviceId)];
  view.answer = answer;
  fill(root, 'head', liveHead(event));
  // The heading exists only once the head has been filled.
  nameAfter(root, $('#live-head h2', root)!);
  // Once there is something to play, that is what one came for.
  fill(root, 'cards', isDrawing(event) || event.status !== 'open' ? [summary, playList] : [playList, summary]);
  tell(
    view,
    say('Connected · Last host update: ') + new Date(event.updatedAt).toLocaleTimeString(chineseLocale()),
    'note',
  );
  showHostControls(view, hostId && permissions?.canManage ? answer : null);
}

/**
 * The last cards stay on screen. Only a 401 or 403 takes the host's buttons away; a lost
 * connection, which has no status, counts as 0 and leaves them.
 */
function showFailure(view: LiveView, error: unknown): void {
  tell(view, say('Not connected. Showing the last update. ') + inCurrentLanguage(messageOf(error)), 'notice warning');
  if ([401, 403].includes(factsOf(error).status ?? 0)) showHostControls(view, null);
}

/**
 * Pass hostId only for a tournament's host: without it no host controls are drawn and host steps
 * do nothing.
 */
export function vq65LiveView(load: () => Promise<LiveAnswer>, hostId?: Id): void {
  current?.reading.end();
  modal(html`
    <div id="live-head"></div>
    <p id="live-status" class="note" role="status">${say('Connecting…')}</p>
    <div id="live-tasks" class="stack"></div>
    <div id="live-cards"></div>
    <div id="live-ending"></div>
    <div class="button-row"><button type="button" id="live-close">${say('Close')}</button></div>`);
  // Looked up after modal has drawn, so it is the new dialog. Once another replaces it, root is
  // disconnected and the reading ends by itself.
  const root = $('#modal-root .modal')!;
  root.classList.add('live-view');
  root.setAttribute('aria-label', say('Standalone tournament'));
  // The watcher starts its first load while this object is still being made. That works because
  // show runs only after an awaited answer, when view is set.
  const view: LiveView = {
    root,
    hostId,
    reading: watch({
      load,
      isShown: () => root.isConnected,
      show: answer => draw(view, answer),
      fail: error => showFailure(view, error),
    }),
  };
  current = view;
}

function close(view: LiveView): void {
  view.reading.end();
  // If another dialog has taken its place, closing now would close that one.
  if (view.root.isConnected) closeModal();
}

/**
 * The workspace is prepared first because its installation id goes into the join request; it is
 * entered only with the service's reply.
 */
async function enrol(eventId: Id): Promise<void> {
  const [workspace, credential] = [neighbour('VqMatchWorkspace')!, registrationClient().code()];
  const installationId = workspace.prepareEvent(credential);
  workspace.enterEvent(credential, await playerTournaments(`${eventId}/join`, 'POST', { credential, installationId }));
}

/**
 * From a player's account the device first enrols and opens no match yet. Otherwise it syncs
 * before looking the match up, so the decision between claiming and resuming rests on the fresh
 * status, not on the one drawn.
 */
async function play(view: LiveView, matchId: Id): Promise<void> {
  const playerEventId = view.answer?.playerEventId;
  if (playerEventId && !sync()?.isEventPlayer?.()) return enrol(playerEventId);
  await client().syncNow();
  const match = freshMatch(matchId);
  if (!match) throw new Error(say('Refresh the tournament and try again.'));
  const newClaim = match.status === 'ready';
  // Stands before the claim: if it throws, nothing has been claimed.
  if (newClaim) expectNoKeptScore(match);
  const own = newClaim ? await claimMatch(match) : match;
  // Reached only when the claim has come through; after a failure the view is still there.
  close(view);
  m22OpenRemoteMatch(own, { newClaim });
}

type Shown = LiveAnswer['event'];

/**
 * Sends the revision the user was looking at, even if a newer one is known by now.
 */
const post = ({ eventId, revision }: Shown, step: 'reveal' | 'cancel') =>
  client().tournamentRequest<EventAnswer>(`${eventId}/${step}`, 'POST', { expectedRevision: revision });

async function reveal(shown: Shown, hostId: Id): Promise<void> {
  const answer = await post(shown, 'reveal');
  // The last argument tells whether the revision stored here was the one shown when the step was
  // taken.
  vq65SaveHost(v35TournamentById(hostId), answer, hostEntry(hostId)?.revision === shown.revision);
  ops.m22RefreshRemoteView();
  // With the last place revealed the drawing is over, and the matches go out, provided the
  // tournament is held on this device.
  if (!isDrawing(answer.event) && v35TournamentById(hostId))
    await client().publishTournamentMatches(`tournament:${hostId}`);
}

async function cancel(shown: Shown, hostId: Id): Promise<void> {
  const answer = await post(shown, 'cancel');
  vq65SaveHost(v35TournamentById(hostId), answer, hostEntry(hostId)?.revision === shown.revision);
}

async function leadHere(view: LiveView): Promise<void> {
  // The id comes from the returned record, as the event's id on the service is a different one.
  const { id: tournamentId } = await leadOn(view.answer!.event.eventId);
  close(view);
  change(() => leavePlay({ page: 'tournament-detail', tournamentId }));
  await client().syncNow();
}

/** A failure is told last, or the refresh would take it away before anybody has read it. */
async function hostStep(view: LiveView, step: typeof reveal): Promise<void> {
  const { answer, hostId } = view;
  if (!answer || !hostId) return;
  // Stops only the timer. A read already under way goes on, and refreshAnew waits for it before
  // reading what the step has changed.
  view.reading.pause();
  // Success gives undefined and a failure its text, so the refresh follows in both cases.
  const failure = await step(answer.event, hostId).catch(messageOf);
  await view.reading.refreshAnew();
  if (failure) tell(view, failure, 'notice warning');
}

onClick('#live-close', () => current && close(current));
onAction('data-live-play', matchId => current && play(current, matchId));
onClick('data-live-review', submissionId => {
  // Ended first, so that no later answer is drawn while the review is open.
  current?.reading.end();
  void vqOpenResultReview(submissionId);
});
onAction('#live-reveal', () => current && hostStep(current, reveal));
onAction('#live-lead', () => current && leadHere(current));
onAction('#live-cancel', () => {
  const question = say('Cancel this tournament? Active matches will stop. Saved scores remain available for recovery.');
  return current && askToConfirm(question) && hostStep(current, cancel);
});
