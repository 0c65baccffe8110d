/**
 * A published match has one scorer. The intent to claim it is stored before it is sent, so that it survives a lost answer
 * and a restart; and only the answer to its own claim or dispatch lets a device begin.
 */
import { nowISO, uuid } from '../../core/clock';
import { clone } from '../../core/json';
import { path } from '../../core/paths';
import type { Id } from '../../data/records';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { errorRecord, factsOf, failure, isTransportFailure, OTHER_SESSION } from '../backend/failure';
import { send } from '../backend/request';
import { activeOrg, apiReady, type Guard, guard, writeSession } from '../backend/session';
import { client, repaint, schedule } from '../memory';
import { keepAttempt, playedSince } from '../put-back';
import { AFTER_FAILURE } from '../queue/drain';
import type { ClaimIntent } from '../records';
import { runtime } from '../runtime';
import { deviceId, saveSide } from '../side';
import { changeVenue } from './boards';
import { handOverVenue, keepMatches, pullVenueState, revisionOf, sharedMatch } from './state';

/**
 * The service may answer with a whole match under `id`, or with only the changed fields under
 * `matchId`.
 */
type AnsweredMatch = Partial<VenueMatch> & { matchId?: Id };
type MatchAnswer = { match?: AnsweredMatch };

function requireSession(current: Guard): void {
  if (!current()) throw failure('Session changed. Refresh before continuing.', 'signed_out');
}

/** Without an answer the change stands; a refusal blocks the start until the service confirms the owner. */
async function confirm(matchId: Id, current: Guard): Promise<void> {
  try {
    await pullVenueState();
  } catch (error) {
    // Checked before anything is written, so a failure that belongs to an ended session leaves no
    // trace in the state of the next.
    requireSession(current);
    const refused = !isTransportFailure(error);
    const { code, at } = Object.assign(client.side, { lastError: errorRecord(error, 'sync_error') }).lastError;
    const start = client.side.pendingMatchStarts?.[matchId];
    // Only a refusal blocks, and only where a start was allowed before. A transport failure leaves
    // the start open, returns normally and has a later run scheduled.
    if (refused && start) start.startBlocked = { code, at };
    saveSide();
    repaint();
    if (refused) throw error;
    schedule(AFTER_FAILURE);
  }
  requireSession(current);
}

/** A device may begin the match that it owns, once. The caller saves. */
function allowStart({ id, status, revision, scoringOwnerDeviceId }: VenueMatch): void {
  const device = deviceId();
  if (status !== 'in_progress' || !device || scoringOwnerDeviceId !== device) return;
  // The entry is replaced as a whole, so an earlier `startBlocked` goes with it.
  client.side.pendingMatchStarts = { ...client.side.pendingMatchStarts, [id]: { revision, deviceId: device } };
}

async function acknowledgeMatchMutation(answer: AnsweredMatch = {}): Promise<VenueMatch> {
  const id = answer.id ?? answer.matchId;
  const held = sharedMatch(id);
  // Changed fields are laid over the match held: `matchId` 'm1' with revision 5 over a held
  // revision 4 gives the held match at revision 5. Without a match held, the fields stand alone.
  const told = (answer.id ? answer : { ...held, ...answer, id }) as VenueMatch;
  if (!id || !told.revision) throw failure('The server did not confirm the match change.', 'invalid_response');
  const current = guard();
  // A late answer must not undo newer knowledge: with 7 held and 6 told, the held match stays and
  // no start is allowed from the answer. At equal revisions the answer wins.
  const kept = held && revisionOf(held) > told.revision ? held : told;
  keepMatches([kept]);
  if (kept === told) allowStart(told);
  saveSide();
  handOverVenue();
  await confirm(id, current);
  // Read again, because the pull in `confirm` may have brought a newer match. The copy keeps the
  // caller's changes out of the shared state.
  return clone(sharedMatch(id) ?? kept);
}

const claimant = () => ({
  organizationId: activeOrg()?.id as Id,
  deviceId: deviceId() as Id,
  sessionId: client.session?.claimSessionId as Id,
  sessionKind: client.session?.kind ?? 'host',
});

/**
 * Each of the four values has to be present now and equal to the saved one. A missing
 * organisation, device or claim session therefore never matches, not even an intent that lacks the
 * same value.
 */
const isOwn = (intent: ClaimIntent | undefined): intent is ClaimIntent =>
  apiReady() &&
  Object.entries(claimant()).every(([name, value]) => value && intent?.[name as keyof ClaimIntent] === value);

function ensureClaimSession(): void {
  const session = client.session!;
  if (session.claimSessionId) return;
  session.claimSessionId = uuid();
  try {
    writeSession(session);
  } catch (error) {
    // An id that could not be stored is taken back, or the session in memory would claim under an
    // id that a restart loses.
    delete session.claimSessionId;
    throw error;
  }
}

/** An intent that is still open is repeated as it was first saved. */
function savedIntent(matchId: Id, expectedRevision: number): ClaimIntent {
  const { side } = client;
  const known = side.claimIntents?.[matchId];
  const mayRepeat: boolean = isOwn(known);
  if (known && !known.rejected && !mayRepeat) {
    // A session that has ended never repeats its claim, so the next one begins anew.
    known.rejected = { code: OTHER_SESSION, status: null, at: nowISO() };
    saveSide();
    throw failure(
      'This saved claim belongs to another scoring session. Reconnect its original session before retrying.',
      OTHER_SESSION,
    );
  }
  // An open intent of this session goes out again with its first revision: saved at 3 and called
  // with 5, it still sends 3. A rejected one moves to the history and a new one takes its place.
  const open = known?.rejected ? undefined : known;
  if (known && !open) side.claimIntentHistory = [...(side.claimIntentHistory ?? []), known];
  const intent = open ?? { matchId, expectedRevision, ...claimant(), createdAt: nowISO() };
  side.claimIntents = { ...side.claimIntents, [matchId]: intent };
  saveSide();
  return intent;
}

async function claim(matchId: Id, revision: number): Promise<VenueMatch> {
  if (!apiReady() || !deviceId()) throw failure('Connect this scoring device before claiming a match.', 'signed_out');
  ensureClaimSession();
  const intent = savedIntent(matchId, revision);
  // The answer counts only while the session is the same and the intent is still its own.
  const current = guard(() => isOwn(intent));
  const { expectedRevision } = intent;
  const body = { expectedRevision, startedAt: playedSince(matchId) };
  const { match } = await send<MatchAnswer>('POST', path`matches/${matchId}/claim`, body)
    .finally(() => {
      // Throwing here replaces the answer as well as an error, so nothing that arrives after a
      // change of session gets any further.
      if (!current()) throw failure('Session changed. Reconnect before retrying this saved claim.', 'signed_out');
    })
    .catch(error => {
      const { code, status } = factsOf(error);
      // Only a real refusal closes the intent. After a 409 the next claim starts a new one;
      // without a status the claim may have arrived, so the intent stays open for a retry.
      if (status && status >= 400 && !isTransportFailure(error)) {
        intent.rejected = { code: code || 'claim_rejected', status, at: nowISO() };
        saveSide();
      }
      throw error;
    });
  if ((match?.id ?? match?.matchId) !== matchId) {
    throw failure('The claim response belongs to another match.', 'invalid_response');
  }
  const claimed = await acknowledgeMatchMutation(match);
  // Removed only once the match is acknowledged. If that throws, the intent stays and the claim
  // can be repeated.
  delete client.side.claimIntents?.[matchId];
  keepAttempt(claimed);
  saveSide();
  return claimed;
}

/** A second tap gets the first one's request. */
export function claimMatch(matchId: Id, expectedRevision: number): Promise<VenueMatch> {
  const requests = client.pendingClaimRequests;
  const request =
    requests.get(matchId) ??
    claim(matchId, expectedRevision).finally(() => {
      requests.delete(matchId);
      runtime().claimStateChanged?.();
    });
  // The cleanup in `finally` runs later than this line even if the claim fails at once, so no
  // finished request is left in the map. A second caller's `expectedRevision` is ignored while the
  // first request runs.
  requests.set(matchId, request);
  return request;
}

export function canRetryClaim(matchId: Id): boolean {
  const intent = client.side.claimIntents?.[matchId];
  return isOwn(intent) && !intent.rejected;
}

export async function retryPendingClaim(matchId: Id): Promise<VenueMatch> {
  if (!canRetryClaim(matchId)) throw new Error('No saved claim is available for this scoring session.');
  return claimMatch(matchId, client.side.claimIntents![matchId]!.expectedRevision);
}

function ownStart(matchId: Id) {
  const start = client.side.pendingMatchStarts?.[matchId];
  // A start that was allowed to another device id counts as none.
  return start?.deviceId === deviceId() ? start : undefined;
}

export const claimStartBlocked = (matchId: Id): boolean => Boolean(ownStart(matchId)?.startBlocked);

export function canInitializeClaim(matchId: Id, revision: number | undefined): boolean {
  const start = ownStart(matchId);
  // The revision has to be exactly the one the start was allowed for: allowed at 5, a match at 6
  // may not begin.
  return start !== undefined && start.revision === revision && !start.startBlocked;
}

export function matchClaimInitialized(matchId: Id): void {
  const starts = client.side.pendingMatchStarts;
  if (!starts?.[matchId]) return;
  // Taking the entry away is what makes the permission good for one start; `canInitializeClaim`
  // answers false from here on.
  delete starts[matchId];
  saveSide();
}

/** An attempt was given up, and the service could not be told: the match is still this device's, and begins anew. */
export function matchAttemptDropped(matchId: Id): void {
  const match = sharedMatch(matchId);
  if (!match) return;
  // Ownership and status are checked again, so a match that has meanwhile gone to another device
  // gets no new start.
  allowStart(match);
  saveSide();
}

export async function dispatchMatch(matchId: Id, targetDeviceId: Id, expectedRevision: number): Promise<VenueMatch> {
  const current = guard();
  const { match } = await send<MatchAnswer>('POST', path`matches/${matchId}/dispatch`, {
    targetDeviceId,
    expectedRevision,
  });
  requireSession(current);
  // Takes the same way as a claim, so a host that dispatches a match to its own device may begin
  // it, while one sent to another device is only kept.
  return acknowledgeMatchMutation(match);
}

/**
 * These changes go through `changeVenue` and not through `acknowledgeMatchMutation`, so their
 * answers record no permission to start, not even a takeover by this device.
 */
const changeMatch = async (method: string, matchId: Id, action: string, body: object): Promise<VenueMatch> =>
  (await changeVenue<{ match: VenueMatch }>(method, path`matches/${matchId}/${action}`, body)).match;

export const takeoverMatch = (matchId: Id, targetDeviceId: Id, expectedRevision: number) =>
  changeMatch('POST', matchId, 'takeover', { targetDeviceId, expectedRevision });
export const assignMatchBoard = (matchId: Id, boardId: Id | null, expectedRevision: number) =>
  changeMatch('PATCH', matchId, 'board', { boardId, expectedRevision });
export const releaseMatch = (matchId: Id, expectedRevision: number) =>
  changeMatch('POST', matchId, 'release', { expectedRevision });
export const cancelMatch = (matchId: Id, expectedRevision: number) =>
  changeMatch('POST', matchId, 'cancel', { expectedRevision });
