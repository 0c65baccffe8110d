/** The host's portal: pairing a tablet to each board, and deciding who plays. */
import { today } from '../../core/clock';
import { onChange, onClick } from '../../core/controls';
import { $, byData } from '../../core/dom';
import { html } from '../../core/markup';
import { inCurrentLanguage, setText } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { path } from '../../core/paths';
import { state } from '../../data/document';
import type { Id } from '../../data/records';
import { vqDialogReplacement, vqFocusDialogNode } from '../../page/focus';
import { field, options } from '../../page/kit';
import { telling } from '../actions';
import { registrationClient, sync } from '../client';
import { m22BoardLabel } from '../labels';
import { leagueAtHand } from '../nights/host-league';
import { vq17ManageNight } from '../nights/manage';
import { m22Remote } from '../record';
import { m31CreateLink, m31ShowQr } from './code-screen';
import { m31Close, m31Dialog, m31Error, onOverlayAction, onOverlayForm, overlay, overlayState } from './overlay';
import { m31StartPolling } from './polling';
import { portalBody } from './portal-view';
import {
  type LinkWish,
  m31Refresh,
  portal,
  type RegistrationLink,
  refreshAnew,
  refreshWithSharedData,
  storedCodeOf,
} from './records';
import { closeLink, leaveForPage, m31UseRoster } from './roster';
import {
  beginSignup,
  doublesOf,
  linksOf,
  NEW_PLAYER,
  personOf,
  selectedSignup,
  takesRequests,
  UNDECIDED,
  WHO_IS_IT,
} from './signups';

const PORTAL = 'm31-portal';
const EDITING = 'input, select, textarea, [contenteditable="true"]';

/**
 * Guards the redraws that nobody asked for. Drawing replaces the whole panel, so it would throw
 * away a half-typed entry or pull a button from under a running action. Focus outside the overlay
 * does not count.
 */
function inUse(): boolean {
  const focused = document.activeElement;
  const editing = Boolean(overlay()?.contains(focused) && focused?.matches(EDITING));
  return editing || overlayState.running > 0 || ops.m22ScrollBusy();
}

/** The boards and their tablets come with the usual pull, and perhaps a moment after the portal has been opened. */
function followBoards(panel: HTMLElement): void {
  // Boards are not part of portal.data, which is all the poller compares, so they need this watch
  // of their own. News that comes while the portal is in use is found again a second later. Each
  // drawing starts a new watch with its own starting point, and the old one ends once its panel
  // has left the page.
  const boards = () => JSON.stringify([m22Remote().boards, m22Remote().assignments]);
  const drawn = boards();
  const timer = setInterval(() => {
    if (!panel.isConnected) clearInterval(timer);
    else if (boards() !== drawn && !inUse()) showNews();
  }, 1000);
}

/** Whoever is working down a list of requests keeps their place. */
function m31Render(): void {
  // Both have to be read before m31Dialog puts a new panel in place. When no portal is drawn yet,
  // the scroll position is 0.
  const [top, focused] = [$(`.${PORTAL} #m31-body`)?.scrollTop ?? 0, document.activeElement];
  const panel = m31Dialog('Boards & player registration', portalBody(), PORTAL);
  vqFocusDialogNode(vqDialogReplacement(focused, panel));
  $('#m31-body', panel)!.scrollTop = top;
  const line = $('#m31-polling', panel)!;
  // m31Dialog has ended the former poller and reset stop, so the new one must be stored after it.
  // The next dialog, or closing the overlay, will call it.
  overlayState.stop = m31StartPolling({ inUse, tell: status => setText(line, status), redraw: showNews });
  followBoards(panel);
}

/** Nobody has tapped for it, so what was said of the last tap stays. */
function showNews(): void {
  // These nodes belong to the line of the old panel. They are held across the drawing and then
  // moved into the new, empty line.
  const said = $('#m31-error')!.childNodes;
  m31Render();
  $('#m31-error')!.replaceChildren(...said);
}

export async function m31Open(tab = 'boards'): Promise<void> {
  // On a board device the portal is not opened at all, and the tab that was chosen before stays as
  // it is.
  if (sync()?.isBoardDevice?.()) return sync()?.openBoardConnection?.();
  portal.tab = tab;
  // This panel also tells whether the user is still waiting. If it was closed or replaced during
  // the read, neither the portal nor the failure is drawn.
  const panel = m31Dialog('Registration', html`<p role="status">Loading boards and registrations…</p>`);
  try {
    await m31Refresh();
    if (panel.isConnected) m31Render();
  } catch (error) {
    if (!panel.isConnected) return;
    m31Dialog(
      'Registration',
      html`
        <p>Register boards and players with QR codes.</p>
        <button type="button" data-m31-join>Scan or enter a QR code</button>`,
    );
    // Comes after the dialog, because the message is written into the error line of the overlay
    // that is open, and a new dialog starts with an empty one.
    m31Error(error);
  }
}

/**
 * The scopeKey is made together with the form and kept in a hidden field. Sending the same form
 * again after a failure therefore repeats the key and does not begin another signup.
 */
function m31NewSignup(type: string): void {
  const [event, title] =
    type === 'league' ? ['League Night', 'League Night registration'] : ['Tournament', 'Tournament registration'];
  const leagues = state.leagues.map(({ id, name }) => [id, name] as const);
  m31Dialog(
    title,
    html`
      <form id="m31-new-signup" class="stack">
        <input type="hidden" name="type" value="${type}">
        <input type="hidden" name="scopeKey" value="signup_${registrationClient().uuid()}">
        ${field('Name', html`<input name="label" maxlength="100" autocomplete="off" value="${inCurrentLanguage(event)} ${today()}">`)}
        ${type === 'league' && field('League', html`<select name="leagueId">${options(leagues, leagueAtHand(), { names: true })}</select>`)}
        <p class="note">Players scan the QR and enter their name. Approve the roster before generating fixtures.</p>
        <button type="submit" class="primary">Open registration</button>
      </form>`,
  );
}

/** An action after which the portal is drawn anew, unless the user has left it: also what was refused has changed. */
function onPortalChange(control: string, work: (value: string) => Promise<unknown>): void {
  onOverlayAction(control, async value => {
    try {
      await work(value);
    } finally {
      // Runs before the action's own error handling, so a refusal is written into the portal that
      // has just been drawn. Other dialogs lack this class, and nothing is drawn over them.
      if ($(`.${PORTAL}`)) m31Render();
    }
  });
}

const chosenPerson = (id: Id) => (byData('data-m31-player', id) as HTMLSelectElement).value;

async function review(id: Id, decision: 'accepted' | 'rejected', person: Id): Promise<void> {
  // Neither of the two marks is the id of a saved person, so null is sent for them. UNDECIDED can
  // come from a decline alone, as approve stops at it.
  const organizationPlayerId = [NEW_PLAYER, UNDECIDED].includes(person) ? null : person;
  await registrationClient().manage(path`requests/${id}/review`, { decision, organizationPlayerId });
  await refreshWithSharedData();
}

async function decline(id: Id): Promise<void> {
  // Read before the wait: the user may close the overlay meanwhile, and the select would be gone.
  const person = chosenPerson(id);
  // Another tablet of the host may have decided already.
  await m31Refresh();
  await review(id, 'rejected', person);
}

async function approve(id: Id): Promise<void> {
  const request = portal.data.registrations.find(one => one.id === id)!;
  const [signup, person] = [selectedSignup()!, chosenPerson(id)];
  // What is shown may be older than the choice for another request.
  if ([person, personOf(request, signup)].includes(UNDECIDED)) throw new Error(WHO_IS_IT);
  // Counted before and after the refresh for the same person. If it was 1 and is then 2, a further
  // namesake has turned up and the approval stops; doubles that the host could already see do not
  // stop it.
  const known = doublesOf(request, person, signup).length;
  // A select that was left as drawn has fired no change event, so its value is recorded here. It
  // is taken back below if a new namesake makes the question open again.
  portal.choices.set(id, person);
  // On another tablet of the host, somebody may have come in under this name whom nobody sees here yet.
  await m31Refresh();
  if (doublesOf(request, person, signup).length > known) {
    portal.choices.delete(id);
    throw new Error(WHO_IS_IT);
  }
  await review(id, 'accepted', person);
}

/** Shows the first of the links that is still of use here, or else a new one. */
function showSignupCode(wish: LinkWish, links: RegistrationLink[]): unknown {
  // Both tests are needed: an open link whose code is not stored on this device has no QR that
  // could be shown. With an empty list a new link is made straight away.
  const link = links.find(one => takesRequests(one) && storedCodeOf(one));
  return link ? m31ShowQr(link, storedCodeOf(link)!) : m31CreateLink(wish);
}

onClick('data-m31-open', tab => void m31Open(tab));
onClick('data-m31-tab', tab => {
  portal.tab = tab;
  m31Render();
});
onPortalChange('data-m31-refresh', refreshWithSharedData);

onClick('data-m31-manage', () => {
  // Closing first also ends the poller of the portal.
  m31Close();
  void telling(() => vq17ManageNight());
});
onOverlayAction('data-m31-pair', scopeKey =>
  m31CreateLink({ kind: 'board_pair', scopeType: 'board', scopeKey, label: m22BoardLabel(scopeKey) }),
);
onOverlayAction('data-m31-board-signup', scopeKey => {
  const label = inCurrentLanguage(`${m22BoardLabel(scopeKey)} players`);
  const wish = { kind: 'players', scopeType: 'board', scopeKey, label } as const;
  return showSignupCode(wish, linksOf(wish));
});

onClick('data-m31-new-signup', m31NewSignup);
// A tournament form has no league field, so leagueId is undefined there. Any type other than
// "league" is taken as a tournament.
onOverlayForm('#m31-new-signup', ({ type, scopeKey = '', label = '', leagueId }) =>
  m31CreateLink(beginSignup(scopeKey, type === 'league' ? 'league' : 'tournament', label, leagueId)),
);
onClick('data-m31-add-player', () => leaveForPage({ page: 'players' }));
onChange('#m31-signup', (_value, chooser) => {
  portal.selectedLinkId = (chooser as HTMLSelectElement).value;
  m31Render();
});
// Stores the choice under the id of the request and draws nothing; approve reads the select
// itself.
onChange('data-m31-player', (id, chooser) => portal.choices.set(id, (chooser as HTMLSelectElement).value));
onPortalChange('data-m31-approve', approve);
onPortalChange('data-m31-decline', decline);
// The selected signup is both the one candidate and the pattern for a new link if its code cannot
// be shown.
onOverlayAction('data-m31-signup-code', () => showSignupCode(selectedSignup()!, [selectedSignup()!]));
// The refresh waits for the closing to succeed. After a refusal it is skipped, but the portal is
// still drawn again.
onPortalChange('data-m31-close-signup', () => closeLink(selectedSignup()!).then(refreshAnew));
onOverlayAction('data-m31-use-roster', () => m31UseRoster(selectedSignup()!));
