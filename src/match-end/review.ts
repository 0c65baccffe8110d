/** The score of a match to be read, not changed. */
import { $, $$ } from '../core/dom';
import { html } from '../core/markup';
import type { GolfGame, MatchRecord } from '../data/records';
import { golfPlaces } from '../domain/match/golf-places';
import { modal } from '../page/dialog';
import { completedMatchBody } from './body';

/**
 * The flag alone decides how the record is read, so it must agree with the kind of record passed
 * in.
 */
export function vq37Review(record: MatchRecord | GolfGame, golf = false): void {
  const body = golf ? golfPlaces.scorecard(record as GolfGame) : completedMatchBody(record as MatchRecord, false);
  modal(html`
    <h2>Review match</h2>
    <div class="match-review">${body}</div>
    <div class="button-row"><button type="button" class="primary" data-close-modal data-vq37-close>Close</button></div>`);
  const copy = $('#modal-root .match-review')!;
  // The scorer behind the dialog may hold elements with the same ids, and a lookup by id could
  // then find the copy.
  for (const element of $$('[id]', copy)) element.removeAttribute('id');
  // Whoever asks for it wants to read it.
  for (const log of $$<HTMLDetailsElement>('details', copy)) log.open = true;
  // Only controls inside the copy are disabled; the Close button lies outside it and keeps
  // working.
  for (const control of $$<HTMLButtonElement>('button, input, select, textarea', copy)) control.disabled = true;
}
