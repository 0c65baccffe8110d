/** The host's tools of a shared night: its join code, how its results are confirmed, and scores that came too late. */
import { $ } from '../../core/dom';
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { ops } from '../../core/operations';
import { path } from '../../core/paths';
import type { Id, NightRecord } from '../../data/records';
import { isUnplayedOrRunning, sharedIdOf } from '../../domain/nights/shared-night';
import { modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import type { ResultPayload } from '../../sync/results/payloads';
import { onAction } from '../actions';
import { client, freshMatch } from '../client';
import { m22MatchPlayersLabel } from '../labels';
import { m22DeviceAssignment, m22Remote, sharedMatch } from '../record';
import { winnerLine } from '../results/evidence';
import { panelFold } from './parts';

export function nightTools(night: NightRecord | undefined): MarkupPart {
  // The id is falsy for a proxy night, for one scored on the device alone and for one without a
  // shared id. Any of these hides the tools, as does a device that is not assigned as host.
  const id = night && !night.vqVenueProxy && night.scoringLocation !== 'device' && sharedIdOf(night);
  if (!id || m22DeviceAssignment()?.mode !== 'host') return null;
  // A night without a policy entry counts as needing host approval, so the button for quick finish
  // is offered. Once the policy is 'scorer_confirmed' the button goes, and nothing here switches
  // it back.
  const quick = m22Remote().nightPolicies?.find(({ nightId }) => nightId === id)?.policy === 'scorer_confirmed';
  return panelFold(
    'night-tools',
    'Join phones / result settings',
    html`
      <button type="button" data-vq27-join-qr="${id}">Join tonight · show QR</button>
      <p class="note">${quick ? 'Players confirm results. No routine host approval.' : 'Results require host approval.'}</p>
      ${!quick && html`<button type="button" data-vq27-policy="${id}">Use quick finish for new assignments</button>`}
      <button type="button" data-vq27-conflicts>Review score conflicts</button>`,
  );
}

interface ScoreConflict {
  id: Id;
  matchId: Id;
  resultPayload?: ResultPayload;
}

/**
 * Takes the same two arguments as WITHOUT_RESULT, which ignores the second, so that conflictCard
 * can pick either and call it in one expression.
 */
const AGAINST_RESULT = (id: Id, matchId: Id): Markup => html`
  <button type="button" data-vq27-amend="${matchId}">Review official correction</button>
  <button type="button" data-vq27-resolve="${id}">Keep official result · reviewed</button>`;

/** Its match was given to others before it came, and has no result yet. */
const WITHOUT_RESULT = (id: Id): Markup => html`
  <button type="button" data-use-late-score="${id}">Use this score</button>
  <button type="button" data-vq27-resolve="${id}">Leave it out · reviewed</button>`;

/** Anybody may have sent it, and a page of megabytes would stand still. */
const LONGEST_OUTCOME = 2000;

export function conflictCard({ id, matchId, resultPayload }: ScoreConflict): Markup {
  // A match that this device does not know gets the buttons of one with an official result,
  // because only a known match that is unplayed or running may take the late score directly.
  const match = sharedMatch(matchId);
  // Without an outcome or a result, JSON.stringify returns undefined and not a string; the empty
  // string keeps the cut below from failing. The cut is made on this raw text before it is
  // escaped, so an escaped quote is never split, but the markup can be longer than the limit.
  const outcome = JSON.stringify(resultPayload?.outcome ?? resultPayload?.result, null, 2) ?? '';
  return html`
    <article class="notice stack venue-conflict">
      <strong>${personName(m22MatchPlayersLabel(match))}</strong>
      ${winnerLine(resultPayload)}
      <pre data-vq-no-translate tabindex="0">${outcome.slice(0, LONGEST_OUTCOME)}</pre>
      <div class="button-row">
        ${(match && isUnplayedOrRunning(match) ? WITHOUT_RESULT : AGAINST_RESULT)(id, matchId)}
      </div>
    </article>`;
}

onAction('data-vq27-conflicts', async () => {
  // An answer without a list of conflicts is read as an empty one.
  const { conflicts = [] } = await client().quickCall<{ conflicts?: ScoreConflict[] }>('result-conflicts');
  modal(html`
    <h2>Score conflicts</h2>
    ${conflicts.map(conflictCard)}
    <p class="note venue-no-conflicts">No late score conflicts.</p>
    <div class="button-row"><button type="button" data-close-modal>Close</button></div>`);
});

onAction('data-vq27-resolve', async (id, button) => {
  // The card is removed only after this call has succeeded; if it fails, the conflict stays on the
  // page and can be tried again.
  await client().quickCall(path`result-conflicts/${id}/resolve`, { resolution: 'kept_official' });
  // The amend button exists only on cards with an official result, so its presence among the
  // neighbours chooses the message without asking for the match again.
  const hasResult = $('[data-vq27-amend]', button.parentElement!);
  button.closest('article')?.remove();
  toast(hasResult ? 'Official result kept. Late score remains in history.' : 'Late score remains in history.', 'good');
});

/** The score becomes the official result, dart by dart. Its own id names the request, so that a repeat does no harm. */
export async function countLateScore(id: Id): Promise<void> {
  // The full submission is fetched by id, because the card's button carries nothing else.
  const { submission } = await client().getSubmission(id);
  const { matchId, winnerOrganizationPlayerId, completedAt, resultPayload } = submission;
  // The refresh must come before the finalize call, which sends the match's revision as the one it
  // expects. Without it that number could be older than the one the server holds.
  await client().refreshRecovery();
  await client().quickCall(path`matches/${matchId}/finalize`, {
    operationId: id,
    expectedRevision: freshMatch(matchId)?.revision,
    winnerOrganizationPlayerId,
    completedAt,
    resultPayload,
    reason: 'Late score',
  });
  // Runs only once the result has been accepted; a refused finalize leaves this function by its
  // error first.
  await client().syncNow();
}

onAction('data-use-late-score', async (id, button) => {
  // Any failure on the way skips the removal and the message, so the card stays until the score
  // has been counted.
  await countLateScore(id);
  button.closest('article')?.remove();
  toast('Result saved. Players are free for their next match.', 'good');
});

onAction('data-vq27-policy', async id => {
  await client().quickCall(path`league-nights/${id}/result-policy`, { policy: 'scorer_confirmed' });
  // The refresh precedes the redraw because nightTools reads the policy from m22Remote and not
  // from the answer to this call. In the other order the old wording and button could be drawn
  // again.
  await client().refreshRecovery();
  ops.renderApp();
  toast('Quick finish applies to new assignments. Existing games keep their policy.', 'good');
});
