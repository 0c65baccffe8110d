/** The two questions about a dart: which one a double was, and where a recorded one really landed. */
import { html, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import { modal } from '../../../page/dialog';
import { choice } from '../../../page/kit';
import type { GolfDart } from '../record';
import { golfHoleLabel, isBullHole } from '../rules/courses';
import { golfDartTypes } from '../rules/scoring';

/**
 * Records nothing itself: each button carries the number of darts and the type of double for
 * whatever handles the tap. The numbers in free are those that can still be given, so with 2 and 3
 * the heading is DOUBLE, and with 1 among them it is HOLE IN ONE.
 */
export function askHowManyDarts(type: string, free: readonly number[]): void {
  const answer = (darts: number) => html`
    <button type="button" class="primary" data-golf-darts-used="${darts}" data-golf-type="${type}">${darts} ${darts === 1 ? 'DART' : 'DARTS'}</button>`;
  modal(html`
    <h2>${free.includes(1) ? 'HOLE IN ONE' : 'DOUBLE'}</h2>
    <p>HOW MANY DARTS?</p>
    <div class="choices large-answers">${free.map(answer)}</div>
    <div class="button-row"><button type="button" data-close-modal>CANCEL</button></div>`);
}

/**
 * The choices follow the hole of the dart, not the hole being played, so a dart thrown at the Bull
 * is offered the Bull's regions even when looked up later. The present type is passed as the
 * chosen one.
 */
export function askWhereItLanded(dart: GolfDart): void {
  const types = Object.entries(golfDartTypes(isBullHole(dart.holeKey))).map(([type, { label }]) =>
    choice(label, type === dart.resultType, html`data-golf-edit-type="${type}" data-golf-dart-id="${dart.id}"`),
  );
  modal(html`
    <h2>Edit Golf dart</h2>
    <p>${personName(nameOf(dart.playerId))} · ${golfHoleLabel(dart.holeKey)} · Dart ${dart.dartNumber}</p>
    <p class="note">Currently: ${dart.label}</p>
    <div class="choices golf-dart-types">${types}</div>
    <div class="button-row"><button type="button" data-close-modal>Cancel</button></div>`);
}
