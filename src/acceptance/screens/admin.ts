/** The hub for the owner of a device: it leads to what exists, and promises nothing else. */

import { state } from '../../data/document';
import { ui6522OpenAdmin } from '../../shell/settings/admin-hub';
import { goTo, has, tap, textOf, textsOf } from '../fixtures/hands';
import { published } from '../fixtures/published';
import { versionIsCurrent } from '../fixtures/records';
import { backClosesThenLeaves } from '../launch/venue';
import { allOf, allPass, type Check, group, once } from '../runner';
import {
  fourAgainstOne,
  leavingAndMusic,
  opensMusic,
  readsMusicApps,
  savesAndResumes,
  twoAgainstOne,
  usualMusicApp,
} from './leaving';

/**
 * The overlay's root selector does two jobs: the texts of the hub are read inside it, and its
 * absence after a tap shows that the hub has closed.
 */
const HUB = '[data-ui6522-admin-overlay]';

/**
 * The page comes first because the opener is looked for on the More page; a tap before the move
 * would depend on whatever page the check before it left open.
 */
export function showAdmin(): void {
  goTo('more');
  tap('[data-ui6522-open-admin]');
}

/**
 * Opens the hub and returns plain values read in one go, not elements, so they stay good after a
 * later check closes the overlay. The checks hand this same function to `once`, rather than
 * opening the hub themselves.
 */
function hub() {
  showAdmin();
  return {
    entry: textOf('[data-ui6522-admin-entry]'),
    text: textOf(HUB),
    labels: textsOf(`${HUB} :is(strong, b, .badge)`),
    deletes: has(`${HUB} [data-delete-match-event]`),
  };
}

/**
 * Passes when each text occurs somewhere in the hub, in any order and in the same letter case. One
 * missing text fails the check.
 */
const says =
  (...texts: string[]): Check =>
  () =>
    texts.every(text => once(hub).text.includes(text));

/**
 * The page to expect is the route's own name unless another is given. For example, the
 * game-management route must end on the page `settings`, with `#v6518-game-management` present
 * there.
 */
const leadsTo =
  (route: string, page = route, place = '#main > *'): Check =>
  () => {
    // The hub is opened anew for each route, since a route that works leaves it closed.
    ui6522OpenAdmin();
    tap(`[data-ui6522-admin-route="${route}"]`);
    return state.ui.page === page && has(place) && !has(HUB);
  };

/**
 * In 05 the hub's text may contain SYSTEM_ADMIN, as the disclaimer itself does. The labels are
 * compared whole, so a badge reading exactly that fails, while a longer label containing it does
 * not.
 */
export const localAdmin = group('V6.5.22 PRIVATE LEAGUE LOCAL MASTER ADMIN + PHYSICAL TEST SOURCE', {
  '02 State version remains 11': versionIsCurrent,
  '03 Local Master Admin entry markup is available': () => once(hub).entry.includes('LOCAL MASTER ADMIN'),
  '04 Dashboard identifies Private Device Mode': says('PRIVATE DEVICE MODE', 'Cloud/System authority not enabled'),
  '05 Dashboard does not fake future SYSTEM_ADMIN': allOf(
    says('does not grant future SYSTEM_ADMIN authority'),
    () => !once(hub).labels.includes('SYSTEM_ADMIN'),
  ),
  '06 Player management route uses existing shell navigation': leadsTo('players'),
  '08 League management route is present': leadsTo('leagues'),
  '09 Tournament management route is present': leadsTo('tournaments'),
  '10 Game Management route targets existing panel': leadsTo('game-management', 'settings', '#v6518-game-management'),
  '11 Settings & Data route is present': leadsTo('settings'),
  '12 History / Results route is present': leadsTo('history'),
  '13 Venue absence is labelled accurately': says('Venue management is not implemented'),
  '14 Dashboard has no destructive universal delete action': () =>
    !once(hub).deletes && !once(hub).text.includes('DELETE EVERYTHING'),
  '16 V6.5.21 exported owner interface remains available': () =>
    published.VqPrivateLeagueOwnerPhysicalHotfix.release === 'V6.5.21',
  '17 Spotify remains canonical default': usualMusicApp,
  '18 Music bridge retains required exported launcher': opensMusic,
  '19 Alternate music app parser remains supported': readsMusicApps,
  '20 Save-for-Later exported contract remains available': savesAndResumes,
  '21 Unequal and odd Teams remain supported': allOf(twoAgainstOne, fourAgainstOne),
  '22 V6.5.21 focused acceptance remains fully green': allPass(leavingAndMusic),
  '23 Android Back HTML contract remains callable': backClosesThenLeaves,
});
