/** What a harness, the console and the native side find of the settings, music and updates on `window`. */

import { STATE_VERSION } from '../core/root';
import { UI6521_SPOTIFY_PACKAGE } from '../domain/default-music';
import { ui6521LeaveDialog, ui6521SaveForLater } from '../match-end/leaving/leave';
import { ui6521MusicChoice, ui6521NormalizeMusicApps, ui6521OpenMusic } from '../native/music-apps';
import { VqAppUpdates } from '../native/updates';
import { DEFAULT_ORDER } from '../setup/picker/offered-games';
import { ui6520TeamValidation } from '../setup/wizard/sides/rosters';
import { v6518StepJump } from '../setup/wizard/steps';
import { ui6522AdminRoute, ui6522CloseAdmin, ui6522OpenAdmin, ui6522RenderAdmin } from '../shell/settings/admin-hub';
import { resetFamily, showFamilyRows, syncGamesCard } from '../shell/settings/games-card';
import {
  v6518EnsureSettings,
  v6518ManagedRows,
  v6518Move,
  v6518SetFavourite,
  v6518SetShown,
} from '../shell/settings/managed-games';

/**
 * The groups share no state of their own: they collect functions and constants from the settings
 * pages, the setup, the native side and the leaving dialogs under the names for `window`. Several
 * members differ in name from what they call, such as `reorder`, which is `showFamilyRows`, so
 * search by the value and not by the key. `defaultOrder` is the same value that the game picker
 * exports, not a copy, so changing it in place would change it there too.
 */
export const settingsNames = {
  VqAppUpdates,
  VqSetupNavigationGameManagementHotfix: {
    stateVersion: STATE_VERSION,
    ensureSettings: v6518EnsureSettings,
    managedRows: v6518ManagedRows,
    setShown: v6518SetShown,
    setFavourite: v6518SetFavourite,
    move: v6518Move,
    stepJump: v6518StepJump,
  },
  VqSettingsGameManagementPositionHotfix: {
    stateVersion: STATE_VERSION,
    sync: syncGamesCard,
    reorder: showFamilyRows,
    reset: resetFamily,
    defaultOrder: DEFAULT_ORDER,
  },
  VqLocalMasterAdminPhysicalTest: {
    stateVersion: STATE_VERSION,
    mode: 'LOCAL_MASTER_ADMIN_PRIVATE_DEVICE',
    open: ui6522OpenAdmin,
    back: ui6522CloseAdmin,
    route: ui6522AdminRoute,
    // Returns the markup of the admin page as text and leaves inserting it to the caller; `open`
    // is the member for `ui6522OpenAdmin`.
    render: () => String(ui6522RenderAdmin()),
    /** The entry is part of the pages that have it: this tells whether the one shown does. */
    decorate: () => document.querySelector('[data-ui6522-admin-entry]') !== null,
  },
  VqPrivateLeagueOwnerPhysicalHotfix: {
    stateVersion: STATE_VERSION,
    release: 'V6.5.21',
    spotifyPackage: UI6521_SPOTIFY_PACKAGE,
    normalizeMusicApps: ui6521NormalizeMusicApps,
    musicChoice: ui6521MusicChoice,
    openMusic: ui6521OpenMusic,
    saveForLater: ui6521SaveForLater,
    leaveDialog: ui6521LeaveDialog,
    teamValidation: ui6520TeamValidation,
  },
};
