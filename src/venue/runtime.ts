/** The members of `VqM22Runtime` through which the sync client reaches the application. */
import { clone } from '../core/json';
import { ops } from '../core/operations';
import { state } from '../data/document';
import { forgetHostRevisions } from '../domain/tournaments/host-map';
import { commitRosterRefresh, inspectRosterRecovery, resolveRosterRecovery } from '../sync/roster-refresh/commit';
import { claimMatch } from './client';
import { m22CurrentEventKey, m22EventBoardCount, m22EventBoards } from './events';
import { meetTournaments } from './live/hosting/meeting';
import { restoreTournament } from './live/hosting/publishing';
import { takeUpTournaments } from './live/hosting/taking-up';
import { m22LocalMatch } from './local-records';
import { vq59EnableNightSharing } from './nights/sharing';
import { keepAttempt } from './play/copies';
import { m22Publishables, publishedOf } from './publishables';
import { m22ApplyRemoteVenueState } from './remote-state';
import { m22RequestRemotePaint } from './repaint';
import { forgetOfficialRevisions, m22ApplyRemoteResults } from './results/official';
import { applySharedDeletion, m22ApplySharedData, setState } from './shared-data';

/**
 * Reads hand out clones, so the sync client can work on what it gets without changing the live
 * document. Its changes come back through setState, applySharedData or applySharedDeletion, which
 * also save and redraw as needed.
 */
export const documentRuntime = {
  getState: () => clone(state),
  tournaments: () => clone(state.tournaments ?? []),
  setState,
  applySharedData: m22ApplySharedData,
  applySharedDeletion,
  localMatch: m22LocalMatch,
  // The arrow looks the operation up at each call. Passing ops.renderApp itself would fix
  // whichever function stood there when this module was loaded.
  render: () => ops.renderApp(),
  renderRosterView: () => ops.m22RefreshRemoteView(),
  commitRosterRefresh,
  inspectRosterRecovery,
  resolveRosterRecovery,
};

/**
 * Unlike the document functions above, these are handed on without cloning, so a caller gets
 * whatever the function itself returns.
 */
export const venueRuntime = {
  publishables: m22Publishables,
  publishedOf,
  restoreTournament,
  takeUpTournaments,
  meetTournaments,
  currentEventKey: m22CurrentEventKey,
  eventBoardCount: m22EventBoardCount,
  eventBoards: m22EventBoards,
  applyRemoteVenueState: m22ApplyRemoteVenueState,
  applyRemoteResults: m22ApplyRemoteResults,
  // Both memories are cleared in one call, so that official results and hosted tournaments start
  // afresh together.
  forgetRevisions: () => {
    forgetOfficialRevisions();
    forgetHostRevisions();
  },
  claimMatch,
  keepAttempt,
  claimStateChanged: m22RequestRemotePaint,
  enableNightSharing: vq59EnableNightSharing,
};
