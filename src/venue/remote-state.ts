/** What the service says of the venue goes into the document, and onto the matches that it speaks of. */
import { clone } from '../core/json';
import { remembered } from '../core/memory';
import { ops } from '../core/operations';
import type { NightRecord } from '../data/records';
import { save } from '../data/save';
import { isOver } from '../domain/match/result/shared';
import { takePublishedFinal } from '../domain/nights/group-final';
import type { VenueMatch } from '../domain/nights/shared-night';
import { stageByNumber } from '../domain/nights/stages/plans';
import { isOnScreen, withdrawNight } from '../domain/open-play';
import { backToEvent } from '../match-end/leaving/continue';
import { toast } from '../page/toast';
import type { OfficialResult } from '../sync/backend/answers';
import { isUnheard } from './labels';
import { m22LocalMatch, nightOf, proxyNightOf, vq114ScoredMatch } from './local-records';
import { localPlayersOf } from './play/copies';
import { m22DeviceAssignment, m22Ensure, m22Remote, tellsOfMatches, type VenueSnapshot } from './record';
import { m22RequestRemotePaint } from './repaint';
import { withoutEvidence } from './results/official';

const FINAL_STANDS = 'Another device of the host has already set this final. Its players stand.';

/** Answers may come out of order, and an older one must not undo a claim or a cancellation. */
function newest(incoming: VenueMatch[], held: VenueMatch[]): VenueMatch[] {
  const known = new Map(held.map(match => [match.id, match]));
  return incoming.map(match => {
    const own = known.get(match.id);
    return own && match.revision !== null && own.revision > match.revision ? own : match;
  });
}

/** The document is written at every dart, and holds each game once. */
const inShort = (result: OfficialResult): OfficialResult =>
  result.resultPayload ? { ...result, resultPayload: withoutEvidence(result.resultPayload) } : result;

const snapshotOf = (payload: Partial<VenueSnapshot>, held: VenueSnapshot): VenueSnapshot =>
  clone({
    eventSession: payload.eventSession ?? null,
    pickupDevices: payload.pickupDevices ?? [],
    pickupSession: Boolean(payload.pickupSession),
    nightPhones: payload.nightPhones ?? [],
    nightPolicies: payload.nightPolicies ?? [],
    nightSession: payload.nightSession ?? null,
    nightDevices: payload.nightDevices ?? [],
    boards: payload.boards ?? [],
    assignments: payload.assignments ?? [],
    devices: payload.devices ?? [],
    matches: newest(payload.matches ?? [], held.matches),
    results: payload.results?.map(inShort) ?? held.results,
    currentDeviceId: payload.currentDeviceId ?? held.currentDeviceId ?? null,
  });

/** Each device of the host makes the final of two groups itself; the published one counts. */
function takeFinal(shared: VenueMatch): void {
  const { matchConfig, stageNumber, status } = shared;
  if (!matchConfig?.template?.vq46Final || !matchConfig.localMatchId || status === 'cancelled') return;
  const [night, players] = [nightOf(shared), localPlayersOf(shared)];
  const plan = stageByNumber(night, stageNumber);
  if (!night || !plan || !players) return;
  if (takePublishedFinal(night, plan, players, matchConfig.localMatchId, shared)) toast(FINAL_STANDS, 'warn');
}

function mirror(match: VenueMatch): void {
  const record = match.matchConfig?.localMatchId && m22LocalMatch(match.matchConfig.localMatchId);
  if (!record) return;
  Object.assign(record, {
    venueCanonicalId: match.id,
    venueRevision: match.revision,
    venueBoardId: match.boardId ?? null,
    venueStatus: match.status,
    venueScoringOwnerDeviceId: match.scoringOwnerDeviceId ?? null,
  });
  if (match.status !== 'cancelled' || isOver(record)) return;
  Object.assign(record, { status: 'cancelled', ...(match.matchConfig?.notPlayed && { notPlayed: true }) });
}

/** A heartbeat is only a time: it is shown at once, and stored with the next save. */
function takeHeartbeats({ devices = [] }: Partial<VenueSnapshot>): void {
  const held = m22Remote().devices ?? [];
  const before = JSON.stringify(held);
  for (const device of held) device.lastSeenAt = devices.find(({ id }) => id === device.id)?.lastSeenAt;
  if (JSON.stringify(held) !== before) m22RequestRemotePaint();
}

const CANCELLED = 'This match was cancelled. Its saved score is kept for review.';

/** Who has the scorer taken from under their hands is told, and shown what the match was part of. True for them. */
function closeScorer(proxy: NightRecord, { eventType }: VenueMatch): boolean {
  const isShown = isOnScreen(proxy);
  if (isShown) toast(CANCELLED, 'warn');
  if (isShown && eventType === 'tournament') backToEvent(proxy);
  else withdrawNight(proxy, 'leagues');
  return isShown;
}

/** Ends this device's copy of a match that is over. True when that closes what is on screen. */
function retireCopy(match: VenueMatch): boolean {
  const proxy = proxyNightOf(match.id);
  if (!proxy) return false;
  const copy = vq114ScoredMatch(match);
  if (match.status === 'completed' && copy?.vqQuickConfirmed) proxy.handedIn = true;
  if (match.status !== 'cancelled') return false;
  const closed = closeScorer(proxy, match);
  proxy.status = 'cancelled';
  if (copy && !isOver(copy)) copy.status = 'cancelled';
  return closed;
}

/** What is shown outside the device's card: a cancellation can end a stage or the night. */
function shownOnPage({ matches }: VenueSnapshot): string[] {
  return matches
    .filter(({ status }) => status === 'cancelled' || tellsOfMatches())
    .map(({ id, status, scoringOwnerDeviceId }) => [id, status, scoringOwnerDeviceId].join());
}

const silent = remembered(() => ({ matches: '' }));

/** That a device is no longer heard from is news, too, though none comes from it. A league's card asks for itself. */
function noticeSilence(view: VenueSnapshot): void {
  const matches = view.matches
    .filter(match => isUnheard(view, match))
    .map(({ id }) => id)
    .join();
  if (matches === silent.matches) return;
  silent.matches = matches;
  if (tellsOfMatches()) ops.m22RefreshRemoteView();
}

export function m22ApplyRemoteVenueState(payload: Partial<VenueSnapshot> = {}): VenueSnapshot {
  takeHeartbeats(payload);
  const venue = m22Ensure();
  const [before, shown] = [JSON.stringify(venue), shownOnPage(venue.remote)];
  venue.remote = snapshotOf(payload, venue.remote);
  const assignment = m22DeviceAssignment();
  if (assignment) Object.assign(venue, { mode: assignment.mode || venue.mode, boardId: assignment.boardId || null });
  for (const match of venue.remote.matches) {
    takeFinal(match);
    mirror(match);
  }
  const closed = venue.remote.matches.filter(retireCopy).length > 0;
  if (closed || JSON.stringify(venue) !== before) {
    save();
    if (closed) ops.renderApp();
    else m22RequestRemotePaint();
    if (!closed && shownOnPage(venue.remote).some(match => !shown.includes(match))) ops.m22RefreshRemoteView();
  }
  noticeSilence(venue.remote);
  return clone(venue.remote);
}
