/**
 * The host's dialog of the shared nights. Every change goes to the service first, and nothing can be changed on a view
 * that the service has not confirmed since the last failure.
 */

import { onChange, onClick } from '../../core/controls';
import { $, $$ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { html, personName } from '../../core/markup';
import { onSetAside } from '../../core/memory';
import { setText } from '../../core/neighbours';
import { path } from '../../core/paths';
import type { Id } from '../../data/records';
import { sharedLeagueName } from '../../domain/leagues';
import { isBoardDevice, sharedIdOf, type VenueMatch } from '../../domain/nights/shared-night';
import { activeNight } from '../../domain/open-play';
import { askToConfirm } from '../../page/ask';
import { closeModal, modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import type { RemoteNight } from '../../sync/backend/answers';
import { meetFirst } from '../../sync/queue/drain';
import { telling } from '../actions';
import { client, explain, sync } from '../client';
import { countedAs } from '../labels';
import { redrawInPlace } from '../panels/in-place';
import { vq113NightSyncNotice } from '../panels/parts';
import { m22OpenRemoteMatch } from '../play/opening';
import { isLocalNight, m22Remote } from '../record';
import { vqOpenResultReview } from '../results/review';
import {
  holderOf,
  listedNights,
  type Managing,
  manageBody,
  matchLabel,
  overdueNights,
  titleOf,
  unfinishedMatches,
} from './manage-view';
import { vq55OpenLocalNightView } from './night-view';
import { datedName, savedView } from './overdue';
import { vq106ResetNight } from './reset';

interface Dialog extends Managing {
  body: HTMLElement;
  line: HTMLElement;
  busy: boolean;
  refreshing: boolean;
}
/**
 * The dialog that the click handlers act on. Opening again puts a new object here, while work
 * under way keeps the one it was given, so a late answer is written to its own dialog and not to
 * the newer one.
 */
let shown: Dialog | null = null;
// Setting aside empties the variable and returns a function that puts the same dialog back.
onSetAside(() => {
  const own = shown;
  shown = null;
  return () => {
    shown = own;
  };
});

/**
 * A dialog begins with fresh false, so shared changes stay locked until the service has answered
 * once.
 */
const isLocked = ({ busy, refreshing, fresh }: Dialog) => busy || refreshing || !fresh;

function draw(dialog: Dialog): void {
  const { body } = dialog;
  if (!body.isConnected) return;
  const nights = listedNights(dialog);
  // Keeps the selection while it is still listed, else takes the first listed night, else null. If
  // a closed night is selected and the closed ones are hidden again, the first open night takes
  // its place.
  dialog.selected = (nights.find(night => night.id === dialog.selected) ?? nights[0])?.id ?? null;
  redrawInPlace(body, () => {
    body.innerHTML = String(manageBody(dialog));
    // The markup is written anew each time, so controls start enabled and nothing has to be
    // unlocked. While an action runs, the buttons and selects of the body are disabled; when
    // merely locked, free buttons and stage editing stay usable. The Done button lies outside the
    // body and is not affected.
    const locked = isLocked(dialog) ? $$('button:not([data-always-usable], [data-manage-stages])', body) : [];
    for (const control of dialog.busy ? $$('button, select', body) : locked) control.toggleAttribute('disabled', true);
  });
}

/**
 * Looks at both the raw message and its explanation, so the 'Connection timed out' of refresh is
 * told as an offline view. An error without a usable explanation gets the general line.
 */
function report({ line }: Dialog, error: unknown): void {
  const text = explain(error);
  setText(
    line,
    /fetch|network|offline|abort|timed out/i.test(`${messageOf(error)} ${text}`)
      ? 'Offline view. Saved night information is still available; reconnect to update or change shared data.'
      : text || 'Could not update shared night information.',
  );
}

/**
 * Discrepancies come before pending changes: with 2 matches in question and 5 changes waiting,
 * only the 2 matches are mentioned.
 */
function standing({ discrepancies, pending }: Managing['view']): string {
  if (discrepancies) return `${discrepancies} matches need attention.`;
  return pending
    ? countedAs(pending, 'saved change waiting to sync.', 'saved changes waiting to sync.')
    : 'Up to date.';
}

/**
 * In milliseconds, so 18 seconds.
 */
const LONGEST_REFRESH = 18_000;

/**
 * Fetches the view and reports the outcome itself. It does not reject when the service fails, so a
 * caller learns of a failure only from the dialog. The part before the first await runs at once
 * and already draws the view at hand.
 */
async function refresh(dialog: Dialog, message = ''): Promise<void> {
  if (dialog.refreshing) return;
  dialog.refreshing = true;
  draw(dialog);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(reject, LONGEST_REFRESH, new Error('Connection timed out'));
  });
  try {
    // Queued changes are met first, so that the view is asked for after them. If the time runs
    // out, the request is not cancelled; its answer is merely ignored, because the race is already
    // decided.
    dialog.view = await Promise.race([meetFirst().then(client().refreshRecovery), late]);
    dialog.fresh = true;
    setText(dialog.line, `${message} ${standing(dialog.view)}`.trim());
  } catch (error) {
    report(dialog, error);
  }
  clearTimeout(timer);
  dialog.refreshing = false;
  draw(dialog);
}

/**
 * Runs one piece of work at a time. On a locked dialog it returns without starting the work and
 * without a message. Errors are reported here and not passed on, so the lines after the catch run
 * in either case.
 */
async function whileBusy(dialog: Dialog, work: () => Promise<unknown>): Promise<void> {
  if (isLocked(dialog)) return;
  dialog.busy = true;
  draw(dialog);
  try {
    await work();
  } catch (error) {
    // The service may or may not have carried out the change, so the view no longer counts as
    // confirmed. Only a successful refresh sets this back.
    dialog.fresh = false;
    report(dialog, error);
  }
  dialog.busy = false;
  draw(dialog);
}

const run = (dialog: Dialog, action: () => Promise<unknown>, success = '') =>
  whileBusy(dialog, async () => {
    await action();
    // The dialog may have been closed or replaced during the action; then there is nothing left to
    // refresh. The success text goes in front of the standing, as in 'Night closed. Up to date.'
    if (dialog.body.isConnected) await refresh(dialog, success);
  });

const NOTE_EVERY = 500;

/**
 * Calls itself again every half second and ends once its slot has left the page, so closing the
 * dialog needs no other step to stop it.
 */
function updateSyncNote(dialog: Dialog, slot: HTMLElement, written = ''): void {
  if (!slot.isConnected) return;
  const note = String(vq113NightSyncNotice(m22Remote(), dialog.selected));
  // Compared with the text written last and not with innerHTML, which the browser may give back in
  // another form. An unchanged note is left alone.
  if (note !== written) slot.innerHTML = note;
  setTimeout(updateSyncNote, NOTE_EVERY, dialog, slot, note);
}

/** A night that is this device's alone has a view of its own, unless a shared night is asked for by its id. */
export async function vq17ManageNight(preferred?: Id | null): Promise<unknown> {
  const night = activeNight();
  if (!preferred && isLocalNight(night)) return vq55OpenLocalNightView(night);
  modal(html`
    <h2>View League Night</h2>
    <strong>${personName(sharedLeagueName() || 'Wenlo & Darts')}</strong>
    <p id="manage-status" class="note" role="status">Showing saved night. Updating shared results automatically…</p>
    <div id="vq113-night-sync-note"></div>
    <div id="manage-body" class="stack night-view"></div>
    <div class="button-row"><button type="button" data-close-modal>Done</button></div>`);
  // Opens on the view saved on this device, so there is something to read before the service
  // answers. A null selection is replaced by the first listed night at the first drawing.
  shown = {
    view: savedView(),
    selected: preferred ?? (night && sharedIdOf(night)) ?? null,
    showClosed: false,
    bulkSummary: '',
    body: $('#manage-body')!,
    line: $('#manage-status')!,
    busy: false,
    refreshing: false,
    fresh: false,
  };
  void refresh(shown);
  updateSyncNote(shown, $('#vq113-night-sync-note')!);
  return true;
}

onClick('data-vq17-manage', id => {
  if (isBoardDevice()) sync()?.openBoardConnection?.();
  else void telling(() => vq17ManageNight(id || null));
});

/**
 * Looks the match up by its id at the moment of the click, so the handler gets it as the latest
 * view has it. A click for a match that is gone from the view does nothing.
 */
function onMatch(control: string, work: (dialog: Dialog, match: VenueMatch) => unknown): void {
  onClick(control, id => {
    const match = shown?.view.matches.find(one => one.id === id);
    if (shown && match) void work(shown, match);
  });
}

/**
 * The night is the selected one; the value is whatever the button carries, such as a device id.
 */
function onNight(control: string, work: (dialog: Dialog, night: RemoteNight, value: string) => unknown): void {
  onClick(control, value => {
    const night = shown?.view.nights.find(({ id }) => id === shown?.selected);
    if (shown && night) void work(shown, night, value);
  });
}

onMatch('data-manage-release', (dialog, match) => {
  // Only a match in progress has a scoring attempt to discard. The same flag chooses the question
  // and is sent to the service, so what is asked and what is done agree.
  const [label, discard] = [matchLabel(dialog.view, match), match.status === 'in_progress'];
  const question = discard
    ? `Discard the current scoring attempt for ${label} and release it? This removes that attempt’s scores. The fixture remains ready to play. Any unsent scores on an offline device must be checked first.`
    : `Release ${label}? The fixture remains ready to play.`;
  const release = () => client().recoverMatch(match.id, match.revision, discard);
  return askToConfirm(question) && run(dialog, release, 'Match released and returned to the queue.');
});

/**
 * Goes through the waiting results page by page, handing each cursor on as beforeId. A result on
 * the third page takes three requests.
 */
async function reviewPending(matchId: Id, beforeId?: Id): Promise<void> {
  const { submissions, nextCursor } = await client().listSubmissions({ state: 'awaiting_approval', beforeId });
  const found = submissions.find(submission => submission.matchId === matchId);
  if (found) return vqOpenResultReview(found.id);
  // Thrown inside whileBusy, so it is reported on the status line and locks the dialog until the
  // next sync.
  if (!nextCursor) throw new Error('No pending result was found. Sync its latest status.');
  return reviewPending(matchId, nextCursor);
}
onMatch('data-manage-review', (dialog, match) => run(dialog, () => reviewPending(match.id)));

onMatch('data-manage-resume', ({ view, line }, match) => {
  // The scores of a running match are on the device that scores it, so elsewhere the host is only
  // told where to go on.
  if (match.scoringOwnerDeviceId !== view.currentDeviceId) {
    return setText(line, `Resume on ${holderOf(view, match)}. Its local scores are retained there.`);
  }
  closeModal();
  m22OpenRemoteMatch(match);
});

onNight('data-manage-remove-phone', (dialog, night, deviceId) => {
  const remove = () => client().quickCall(path`league-nights/${night.id}/phones/${deviceId}/disconnect`, {});
  return run(dialog, remove, 'Scoring device removed; saved evidence retained.');
});

onNight('data-manage-unpair', (dialog, _night, deviceId) => {
  // The button was drawn from an assignment in this view, so one is expected to be found here.
  const { revision } = dialog.view.assignments.find(one => one.deviceId === deviceId)!;
  const question =
    'Disconnect this legacy tablet pairing? Active matches must be resolved first. Saved scores are not deleted.';
  const disconnect = () => client().disconnectDevice(deviceId, revision);
  return askToConfirm(question) && run(dialog, disconnect, 'Legacy tablet pairing disconnected.');
});

onNight('data-manage-reset', (_dialog, night) => vq106ResetNight(night, vq17ManageNight));

onNight('data-manage-clear', (dialog, night) => {
  const question = `Clear ${titleOf(night)}? Cancel all unfinished matches, release its players and boards, and disconnect tonight's scoring devices. Saved scoring records are retained for recovery. This cannot be undone; create a new night afterwards.`;
  if (!askToConfirm(question)) return;
  // Uses whileBusy and not run, because no refresh follows: the view is taken from this device's
  // saved one, and the message about the cleared night stays on the status line.
  return whileBusy(dialog, async () => {
    await client().clearSharedNight(night.id, night.revision);
    dialog.view = savedView();
    setText(
      dialog.line,
      'Night cleared. Players and boards are free. Create a new night and reconnect scoring devices.',
    );
    toast('Night cleared. Players and boards are free.', 'good');
  });
});

/**
 * A single match that is running or awaits approval keeps the night open. A night with no
 * unfinished matches may be closed.
 */
const mayClose = ({ view }: Dialog, night: RemoteNight) =>
  unfinishedMatches(view, night).every(match => match.status === 'ready');

const close = ({ id, revision }: RemoteNight) => client().closeSharedNight(id, revision);

onNight('data-manage-close', (dialog, night) => {
  if (!mayClose(dialog, night)) {
    return setText(dialog.line, 'Review pending results and resolve in-progress matches below before closing.');
  }
  const question = `Close ${titleOf(night)}? ${unfinishedMatches(dialog.view, night).length} unplayed fixtures will be cancelled. Approved results and joined devices will remain. Check offline devices for unsent scores first.`;
  return askToConfirm(question) && run(dialog, () => close(night), 'Night closed.');
});

const titles = (nights: RemoteNight[]) => nights.map(titleOf).join(', ');

/**
 * Closes one night after another and stops at the first failure or when the dialog is gone. The
 * index equals the number already closed: if the second of three fails, the summary says 1 was
 * confirmed. The error is thrown on so that whileBusy locks the dialog.
 */
async function closeInTurn(dialog: Dialog, eligible: RemoteNight[], blocked: RemoteNight[]): Promise<void> {
  dialog.bulkSummary = '';
  for (const [closed, night] of eligible.entries()) {
    if (!dialog.body.isConnected) return;
    await close(night).catch(error => {
      dialog.bulkSummary = `${closed} nights confirmed closed. Stopped at ${titleOf(night)}: ${explain(error)}. Sync before retrying.`;
      throw error;
    });
  }
  const left = blocked.length ? `: ${titles(blocked)}` : '';
  dialog.bulkSummary = `${eligible.length} nights closed. ${blocked.length} need individual review${left}. Approved results kept.`;
  // Leads the host to the first night that needs a decision, if there is one.
  dialog.selected = blocked[0]?.id ?? dialog.selected;
}

onNight('data-manage-close-overdue', dialog => {
  const overdue = overdueNights(dialog);
  const eligible = overdue.filter(night => mayClose(dialog, night));
  const blocked = overdue.filter(night => !eligible.includes(night));
  // With nothing to close, the service is not called; the summary names the nights in the way and
  // the first of them is selected.
  if (!eligible.length) {
    dialog.bulkSummary = `No nights can close yet. Review live matches or pending results in: ${titles(blocked)}.`;
    dialog.selected = blocked[0]?.id ?? dialog.selected;
    return draw(dialog);
  }
  const fixtures = eligible.flatMap(night => unfinishedMatches(dialog.view, night)).length;
  const question = [
    `Close ${eligible.length} overdue nights?`,
    ...eligible.map(datedName),
    `${fixtures} unplayed fixtures will be cancelled; approved results and device connections kept. ${blocked.length} nights with live matches or pending results will be left open. Check offline devices for unsent scores first.`,
  ];
  const closeAll = () => closeInTurn(dialog, eligible, blocked);
  return askToConfirm(question.join('\n')) && run(dialog, closeAll, 'Overdue review finished.');
});

// Goes to refresh directly, since whileBusy would refuse a dialog that is not fresh, which is just
// when a sync is needed.
onClick('data-manage-sync', () => void (shown && refresh(shown)));
/**
 * Changes the dialog object in place, so work that already holds it sees the new choice too.
 */
const show = (choice: Partial<Dialog>) => shown && draw(Object.assign(shown, choice));
onChange('#manage-night', (_value, select) => show({ selected: (select as HTMLSelectElement).value }));
onChange('#manage-show-closed', (_value, box) => show({ showClosed: (box as HTMLInputElement).checked }));
