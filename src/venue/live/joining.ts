/** A device becomes a tournament's scorer, in a workspace of its own: by a code, or by a player's account. */
import { JOINED_EVENT_KEY } from '../../competition/tournament/live-places';
import { onClick, onSubmit } from '../../core/controls';
import { $ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { html } from '../../core/markup';
import { neighbour } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { store, storedRecord } from '../../core/storage';
import type { Id } from '../../data/records';
import { closeModal, modal, vqShowDialogError } from '../../page/dialog';
import { errorLine, field } from '../../page/kit';
import { toast } from '../../page/toast';
import type { Enrolment } from '../../sync/backend/answers';
import { failure } from '../../sync/backend/failure';
import { apiPath, authFetch, bodyOf, parseResponse } from '../../sync/backend/http';
import { hasRunOut } from '../../sync/backend/session';
import { client, codeOf, playerTournaments, registrationClient, sync } from '../client';
import { startScanner } from '../registration/receive';
import type { EventList, LiveAnswer } from './answers';
import { showEventList } from './event-list';
import { say } from './texts';
import { vq65LiveView } from './view';

/**
 * Written by joinAsScorer before it asks to join, and kept under JOINED_EVENT_KEY. It serves
 * twice: a viewer reads with it, and a repeated join takes its credential again.
 */
interface ViewerSession {
  eventId: Id;
  credential: string;
}

const viewerSession = () => storedRecord<ViewerSession>(JOINED_EVENT_KEY);
/**
 * Holds the service's reply together with the credential, so continueJoining can activate the
 * session from it without sending another join.
 */
const enrolment = () => storedRecord<{ credential: string; reply: Enrolment }>('vq.event-enrollment');
const workspace = () => neighbour('VqMatchWorkspace')!;

/** A scorer that the league does not know any more joins again, also while it looks on. */
export async function readEvent(): Promise<LiveAnswer> {
  // This runs within each read of the view, so a session that runs out while looking on is renewed
  // by the next read. A stored enrolment rules this path out.
  if (hasRunOut() && !enrolment()) await joinAsScorer(workspace().code!);
  // The cast merely satisfies the declared type; the shape of the answer is not checked here.
  return client().eventView() as Promise<never>;
}

const showEvent = (): void => vq65LiveView(readEvent);

/** Whoever has to join again does so on the way. */
export const resumeAsScorer = (): void => {
  // A device that is no event player goes straight to the view, too; readEvent then joins if need
  // be.
  if (sync()?.isEventPlayer?.() && hasRunOut()) void continueJoining();
  else showEvent();
};

const VIEWER_DEADLINE = 15_000;

/**
 * Reads with the stored credential instead of the sync client's session, so it also works where no
 * scorer session is active. The HTTP status goes into the failure, because the view withdraws host
 * controls on 401 and 403.
 */
async function vq65ViewerFetch({ credential }: ViewerSession): Promise<LiveAnswer> {
  const headers = { Authorization: `Bearer vqevent_${credential}`, 'X-Vq-Installation-Id': client().installationId() };
  const reply = await authFetch(apiPath('/api/v1/event-access/view'), { headers }, VIEWER_DEADLINE);
  if (reply.ok) return parseResponse(reply);
  // Object() turns a null or undefined body into an empty object, so the destructuring cannot
  // throw and the fixed text is used.
  const { error, message } = Object(bodyOf(reply));
  throw failure(error?.message || message || say('Event access has ended.'), undefined, reply.status);
}

/**
 * Without a stored session nothing opens. The session is read once, and every later read of this
 * view uses that same credential.
 */
export function resumeAsViewer(): void {
  const session = viewerSession();
  if (session) vq65LiveView(() => vq65ViewerFetch(session));
}

export const lookUpEvent = (code: string) =>
  registrationClient().public<{ event: { eventId: Id } }>('event-lookup', { code });

function codeIn(text: string): string {
  if (!text.includes('://')) return text;
  // Older web views find no host in an address of a scheme that they do not know.
  const link = /^vqvantorlab:\/\/registration\/?\?([^#]*)/i.exec(text);
  const query = new URLSearchParams(link?.[1]);
  if (query.get('kind') !== 'event') throw new Error(say('Use a tournament event QR or code.'));
  return query.get('code') ?? '';
}

/** The page under the view becomes that of a scorer, also when the first pull fails. */
const becomeScorer = (answer: Enrolment, credential: string) =>
  client()
    .activateTournamentSession(answer, credential)
    .finally(() => ops.renderApp());

/** False when it ends in a reload, into the event's workspace, to be called again from there. */
export async function joinAsScorer(text: string): Promise<boolean> {
  const code = codeIn(String(text ?? '').trim());
  const { eventId } = (await lookUpEvent(code)).event;
  // The event this workspace already belongs to. With nothing stored it falls back to the event
  // just looked up, so a fresh event workspace counts as the right one. If A is stored and the
  // code leads to B, the device moves to another workspace and joins there.
  const joined = viewerSession()?.eventId ?? enrolment()?.reply.event?.eventId ?? eventId;
  if (workspace().kind !== 'event' || joined !== eventId) {
    workspace().enter(code, 'event');
    return false;
  }
  // A second attempt presents the credential of the first; a new one is drawn only when none is
  // stored.
  const credential = viewerSession()?.credential ?? registrationClient().code();
  // Stored before the request goes out: if the join fails or the page is reloaded halfway, the
  // next attempt finds the same credential.
  store.setItem(JOINED_EVENT_KEY, JSON.stringify({ eventId, credential }));
  const body = { code, credential, deviceLabel: 'Tournament scorer', appVersion: '7.0.70' };
  await becomeScorer(await registrationClient().public<Enrolment>('event-join', body), credential);
  return true;
}

/**
 * On false a reload is coming, so no view is opened on the old page.
 */
export async function vq65Join(text: string): Promise<void> {
  if (await joinAsScorer(text)) showEvent();
}

/**
 * Shared by the dialog's markup and by whatever writes errors into it; the id must stay the same
 * in all of them.
 */
const ERROR_LINE = 'live-join-error';

/** The same for every code, as where league nights are joined. */
const UNKNOWN =
  'This registration code is not valid. A league night’s code goes behind the QR sign at the top of the page.';

/** In a workspace whose join has not come through, the dialog is the way on, and the way out. */
export function vq65JoinDialog(): void {
  // True in an event workspace that has no scorer session. There a plain Cancel would leave the
  // user in an empty workspace, so the button leads back to the app.
  const unfinished = workspace().kind === 'event' && !sync()?.isEventPlayer?.();
  const leave = unfinished
    ? html`<button type="button" data-leave-workspace>Back to my app</button>`
    : html`<button type="button" data-close-modal>${say('Cancel')}</button>`;
  // The workspace's code is filled in only while the join is unfinished and no enrolment is
  // stored; with an enrolment, the code has already done its work.
  const entry = html`<input class="code-entry" autocomplete="off" autocapitalize="characters" spellcheck="false" value="${unfinished && !enrolment() && workspace().code}">`;
  modal(html`
    <h2>${say('JOIN EVENT')}</h2>
    <p>${say('Scan a QR code or enter the 8-character event code.')}</p>
    <button type="button" class="${!neighbour('VqNative')?.scanRegistrationCode && 'quiet'}" id="live-scan">${say('Scan QR code')}</button>
    <form id="live-join" class="stack">
      ${field('Event code', entry)}
      ${errorLine('', ERROR_LINE)}
      <button type="submit" class="primary">${say('Join tournament')}</button>
    </form>
    ${leave}`);
  $('#live-join .code-entry')?.focus();
}

/**
 * Each read adds playerEventId to the answer. By it the view's play step knows that this device
 * must enrol as a scorer before it can open a match.
 */
export async function vq65MyEvents(): Promise<void> {
  try {
    const list = await playerTournaments<EventList>();
    showEventList(
      say('My tournaments'),
      say('No tournaments are linked to your player account.'),
      list,
      ({ eventId }) =>
        vq65LiveView(async () => ({ ...(await playerTournaments<LiveAnswer>(eventId)), playerEventId: eventId })),
    );
  } catch (error) {
    toast(messageOf(error), 'bust');
    const accounts = neighbour('VqPlayerAccounts');
    // The list needs an account, so without a session the sign-in is offered after the message.
    if (!accounts?.sessionInfo()) accounts?.open();
  }
}

/**
 * Picks up a join at the point it had reached. A valid session goes straight to the view, a stored
 * enrolment is activated first, and with neither the workspace's code is used to join from the
 * start.
 */
async function continueJoining(): Promise<void> {
  try {
    if (!sync()?.isEventPlayer?.() || hasRunOut()) {
      const enrolled = enrolment();
      if (!enrolled) return await vq65Join(workspace().code!);
      await becomeScorer(enrolled.reply, enrolled.credential);
    }
    showEvent();
  } catch (error) {
    toast(messageOf(error), 'bust');
    // Whoever is still a scorer gets just the message and keeps the page; everybody else needs the
    // dialog to go on.
    if (sync()?.isEventPlayer?.()) return closeModal();
    vq65JoinDialog();
    // Comes after the dialog is opened, since the error line is part of its markup.
    vqShowDialogError(ERROR_LINE, messageOf(error));
  }
}

/** In the next task, when the sync client has read its session. */
export function enterJoinedEvent(): void {
  if (workspace().kind === 'event') setTimeout(continueJoining);
}

onClick('#live-scan', () => {
  if (startScanner()) return;
  vqShowDialogError(ERROR_LINE, say('Enter the event code below. Camera scanning requires the Android app.'));
});
onSubmit('#live-join', async (_value, form) => {
  const button = $<HTMLButtonElement>('button', form)!;
  // Blocks a second join while the first is under way. It is released only on failure, as success
  // replaces the dialog or reloads the page.
  button.disabled = true;
  $(`#${ERROR_LINE}`)!.replaceChildren();
  try {
    await vq65Join($<HTMLInputElement>('input', form)!.value);
  } catch (error) {
    vqShowDialogError(ERROR_LINE, codeOf(error) === 'registration_not_found' ? say(UNKNOWN) : messageOf(error));
    button.disabled = false;
  }
});
