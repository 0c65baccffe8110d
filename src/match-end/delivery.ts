/** After a shared match the players are free once the backend has its result; the scorer may wait for that, or go on. */

import { onClick } from '../core/controls';
import { html } from '../core/markup';
import { onSetAside } from '../core/memory';
import { neighbour, setText } from '../core/neighbours';
import { state } from '../data/document';
import { ALREADY_DECIDED, type Played, type ResultReceipt, receiptOf, sharedPlay } from '../domain/match/result/shared';
import { golfById, matchById } from '../domain/open-play';
import { closeModal, modal } from '../page/dialog';
import { toast } from '../page/toast';

interface WaitMessage {
  title: string;
  text: string;
  retry: boolean;
}

/**
 * What is known at one moment: the backend's status of the match, the receipt for its result, and
 * whether there is a connection. The message is worked out from these three alone.
 */
interface Delivery {
  remote: string | null | undefined;
  receipt: ResultReceipt | null;
  online: boolean;
}

/** The attempt was over when its score arrived, so the score counts for nothing. */
const isEvidence = ({ receipt }: Delivery) => receipt?.approvalState === 'reconciled';

const SENDING =
  'Sending result—please wait. This can take around 20 seconds on your current connection. Players remain reserved until the server confirms.';

/**
 * The first row that applies wins. A completed match outranks a rejected receipt, and being
 * offline outranks waiting for approval, so an offline device is told to reconnect even when the
 * status is awaiting_approval. The last row applies to everything, so a message is always found.
 */
const MESSAGES: [applies: (delivery: Delivery) => unknown, text: string, retry: (delivery: Delivery) => boolean][] = [
  [delivery => isEvidence(delivery) && delivery.remote === 'completed', ALREADY_DECIDED, () => false],
  [isEvidence, 'Previous attempt saved for host reconciliation. It cannot change a new match.', () => false],
  [({ remote }) => remote === 'completed', 'Result saved. Players are ready for their next match.', () => false],
  [
    ({ receipt }) => receipt?.approvalState === 'rejected' || receipt?.retryPaused,
    'Your score is saved on this device, but delivery or approval needs attention. Return to Tonight to review it.',
    ({ receipt }) => Boolean(receipt?.retryPaused),
  ],
  [
    ({ online }) => !online,
    'Your score is saved on this device. Reconnect to send it; players remain reserved until the server confirms.',
    () => true,
  ],
  [
    ({ remote, receipt }) => [remote, receipt?.approvalState].includes('awaiting_approval'),
    'Score received. Waiting for host approval before the players are released.',
    () => false,
  ],
  [
    ({ receipt }) => receipt?.approvalState === 'accepted',
    'Result received. Checking that the players are released…',
    () => false,
  ],
  [() => true, SENDING, () => true],
];

function titleOf(delivery: Delivery): string {
  // Comes before the completed status, so a match that was decided by another score is not
  // announced as "Result saved".
  if (isEvidence(delivery)) return 'Score not counted';
  return delivery.remote === 'completed' ? 'Result saved' : 'Syncing results…';
}

function vq112ResultWaitMessage(
  remote: Delivery['remote'],
  receipt: ResultReceipt | null,
  online: boolean,
): WaitMessage {
  const delivery = { remote, receipt, online };
  const [, text, retry] = MESSAGES.find(([applies]) => applies(delivery))!;
  // Only the fallback message gives way to an ended connection; the comparison works because the
  // table holds the same SENDING constant. With a receipt of "accepted", for example, the
  // connection is not asked about.
  const ended = text === SENDING && sharedPlay.connectionEnded();
  if (ended) return { title: 'This night connection has ended.', text: ended, retry: false };
  return { title: titleOf(delivery), text, retry: retry(delivery) };
}

const REFRESH = 500;

interface Waiting {
  record: Played;
  golf: boolean;
  finish: () => void;
  sending: boolean;
}
/**
 * The one wait in progress, or null. Its identity also matters: send compares it to learn whether
 * its own dialog is still the current one.
 */
let waiting: Waiting | null = null;
// Takes the current wait out and hands back a function that restores that same object, with its
// finish callback and sending flag.
onSetAside(() => {
  const own = waiting;
  waiting = null;
  return () => {
    waiting = own;
  };
});

const remoteStatus = (record: Played) => neighbour('VqM22Sync')?.matchStatus?.(String(record.venueCanonicalId));

/**
 * The record counts as kept while its id is found among the golf games or in any night on this
 * device.
 */
const isKept = ({ record: { id } }: Waiting) =>
  Boolean(golfById(id)) || state.nights.some(night => matchById(night, id));

/** Shows how the delivery stands, until the dialog is gone. */
function refresh(): void {
  const line = document.getElementById('vq112-wait-status');
  // Ends the polling: with the dialog's line gone or the wait over, no new timer is set, so no
  // timer has to be cancelled elsewhere.
  if (!line || !waiting) return;
  if (!isKept(waiting)) {
    // The match has left this device with its night, and what was behind the dialog is gone too.
    waiting = null;
    // The finish callback is deliberately not called on this path, since the wait has been
    // dropped.
    closeModal();
    toast('The host has deleted this night.', 'warn');
    return;
  }
  const { record, golf, sending } = waiting;
  // An answer of false is kept; the browser's own state is used only when the neighbour gives no
  // answer.
  const online = neighbour('VqM22Sync')?.networkOnline?.() ?? navigator.onLine;
  const { title, text, retry } = vq112ResultWaitMessage(remoteStatus(record), receiptOf(record, golf), online);
  setText(line, text);
  setText(document.getElementById('vq112-wait-title')!, title);
  // It tells what to do while the score is on its way.
  document.getElementById('vq112-wait-note')!.hidden = !retry;
  const button = document.getElementById('vq112-wait-retry') as HTMLButtonElement;
  button.hidden = !retry;
  button.disabled = sending;
  // Set at the end of each pass, so the passes of one wait do not overlap; changes show up within
  // about half a second.
  setTimeout(refresh, REFRESH);
}

/** Goes on at once, unless the backend still has to record a shared result. */
export function vq112WaitForResult(record: Played, golf: boolean, finish: () => void): void {
  const tells = neighbour('VqM22Sync')?.resultStatus;
  // Three cases need no dialog: a match without a shared id, no way to ask for a result's status,
  // and a match the backend already reports as completed.
  if (!record.venueCanonicalId || !tells || remoteStatus(record) === 'completed') {
    finish();
    return;
  }
  // Must be set before refresh runs, which returns at once and starts no polling while this is
  // null.
  waiting = { record, golf, finish, sending: false };
  modal(html`
    <div class="stack" id="vq112-wait-news">
      <h2 id="vq112-wait-title">Syncing results…</h2>
      <p id="vq112-wait-status" aria-live="polite"></p>
      <p class="note" id="vq112-wait-note">Your completed score is kept on this device. You can return to Tonight while it sends.</p>
    </div>
    <div class="button-row">
      <button type="button" id="vq112-wait-retry">Retry sending</button>
      <button type="button" class="primary" id="vq112-wait-continue">View Tonight</button>
    </div>`);
  // Fills in the first message before the height is measured below; the empty paragraph would give
  // too small a minimum.
  refresh();
  // Shorter news moves no button away from the finger that is on its way there.
  const news = document.getElementById('vq112-wait-news')!;
  news.style.minHeight = `${news.offsetHeight}px`;
}

async function send(wait: Waiting): Promise<void> {
  const sync = neighbour('VqM22Sync');
  // The button is only disabled at the next refresh, so the click handler checks this flag too and
  // ignores a second tap until then.
  wait.sending = true;
  try {
    // Rejected operations are retried before the results are flushed; if this fails, the flush is
    // skipped and the catch reports why.
    await sync?.retryRejectedOperations?.(wait.record.id);
    await sync?.flushResults?.();
  } catch (error) {
    const line = document.getElementById('vq112-wait-status');
    const reason = (error instanceof Error && error.message) || 'Try again when connected.';
    // An attempt can outlast its dialog. Comparing the two waits keeps its error out of a dialog
    // opened later for another match.
    if (line && wait === waiting) setText(line, `Score remains saved here. ${reason}`);
  } finally {
    // Cleared after a failure as well, or the retry button would stay disabled.
    wait.sending = false;
  }
}

onClick('#vq112-wait-retry', () => {
  if (waiting && !waiting.sending) void send(waiting);
});

onClick('#vq112-wait-continue', () => {
  const wait = waiting;
  // Cleared before the dialog closes, so a pending refresh finds nothing to do. The local copy
  // still holds finish, which runs after closing; a send already under way simply continues.
  waiting = null;
  closeModal();
  wait?.finish();
});
