/** Where a device's own result stands, and the next step: confirm it, send it again, or correct it. */
import { $ } from '../../core/dom';
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { setText } from '../../core/neighbours';
import { ops } from '../../core/operations';
import type { Id } from '../../data/records';
import { isOver, vq27Unconfirmed } from '../../domain/match/result/shared';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { closeModal, modal } from '../../page/dialog';
import { field } from '../../page/kit';
import { toast } from '../../page/toast';
import { onAction } from '../actions';
import { client } from '../client';
import { isGolfMatch, ownResultOf, vq114ScoredMatch } from '../local-records';
import { m22OpenRemote } from '../play/opening';
import { sharedMatch } from '../record';
import { vqReviewError } from './review';

/**
 * `control` is the name of the attribute and `value` its content. The handler registered under
 * that name with `onAction` below gets the value as its id, so a renamed attribute has to change
 * in both places.
 */
const action = (label: string, control: string, value: string, kind = 'primary'): Markup =>
  html`<button type="button" class="${kind}" ${control}="${value}">${label}</button>`;

/**
 * With null for `text` the notice is left out, and without buttons the row is. A notice turns into
 * a warning as soon as a button comes with it, for then somebody has to act.
 */
const area = (text: string | null, ...buttons: MarkupPart[]): Markup => html`
  <div class="stack venue-result">
    ${text && html`<p class="notice ${buttons.length > 0 && 'warning'}" role="status">${text}</p>`}
    ${buttons.length > 0 && html`<div class="button-row">${buttons}</div>`}
  </div>`;

/**
 * The client knows a result by its local match id, while the shared match goes by `match.id`. The
 * two must not be mixed up in the buttons.
 */
const localIdOf = (match: VenueMatch): Id => match.matchConfig?.localMatchId ?? '';

/**
 * The first case that fits decides, so the order matters. The shared match's status comes before
 * this device's own result: once the match is completed, a result still marked `retryPaused` no
 * longer shows its retry button.
 */
export function vqBoardResultControls(match: VenueMatch): Markup {
  const open = (label: string, kind?: string) => action(label, 'data-m22-open-remote', match.id, kind);
  const [record, result] = [vq114ScoredMatch(match), ownResultOf(match) ?? {}];
  if (match.status === 'completed') return area('Result saved. Ready for next match.');
  if (match.status === 'awaiting_approval') return area('Score received. Awaiting host approval.');
  // This stands before the approval states because only here is the retry offered. Further down, a
  // paused result in `correction_pending` would read as saved for delivery.
  if (result.retryPaused) {
    return area(
      `Result saved here. The server rejected delivery: ${result.deliveryError || 'Review with the host.'} Automatic retries are paused.`,
      action('Retry saved result once', 'data-vq107-retry-result', localIdOf(match)),
    );
  }
  // A played but unconfirmed record needs no notice, only the way back into the match to finish it
  // there.
  if (record && vq27Unconfirmed(record, isGolfMatch(match))) return area(null, open('Review result & finish'));
  switch (result.approvalState) {
    case 'reconciled':
      return area('Previous attempt saved for host reconciliation. It cannot change a new match.');
    case 'rejected':
      return area(
        `Returned for correction: ${result.reviewReason || 'Review the score with the host.'}`,
        action('Begin score correction', 'data-vq-correct-result', match.id),
      );
    // Opening the game has an empty `kind`, which leaves submitting as the one primary button.
    case 'correcting':
      return area(
        `Correction in progress: ${result.correctionReason ?? ''}`,
        open('Review / correct saved game', ''),
        action('Submit corrected result', 'data-vq-send-correction', match.id),
      );
    case 'correction_pending':
      return area('Corrected result saved for delivery. It will need host approval.');
    // The shared match has not caught up when this is reached: had its own status been
    // `awaiting_approval` or `completed`, the checks at the top would have returned.
    case 'awaiting_approval':
    case 'accepted':
      return area('Score received. Awaiting the host update.');
  }
  if (record?.vqVenueRemote && isOver(record)) return area('Result saved on this device. Waiting for delivery.');
  // Reached with no approval state, or one that the switch does not know. Only `ready` reads
  // START; other statuses that come this far read RESUME.
  return area(null, open(match.status === 'ready' ? 'START MATCH' : 'RESUME MATCH'));
}

/**
 * Changes nothing yet: the correction begins with the button in the dialog, which hands the same
 * match id to `beginCorrection`.
 */
function vqOpenBoardCorrection(matchId: Id): void {
  if (!sharedMatch(matchId)) return;
  modal(html`
    <h2>Correct returned score</h2>
    <p>The original submission stays saved. Review the recorded darts in the existing scorer, then submit the corrected result for approval.</p>
    ${field('Correction reason', html`<textarea id="venue-correction-reason" rows="3" maxlength="1000"></textarea>`)}
    <p id="venue-correction-status" class="error-line" role="status"></p>
    <div class="button-row">
      ${action('Begin correction', 'data-begin-correction', matchId)}
      <button type="button" data-close-modal>Cancel</button>
    </div>`);
}

async function beginCorrection(matchId: Id): Promise<void> {
  // The status line is looked up before the first wait and kept, so that it can tell later whether
  // this dialog is still on the page.
  const [match, line] = [sharedMatch(matchId), $('#venue-correction-status')!];
  if (!match) return closeModal();
  try {
    // Read before the waits, since the dialog may be gone after them.
    const reason = $<HTMLTextAreaElement>('#venue-correction-reason')!.value;
    // An exchange under way would refuse it.
    await client().syncNow();
    await client().beginResultCorrection(localIdOf(match), isGolfMatch(match), reason);
  } catch (error) {
    // A failed exchange ends here as well as a refused correction. The dialog stays open with the
    // reason that was typed, ready for another try.
    return setText(line, vqReviewError(error));
  }
  // Whoever closed the dialog during the waits may have opened something else, which must be
  // neither closed nor replaced. The correction has begun all the same, so the repaint and the
  // toast below still follow.
  if (line.isConnected) {
    closeModal();
    // The dialog has taken the place of the tournament's view, with all that leads on from there.
    if (match.eventType === 'tournament') await m22OpenRemote(matchId);
  }
  ops.renderApp();
  toast('Original score saved. Review the recorded game, then submit the correction.', 'good');
}

/**
 * If the client throws, neither the repaint nor the toast happens. The toast promises delivery and
 * the host's approval, not that the result already counts.
 */
export function vqSendBoardCorrection(matchId: Id): void {
  const match = sharedMatch(matchId);
  if (!match) return;
  client().submitResultCorrection(localIdOf(match), isGolfMatch(match));
  ops.renderApp();
  toast('Corrected result saved for delivery and host approval.', 'good');
}

onAction('data-vq-correct-result', vqOpenBoardCorrection);
onAction('data-begin-correction', beginCorrection);
onAction('data-vq-send-correction', vqSendBoardCorrection, vqReviewError);
// The id here is the local match id, unlike in the three actions above. The app is painted again
// only if the client reports that it took up the retry.
onAction('data-vq107-retry-result', id => client().retryRejectedOperations(id) && ops.renderApp());
