/** A choice among hosted tournaments: a host's own, or those of a player. */

import { onClick } from '../../core/controls';
import { html, personName } from '../../core/markup';
import { remembered } from '../../core/memory';
import { modal } from '../../page/dialog';
import { buttonRow, emptyState, rowList } from '../../page/kit';
import type { EventList } from './answers';
import { say, vq65Status } from './texts';

type Listed = NonNullable<EventList['events']>[number];

/**
 * One choice is held at a time. Opening a list replaces it, so a click goes to the list shown
 * last.
 */
const listed = remembered(() => ({ choose: (_place: number): void => {} }));

export function showEventList(
  title: string,
  none: string,
  { events = [] }: EventList,
  open: (event: Listed) => void,
): void {
  // Rows carry only their place, so this must read the same array that they are built from: a row
  // marked "1" opens `events[1]`.
  listed.choose = place => open(events[place]!);
  const rows = events.map(({ name, status }, place) =>
    buttonRow({ title: html`${personName(name)} · ${vq65Status(status)}`, marks: html`data-live-event="${place}"` }),
  );
  modal(html`
    <h2>${title}</h2>
    ${rows.length ? rowList(rows) : emptyState(none)}
    <div class="button-row"><button type="button" data-close-modal>${say('Close')}</button></div>`);
}

// Registered once for every list; the attribute's text becomes a number here.
onClick('data-live-event', place => listed.choose(Number(place)));
