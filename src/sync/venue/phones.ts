/** A player's phone scores one night, one match or one tournament. */
import type { JsonRecord } from '../../core/json';
import { neighbour } from '../../core/neighbours';
import { path } from '../../core/paths';
import { store } from '../../core/storage';
import { APP_VERSION } from '../../core/version';
import type { Id } from '../../data/records';
import { askToConfirm } from '../../page/ask';
import type { Enrolment } from '../backend/answers';
import { failure, sessionChanged, UNCONFIRMED } from '../backend/failure';
import { apiPath, authFetch, parseResponse } from '../backend/http';
import { publicCall, send } from '../backend/request';
import { isMatchPhone, sessionGuard, sessionIs } from '../backend/session';
import { pullShared } from '../pull/pull';
import { isScore, pendingResultCount, unsentRows } from '../queue/rows';
import { installationId, venueRemote } from '../side';
import { beginWork, enrol, isWholeEnrolment, newCredential, OPENED_KEY, pendingEnrolment } from './enrolment';
import { leaveParticipantNight } from './participant-night';

/**
 * Holds the code, credential and label of a join that has begun, as JSON, so that a repeated
 * attempt presents the same credential.
 */
const PENDING_KEY = 'vq.match-phone.pending';
const LONGEST_LABEL = 80;
/**
 * Compared for strict equality, so a server that reports '7.0.38' is refused as well.
 */
const PICKUP_CONTRACT = '7.0.37';

export const hasPendingPhoneClaim = (): boolean => Boolean(store.getItem(PENDING_KEY));
/**
 * Stays true for a match phone until phoneScorerOpened has written its mark under OPENED_KEY.
 */
export const phoneClaimUnopened = (): boolean => isMatchPhone() && store.getItem(OPENED_KEY) === null;

export function phoneScorerOpened(): void {
  if (isMatchPhone()) store.setItem(OPENED_KEY, '1');
}

/** The passes begin also when this first pull fails: the device has joined. */
const pullAndBegin = () => pullShared().finally(beginWork);

/**
 * Saves the claim, sends it to the route for the workspace's kind, and enrols only once a whole
 * answer has come back to an unchanged session. A failure before that leaves the saved claim in
 * place for another try with the same code.
 */
export async function joinMatchPhone(code: string, name?: string): Promise<Enrolment> {
  const workspace = neighbour('VqMatchWorkspace');
  if (!workspace?.active) throw new Error('Open the match workspace first.');
  // A missing or empty name gives the default with the last four characters of the installation
  // id. A name of spaces alone passes that test, is trimmed to '', and is sent as 'Player phone'
  // below.
  const label = (name || `Scoring device ${installationId().slice(-4)}`).trim().slice(0, LONGEST_LABEL);
  // A saved claim wins over the arguments: its credential and label go out again, and a name given
  // now is ignored.
  const pending = pendingEnrolment(PENDING_KEY) ?? { code, credential: newCredential(), deviceLabel: label };
  if (pending.code !== code) throw new Error('Resume the saved match first.');
  // Must come before the request. If the answer is lost, the service may already know this
  // credential, and a new one would not match it.
  store.setItem(PENDING_KEY, JSON.stringify(pending));

  const forNight = workspace.kind === 'night';
  const { credential } = pending;
  const body = { code, credential, deviceLabel: pending.deviceLabel || 'Player phone', appVersion: APP_VERSION };
  const current = sessionGuard();
  const answer = await publicCall<Enrolment>(forNight ? 'night-join' : 'pickup-claim', body);
  if (!current()) throw sessionChanged();
  if (!isWholeEnrolment(answer)) throw failure(UNCONFIRMED, 'invalid_response');
  const { nightId, nightName, matchId } = answer;
  enrol(forNight ? 'night_player' : 'pickup_player', credential, answer, {
    nightId,
    nightName,
    matchId,
    boardId: matchId,
  });
  // A failed pull still rejects here, although the enrolment stands.
  await pullAndBegin();
  return answer;
}

export async function createMatchQr(matchId: Id, expectedRevision: number, code: string): Promise<JsonRecord> {
  // Asked first, so that a server with another contract is refused before anything is posted.
  const { pickupContract } = parseResponse(await authFetch(apiPath('/health')));
  if (pickupContract !== PICKUP_CONTRACT) {
    throw new Error('Server update required — nothing was changed. Match pickup is not enabled on this server yet.');
  }
  return send('POST', path`matches/${matchId}/player-qr`, { expectedRevision, code });
}

export async function pickupMatch(code: string): Promise<JsonRecord> {
  if (!sessionIs('pickup_player')) throw new Error('Connect this scoring device first.');
  // Results still waiting belong to the match before, so they have to go out first.
  if (pendingResultCount()) throw new Error('Send the saved result before picking up another match.');
  const answer = await send('POST', 'pickup', { code });
  await pullAndBegin();
  return answer;
}

/**
 * The caller brings both answer and credential; unlike joinMatchPhone, this saves no pending
 * claim.
 */
export async function activateTournamentSession(answer: Enrolment, credential: string): Promise<Enrolment> {
  if (neighbour('VqMatchWorkspace')?.kind !== 'event') throw new Error('Open the tournament workspace first.');
  if (!isWholeEnrolment(answer) || !answer.event?.eventId) throw new Error('Tournament session was incomplete.');
  enrol('event_player', credential, answer, { eventId: answer.event.eventId, eventName: answer.event.name });
  await pullAndBegin();
  return answer;
}

/** The workspace keeps all that it holds, so the phone can come back to it. */
export function leaveMatchPhone(): void {
  const workspace = neighbour('VqMatchWorkspace');
  // Without an active workspace the night was entered in the device's own app, which has its own
  // question and way back.
  if (!workspace?.active) {
    leaveParticipantNight();
    return;
  }
  const live = venueRemote().matches.some(({ status }) => status === 'in_progress' || status === 'awaiting_approval');
  const question =
    'This match still needs attention. Your score stays saved. Return using Resume joined night on the start screen; do not clear app data. Return to your own app?';
  if ((live || unsentRows().some(isScore)) && !askToConfirm(question)) return;
  const { nightSession: night } = venueRemote();
  // Over only if the night is closed or revoked and no score waits: a closed night with one unsent
  // score gives false, as does a phone without a night session.
  const over = Boolean(night && (night.status !== 'open' || night.revoked)) && !unsentRows().some(isScore);
  workspace.leave(over);
}
