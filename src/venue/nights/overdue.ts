/** A shared night that nobody has closed stays open on the service. The host is reminded; nothing is closed unasked. */
import { today } from '../../core/clock';
import { html, type MarkupPart } from '../../core/markup';
import { state } from '../../data/document';
import { venuePlaces } from '../../domain/nights/shared-night';
import { askToConfirm } from '../../page/ask';
import type { PhoneSession, RemoteNight } from '../../sync/backend/answers';
import { serviceNow } from '../../sync/backend/service-clock';
import type { SharedRecoveryView } from '../../sync/venue/recovery';
import { sync } from '../client';
import { countedAs, isOnline } from '../labels';
import { m22DeviceAssignment, m22Terminal, type VenueView } from '../record';

/**
 * Empty lists stand in when there is no sync client or no recovery state, so callers can filter
 * without checks. The same arrays are handed out on each such call, so they must not be changed in
 * place.
 */
const NO_VIEW = { nights: [], matches: [], assignments: [], devices: [], boards: [] };

export const savedView = () => ({ ...NO_VIEW, ...sync()?.recoveryState?.() }) as SharedRecoveryView;

export const sharedNights = (): RemoteNight[] => savedView().nights;

/**
 * Openness is defined by exclusion: a status other than these three, even an unfamiliar one,
 * counts as open.
 */
export const vq20Open = ({ status }: RemoteNight): boolean => !['cancelled', 'complete', 'completed'].includes(status);

/** A night that is not known here counts as open. */
export const isClosedNight = (id: unknown, nights = sharedNights()): boolean =>
  nights.some(night => night.id === id && !vq20Open(night));

/**
 * Tonight comes first, then the latest date, then the id as a tie-break. On a Friday, nights of
 * Thursday, Friday and Saturday come out as Friday, Saturday, Thursday. The list is copied first
 * because sort works in place.
 */
export function vq20Sorted(nights: readonly RemoteNight[]): RemoteNight[] {
  const isTonight = (night: RemoteNight) => Number(night.leagueDate === today());
  // An undated night gets an empty string, which sorts after the dated ones in this descending
  // order.
  const dateOf = (night: RemoteNight) => night.leagueDate ?? '';
  return [...nights].sort(
    (a, b) => isTonight(b) - isTonight(a) || dateOf(b).localeCompare(dateOf(a)) || a.id.localeCompare(b.id),
  );
}

export const matchesOfNight = (view: VenueView, nightId: unknown) =>
  view.matches.filter(match => match.leagueNightId === nightId);

/** Without a night, those of every night. */
export const joinedPhones = (view: VenueView, nightId: unknown): PhoneSession[] =>
  (view.nightPhones ?? []).filter(
    phone => !phone.revoked && Date.parse(phone.expiresAt) > serviceNow() && (!nightId || phone.nightId === nightId),
  );

/** It is this device's current night, or is being played at a board. */
export function vq22NightProtected({ id }: RemoteNight, view: VenueView = savedView()): boolean {
  const current = state.currentNightId;
  // The same night can carry one id on this device and another on the service, so the current
  // night is compared under both.
  if (current && (id === current || id === sync()?.nightSyncEntry?.(current)?.canonicalId)) return true;
  // The board id is tested for a value first; otherwise a match without a board could pair up with
  // an assignment without one. A board counts as manned when an assigned device is online.
  const isManned = (boardId: unknown) =>
    view.assignments.some(one => boardId && one.boardId === boardId && isOnline(view, one.deviceId));
  return matchesOfNight(view, id).some(match => !m22Terminal(match.status) && isManned(match.boardId));
}

/**
 * Twelve hours in milliseconds: 12 × 60 × 60 × 1000.
 */
const HALF_A_DAY = 43_200_000;

/**
 * The day is stepped back wholly in UTC, from noon, so the time zone of the device cannot shift
 * the result. Month ends roll over by themselves: the first of a month gives the last day of the
 * one before.
 */
function yesterday(): string {
  const noon = new Date(`${today()}T12:00:00Z`);
  noon.setUTCDate(noon.getUTCDate() - 1);
  return noon.toISOString().slice(0, 10);
}

/** A night may run past midnight: yesterday's is overdue only after half a day of silence. */
export function vq20Overdue(night: RemoteNight, view: VenueView = savedView()): boolean {
  const date = night.leagueDate;
  // The pattern also guards the comparisons below: dates in this fixed form sort as text in
  // calendar order. A night with a missing or malformed date is never overdue, and neither is one
  // of today or later.
  if (!vq20Open(night) || !/^\d{4}-\d{2}-\d{2}$/.test(date) || date >= today()) return false;
  if (vq22NightProtected(night, view)) return false;
  // Work on a match counts as activity of its night. A missing time parses to NaN and is filtered
  // out, since a single NaN would turn the maximum into NaN.
  const updates = [night, ...matchesOfNight(view, night.id)].map(one => Date.parse(one.updatedAt ?? ''));
  const known = updates.filter(Number.isFinite);
  // A night before yesterday is overdue whatever its last update. For yesterday's, the newest
  // known time decides: 11 hours ago is not overdue, 13 hours ago is. With no known time it is not
  // reported.
  return date < yesterday() || (known.length > 0 && serviceNow() - Math.max(...known) > HALF_A_DAY);
}

/** The oldest first. */
export function vq20HostOverdue(): RemoteNight[] {
  // Reminders are for a signed-in host. Without an active organization, or on a device assigned to
  // a board, the list is empty.
  if (!sync()?.sessionInfo?.()?.activeOrganization || m22DeviceAssignment()?.mode === 'board') return [];
  const view = savedView();
  if (view.registeredBoard) return [];
  // One view is passed along, so the nights are judged against the same state. Sorting in place is
  // harmless here because filter has made a new array.
  return view.nights.filter(night => vq20Overdue(night, view)).sort((a, b) => a.leagueDate.localeCompare(b.leagueDate));
}

export const olderNightsLine = (count: number): string =>
  countedAs(count, 'older night is still open', 'older nights are still open');

export const datedName = ({ name, leagueDate }: RemoteNight): string => `${name || 'League night'} (${leagueDate})`;

// Set when the module loads, so that domain code can ask through venuePlaces. Returning normally
// means the event may go on; declining is reported by throwing. With nothing overdue no question
// is asked.
venuePlaces.vq22NewEventWarning = () => {
  const overdue = vq20HostOverdue();
  const question = [
    'Older nights are still open:',
    ...overdue.map(datedName),
    'Continue creating this event? Cancel to review them in Manage league night.',
  ];
  if (overdue.length && !askToConfirm(question.join('\n'))) {
    throw new Error('Event not created. Review older nights in Manage league night.');
  }
};

const BANNER_PAGES = ['home', 'leagues', 'new-night'];

/**
 * On other pages the nights are not examined at all. The line counts the overdue nights, while the
 * button carries the id of the first, which is the oldest.
 */
export function overdueBanner(page: string): MarkupPart {
  const overdue = BANNER_PAGES.includes(page) ? vq20HostOverdue() : [];
  return (
    overdue[0] &&
    html`
      <div class="notice warning venue-attention venue-overdue">
        <div>
          <strong>${olderNightsLine(overdue.length)}</strong>
          <p>Saved shared state. Review checks the server before making changes.</p>
        </div>
        <button type="button" data-vq17-manage="${overdue[0].id}">Review old nights</button>
      </div>`
  );
}
