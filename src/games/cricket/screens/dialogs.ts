/** The dialogs of the Cricket and Mickey scorers. What their buttons do stands with the other controls. */
import { html, type Markup, trusted } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { MatchRecord, NightRecord } from '../../../data/records';
import { isTeamPlay } from '../../../domain/sides/sides';
import { modal } from '../../../page/dialog';
import { historicalEditModal } from '../../../scorers/corrections/dialog';
import { dartsOf, type PendingAllocation, scorerOf, type TargetEvent, targetEngine } from '../engine';
import { RING_WORDS } from './board/hits';
import { competitorLabel } from './competitors';
import { hitName, targetEventLabel, visitsOf } from './log';
import { m13dIsSharedTargetMatch } from './variants';

/**
 * Called once for each game, this returns the function that opens the dialog. That function
 * changes nothing in the match: the choice and the cancelling are left to whatever handles the
 * attributes of the buttons.
 */
const allocation =
  (game: 'tactics' | 'mickey', heading: string, text: (dart: PendingAllocation) => Markup) =>
  (_night: NightRecord | null, match: MatchRecord): void => {
    const dart = targetEngine(match).pendingAllocation;
    // Without a dart waiting for its target there is nothing to ask, so no dialog opens.
    if (!dart) return;
    // The name of the attribute is built from the game, which the type limits to two words, giving
    // data-tactics-allocation or data-mickey-allocation. Its value is the target to be credited.
    const choice = (target: string) =>
      html`<button type="button" class="primary" ${trusted(`data-${game}-allocation`)}="${target}">${target}</button>`;
    modal(html`
      <h2>${heading}</h2>
      <p>${text(dart)}</p>
      <div class="target-allocation">${dart.choices.map(choice)}</div>
      <button type="button" class="quiet" data-cancel-allocation>Cancel dart</button>`);
  };

export const tacticsAllocationModal = allocation(
  'tactics',
  'Credit this dart once',
  dart => html`<strong>${hitName(dart)}</strong> qualifies for more than one Tactics target.`,
);

export const allocationModal = allocation(
  'mickey',
  'Choose one target',
  ({ ring, number }) => html`${RING_WORDS[ring]} ${number} can be credited once. Where should it go?`,
);

/** The dart's round is the one that the history shows it in. */
function pointOf(match: MatchRecord, dart: TargetEvent): string {
  const scorer = scorerOf(match, dart);
  // The dart is looked up by identity, so it must be the very object held in the events; a copy
  // would be found in no visit and be shown as round 1. Grouping with visitsOf matters because a
  // player's darts may carry no turn number.
  const round = visitsOf(dartsOf(match, scorer)).find(visit => visit.darts.includes(dart))?.turn ?? 1;
  const side = isTeamPlay(match) ? [competitorLabel(match, scorer)] : [];
  const place = `DART ${dart.dartInTurn ?? 1}`;
  return [`ROUND ${round}`, nameOf(dart.playerId), ...side, place, targetEventLabel(match, dart)].join(' · ');
}

/** Says what changing an earlier dart takes with it. */
export function dartEditModal(match: MatchRecord, dart: TargetEvent): void {
  const { events } = targetEngine(match);
  // Counts the entries behind the dart: with 10 events and the dart at index 6, three are later.
  // This too needs the object itself, since indexOf gives -1 for a copy and the count would then
  // be the whole length.
  const later = events.length - 1 - events.indexOf(dart);
  // Both dialogs get the same id and the same dart id on their confirming button, so one handler
  // can serve either.
  const confirm = html`id="confirm-edit-target" data-target-rewind="${dart.id}"`;
  // The shared dialog gets the facts and words them itself; the return keeps the second dialog
  // from opening over it.
  if (m13dIsSharedTargetMatch(match)) {
    historicalEditModal('dart', { later, point: pointOf(match, dart), confirm });
    return;
  }
  modal(html`
    <h2>Check recorded dart</h2>
    <p>${nameOf(dart.playerId)} · ${targetEventLabel(match, dart)}</p>
    <div class="notice">
      <strong>Safe correction</strong>
      <p>This dart and ${later} later ${later === 1 ? 'dart' : 'darts'} will be rewound so marks, closures and scoring remain correct. You will then enter the corrected dart normally.</p>
    </div>
    <div class="button-row">
      <button type="button" data-close-modal>Keep Dart</button>
      <button type="button" class="danger" ${confirm}>Rewind &amp; Edit</button>
    </div>`);
}
