/** The two tabs of the host's portal. */

import { flag, html, type Markup, personName } from '../../core/markup';
import { chineseLocale, inCurrentLanguage } from '../../core/neighbours';
import type { Id } from '../../data/records';
import {
  badge,
  card,
  cardGrid,
  choice,
  emptyState,
  field,
  listRow,
  type Option,
  options,
  rowList,
  tabs,
} from '../../page/kit';
import type { Board } from '../../sync/backend/answers';
import { m22DeviceLabel, vqReceiptLabel } from '../labels';
import { m22BoardMatch, m22Remote } from '../record';
import { type PlayerRequest, portal, type RegistrationLink, storedCodeOf } from './records';
import {
  type Candidate,
  candidates,
  hasFixtures,
  isInAlready,
  knownName,
  NEW_PLAYER,
  personOf,
  requestsOf,
  selectedSignup,
  signups,
  takesRequests,
  UNDECIDED,
  WHO_IS_IT,
} from './signups';

interface Look {
  value?: string;
  primary?: boolean;
  disabled?: boolean;
}

/**
 * The control becomes the name of a data-m31 attribute, and portal.ts binds its handlers to the
 * same names. The value is what such a handler is given, for instance the id of a board or a
 * request. A control that is renamed here has to be renamed there too.
 */
const button = (label: string, control: string, { value, primary, disabled }: Look = {}): Markup =>
  html`<button type="button" class="${primary && 'primary'}" data-m31-${control}="${value}"${flag('disabled', disabled)}>${label}</button>`;

/**
 * Undefined while no assignment names the board. boardCard and boardsTab both take that to mean
 * that a tablet is still to be paired.
 */
const deviceAt = (boardId: Id) => m22Remote().assignments.find(assignment => assignment.boardId === boardId)?.deviceId;

/** `next`: its tablet is the one to pair now. */
function boardCard({ id, label }: Board, next: boolean): Markup {
  const deviceId = deviceAt(id);
  const match = m22BoardMatch(id);
  // Revoked credentials are passed over, so the date on the card is never that of a registration
  // which has been withdrawn.
  const credential = portal.data.boardCredentials.find(({ boardId, revokedAt }) => boardId === id && !revokedAt);
  return card(
    {
      title: personName(label),
      note: deviceId ? personName(m22DeviceLabel(deviceId)) : 'No device registered',
      aside: match
        ? badge(`${match.gameType} · ${vqReceiptLabel(match.status)}`, 'accent')
        : badge('Available', 'good'),
    },
    html`
      ${credential && html`<p class="note">Registration expires ${new Date(credential.expiresAt).toLocaleDateString(chineseLocale())}</p>`}
      <div class="button-row">
        ${deviceId ? button('Manage tablet', 'manage', { value: id }) : button('Pair device · QR', 'pair', { value: id, primary: next })}
        ${button('Player signup · QR', 'board-signup', { value: id })}
      </div>`,
  );
}

function boardsTab(): Markup {
  const { boards } = m22Remote();
  // The first board in the list without a device gets the highlighted pairing button. With devices
  // on the first two of four boards it is the third; when none is free, no button stands out.
  const next = boards.find(({ id }) => !deviceAt(id));
  return html`
    <p class="note">Add boards as needed, then pair each scoring device. Each board can score one match at a time.</p>
    <div class="button-row">
      ${button('Manage league night', 'manage')}
      ${button('Scan / enter code', 'join')}
      ${button('Refresh', 'refresh')}
    </div>
    ${boards.length ? cardGrid(boards.map(board => boardCard(board, board === next))) : emptyState('No boards yet. Sign in as host and add a board.')}`;
}

/** Somebody who is known by another name than the one that is shown is told by both. */
function personLabel(one: Candidate, request: PlayerRequest, link: RegistrationLink): string {
  // The set drops the second name when it equals the first. Somebody saved as A and known as B is
  // shown as "A · B"; without a known name the first one is simply repeated and shown once.
  const names = new Set([one.names[0], knownName(one, request) ?? one.names[0]]);
  return `Link to existing: ${[...names].join(' · ')}${isInAlready(link, one.sharedId) ? ' · already in tonight' : ''}`;
}

function pendingRow(request: PlayerRequest, link: RegistrationLink, saved: Candidate[]): Markup {
  const { id, displayName } = request;
  // Saved people whose name fits the request are put at the top of the list. The others follow in
  // the order they had, and nobody is listed twice.
  const namesakes = saved.filter(one => knownName(one, request));
  const people = [...namesakes, ...saved.filter(one => !namesakes.includes(one))];
  // The entry that is chosen when the row is drawn. While it is UNDECIDED, the list opens with the
  // question as an entry of its own; after a decision that entry is left out, so the list cannot
  // be set back to it.
  const person = personOf(request, link);
  const entries: Option[] = [
    ...(person === UNDECIDED ? [[UNDECIDED, WHO_IS_IT] as const] : []),
    [NEW_PLAYER, 'Create a new player'],
    ...people.map(one => [one.sharedId, personLabel(one, request, link)] as const),
  ];
  // Shown only when the person is decided, since the question takes its place in the note
  // otherwise.
  const doubt = namesakes.length ? ' · Check the suggested saved player; names can belong to different people' : '';
  // On a phone the closed list has no room for it.
  const question = person === UNDECIDED && ` · ${WHO_IS_IT}`;
  // The select carries the id of the request, by which portal.ts finds it again when Approve or
  // Decline is tapped. Approve is disabled once the fixtures exist, whereas Decline stays
  // possible.
  return listRow({
    kind: 'm31-request',
    title: personName(displayName),
    note: `Waiting for approval${question || doubt}`,
    trail: html`
      <select data-m31-player="${id}" aria-label="Link ${displayName} to saved player">${options(entries, person)}</select>
      ${button('Approve', 'approve', { value: id, primary: true, disabled: hasFixtures(link) })}
      ${button('Decline', 'decline', { value: id })}`,
  });
}

const approvedRow = ({ displayName }: PlayerRequest): Markup =>
  listRow({ title: personName(displayName), trail: badge('Approved', 'good') });

/**
 * Only the wording depends on the type of the link; the button runs the same use-roster action in
 * all three cases.
 */
const NEXT_STEPS = {
  board: 'Use approved players',
  league: 'Close signup & set up League Night',
  tournament: 'Close signup & set up Tournament',
};

function signupCard(link: RegistrationLink): Markup {
  const [waiting, approved] = [requestsOf(link, 'pending'), requestsOf(link, 'accepted')];
  // Fixtures freeze the card: a new or shown QR, approvals and the use of the roster are all
  // disabled by `fixed`. The candidates are fetched once here and handed to the waiting rows.
  const [open, fixed, saved] = [takesRequests(link), hasFixtures(link), candidates()];
  const note = fixed
    ? 'Fixtures have already been generated. Approved roster is fixed for this event.'
    : 'Approve players, then close registration and continue through the existing game setup.';
  // The QR button is labelled by the same two tests that showSignupCode makes: a link that takes
  // requests and has its code stored here is shown, anything else leads to a new one. Closing
  // depends on the status of the link itself. The roster can be used as soon as one player is
  // approved, even while others wait.
  return card(
    {
      title: personName(link.label),
      note: `${open ? 'Registration open' : 'Registration closed'} · ${approved.length} approved · ${waiting.length} waiting`,
    },
    html`
      <p class="note">${note}</p>
      <div class="button-row">
        ${button(open && storedCodeOf(link) ? 'Show signup QR' : 'New signup QR', 'signup-code', { disabled: fixed })}
        ${link.status === 'open' && button('Close registration', 'close-signup')}
        ${button(NEXT_STEPS[link.scopeType], 'use-roster', { primary: true, disabled: fixed || !approved.length })}
      </div>
      ${waiting.length > 0 && rowList(waiting.map(request => pendingRow(request, link, saved)))}
      ${approved.length > 0 && cardGrid(approved.map(approvedRow), 'm31-approved')}`,
  );
}

function playersTab(): Markup {
  // Without a selected signup the chooser is built but not shown, and the tab says how to begin
  // one.
  const selected = selectedSignup();
  const entries = signups().map(
    ({ id, label, scopeType }) => [id, `${label} · ${inCurrentLanguage(scopeType)}`] as const,
  );
  const chooser = html`<select id="m31-signup">${options(entries, selected?.id, { names: true })}</select>`;
  return html`
    <div class="button-row">
      ${button('New League Night signup', 'new-signup', { value: 'league', primary: true })}
      ${button('New Tournament signup', 'new-signup', { value: 'tournament' })}
      ${button('Refresh requests', 'refresh')}
      ${button('Add player now', 'add-player')}
    </div>
    ${
      selected
        ? [field('Registration', chooser), signupCard(selected)]
        : emptyState('No player registration is open yet. Create a signup, or choose Player signup on a board.')
    }`;
}

/**
 * The name does double duty: it is compared with portal.tab here, and a tap stores it there before
 * the portal is drawn again.
 */
const tab = (label: string, name: string) => choice(label, portal.tab === name, html`data-m31-tab="${name}"`);

/**
 * Takes no arguments and draws from the shared records as they are at the call. A tab name other
 * than "players" leads to the boards. The last line is left empty because m31Render hands it to
 * the poller, which writes its status there.
 */
export const portalBody = (): Markup => html`
  ${tabs('Boards & player registration', [tab('Boards', 'boards'), tab('Player registration', 'players')])}
  ${portal.tab === 'players' ? playersTab() : boardsTab()}
  <p class="note" id="m31-polling" role="status"></p>`;
