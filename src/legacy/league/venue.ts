/** What the sync client, a harness or the console finds of venue play on `window`. */

import { byOption } from '../../competition/night-form/stage-options';
import { ops } from '../../core/operations';
import { stageDone, stageUnlocked } from '../../domain/nights/progress';
import { stageConfig } from '../../domain/nights/stages/config';
import { stageMatches } from '../../domain/nights/stages/plans';
import { activeNight, matchById, nightById } from '../../domain/open-play';
import { m22ClearCurrentHalfItVisit } from '../../games/challenge/play';
import { initialState } from '../../intake/defaults/initial';
import { m22ContinueCompleted } from '../../match-end/leaving/continue';
import { m22DiscardLeagueMatch } from '../../match-end/leaving/discard';
import { openProfile } from '../../roster/navigation';
import { p2OpenManage } from '../../roster/profile/manage';
import { vq17SetPlayerActive } from '../../roster/removal';
import { setPage } from '../../shell/navigation/navigation';
import { m22BoardLabel } from '../../venue/labels';
import { VqEventTournament } from '../../venue/live';
import { vq17ManageNight } from '../../venue/nights/manage';
import { m22Decorate } from '../../venue/panels/panel';
import { vq37RoundMatches } from '../../venue/panels/rounds';
import { m22OpenRemoteMatch } from '../../venue/play/opening';
import { m22PullRefresh } from '../../venue/play/pull-refresh';
import { m22ChooseBoardForMatch } from '../../venue/play/routing';
import { VqQr } from '../../venue/qr';
import { m22DeviceAssignment, m22RemoteByLocal } from '../../venue/record';
import { VqRegistration } from '../../venue/registration';
import { documentRuntime, venueRuntime } from '../../venue/runtime';

const M22_RELEASE = 'M2.2 RELEASE QUALITY STABILIZATION';
/**
 * `as const` keeps the pairs as read-only literal tuples for the type checker. Nothing freezes
 * them at run time, and `VqM22Runtime.viewports` is this same array, so a change made through the
 * published name shows here too.
 */
export const M22_VIEWPORTS = [
  [360, 800],
  [412, 915],
  [800, 1280],
  [1280, 800],
  [1600, 900],
] as const;

/**
 * In `VqM22Runtime` the order of the spreads decides: a name in both runtimes comes from
 * `venueRuntime`, and a member written out below wins over both. A spread also reads each value
 * once, at load, so a getter in either runtime would arrive here as a fixed value.
 */
export const venueNames = {
  VqQr,
  VqRegistration,
  VqEventTournament,
  VqM22Runtime: {
    ...documentRuntime,
    ...venueRuntime,
    release: M22_RELEASE,
    viewports: M22_VIEWPORTS,
    initialState,
    setPage,
    decorate: m22Decorate,
    pullRefresh: m22PullRefresh,
    manageNight: vq17ManageNight,

    roundMatches: vq37RoundMatches,
    remoteByLocal: m22RemoteByLocal,
    boardLabel: m22BoardLabel,
    currentAssignment: m22DeviceAssignment,
    openRemoteMatch: m22OpenRemoteMatch,
    chooseBoardForMatch: m22ChooseBoardForMatch,
    discardLeagueMatch: m22DiscardLeagueMatch,
    continueCompleted: m22ContinueCompleted,
    clearHalfItVisit: m22ClearCurrentHalfItVisit,

    // Reads `ops.startNight` at the call, so a replacement put on `ops` later is used. A plain
    // reference would keep what stood there at load.
    startNight: (...args: Parameters<typeof ops.startNight>) => ops.startNight(...args),
    // The parameter types are taken from `stageConfig` itself, so this wrapper follows a change of
    // its signature. The fifth argument passes through `byOption` first; left out or undefined it
    // becomes an empty object, while null goes on to `byOption` as null.
    stageConfig: (...[choice, ids, number, outMode, options = {}]: Parameters<typeof stageConfig>) =>
      stageConfig(choice, ids, number, outMode, byOption(options)),
    stageMatches,
    stageDone,
    stageUnlocked,
    matchById,
    nightById,
    activeNight,

    setPlayerActive: vq17SetPlayerActive,
    openProfile,
    managePlayer: p2OpenManage,
  },
};
