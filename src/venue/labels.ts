/** Boards, devices and shared matches in words. */

import { clock } from '../core/clock';
import { isStandIn } from '../core/markup';
import { chineseLocale, localisationPlaces } from '../core/neighbours';
import { nameOf, state } from '../data/document';
import type { Id } from '../data/records';
import { type VenueMatch, venuePlaces } from '../domain/nights/shared-night';
import { opposing } from '../domain/sides/sides';
import type { Device } from '../sync/backend/answers';
import { ageOf } from '../sync/backend/service-clock';
import { VENUE_ONLINE_MS } from '../sync/venue/board-device';
import { m22CanonicalPlayerToLocal } from './local-records';
import { m22Board, m22Remote, type VenueView } from './record';

const SHORT_ID = 8;

/**
 * An unknown board and a board with an empty label both read Unassigned, because || also replaces
 * the empty string.
 */
export const m22BoardLabel = (boardId: unknown): string => m22Board(boardId)?.label || 'Unassigned';

export const deviceOf = (view: VenueView, deviceId: unknown): Device | undefined =>
  view.devices.find(device => device.id === deviceId);

/**
 * Falls back in steps: the device's label, then the first eight characters of its id, then a dash.
 * An unlisted device abcdef123456 reads abcdef12; null and an empty id read as the dash.
 */
export const m22DeviceLabel = (deviceId: Id | null | undefined): string =>
  deviceOf(m22Remote(), deviceId)?.deviceLabel || deviceId?.slice(0, SHORT_ID) || '—';

/**
 * The pattern is anchored at both ends, so only the bare generic name counts: "Player phone" is
 * nameless, "Player phone 2" is a name.
 */
const isNameless = (label: string): boolean => /^(scoring device|player phone|tournament scorer)$/i.test(label);

// Read as it stands: translating must not give the document a venue.
localisationPlaces.venueNames = () => {
  const { boards = [], devices = [] } = state.venue?.remote ?? {};
  return [...boards.map(board => board.label), ...devices.map(device => device.deviceLabel)].filter(
    label => label && !isStandIn(label),
  );
};

/** Such a label was made by the device itself, and tells a person nothing. */
export const isDefaultLabel = (label: string): boolean => /^Vq\s+[0-9a-f]{6,}\b/i.test(label);

/**
 * The order of the checks matters: no owner gives an empty string, and this device is recognised
 * by its id before its label is read. A missing, self-made or generic label becomes "another
 * device". Both fixed phrases are keys of OWNERS below, so they have to be changed in both places.
 */
export function vq52FriendlyScoringOwner(view: VenueView, { scoringOwnerDeviceId: owner }: VenueMatch): string {
  if (!owner) return '';
  if (owner === view.currentDeviceId) return 'this device';
  const label = deviceOf(view, owner)?.deviceLabel?.trim() ?? '';
  return !label || isDefaultLabel(label) || isNameless(label) ? 'another device' : label;
}

const OWNERS = new Map([
  ['this device', 'This device'],
  ['another device', 'Another scoring device'],
]);

/** The scoring device at the beginning of a sentence. */
export function ownerLabel(view: VenueView, match: VenueMatch): string {
  const owner = vq52FriendlyScoringOwner(view, match);
  // A real label is not in the map and passes through unchanged, as does the empty string of a
  // match without an owner.
  return OWNERS.get(owner) ?? owner;
}

const [MINUTE, HOUR, DAY] = [60_000, 3_600_000, 86_400_000];

/**
 * The age is rounded down in its largest fitting unit: 5,400,000 ms is "1 h ago", 172,800,000 ms
 * is "2 days ago". The minimum of 1 keeps "0 min ago" from appearing. A device that is missing or
 * was not seen at a readable time falls out at the NaN check, before any comparison.
 */
export function vq22DeviceSeen(device: Device | undefined): string {
  const age = ageOf(device?.lastSeenAt);
  if (Number.isNaN(age)) return 'Last seen unknown';
  if (age >= 0 && age <= VENUE_ONLINE_MS) return 'Online';
  if (age < HOUR) return `Last seen ${Math.max(1, Math.floor(age / MINUTE))} min ago`;
  return age < DAY ? `Last seen ${Math.floor(age / HOUR)} h ago` : `Last seen ${Math.floor(age / DAY)} days ago`;
}

/**
 * Compares with the wording above, so whoever rewords or translates Online there must change it
 * here too.
 */
export const isOnline = (view: VenueView, deviceId: unknown): boolean =>
  vq22DeviceSeen(deviceOf(view, deviceId)) === 'Online';

/**
 * A device without lastSeenAt is not silent: nothing is known of it, which is different from
 * having gone quiet.
 */
const isSilent = (view: VenueView, deviceId: unknown): boolean =>
  Boolean(deviceOf(view, deviceId)?.lastSeenAt) && !isOnline(view, deviceId);

/**
 * The device that scores the match has gone, and may never bring its result. Where this one hears nothing of itself
 * either, it is cut off, and knows nothing of the others.
 */
export const isUnheard = (view: VenueView, { status, scoringOwnerDeviceId: owner }: VenueMatch): boolean =>
  status === 'in_progress' && isSilent(view, owner) && !isSilent(view, view.currentDeviceId);
// Gives the domain code this test through a hook, so that it need not import the venue. The remote
// record is read anew on each call, not kept from loading time.
venuePlaces.isUnheard = match => isUnheard(m22Remote(), match);

export const unheardLine = (view: VenueView, match: VenueMatch): string =>
  `${ownerLabel(view, match)} offline, match in progress`;

function participantName(sharedId: Id): string {
  // A player with no local counterpart is shown by the first eight characters of the shared id.
  const id = m22CanonicalPlayerToLocal(sharedId);
  return id ? nameOf(id) : sharedId.slice(0, SHORT_ID);
}

/**
 * A missing and an empty list of participants both become one placeholder name, so opposing is
 * given at least one entry to divide by the template.
 */
export const opposingNames = ({ participantIds, matchConfig }: VenueMatch): string[][] =>
  opposing(participantIds?.length ? participantIds.map(participantName) : ['Players pending'], matchConfig?.template);

export const m22MatchPlayersLabel = (match: VenueMatch | null | undefined): string =>
  match
    ? opposingNames(match)
        .map(names => names.join(' & '))
        .join(' vs ')
    : 'Players pending';

/**
 * The legs are read in the order of participantIds, so the numbers stand in the same order as that
 * list. With participants a and b and legWins of a: 2, the result is "2 – 0", since a missing or
 * unreadable count is taken as 0. Any other schema gives an empty string.
 */
export function m22ProgressScore({ progressPayload, participantIds = [] }: VenueMatch): string {
  if (progressPayload?.schema !== 'vq-leg-progress-v1') return '';
  return participantIds.map(id => Number(progressPayload.legWins?.[id]) || 0).join(' – ');
}

const RECEIPT_LABELS = new Map([
  ['awaiting_approval', 'Awaiting approval'],
  ['accepted', 'Accepted'],
  ['rejected', 'Needs correction'],
  ['ready', 'Ready'],
  ['in_progress', 'In progress'],
  ['completed', 'Accepted'],
  ['cancelled', 'Cancelled'],
]);

/**
 * A status that the table does not know is shown as it came; only a missing or empty one reads as
 * pending.
 */
export const vqReceiptLabel = (status: string | null | undefined): string =>
  status ? (RECEIPT_LABELS.get(status) ?? status) : 'Pending submission';

/** When something came: the time, and the day of what is not of today. */
export function saidTime(time: string | null | undefined): string {
  // A missing time becomes an invalid date and ends as an empty string; text that is no date is
  // returned as it stands instead of "Invalid Date".
  const date = new Date(time ?? '');
  if (Number.isNaN(date.getTime())) return time ?? '';
  const clockTime = date.toLocaleTimeString(chineseLocale(), { hour: 'numeric', minute: '2-digit' });
  // Compares calendar days in the device's time zone, not a span of 24 hours: at 00:10, something
  // from 23:50 already carries its date. Today comes from the shared clock.
  const day =
    date.toDateString() === new Date(clock.now()).toDateString() ? '' : `${date.toLocaleDateString(chineseLocale())}, `;
  return day + clockTime;
}

/** "1 result needs", "2 results need". */
export const countedAs = (count: number, one: string, many: string): string => `${count} ${count === 1 ? one : many}`;
