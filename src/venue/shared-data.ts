/** What the sync client has merged into its copy of the document goes into the live one. */
import { conclude } from '../competition/night/administration';
import { freezeAsPlayed, showInHistory } from '../competition/night/closing/close';
import { seasonFor, today } from '../core/clock';
import { clone } from '../core/json';
import { ops } from '../core/operations';
import { replaceState, state } from '../data/document';
import type { League, NightRecord, PlayerRecord, StateDocument } from '../data/records';
import { commit, save } from '../data/save';
import { allNightDone } from '../domain/nights/progress';
import { eventKeyOf } from '../domain/nights/shared-night';
import { isOnScreen, nightById, nightCanResume, openNight, withdrawNight } from '../domain/open-play';
import { completeParts } from '../intake/defaults/complete';
import { t64NormalizeRuntimeState } from '../intake/defaults/normalize';
import { m22Remote } from './record';

/**
 * A player removed on this device is not brought back by the shared copy. A known one is changed
 * in place, so references to the object stay good, and fields that the shared record lacks are
 * kept.
 */
function takePlayer(shared: PlayerRecord): void {
  if (state.localPlayerRemovals?.[shared.id]) return;
  const own = state.players.find(player => player.id === shared.id);
  if (own) Object.assign(own, clone(shared));
  else state.players.push(clone(shared));
}

/**
 * Leagues without a shared key are ignored. A league already here gains at most the key, and only
 * if it has none; its other fields stay as they are on this device.
 */
function takeLeague(shared: League): void {
  if (!shared.vqSharedLeagueKey) return;
  const own = state.leagues.find(league => league.id === shared.id);
  if (own) own.vqSharedLeagueKey ||= shared.vqSharedLeagueKey;
  else state.leagues.push(clone(shared));
}

function takeReset(night: NightRecord, shared: NightRecord): void {
  const remote = m22Remote();
  const gone = new Set(
    (remote.matches ?? []).filter(match => match.eventKey === eventKeyOf(night)).map(match => match.id),
  );
  // The ids to remove and the question of the screen are both settled before the assignment, which
  // overwrites the night they are read from. Results are then removed by match id, so the set must
  // still hold the matches from before the reset.
  const wasOnScreen = isOnScreen(night);
  Object.assign(night, clone(shared));
  state.golfGames = state.golfGames.filter(game => game.leagueNightId !== night.id);
  remote.matches = (remote.matches ?? []).filter(match => !gone.has(match.id));
  remote.results = (remote.results ?? []).filter(result => !gone.has(result.matchId));
  if (wasOnScreen) openNight(night);
}

/** A night of this device keeps its scores, and the very records that the scorer is working on. */
function updateOwnNight(night: NightRecord, shared: NightRecord): void {
  Object.assign(night, { vqPaused: Boolean(shared.vqPaused), vqConcluded: Boolean(shared.vqConcluded) });
  // The plan is taken only from a higher revision, where a missing one counts as 0. Shared 3 over
  // own 2 replaces it; 2 over 2 changes nothing.
  if ((shared.vqConfigurationRevision ?? 0) > (night.vqConfigurationRevision ?? 0)) {
    const own = new Map(night.matches.map(match => [match.id, match]));
    night.stagePlans = clone(shared.stagePlans);
    // The shared list decides which matches there are and their order. A match known by id keeps
    // its own object with its scores, a new one is cloned, and one that the list lacks drops out.
    night.matches = shared.matches.map(match => own.get(match.id) ?? clone(match));
    night.participantIds = clone(shared.participantIds);
    night.vqConfigurationRevision = shared.vqConfigurationRevision;
  }
  const { status, completedAt, results } = shared;
  if (status !== night.status) Object.assign(night, { status, completedAt, results });
}

const isOnPage = ({ id }: NightRecord): boolean => {
  const { page, nightMatchId, currentKind } = state.ui;
  return page === 'current' && currentKind === 'league' && !nightMatchId && state.currentNightId === id;
};

/** Another device of the host has ended the night. Whoever looks at it here sees how it ended. */
function takeEnd(night: NightRecord): void {
  // Existing results mean that the end was taken before, so repeating the same copy does nothing.
  // A remote night is passed over unless this device shares in hosting it.
  if (night.results || (night.vqRemoteOnly && !night.vqSharedHost)) return;
  if (night.vqConcluded) conclude(night);
  else if (night.status === 'complete' && allNightDone(night)) freezeAsPlayed(night);
  // Results are asked for again, because the two calls above may have set them. Without any, the
  // page stays where it is.
  if (night.results && isOnPage(night)) showInHistory(night);
}

function takeNight(shared: NightRecord): void {
  if (shared.vqRemoteOnly) shared.season = seasonFor(shared.date || today());
  const night = nightById(shared.id);
  // Withdrawal is decided by the night as it stands here, so it must precede the merge that
  // overwrites its status.
  if (nightCanResume(night) && shared.status === 'cancelled') withdrawNight(night, 'leagues');
  // The first branch that fits wins: a new night is added, an unknown reset id replaces the night
  // with its matches, a remote night is overwritten, and an own night is merged with care for its
  // scores.
  if (!night) state.nights.push(clone(shared));
  else if (shared.vqResetOperationId && shared.vqResetOperationId !== night.vqResetOperationId)
    takeReset(night, shared);
  else if (night.vqRemoteOnly) Object.assign(night, clone(shared));
  else updateOwnNight(night, shared);
  takeEnd(nightById(shared.id)!);
}

const screenKey = () => [state.ui.page, state.ui.nightMatchId, state.currentGolfId].join();

/** Takes only players, leagues and nights from the copy: an open match and a setup in hand stay as they are. */
export function m22ApplySharedData(copy: StateDocument): void {
  // Taken before the merge, since a reset or a withdrawal may move the screen. An equal key
  // afterwards permits the gentler refresh.
  const shown = screenKey();
  for (const player of copy.players ?? []) takePlayer(player);
  for (const league of copy.leagues ?? []) takeLeague(league);
  for (const night of copy.nights ?? []) takeNight(night);
  save();
  // A screen whose match has gone cannot wait for a quiet moment.
  if (screenKey() === shown) ops.m22RefreshRemoteView();
  else ops.renderApp();
}

/**
 * The document is normalised and completed before it becomes the live one, so no reader meets a
 * half-filled state.
 */
export function applySharedDeletion(copy: StateDocument): void {
  const next = t64NormalizeRuntimeState(copy);
  completeParts(next);
  replaceState(next);
  commit();
}

/**
 * Returns the live document as it became after normalising, not the argument, and as a clone that
 * the caller may change.
 */
export function setState(document: StateDocument): StateDocument {
  applySharedDeletion(document);
  return clone(state);
}
