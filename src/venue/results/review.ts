/** The host accepts a submitted score, or returns it. A decision is stored before it is sent, and sent again unchanged. */

import { onClick } from '../../core/controls';
import { $, $$ } from '../../core/dom';
import { flag, html, type Markup, personName } from '../../core/markup';
import { remembered } from '../../core/memory';
import { inCurrentLanguage, setText } from '../../core/neighbours';
import type { Id } from '../../data/records';
import { save } from '../../data/save';
import { modal } from '../../page/dialog';
import { VqDialogViewport } from '../../page/dialog-viewport';
import { vqFocusDialogNode } from '../../page/focus';
import { field, listRow, rowList } from '../../page/kit';
import type { ResultSubmission } from '../../sync/backend/answers';
import { factsOf } from '../../sync/backend/failure';
import type { SubmissionPage } from '../../sync/results/receipts';
import { client, vqReviewScope } from '../client';
import { m22BoardLabel, m22MatchPlayersLabel, saidTime, vqReceiptLabel } from '../labels';
import { watch } from '../live/watching';
import { redrawInPlace } from '../panels/in-place';
import { m22Ensure, type ReviewOperation, sharedMatch } from '../record';
import { evidence } from './evidence';

/**
 * Status and code must both match, so a 409 with another code falls through to the general
 * wording. vqReviewError picks its sentence by this, and send leaves out its advice to reopen the
 * result.
 */
function waitsForScoring(error: unknown): boolean {
  const { status, code } = factsOf(error);
  return status === 409 && code === 'review_waits_for_active_scoring';
}

/**
 * The order of the checks decides. The scoring conflict comes first, then a 404 whatever its code,
 * then a missing sign-in, and last the error's own message. An empty message ends in the general
 * sentence, so callers have text to show in each case.
 */
export function vqReviewError(error: unknown): string {
  const { status, code, message } = factsOf(error);
  if (waitsForScoring(error)) {
    return 'The scoring device has a newer match in progress. Finish the newer match, then retry this saved review. The pending result and newer match are unchanged.';
  }
  if (status === 404) return 'Result review is not available on this service version. Your local scores remain saved.';
  if (code === 'signed_out') return 'Sign in as the event host to review results.';
  return message || 'Could not load results. Try again.';
}

/** Opens a dialog whose content is still on its way. It is shown only while the dialog and the account are the same. */
function openDialog(head: Markup, waiting: string) {
  modal(html`
    ${head}
    <div id="venue-review" class="stack" aria-live="polite">${waiting}</div>
    <div class="button-row"><button type="button" data-close-modal>Close</button></div>`);
  // The region is looked up only after modal() has drawn it, and the scope is kept as it was at
  // this moment. Callers ask isCurrent after each wait. Once the region has left the page or the
  // scope differs, a late answer is dropped instead of being drawn into the wrong dialog.
  const [region, scope] = [$('#venue-review')!, vqReviewScope()];
  return { region, scope, isCurrent: () => region.isConnected && scope === vqReviewScope() };
}

/** The keyboard of a phone takes half of the dialog. */
function revealField({ target }: FocusEvent): void {
  if (!(target instanceof HTMLTextAreaElement)) return;
  VqDialogViewport.update();
  // Centring waits for the next frame, so that style changes made by the viewport update are in
  // place when the field is scrolled.
  requestAnimationFrame(() => target.scrollIntoView({ block: 'center' }));
}

/**
 * The match may be unknown on this device. Then the bare match id serves as the title and "Match"
 * as the game, and the row can still be opened, because its button needs nothing but the
 * submission id.
 */
function submissionRow({ id, matchId, approvalState, receivedAt }: ResultSubmission): Markup {
  const match = sharedMatch(matchId);
  return listRow({
    title: personName(match ? m22MatchPlayersLabel(match) : matchId),
    note: html`${match?.gameType || 'Match'} · ${m22BoardLabel(match?.boardId)}<br>${vqReceiptLabel(approvalState)} · Received ${saidTime(receivedAt)}`,
    trail: html`<button type="button" class="primary" data-review-submission="${id}">Review score</button>`,
  });
}

/**
 * The cursor is both the condition for the button and its value. A click hands it to the handler
 * at the end, which loads the page before that id.
 */
const submissionList = ({ submissions, nextCursor }: SubmissionPage): Markup => html`
  ${submissions.length ? rowList(submissions.map(submissionRow)) : html`<p class="notice">No results are awaiting approval.</p>`}
  ${nextCursor && html`<button type="button" data-vq-review-results="${nextCursor}">Older submissions</button>`}`;

/** Follows what comes in: a tablet rests here between two approvals. The first answer may open something else instead. */
function vqOpenResultReviews(cursor?: Id | null, opensInstead = (_first: SubmissionPage): boolean => false): void {
  const head = html`<h2>Result submissions</h2><p>Received scores become official after host approval.</p>`;
  const { region, isCurrent } = openDialog(head, 'Loading submissions…');
  // Holds the markup last put into the region. While it is empty, nothing has been drawn yet, and
  // only then may opensInstead take over.
  let drawn = '';
  watch({
    load: () => client().listSubmissions({ state: 'awaiting_approval', beforeId: cursor }),
    isShown: isCurrent,
    show(page) {
      const markup = String(submissionList(page));
      // An unchanged list is left alone, so the region is not rebuilt under the host's finger.
      // opensInstead is asked only before the first drawing: if two submissions are listed and one
      // goes, the remaining one is drawn as a row and the dialog does not jump into it.
      if (markup === drawn || (!drawn && opensInstead(page))) return;
      drawn = markup;
      redrawInPlace(region, () => {
        region.innerHTML = markup;
      });
    },
    fail(error) {
      // A score that has come can still be opened.
      if ($('button', region)) return;
      // Without this reset an error could stay for good. Say an empty list was drawn, then a load
      // failed, then the same empty list came: its markup would equal the old value, and show
      // would return before replacing the error text.
      drawn = '';
      setText(region, vqReviewError(error));
    },
  });
}

/**
 * Saved decisions are keyed by submission id, at most one for each. The record is fetched anew on
 * each call, so no reference to a replaced one is held.
 */
const savedDecisions = () => (m22Ensure().reviewOperations ??= {});

/**
 * Saves only if there was something to forget, since this also runs for submissions that never had
 * a decision here.
 */
function forgetDecision(id: Id): void {
  if (!savedDecisions()[id]) return;
  delete savedDecisions()[id];
  save();
}

/** The submission in the dialog, and the sign-in under which it was read. */
const reviewed = remembered<{ submission?: ResultSubmission; scope?: string | null }>(() => ({}));

/**
 * A saved decision locks the form: the note is read-only and a single button repeats the stored
 * choice. Whoever reopens the result can therefore only send the same decision again, not a
 * different one under the same operation.
 */
function decisionForm(saved: ReviewOperation | undefined): Markup {
  const button = (decision: string, label: string) =>
    html`<button type="button" class="${decision === 'accepted' && 'primary'}" data-review-decision="${decision}">${label}</button>`;
  const note = html`<textarea id="venue-review-note" rows="2" maxlength="1000" placeholder="${inCurrentLanguage('Only needed when returning a score for correction')}"${flag('readonly', saved)}>${saved?.reason}</textarea>`;
  const buttons = saved
    ? button(saved.decision, `Retry saved ${saved.decision === 'accepted' ? 'acceptance' : 'correction request'}`)
    : [button('accepted', 'Accept result'), button('rejected', 'Return for correction')];
  return html`
    ${field('Review note', note, { hint: 'optional when accepting' })}
    <div class="stack venue-decision">
      <p id="venue-review-status" role="status"></p>
      <div class="button-row">${buttons}</div>
    </div>`;
}

/**
 * The evidence is shown in any state, but the form needs both the right to review and a submission
 * that still awaits approval. The button for the original carries the same attribute as a row in
 * the list, so it opens through the same handler.
 */
function review(submission: ResultSubmission, canReview: boolean | undefined): Markup {
  const { id, approvalState, correctsSubmissionId: corrects, correctionReason, reviewReason } = submission;
  const correction = html`
    <p class="notice">Correction: ${correctionReason}</p>
    <button type="button" data-review-submission="${corrects}">View original submission</button>`;
  return html`
    ${evidence(submission)}
    ${corrects && correction}
    ${reviewReason && html`<p class="notice" data-vq-no-translate>${reviewReason}</p>`}
    ${canReview && approvalState === 'awaiting_approval' && decisionForm(savedDecisions()[id])}`;
}

/** There is no choice with a single one. */
function opensTheOnly({ submissions, nextCursor }: SubmissionPage): boolean {
  // One row with a cursor is not the only one, because older submissions follow on the next page.
  // Returning true tells the list not to draw itself, as the review has taken over the dialog.
  const isOnly = submissions.length === 1 && !nextCursor;
  if (isOnly) void vqOpenResultReview(submissions[0]!.id);
  return isOnly;
}

export async function vqOpenResultReview(id: Id): Promise<void> {
  const { region, scope, isCurrent } = openDialog(html`<h2>Review result</h2>`, 'Loading score…');
  region.addEventListener('focusin', revealField);
  try {
    const { submission, canReview } = await client().getSubmission(id);
    // This check has to come before reviewed is written. A late answer would otherwise change
    // which submission the decision buttons of a newer dialog act on.
    if (!isCurrent()) return;
    Object.assign(reviewed, { submission, scope });
    // A submission that has already been decided needs no retry, so a decision still stored for it
    // is dropped before the form is drawn.
    if (submission.approvalState !== 'awaiting_approval') forgetDecision(submission.id);
    region.innerHTML = String(review(submission, canReview));
  } catch (error) {
    if (isCurrent()) setText(region, vqReviewError(error));
  }
}

/** Throws, for the status line, why nothing may be sent. */
function storeDecision(decision: ReviewOperation['decision'], reason: string): ReviewOperation {
  // Sending needs a submission that was read, a sign-in, and the same sign-in as when it was read.
  // The comparison is made at the click, since the account can change while the dialog is open.
  const { submission, scope } = reviewed;
  if (!submission || !scope || scope !== vqReviewScope())
    throw new Error('Account changed. Close this review and sign in again.');
  const known = savedDecisions()[submission.id];
  if (known && known.scope !== scope) {
    throw new Error('This saved review belongs to another account. Sign in with its host account.');
  }
  const expectedRevision = submission.revision;
  // A stored decision wins over the arguments. If "rejected" was saved and its sending failed, the
  // retry returns that very record, with its operation id, revision and reason. Only a first
  // decision gets a new id and the revision the host has just seen.
  const operation = known ?? { operationId: client().operationId(), expectedRevision, decision, reason, scope };
  savedDecisions()[submission.id] = operation;
  try {
    save();
  } catch (cause) {
    // Only a new decision is taken back when saving fails; a known one was stored by an earlier
    // attempt and must stay for its retry. Because of the throw, the click handler never reaches
    // send.
    if (!known) delete savedDecisions()[submission.id];
    throw new Error('Could not save the review. No decision was sent.', { cause });
  }
  return operation;
}

async function send(id: Id, operation: ReviewOperation, button: HTMLElement, line: HTMLElement): Promise<void> {
  // The close button is disabled too, so nothing in the dialog can be pressed while the request is
  // under way.
  for (const other of $$('#modal-root button')) other.toggleAttribute('disabled', true);
  setText(line, 'Sending review…');
  try {
    const receipt = await client().reviewSubmission(id, operation);
    // The decision is forgotten before the dialog is checked: the receipt settles it even if the
    // host has gone elsewhere. A failure with the dialog gone leaves it stored, to be offered
    // again when the result is opened.
    forgetDecision(id);
    if (!line.isConnected) return;
    setText(line, vqReceiptLabel(receipt.approvalState));
    vqOpenResultReviews();
  } catch (error) {
    if (!line.isConnected) return;
    if (factsOf(error).code === 'stale_revision') {
      // Another tablet of the host was quicker. No retry can change that, so what counts is shown.
      forgetDecision(id);
      return vqOpenResultReview(id);
    }
    const advice = waitsForScoring(error) ? '' : ' Reopen this result to retry the saved decision.';
    setText(line, vqReviewError(error) + advice);
    setText(button, 'Retry saved decision');
    // Only the pressed button and the closing ones come back. The opposite decision stays
    // disabled, since the stored one is now fixed.
    for (const usable of [button, ...$$('#modal-root [data-close-modal]')]) usable.toggleAttribute('disabled', false);
  }
}

onClick('data-review-decision', (value, button) => {
  const [note, line] = [$<HTMLTextAreaElement>('#venue-review-note')!, $('#venue-review-status')!];
  // Any value but "accepted" counts as a return, which then demands a note.
  const decision = value === 'accepted' ? 'accepted' : 'rejected';
  // A note of blanks becomes the standard sentence when accepting, but stays empty when returning,
  // and the next check stops there. The text is written back into the field, so the host sees what
  // is sent.
  note.value = note.value.trim() || (decision === 'accepted' ? inCurrentLanguage('Score verified by host.') : '');
  if (!note.value) {
    setText(line, 'Add a short correction note before returning the result.');
    vqFocusDialogNode(note, true);
    return VqDialogViewport.update();
  }
  try {
    const operation = storeDecision(decision, note.value);
    note.readOnly = true;
    // The catch below serves storeDecision, which throws before anything is sent; send reports its
    // own failures on the status line. The submission is certain to exist here, because
    // storeDecision refuses without one.
    void send(reviewed.submission!.id, operation, button, line);
  } catch (error) {
    setText(line, factsOf(error).message);
  }
});
// With a cursor the list is shown even if it holds a single row, as the host asked for older ones.
// Only the plain opening may go straight to a lone submission.
onClick('data-vq-review-results', cursor =>
  cursor ? vqOpenResultReviews(cursor) : vqOpenResultReviews(null, opensTheOnly),
);
onClick('data-review-submission', id => void vqOpenResultReview(id));
