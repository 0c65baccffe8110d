/** A player's phone scores one night, one match or one tournament. */
import { clone, type JsonRecord } from '../../core/json';
import { neighbour } from '../../core/neighbours';
import { path } from '../../core/paths';
import { store } from '../../core/storage';
import { APP_VERSION } from '../../core/version';
import { state } from '../../data/document';
import type { Id } from '../../data/records';
import { askToConfirm } from '../../page/ask';
import type { Enrolment } from '../backend/answers';
import { failure, sessionChanged, UNCONFIRMED } from '../backend/failure';
import { apiPath, authFetch, parseResponse } from '../backend/http';
import { publicCall, send } from '../backend/request';
import { clearSession, guard, isMatchPhone, sessionGuard, sessionIs, writeSession } from '../backend/session';
import { client, repaint } from '../memory';
import { pullShared } from '../pull/pull';
import { isScore, pendingResultCount, unsentRows } from '../queue/rows';
import { runtime } from '../runtime';
import { emptyRemote, installationId, saveSide, venueRemote } from '../side';
import { beginWork, enrol, isWholeEnrolment, newCredential, pendingEnrolment } from './enrolment';

const PENDING_KEY = 'vq.match-phone.pending';
const OPENED_KEY = 'vq.match-phone.opened';
const LONGEST_LABEL = 80;
const PICKUP_CONTRACT = '7.0.37';

export const hasPendingPhoneClaim = (): boolean => Boolean(store.getItem(PENDING_KEY));
export const phoneClaimUnopened = (): boolean => isMatchPhone() && store.getItem(OPENED_KEY) === null;

export function phoneScorerOpened(): void {
  if (isMatchPhone()) store.setItem(OPENED_KEY, '1');
}

/** The passes begin also when this first pull fails: the device has joined. */
const pullAndBegin = () => pullShared().finally(beginWork);

export async function joinMatchPhone(code: string, name?: string): Promise<Enrolment> {
  const workspace = neighbour('VqMatchWorkspace');
  if (!workspace?.active) throw new Error('Open the match workspace first.');
  const label = (name || `Scoring device ${installationId().slice(-4)}`).trim().slice(0, LONGEST_LABEL);
  const pending = pendingEnrolment(PENDING_KEY) ?? { code, credential: newCredential(), deviceLabel: label };
  if (pending.code !== code) throw new Error('Resume the saved match first.');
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
  await pullAndBegin();
  return answer;
}

export async function createMatchQr(matchId: Id, expectedRevision: number, code: string): Promise<JsonRecord> {
  const { pickupContract } = parseResponse(await authFetch(apiPath('/health')));
  if (pickupContract !== PICKUP_CONTRACT) {
    throw new Error('Server update required — nothing was changed. Match pickup is not enabled on this server yet.');
  }
  return send('POST', path`matches/${matchId}/player-qr`, { expectedRevision, code });
}

export async function pickupMatch(code: string): Promise<JsonRecord> {
  if (!sessionIs('pickup_player')) throw new Error('Connect this scoring device first.');
  if (pendingResultCount()) throw new Error('Send the saved result before picking up another match.');
  const answer = await send('POST', 'pickup', { code });
  await pullAndBegin();
  return answer;
}

export async function activateTournamentSession(answer: Enrolment, credential: string): Promise<Enrolment> {
  if (neighbour('VqMatchWorkspace')?.kind !== 'event') throw new Error('Open the tournament workspace first.');
  if (!isWholeEnrolment(answer) || !answer.event?.eventId) throw new Error('Tournament session was incomplete.');
  enrol('event_player', credential, answer, { eventId: answer.event.eventId, eventName: answer.event.name });
  await pullAndBegin();
  return answer;
}

function showPage(page: string, vq47LeagueTab: string | undefined): void {
  const copy = runtime().getState();
  Object.assign(copy.ui, { page, vq47LeagueTab });
  runtime().setState(copy);
}

/** Answers what makes the device again what it is now. */
function rememberIdentity(): () => void {
  const { session } = client;
  const { device, boundAccountId, boundOrganizationId, lastError, remote } = client.side;
  const kept = clone({ device, boundAccountId, boundOrganizationId, lastError, remote });
  const opened = store.getItem(OPENED_KEY);
  return () => {
    client.authEpoch += 1;
    Object.assign(client.side, kept);
    if (session) writeSession(session);
    else clearSession();
    saveSide();
    if (opened === null) store.removeItem(OPENED_KEY);
    else store.setItem(OPENED_KEY, opened);
  };
}

/** A player with an account joins a night in the device's own app, without a workspace. */
export async function activateParticipantNight(answer: Enrolment): Promise<Enrolment> {
  if (!isWholeEnrolment(answer) || !answer.credential || !answer.nightId) {
    throw new Error('League Night access could not be activated.');
  }
  if (unsentRows().length) {
    throw new Error('Send or resolve saved local sync work before switching to a player League Night session.');
  }
  if (!runtime().getState || !runtime().setState) {
    throw new Error('League Night navigation is unavailable. Reopen the app and try again.');
  }
  const restoreIdentity = rememberIdentity();
  const epoch = client.authEpoch + 1;
  let left: Parameters<typeof showPage> | undefined;
  try {
    // What was pulled from another league must not be taken for this one's.
    if (client.side.boundOrganizationId !== answer.organization.id) client.side.remote = emptyRemote();
    enrol('night_player', answer.credential, answer, { nightId: answer.nightId, nightName: answer.nightName });
    const current = guard();
    await pullShared();
    if (!current()) throw failure('Account or device mode changed. Reopen My account.', 'account_changed');
    if (unsentRows().length) {
      throw new Error('New local sync work was saved while connecting. Send or resolve it before switching.');
    }
    left = [state.ui.page, state.ui.vq47LeagueTab];
    showPage('leagues', 'tonight');
    store.removeItem(OPENED_KEY);
    beginWork();
    return answer;
  } catch (error) {
    // A sign-in or a sign-out that came in between stands.
    if (client.authEpoch !== epoch) throw error;
    restoreIdentity();
    if (left && state.ui.page === 'leagues' && state.ui.vq47LeagueTab === 'tonight') showPage(...left);
    repaint();
    throw error;
  }
}

/** The workspace keeps all that it holds, so the phone can come back to it. */
export function leaveMatchPhone(): void {
  const live = venueRemote().matches.some(({ status }) => status === 'in_progress' || status === 'awaiting_approval');
  const question =
    'This match still needs attention. Your score stays saved. Return using Resume joined night on the start screen; do not clear app data. Return to your own app?';
  if ((live || unsentRows().some(isScore)) && !askToConfirm(question)) return;
  const { nightSession: night } = venueRemote();
  const over = Boolean(night && (night.status !== 'open' || night.revoked)) && !unsentRows().some(isScore);
  neighbour('VqMatchWorkspace')?.leave(over);
}
