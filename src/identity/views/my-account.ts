/** My account: the leagues of the account, with its profiles and their nights. */
import { $ } from '../../core/dom';
import { listOf } from '../../core/json';
import { html, type Markup, personName } from '../../core/markup';
import { setText } from '../../core/neighbours';
import { listRow, options, rowList } from '../../page/kit';
import { ask, configuration, hostAccount, keepLinkedProfiles, type LinkedPlayerProfile } from '../account';
import { guarded, part, sameDialogAndAccount, say, show, transition } from '../dialog';
import { errorText } from '../error-text';
import { button, buttonBar, entryOf, joined, lines, note, select } from '../form';
import { VqWebsiteSession } from '../session';
import { joiningActions, joiningSections } from './joining';
import { canEnter, type ListedNight, loadNightStats, showNightEntry } from './night';
import { showProfileEditor } from './profile';
import type { Visit, WayBack } from './visit';

interface JoinRequest {
  organizationName: string;
  displayName: string;
  status: string;
}

interface Account {
  email: string;
  profiles: LinkedPlayerProfile[];
  requests: JoinRequest[];
  leagues: { id: string; name: string }[];
  nights: ListedNight[];
}

/**
 * A status that is not listed here is shown as it came, through the fallback in `requestLine`.
 */
const REQUEST_STATUSES = new Map([
  ['pending', 'Waiting for host approval'],
  ['approved', 'Approved'],
  ['rejected', 'Not approved — contact your host'],
]);

/**
 * Decides whether the roster button is rendered at all. `refreshRoster` looks for that button and
 * returns early when it is missing.
 */
const offersRoster = () => !hostAccount() && Boolean(configuration.refreshRoster);

/**
 * The button carries the position in the full `profiles` list, since the `edit` action looks it up
 * there. With profiles in leagues A, B and A, the view of A has the values 0 and 2; the position
 * among the filtered rows would open the wrong profile.
 */
function profileArea({ profiles }: Account, leagueId: string): Markup {
  const rows = profiles
    .filter(profile => profile.organizationId === leagueId)
    .map(profile =>
      listRow({
        title: personName(profile.displayName),
        note: html`Player ID: ${personName(profile.organizationPlayerId)}`,
        trail: button('Edit my profile', 'edit', { value: profiles.indexOf(profile) }),
      }),
    );
  if (rows.length) return rowList(rows);
  return note(
    'You belong to this league, but no player profile is linked to your account yet. Ask your host to link your existing player.',
  );
}

/**
 * `||` makes an empty name fall back to the date, just as a missing one does.
 */
const nightRow = (night: ListedNight, value: number): Markup =>
  listRow({
    title: personName(night.name || night.leagueDate),
    note: joined([night.leagueDate, html`<span>${night.status}</span>`]),
    trail: [
      button('View stats', 'stats', { value }),
      canEnter(night) && button('Open live night', 'enter', { value, primary: true }),
    ],
  });

function nightArea({ nights }: Account, leagueId: string): Markup {
  // `flatMap` filters and keeps the original index in one pass. If the first night belongs to
  // another league and the second to this one, the single row carries 1, which is what `stats` and
  // `enter` look up in `account.nights`.
  const rows = nights.flatMap((night, index) => (night.organizationId === leagueId ? [nightRow(night, index)] : []));
  return html`
    <h3>Night history</h3>
    ${rows.length ? rowList(rows) : note('No league nights available yet.')}`;
}

const ROSTER_CONTROL = html`
  <p id="pa-roster-status" class="note" role="status"></p>
  ${button('Refresh league players', 'roster')}`;

/**
 * Without a league there is no selector and no container for profiles or nights. `showMyAccount`
 * therefore calls `showLeague` only when the list has entries. Otherwise the first league is
 * preselected, and the early return guarantees that it exists.
 */
function leagueSection({ leagues }: Account): Markup {
  if (!leagues.length) {
    return note(
      'No active league membership yet. Link your existing player with a host invitation or request to join below.',
    );
  }
  const names = leagues.map(({ id, name }) => [id, name] as const);
  return html`
    ${select('League', 'league', options(names, leagues[0]!.id, { names: true }), html`data-pa-change="league"`)}
    <div id="pa-profiles"></div>
    ${offersRoster() && ROSTER_CONTROL}
    <div id="pa-nights" class="stack"></div>`;
}

const requestLine = ({ organizationName, displayName, status }: JoinRequest): Markup =>
  joined([
    personName(organizationName),
    personName(displayName),
    html`<span>${REQUEST_STATUSES.get(status) ?? status}</span>`,
  ]);

const accountView = (account: Account, intent: string): Markup => html`
  ${note([personName(account.email), hostAccount() ? ' · Host access unchanged' : ' · Vq account'])}
  <section class="stack">
    <h3>My leagues &amp; nights</h3>
    ${leagueSection(account)}
  </section>
  ${joiningSections(intent === 'link' || !account.profiles.length)}
  ${account.requests.length > 0 && lines('Your registration requests', account.requests.map(requestLine))}
  ${buttonBar(button('Refresh account status', 'reload'), !hostAccount() && button('Sign out', 'signOut'))}`;

/**
 * Shared by all views of this module, so a refresh begun in an earlier view is also outdated by a
 * later one.
 */
let rosterRefreshes = 0;

/** Runs beside the view's actions. Only the latest refresh may say how it went. */
async function refreshRoster(): Promise<void> {
  const [status, control] = [part('roster-status'), $<HTMLButtonElement>('[data-pa-action="roster"]')];
  if (!control || !configuration.refreshRoster) return;
  rosterRefreshes += 1;
  const generation = rosterRefreshes;
  // A disabled button cannot keep the keyboard focus, so the focus moves to the panel first,
  // without scrolling it.
  if (document.activeElement === control) part('panel').focus({ preventScroll: true });
  control.disabled = true;
  setText(status, 'Loading league players onto this device…');
  let outcome: string;
  try {
    const { received } = await configuration.refreshRoster(part('league').value);
    outcome = `${received} league players loaded. Open Players or choose players for a game.`;
  } catch (error) {
    // The callers do not wait for this function, so a failure has to end as text in the status
    // line instead of a rejection nobody handles.
    outcome = errorText(error);
  }
  // Switching leagues quickly starts refresh 1 and then 2. When 1 ends it finds the counter at 2
  // and leaves, so it neither overwrites the status nor enables the button while 2 is still
  // loading.
  if (generation !== rosterRefreshes) return;
  setText(status, outcome);
  control.disabled = false;
}

/**
 * Runs on opening the view and on each change of the selector. It redraws both areas from the
 * account already loaded; the roster is what it requests anew.
 */
function showLeague(account: Account): void {
  const leagueId = part('league').value;
  part('profiles').innerHTML = String(profileArea(account, leagueId));
  part('nights').innerHTML = String(nightArea(account, leagueId));
  void refreshRoster();
}

function wayBack(visit: Visit): WayBack {
  const reload = (message?: string) => loadMyAccount(visit, message);
  return {
    reload,
    // `finally` reports the change even when reloading fails, because the change itself was
    // already made by then. The rejection still reaches the caller.
    reloadChanged: message => reload(message).finally(() => configuration.changed?.()),
    reopen: () => visit.open(),
  };
}

/**
 * The view must be shown before `showLeague` runs, because that reads the selector and fills the
 * containers the view brings. The row actions resolve their buttons against the same `account`
 * lists the rows were numbered from.
 */
function showMyAccount(visit: Visit, account: Account): void {
  const back = wayBack(visit);
  show('My account', accountView(account, visit.intent), {
    ...joiningActions(back),
    league: () => showLeague(account),
    roster: () => void refreshRoster(),
    edit: control => showProfileEditor(entryOf(account.profiles, control), back),
    stats: guarded(control => loadNightStats(entryOf(account.nights, control), back)),
    enter: control => showNightEntry(entryOf(account.nights, control), back),
    reload: guarded(() => back.reload()),
    signOut: guarded(async () => {
      // The view is reopened after signing out has finished; if it fails, the account view stays.
      await VqWebsiteSession.signOut();
      transition(back.reopen);
    }),
  });
  if (account.leagues.length) showLeague(account);
}

/** To be run as an action of the open view, which it replaces. */
export async function loadMyAccount(visit: Visit, message = ''): Promise<void> {
  const isCurrent = sameDialogAndAccount();
  // Both requests run side by side, and if either fails the whole load is rejected, so a
  // half-filled account is never shown.
  const [own, memberships] = await Promise.all([ask(''), ask('/league-nights')]);
  if (!isCurrent()) return;
  const account: Account = {
    email: String(own.email ?? ''),
    profiles: listOf(own.profiles),
    requests: listOf(own.requests),
    leagues: listOf(memberships.leagues),
    nights: listOf(memberships.leagueNights),
  };
  // Comes after the check above, so profiles that were requested for an account since left are not
  // kept.
  keepLinkedProfiles(account.profiles);
  transition(() => showMyAccount(visit, account));
  say(message);
}
