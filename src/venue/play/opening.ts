/**
 * A shared match comes into the scorer of the one device that owns it: anew after its claim, else as it was saved.
 * The order of the questions decides which saved score survives.
 */
import { messageOf } from '../../core/errors';
import { ops } from '../../core/operations';
import type { GolfGame, Id, MatchRecord } from '../../data/records';
import { change } from '../../data/save';
import { isOver, type Played, vq27Unconfirmed } from '../../domain/match/result/shared';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { attemptStart, openGolf, openNight } from '../../domain/open-play';
import { refuse, telling } from '../actions';
import { claimMatch, client, codeOf, explain, freshMatch, sync } from '../client';
import { isGolfMatch, ownResultOf, proxyNightOf, savedGolfOf, savedMatchOf } from '../local-records';
import {
  actsAsHost,
  isOwn,
  m22DeviceAssignment,
  m22Remote,
  m22Terminal,
  nightSessionIsOpen,
  sharedMatch,
} from '../record';
import { beginGolfCopy, beginMatchCopy, localPlayersOf } from './copies';

export interface OpenOptions {
  /** The caller has just claimed the match, or been sent it. */
  newClaim?: boolean;
}

const SAVED_ELSEWHERE =
  'The score is saved on the original scoring device. Resume there; this device has no saved score.';
const WAITING_FOR_PLAYERS = 'Waiting for shared Players to sync';

function vq79CanOpenOwnedMatch(match: VenueMatch | null | undefined): boolean {
  if (!match || m22Terminal(match.status) || !isOwn(match)) return false;
  const remote = m22Remote();
  if (sync()?.isNightPhone?.()) {
    return !match.boardId && nightSessionIsOpen(remote) && remote.nightSession?.nightId === match.leagueNightId;
  }
  if (sync()?.isMatchPhone?.()) return !match.boardId;
  const assignment = m22DeviceAssignment();
  if (assignment?.mode === 'board') return Boolean(match.boardId) && match.boardId === assignment.boardId;
  return !match.boardId && actsAsHost();
}

/** A claim whose answer was lost is repeated first; the match opens when that is answered. */
function repeatsClaim({ id }: VenueMatch): boolean {
  if (!sync()?.canRetryClaim?.(id)) return false;
  void telling(
    async () => m22OpenRemoteMatch(await client().retryPendingClaim(id)),
    error => messageOf(error) || 'Could not confirm the saved claim. Reconnect and retry.',
  );
  return true;
}

function isHandedIn(shared: VenueMatch, saved: Played | undefined): boolean {
  if (shared.status === 'awaiting_approval') return true;
  if (!saved || !isOver(saved) || vq27Unconfirmed(saved, isGolfMatch(shared))) return false;
  return ownResultOf(shared)?.approvalState !== 'correcting';
}

const isSameAttempt = ({ revision }: VenueMatch, saved: Played | undefined) =>
  Number.isFinite(revision) && revision === saved?.venueAttemptRevision;

const mayBegin = ({ id, revision }: VenueMatch) => Boolean(sync()?.canInitializeClaim?.(id, revision));

/** The right to begin is used up only once the attempt is stored. */
function begin({ id }: VenueMatch, makeCopy: () => void): true {
  attemptStart(makeCopy, undefined, false);
  sync()?.matchClaimInitialized?.(id);
  sync()?.phoneScorerOpened?.();
  ops.renderApp();
  return true;
}

function resumeMatch(shared: VenueMatch, saved: MatchRecord): boolean {
  const scorer = saved.venueScoringOwnerDeviceId;
  if (scorer && scorer !== m22Remote().currentDeviceId) {
    return refuse('Scoring ownership changed. Keep this saved result for review.');
  }
  change(() => openNight(Object.assign(proxyNightOf(shared.id)!, { handedIn: false }), saved));
  return true;
}

/**
 * A late request, or an older copy of the service's data, can give this device a match that it knows nothing of. Where no
 * other device has a score either, the match begins anew. Its claim is repeated first, which is refused once more has
 * happened.
 */
function beginsAnew(shared: VenueMatch): boolean {
  if (shared.status !== 'in_progress' || (shared.progressPayload && !isOwn(shared)) || ownResultOf(shared) || !sync())
    return false;
  void telling(
    async () => m22OpenRemoteMatch(await claimMatch({ ...shared, revision: shared.revision - 1 }), { newClaim: true }),
    error => (codeOf(error) === 'match_not_ready' ? SAVED_ELSEWHERE : explain(error)),
  );
  return true;
}

function beginMatch(shared: VenueMatch, claimed: boolean): boolean {
  if (shared.status === 'in_progress' && !claimed) {
    return !beginsAnew(shared) && refuse(SAVED_ELSEWHERE);
  }
  if (shared.status === 'ready' && sync()) return refuse('Claim this match online before starting');
  const playerIds = localPlayersOf(shared);
  return playerIds ? begin(shared, () => beginMatchCopy(shared, playerIds)) : refuse(WAITING_FOR_PLAYERS);
}

function openMatch(shared: VenueMatch, newClaim: boolean): boolean {
  const saved = savedMatchOf(shared.id);
  if (repeatsClaim(shared)) return false;
  if (saved?.status === 'cancelled' || proxyNightOf(shared.id)?.status === 'cancelled') {
    return refuse('This match was cancelled. Its saved score is kept for review.');
  }
  if (isHandedIn(shared, saved)) {
    return refuse('This result is saved. Await host approval or begin an explicitly returned correction.');
  }
  if (saved && (saved.engine || vq27Unconfirmed(saved))) {
    const same = isSameAttempt(shared, saved);
    if (mayBegin(shared) && !newClaim && !same) {
      return refuse(
        'This device has a saved score from an earlier attempt. Keep it for review before starting this new attempt.',
      );
    }
    if (!newClaim || same) return resumeMatch(shared, saved);
  }
  return beginMatch(shared, newClaim || mayBegin(shared));
}

function resumeGolf(shared: VenueMatch, saved: GolfGame): boolean {
  const result = ownResultOf(shared);
  const corrects =
    result?.approvalState === 'correcting' &&
    result.correctionMatchId === shared.id &&
    saved.id === shared.matchConfig?.localMatchId;
  if (!(isSameAttempt(shared, saved) || corrects) || saved.venueScoringOwnerDeviceId !== m22Remote().currentDeviceId) {
    return refuse('Golf ownership or attempt changed. The saved score is kept for review.');
  }
  change(() => openGolf(saved));
  return true;
}

function m22OpenRemoteGolf(shared: VenueMatch, newClaim: boolean): boolean {
  const saved = savedGolfOf(shared.id);
  if (repeatsClaim(shared)) return false;
  if (saved?.status === 'cancelled')
    return refuse('This Golf attempt was cancelled. Its saved score is kept for review.');
  if (isHandedIn(shared, saved)) return refuse('Golf result saved. Await host approval.');
  if (saved) return resumeGolf(shared, saved);
  if (shared.status !== 'in_progress' || !mayBegin(shared)) {
    if (!newClaim && beginsAnew(shared)) return false;
    return refuse('Claim Golf online before starting; an existing score must resume on its original device.');
  }
  const playerIds = localPlayersOf(shared);
  if (!playerIds || new Set(playerIds).size < playerIds.length) return refuse(WAITING_FOR_PLAYERS);
  return begin(shared, () => beginGolfCopy(shared, playerIds));
}

/** True when the scorer has opened; a refusal has said why. Not for use inside a `change`. */
export function m22OpenRemoteMatch(given: VenueMatch | null | undefined, { newClaim }: OpenOptions = {}): boolean {
  if (!given) return false;
  if (sync()?.claimStartBlocked?.(given.id)) {
    return refuse('Scoring access could not be confirmed. Reconnect and refresh before opening this match.');
  }
  const held = sharedMatch(given.id);
  const shared = held && held.revision > given.revision ? held : given;
  if (!vq79CanOpenOwnedMatch(shared)) return refuse('This match belongs to another board or scoring device');
  return (isGolfMatch(shared) ? m22OpenRemoteGolf : openMatch)(shared, Boolean(newClaim));
}

/** Asked before a claim: a match that is taken but cannot be opened would hold its players until the host frees it. */
export function expectNoKeptScore(shared: VenueMatch): void {
  const kept = isGolfMatch(shared)
    ? savedGolfOf(shared.id) && ownResultOf(shared)?.approvalState !== 'correcting'
    : isHandedIn(shared, savedMatchOf(shared.id));
  if (kept) throw new Error('This device keeps an earlier score of this match. Play it on another device.');
}

export async function claimAndOpen(match: VenueMatch): Promise<boolean> {
  expectNoKeptScore(match);
  const claimed = await claimMatch(match);
  return m22OpenRemoteMatch(freshMatch(match.id) ?? claimed, { newClaim: true });
}

/** Opens a match of this device; one that is still ready is claimed first. */
export async function m22OpenRemote(sharedId: Id): Promise<void> {
  const match = sharedMatch(sharedId);
  if (!match) return;
  await telling(
    () => (match.status === 'ready' ? claimAndOpen(match) : m22OpenRemoteMatch(freshMatch(sharedId) ?? match)),
    error => messageOf(error) || 'Could not start this board match',
  );
}
