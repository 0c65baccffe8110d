/** The dialogs of the X01 scorer. What their buttons do stands with the other controls. */
import { flag, html, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { MatchRecord } from '../../../data/records';
import { t65SideOf, t641SideLabel } from '../../../domain/sides/sides';
import { modal } from '../../../page/dialog';
import { historicalEditModal } from '../../../scorers/corrections/dialog';
import { fewestFinishingDarts } from '../checkout';
import { type X01Visit, x01Engine } from '../engine';

/** Asks how many darts a total that checks out has taken. */
export function finishModal(match: MatchRecord): void {
  // A finish must be pending when this is called, otherwise reading its fields throws.
  // startRemaining is also the total that was checked out, since a finish takes all that was left.
  const { playerId, startRemaining } = x01Engine(match).pendingFinish!;
  // Rules out answers that cannot be true: 100 under double out needs at least two darts, so "1
  // dart" is disabled. Three darts can always be chosen.
  const fewest = fewestFinishingDarts(startRemaining, match);
  modal(html`
    <h2>Checkout confirmed</h2>
    <p><strong>${personName(nameOf(playerId))}</strong> checked out ${startRemaining}. How many darts were used?</p>
    <div class="choices large-answers">
      <button type="button" data-x01-finish="1"${flag('disabled', fewest > 1)}>1 dart</button>
      <button type="button" data-x01-finish="2"${flag('disabled', fewest > 2)}>2 darts</button>
      <button type="button" class="primary" data-x01-finish="3">3 darts</button>
    </div>
    <button type="button" class="quiet" data-x01-finish-cancel>Cancel and correct score</button>`);
}

function pointOf(match: MatchRecord, { legNumber, playerId, sideId, score }: X01Visit): string {
  // An array, so that a visit without a side adds nothing to the line below and leaves no stray
  // separator.
  const side = sideId ? [t641SideLabel(t65SideOf(match, sideId))] : [];
  return [`LEG ${legNumber || 1}`, nameOf(playerId), ...side, `VISIT ${score || 0}`].join(' · ');
}

/** Says what changing an earlier visit takes with it. */
export function visitEditModal(match: MatchRecord, visit: X01Visit): void {
  // `visit` must be the very object held in this list, because indexOf compares by identity. With
  // five visits and the second one chosen, 5 - 1 - 1 gives 3 later visits.
  const { visits } = x01Engine(match);
  const later = visits.length - 1 - visits.indexOf(visit);
  // The button carries the visit's id, so whatever handles the tap can find the visit again.
  const confirm = html`id="confirm-edit-xvisit" data-x01-rewind="${visit.id}"`;
  historicalEditModal('visit', { later, point: pointOf(match, visit), confirm });
}
