/** A player with an account enters a night in the device's own app, without a workspace, and leaves it again. */
import { clone } from '../../core/json';
import { store } from '../../core/storage';
import { state } from '../../data/document';
import type { StateDocument, UiState } from '../../data/records';
import { deviceOnline } from '../../device/connectivity';
import { askToConfirm } from '../../page/ask';
import type { Enrolment } from '../backend/answers';
import { failure } from '../backend/failure';
import { accessToken, clearSession, endIdentity, guard, hasRunOut, writeSession } from '../backend/session';
import { forgetConnection } from '../backend/sign-in';
import { revokeToken } from '../backend/tokens';
import { client, repaint } from '../memory';
import { layOwnWorkAside, leaveVisitedLeague, takeUpOwnWork } from '../own-work';
import { pullShared } from '../pull/pull';
import { isResult, matchEntityOf, queueNeedsReview, unsentRows } from '../queue/rows';
import type { SyncOperation } from '../records';
import { changeDocument, copiesIn, runtime } from '../runtime';
import { playerAccounts } from '../screens/panel';
import { deviceId, emptyRemote, emptyVenue, saveSide, venueRemote } from '../side';
import { beginWork, enrol, isWholeEnrolment, OPENED_KEY } from './enrolment';
import { handOverVenue } from './state';

/**
 * What was played to its end in a night stands in History as a game of its own, also when the host has not heard of it.
 * The rest can only be gone on with there.
 */
function putIntoLog(copy: StateDocument): void {
  for (const night of copiesIn(copy)) {
    const [match] = night.matches;
    const record = match ?? copy.golfGames.find(game => game.leagueNightId === night.id);
    night.handedIn = true;
    if (!record?.vqQuickConfirmed) continue;
    Object.assign(night, { status: 'complete', countsForSeason: false }, match && { mode: 'casual' });
  }
}

/** In a night its result can come back to be corrected. */
function takeFromLog(copy: StateDocument): void {
  for (const night of copiesIn(copy)) {
    if (night.status === 'complete') Object.assign(night, { status: 'active', mode: 'venue-board' });
    else night.handedIn = false;
  }
}

function showNight(copy: StateDocument): void {
  takeFromLog(copy);
  Object.assign(copy.ui, { page: 'leagues', vq47LeagueTab: 'tonight' });
}

/** A result of this very night, which its player had left unsent. What the service has refused stays aside. */
function belongsHere(row: SyncOperation): boolean {
  if (!isResult(row) || ['SYNCED', 'CONFLICT'].includes(row.state) || queueNeedsReview(row)) return false;
  return venueRemote().matches.some(match => match.id === matchEntityOf(row)?.canonicalId);
}

function sendLeftResults(): void {
  const { queue, ownWork, leftResults = [] } = client.side;
  const left = [...leftResults, ...ownWork!.queue].filter(belongsHere);
  const stays = (row: SyncOperation) => !left.includes(row);
  // After many tries in vain it rests, and its refusal would be taken for one of this session.
  for (const row of left) row.nextAttemptAt = 0;
  queue.push(...left);
  client.side.leftResults = leftResults.filter(stays);
  ownWork!.queue = ownWork!.queue.filter(stays);
}

/** Answers what makes the device again what it is now. */
function rememberIdentity(): () => void {
  const { session } = client;
  const { device, boundAccountId, boundOrganizationId, lastError, remote } = client.side;
  const kept = clone({ device, boundAccountId, boundOrganizationId, lastError, remote });
  const opened = store.getItem(OPENED_KEY);
  return () => {
    endIdentity();
    takeUpOwnWork();
    Object.assign(client.side, kept);
    if (session) writeSession(session);
    else clearSession();
    saveSide();
    if (opened === null) store.removeItem(OPENED_KEY);
    else store.setItem(OPENED_KEY, opened);
  };
}

export async function activateParticipantNight(answer: Enrolment): Promise<Enrolment> {
  if (!isWholeEnrolment(answer) || !answer.credential || !answer.nightId) {
    throw new Error('League Night access could not be activated.');
  }
  const { boundAccountId } = client.side;
  // Without an account nothing can be sent before, and it waits.
  const owesWork = () => boundAccountId !== null && unsentRows().length > 0;
  if (owesWork()) {
    throw new Error('Send or resolve saved local sync work before switching to a player League Night session.');
  }
  if (!runtime().getState || !runtime().setState) {
    throw new Error('League Night navigation is unavailable. Reopen the app and try again.');
  }
  const restoreIdentity = rememberIdentity();
  const epoch = client.authEpoch + 1;
  let left: Pick<UiState, 'page' | 'vq47LeagueTab'> | undefined;
  try {
    leaveVisitedLeague();
    layOwnWorkAside(answer.organization.id);
    enrol('night_player', answer.credential, answer, { nightId: answer.nightId, nightName: answer.nightName });
    const current = guard();
    await pullShared();
    if (!current()) throw failure('Account or device mode changed. Reopen My account.', 'account_changed');
    if (owesWork()) {
      throw new Error('New local sync work was saved while connecting. Send or resolve it before switching.');
    }
    sendLeftResults();
    saveSide();
    left = { page: state.ui.page, vq47LeagueTab: state.ui.vq47LeagueTab };
    changeDocument(showNight);
    store.removeItem(OPENED_KEY);
    beginWork();
    return answer;
  } catch (error) {
    // A sign-in or a sign-out that came in between stands.
    if (client.authEpoch !== epoch) throw error;
    restoreIdentity();
    if (left && state.ui.page === 'leagues' && state.ui.vq47LeagueTab === 'tonight') {
      changeDocument(copy => {
        putIntoLog(copy);
        Object.assign(copy.ui, left);
      });
    }
    repaint();
    throw error;
  }
}

const STILL_PLAYING =
  'Your match is not finished. Its score stays on this device: enter the night again to go on. Leave League Night mode?';
const STILL_UNSENT =
  'Your last result has not reached the host. It stays in History on this device. Leave League Night mode?';

function questionBeforeLeaving(): string | false {
  // Only who enters anew can still send anything.
  if (hasRunOut()) return false;
  if (unsentRows().some(isResult)) return STILL_UNSENT;
  const isPlaying = venueRemote().matches.some(
    match => match.status === 'in_progress' && match.scoringOwnerDeviceId === deviceId(),
  );
  return isPlaying && STILL_PLAYING;
}

/** Back to the account that the night was entered from. */
export function leaveParticipantNight(): void {
  const question = questionBeforeLeaving();
  if (question && !askToConfirm(question)) return;
  const token = accessToken();
  forgetConnection({ ...emptyRemote(), venue: emptyVenue() });
  handOverVenue([]);
  changeDocument(copy => {
    putIntoLog(copy);
    copy.ui.page = 'players';
  });
  playerAccounts()?.open?.();
  if (deviceOnline()) void revokeToken(token);
}
