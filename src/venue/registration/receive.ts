/** What a device does with a code that was scanned, pasted or typed. */

import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { flag, html, type Markup, personName } from '../../core/markup';
import { remembered } from '../../core/memory';
import { inCurrentLanguage, neighbour } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { store } from '../../core/storage';
import { workspaceCode } from '../../data/keys';
import type { Id } from '../../data/records';
import { field } from '../../page/kit';
import { factsOf } from '../../sync/backend/failure';
import { deviceRole, hasRunOut } from '../../sync/backend/session';
import { playerAccounts } from '../../sync/screens/panel';
import { closeRoleChooser } from '../../sync/screens/role-chooser';
import { client, codeOf, registrationClient, sync } from '../client';
import { watch } from '../live/watching';
import { vq37OpenPickup } from '../play/pickup';
import { isOwn, m22DeviceAssignment, m22Remote } from '../record';
import { type CodeKind, m31Parse } from './links';
import { m31Close, m31Dialog, m31Error, onOverlayAction, onOverlayForm, stillWanted } from './overlay';
import { leaveForPage } from './roster';
import { isSameName, plain } from './signups';

export function m31Join(): void {
  const workspace = neighbour('VqMatchWorkspace');
  const hasJoined = !workspace?.active && Boolean(workspace?.lastNight());
  // A tablet is paired by a link alone, which its host has sent it.
  const asBoard = !hasJoined && (deviceRole() === 'board' || Boolean(sync()?.isBoardDevice?.()));
  const quickCode = html`<input name="text" class="code-entry" maxlength="9" placeholder="ABCD-EFGH" autocomplete="one-time-code" autocapitalize="characters" spellcheck="false">`;
  m31Dialog(
    'Join League Night',
    html`
      <p class="note">Join as a scoring device. No account is required.</p>
      ${hasJoined && html`<button type="button" data-vq27-resume-night>Resume joined night</button>`}
      <button type="button" class="${!neighbour('VqNative')?.scanRegistrationCode && 'quiet'}" id="m31-scan">SCAN QR</button>
      <form class="stack" data-m31-receive>
        ${field('Quick code', quickCode)}
        <button type="submit" class="${!asBoard && 'primary'}">JOIN WITH CODE</button>
      </form>
      <details class="fold"${flag('open', asBoard)}>
        <summary>Paste registration link</summary>
        <form class="stack" data-m31-receive>
          ${field('Registration link', html`<input name="text" autocomplete="off" autocapitalize="none" spellcheck="false">`)}
          <button type="submit" class="${asBoard && 'primary'}">Continue</button>
        </form>
      </details>
      <button type="button" id="m31-account">PLAYER ACCOUNT SIGN IN</button>
      <p class="note">A linked player selected for this League Night can sign in instead and keep league/stat access after the night closes.</p>`,
    `m31-join ${asBoard ? 'as-board' : ''}`,
  );
  $(asBoard ? '.m31-join details input' : '.m31-join .code-entry')?.focus();
}

/** False where there is no scanner. Its answer comes as an event. */
export function startScanner(): boolean {
  const native = neighbour('VqNative');
  native?.scanRegistrationCode?.();
  return Boolean(native?.scanRegistrationCode);
}

/** What the buttons of the pairing or signup screen act on. */
const received = remembered(() => ({
  code: '',
  text: '',
  /** Of the latest request that was made on this phone before the signup screen was opened. */
  earlierId: null as Id | null,
  isAnother: false,
}));

function owesAResult(): boolean {
  // From there nothing is finished or sent any more.
  if (hasRunOut()) return false;
  const boardId = m22DeviceAssignment()?.boardId;
  const held = m22Remote()
    .matches.filter(({ status }) => ['ready', 'in_progress', 'awaiting_approval'].includes(status))
    .some(match => isOwn(match) || (boardId && match.boardId === boardId));
  // Without a session a result has no way to go, and waits where it is.
  return held || Boolean(sync()?.sessionInfo?.() && sync()?.pendingResultCount?.());
}

/** The same for every code: what one is for is told to nobody who guesses. */
const UNKNOWN =
  'This registration code is not valid. A tournament’s code goes under Tournaments, at “Join tournament”.';

/** So long the service has to say whether it knows a code. */
const PATIENCE = 4000;

/** A slip of the finger is told beside what was typed, and not on a page that has started anew. */
async function expectKnown(code: string): Promise<void> {
  const answer = registrationClient().public('night-lookup', { code });
  const later = new Promise(resolve => setTimeout(resolve, PATIENCE));
  await Promise.race([answer, later]).catch(error => {
    const status = factsOf(error).status ?? 0;
    if (codeOf(error) === 'registration_not_found') throw new Error(UNKNOWN);
    if (status >= 400 && status < 500) throw error;
  });
}

async function receiveTyped(text: string): Promise<void> {
  const { kind, code } = m31Parse(text);
  const wanted = stillWanted();
  if (kind === 'night') await expectKnown(code);
  if (wanted()) await m31Receive(text);
}

/** The page starts anew in the code's workspace, and goes on joining there. */
function enterWorkspace(code: string, kind: 'match' | 'night'): void {
  const isOwn = workspaceCode(code) === neighbour('VqMatchWorkspace')?.code;
  if (!isOwn && owesAResult())
    throw new Error('Finish or free the current match and send saved scores before scanning another.');
  neighbour('VqMatchWorkspace')!.enter(code, kind);
}

async function takeMatch(code: string): Promise<void> {
  if (!sync()?.isPickupDevice?.() || hasRunOut()) return enterWorkspace(code, 'match');
  await client().pickupMatch(code);
  m31Close();
  await vq37OpenPickup();
}

function offerPairing(code: string, text: string): void {
  Object.assign(received, { code, text });
  m31Dialog(
    'Register this board',
    html`
      <form id="m31-pairing" class="stack">
        ${field('Device name', html`<input name="label" maxlength="80" autocomplete="off" value="${inCurrentLanguage('Board tablet')}">`)}
        <p class="note">This pairs the device to the host’s board. Scores continue to save locally when offline.</p>
        <button type="submit" class="primary">Register board</button>
      </form>`,
  );
}

async function pair(label: string): Promise<void> {
  const { boardLabel = '' } = await registrationClient().pair(received.code, label);
  // However the overlay is closed, the page under it is a board's from now on.
  closeRoleChooser();
  ops.renderApp();
  m31Dialog(
    'Board registered',
    html`
      <div class="notice good stack">
        <h3 class="venue-players">${personName(boardLabel)}</h3>
        <p>Pairing saved. Connecting to the host in the background. Leave this screen open or choose Board Home; do not scan again.</p>
      </div>
      <button type="button" class="primary" id="m31-board-home">Board Home</button>`,
  );
}

async function offerSignup(code: string, text: string): Promise<void> {
  const wanted = stillWanted();
  const { registration } = await registrationClient().public<{ registration: { label: string } }>('lookup', { code });
  if (!wanted()) return;
  Object.assign(received, { code, text, earlierId: store.getItem(requestKey(code)), isAnother: false });
  m31Dialog(
    personName(registration.label),
    html`
      <form id="m31-request" class="stack">
        ${field('Your playing name', html`<input name="displayName" maxlength="80" autocomplete="nickname" required>`)}
        <p class="note">Your host will approve your place before play starts.</p>
        <button type="submit" class="primary">Request to join</button>
      </form>`,
  );
}

/** Holds the id by which the service knows a request that is sent again: of the latest, and of everybody by name. */
const requestKey = (code: string, name = '') => `vq.m31.player-request.${code}${name && `.${plain(name)}`}`;

interface Registration {
  displayName: string;
  status: string;
}

interface PlaceRequest {
  id: Id;
  /** Sent again, it stays the same request, and is answered by what the host has decided meanwhile. */
  send(): Promise<Registration>;
}

function requestOf(code: string, displayName: string, known: Id | null = null): PlaceRequest {
  const id = known ?? registrationClient().uuid();
  store.setItem(requestKey(code), id);
  type Answer = { registration: Registration };
  const body = { code, clientRequestId: id, displayName };
  return { id, send: async () => (await registrationClient().public<Answer>('submit', body)).registration };
}

const DECISIONS: Record<string, [kind: string, text: string]> = {
  pending: ['good', 'Wait for approval from the host.'],
  accepted: ['good', 'The host has approved your place.'],
  rejected: ['warning', 'The host has declined this request.'],
};

function decisionOn({ displayName, status }: Registration): Markup {
  const [kind, text] = DECISIONS[status] ?? DECISIONS.pending!;
  return html`
    <div class="notice ${kind} stack">
      <strong class="venue-players">${personName(displayName)} · <span>${status}</span></strong>
      <p>${text}</p>
    </div>`;
}

/** Asks for what the host decides, every few seconds. */
function showDecision(first: Registration, askAgain: () => Promise<Registration>): void {
  const panel = m31Dialog(
    'Registration sent',
    html`
      <div id="m31-decision" role="status">${decisionOn(first)}</div>
      <button type="button" class="primary" id="m31-another">Register another player</button>`,
  );
  let { status } = first;
  let known: Registration | null = first;
  watch({
    async load() {
      const registration = known ?? (await askAgain());
      known = null;
      return registration;
    },
    isShown: () => panel.isConnected && status === 'pending',
    show(registration) {
      if (registration.status === status) return;
      status = registration.status;
      $('#m31-decision', panel)!.innerHTML = String(decisionOn(registration));
    },
    fail() {},
  });
}

/** However often an answer is lost, and however many share this phone, each of them has one request. */
async function requestPlace(entered: string): Promise<void> {
  const [{ code, earlierId, isAnother }, displayName] = [received, entered.trim()];
  const ownId = isAnother ? null : store.getItem(requestKey(code, displayName));
  let request = requestOf(code, displayName, ownId ?? store.getItem(requestKey(code)));
  let registration = await request.send();
  if (!ownId && request.id === earlierId && !isSameName(registration.displayName, displayName)) {
    // Somebody else has signed up on this phone before.
    store.setItem(requestKey(code, registration.displayName), request.id);
    request = requestOf(code, displayName);
    registration = await request.send();
  }
  store.setItem(requestKey(code, displayName), request.id);
  showDecision(registration, request.send);
}

const RECEIVERS: Record<CodeKind, (code: string, text: string) => unknown> = {
  event(_code, text) {
    m31Close();
    return neighbour('VqEventTournament')?.join(text);
  },
  match: takeMatch,
  night: code => enterWorkspace(code, 'night'),
  board: offerPairing,
  p: offerSignup,
};

export async function m31Receive(text: string): Promise<void> {
  const { kind, code } = m31Parse(text);
  await RECEIVERS[kind](code, text);
}

onClick('data-m31-join', m31Join);
onClick('#m31-scan', () => {
  if (!startScanner()) m31Error('Camera scanning is available in the Android app. Enter the quick code instead.');
});
onOverlayForm('data-m31-receive', ({ text = '' }) => receiveTyped(text));
onClick('#m31-account', () => {
  m31Close();
  playerAccounts()?.open?.('signin');
});
onOverlayForm('#m31-pairing', ({ label = '' }) => pair(label), ['Connecting…', 'Register board']);
onClick('#m31-board-home', () => leaveForPage({ page: 'home' }));
onOverlayForm('#m31-request', ({ displayName = '' }) => requestPlace(displayName));
onOverlayAction('#m31-another', async () => {
  store.removeItem(requestKey(received.code));
  await m31Receive(received.text);
  received.isAnother = true;
});
