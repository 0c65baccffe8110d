/** From a night on one device to its join code. Every way ends in a dialog or an error that can be seen. */
import { nowISO } from '../../core/clock';
import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { clone } from '../../core/json';
import { html, personName } from '../../core/markup';
import { setText } from '../../core/neighbours';
import { path } from '../../core/paths';
import { store } from '../../core/storage';
import type { Id, NightRecord } from '../../data/records';
import { save } from '../../data/save';
import { nightById } from '../../domain/open-play';
import { copyText } from '../../page/clipboard';
import { closeModal, modal } from '../../page/dialog';
import { field, fold } from '../../page/kit';
import { toast } from '../../page/toast';
import { onAction } from '../actions';
import { client, explain, sync } from '../client';
import { drawQr } from '../qr';
import { m22Remote } from '../record';
import { appLink } from '../registration/links';
import { joinedPhones, sharedNights } from './overdue';

/**
 * Adds the field to the existing NightRecord type by declaration merging, so it is typed wherever
 * the record is used. It is optional, as nights that were never switched to sharing lack it.
 */
declare module '../../data/records' {
  interface NightRecord {
    vqSharingEnabledAt?: IsoTime;
  }
}

/** Names the night whose sharing waits for the host's sign-in, over a reload too. */
const VQ59_PENDING_SHARE = 'vq.pending-share-night';
const forgetShare = () => store.removeItem(VQ59_PENDING_SHARE);

/**
 * Gives a night that can be shared from here, or null when it is absent, casual, a venue proxy or
 * remote only.
 */
function vq59LocalNight(id: unknown): NightRecord | null {
  const night = nightById(id);
  return night && night.mode !== 'casual' && !night.vqVenueProxy && !night.vqRemoteOnly ? night : null;
}

/**
 * Both ids null means that the reference is unknown. A canonicalId without a localId is a night
 * known from the shared state alone; a localId without a canonicalId has yet to be published.
 */
interface NightRef {
  localId: Id | null;
  canonicalId: Id | null;
  night: NightRecord | null;
}

/** Of a night's id on this device, or in the league. */
function vq59ResolveNightRef(ref: unknown): NightRef {
  // Entries are keyed by local id. With an entry a → b, both 'a' and 'b' resolve to localId 'a'
  // and canonicalId 'b', provided 'a' is a shareable night here.
  const id = String(ref ?? '').trim();
  const entries = sync()?.nightSyncEntries?.() ?? {};
  const night = vq59LocalNight(id);
  if (night) return { localId: id, canonicalId: entries[id]?.canonicalId ?? null, night };
  // Not a local night, so the id is tried as a canonicalId and the entries are searched backwards
  // for its key.
  const localId = Object.keys(entries).find(key => entries[key]!.canonicalId === id) ?? null;
  // An id without an entry is still accepted if the shared state lists such a night. Otherwise
  // canonicalId stays null, so an arbitrary string does not pass for a night.
  const known = localId || sharedNights().some(shared => shared.id === id);
  return { localId, canonicalId: known ? id : null, night: vq59LocalNight(localId) };
}

function isKnown(ref: unknown): boolean {
  const { localId, canonicalId } = vq59ResolveNightRef(ref);
  return Boolean(localId || canonicalId);
}

export function vq59EnableNightSharing(id: Id): NightRecord {
  const night = vq59LocalNight(id);
  if (!night) throw new Error('This League Night is no longer available on this device.');
  // Only a night still scored on the device is switched and saved. Calling this again changes
  // nothing, and ||= keeps the first time if one was already recorded.
  if (night.scoringLocation === 'device') {
    night.scoringLocation = 'shared';
    night.vqSharingEnabledAt ||= nowISO();
    save();
  }
  // The caller gets a copy, so changing it does not alter the stored night.
  return clone(night);
}

function vq59ShareErrorText(error: unknown): string {
  const text = explain(error);
  // Both the explained text and the raw error are searched, as the word that reveals a connection
  // problem may be in just one of them.
  return /offline|network|fetch|timed out/i.test(`${text} ${error}`)
    ? 'Connect the host device to the internet, then try again. The League Night is still saved locally.'
    : text || 'Could not prepare this League Night for another scoring device.';
}

const UNIDENTIFIED = 'This League Night could not be identified. Return to View Night and try again.';
const cancelButton = html`<button type="button" data-cancel-share>Cancel</button>`;

function vq59AskHostSignIn(ref: Id): void {
  const known = isKnown(ref);
  // An unknown reference is not stored here, as there would be nothing to resume after signing in.
  // The dialog then shows the refusal instead of the request.
  if (known) store.setItem(VQ59_PENDING_SHARE, ref);
  const request = html`
    <p><strong>The scoring tablet does not need an account.</strong></p>
    <p>The host signs in once so this League Night can be shared. The tablet then joins only as a scorer for this night. It cannot edit players, stages, results, or League Night settings.</p>
    <div class="button-row">
      <button type="button" class="primary" id="venue-share-sign-in">HOST SIGN IN & SHARE</button>
      ${cancelButton}
    </div>`;
  const refusal = html`
    <p>${UNIDENTIFIED}</p>
    <div class="button-row"><button type="button" data-close-modal>Close</button></div>`;
  modal(html`<h2>Register scoring device</h2>${known ? request : refusal}`);
}

function vq59ShareFailure(line: HTMLElement, ref: Id, error: unknown): void {
  if (!line.isConnected) return;
  setText(line, vq59ShareErrorText(error));
  line.classList.add('warning');
  // An existing button is removed first, so there is never more than one to try again. The new one
  // carries data-share-night, so pressing it starts the whole attempt afresh.
  $('#modal-root [data-share-night]')?.remove();
  const retry = html`<button type="button" class="primary" data-share-night="${ref}">TRY AGAIN</button>`;
  line.insertAdjacentHTML('afterend', String(retry));
}

interface JoinAccess {
  code: string;
  quickCode?: string;
  name?: string;
}

/** The host sees that a device has come in, while the code stays for the others. */
function countJoined(line: HTMLElement, nightId: Id): void {
  // Runs once a second and reads the remote view anew each time. It ends its own timer when the
  // line has left the page, so closing the dialog needs no clean-up.
  const count = () => {
    if (!line.isConnected) return clearInterval(timer);
    const joined = joinedPhones(m22Remote(), nightId).length;
    line.hidden = !joined;
    setText(line, `${joined} joined`);
  };
  const timer = setInterval(count, 1000);
  // The first count must come after the timer is assigned, because `count` refers to it when the
  // line is already gone. It also spares the host a second of waiting.
  count();
}

const joinAccess = (nightId: Id) => client().quickCall<JoinAccess>(path`league-nights/${nightId}/join-qr`, {});

function showJoin(nightId: Id, { code, quickCode, name = '' }: JoinAccess): void {
  // The link, and so the QR code, is made from `code`, while `quickCode` is for typing. An
  // eight-character quick code is shown in two halves: ABCD1234 becomes ABCD-1234. Without one a
  // dash is shown.
  const link = appLink('night', code);
  modal(html`
    <h2>Join League Night <small class="note">${personName(name)}</small></h2>
    <p class="badge good" id="venue-joined" role="status" hidden></p>
    <div class="venue-join">
      <p class="note">Use either method. Both join this League Night as a scorer with no host/admin controls.</p>
      <section>
        <h3>Quick code</h3>
        <strong class="venue-quick-code" data-vq-no-translate>${quickCode ? `${quickCode.slice(0, 4)}-${quickCode.slice(4)}` : '—'}</strong>
        <p>On the scoring device choose <strong>Join League Night</strong> and type this code.</p>
      </section>
      <section>
        <h3>QR code</h3>
        <canvas id="venue-join-qr" role="img" aria-label="QR code"></canvas>
        <p>Or scan this QR on the scoring device.</p>
      </section>
      ${fold(
        'Join link',
        html`
          ${field('Join link', html`<input id="venue-join-link" readonly value="${link}">`)}
          <button type="button" id="venue-copy-link">Copy link</button>`,
      )}
    </div>
    <div class="button-row">
      <button type="button" class="primary" data-close-modal>Done</button>
    </div>`);
  // The canvas can be found only once the dialog has been drawn. The same link is in the fold as
  // text, which is where the message of the callback points.
  drawQr($('#venue-join-qr')!, link, { width: 300, errorCorrectionLevel: 'M' }, () =>
    toast('Copy the link below.', 'info'),
  );
  countJoined($('#venue-joined')!, nightId);
}

const vq27ShowJoin = async (nightId: Id): Promise<void> => showJoin(nightId, await joinAccess(nightId));

/**
 * The night is switched to sharing before it is prepared for the service. An empty answer is
 * treated as a failure, so the caller can rely on an id.
 */
async function publish(localId: Id, line: HTMLElement): Promise<Id> {
  setText(line, 'Publishing this League Night…');
  vq59EnableNightSharing(localId);
  const id = await client().prepareLeagueNightShare(localId);
  if (!id) throw new Error('The League Night could not be published. Your local night is unchanged.');
  return id;
}

async function vq59RegisterScoringDevice(ref: Id = ''): Promise<void> {
  // Noted before anything can fail or lead to the sign-in, so that resumeShare can pick the night
  // up later.
  store.setItem(VQ59_PENDING_SHARE, ref);
  modal(html`
    <h2>Join League Night</h2>
    <p id="venue-share-status" class="notice" role="status">Preparing join access…</p>
    <p class="note">The host creates one quick code and QR for this League Night. Scoring devices do not need an account.</p>
    <div class="button-row">${cancelButton}</div>`);
  const line = $('#venue-share-status')!;
  try {
    const session = client().sessionInfo();
    const { localId, canonicalId } = vq59ResolveNightRef(ref);
    if (!localId && !canonicalId) throw new Error(UNIDENTIFIED);
    // Returns without forgetting the night, because the sign-in is still to come.
    if (!session?.activeOrganization) return vq59AskHostSignIn(ref);
    // A night that already has an id on the service is not published again. Where that id is
    // missing, the check above ensures that localId is there.
    const nightId = canonicalId ?? (await publish(localId!, line));
    setText(line, 'Creating quick code and QR…');
    const access = await joinAccess(nightId);
    // Whoever has cancelled meanwhile is doing something else.
    if (line.isConnected) showJoin(nightId, access);
    // Forgotten once access has been granted, even if the dialog was closed meanwhile. After an
    // error the note stays.
    forgetShare();
  } catch (error) {
    vq59ShareFailure(line, ref, error);
  }
}

const AFTER_SIGN_IN = 120;

/** Tells whether a night waited for the sign-in to be shared. */
export function resumeShare(): boolean {
  const ref = store.getItem(VQ59_PENDING_SHARE);
  if (!ref) return false;
  // The extra argument of setTimeout is passed on as the reference, after 120 milliseconds. A
  // reference that no longer resolves is dropped, so it cannot come up again at the next sign-in.
  if (isKnown(ref)) setTimeout(vq59RegisterScoringDevice, AFTER_SIGN_IN, ref);
  else forgetShare();
  // True even when the reference was just dropped: the answer says that one had been stored, not
  // that sharing will follow.
  return true;
}

async function copyLink(): Promise<void> {
  if (await copyText($<HTMLInputElement>('#venue-join-link')!)) toast('Join link copied', 'good');
}

// Serves the button in the night's dialog as well as the one for trying again after a failure.
onClick('data-share-night', ref => void vq59RegisterScoringDevice(ref));
// Cancelling drops the stored night, so a later sign-in does not reopen sharing. Buttons with
// data-close-modal do not pass through here.
onClick('data-cancel-share', () => {
  forgetShare();
  closeModal();
});
// The stored night is kept on purpose while the dialog closes, since it is what resumeShare reads.
onClick('#venue-share-sign-in', () => {
  closeModal();
  sync()?.openHostSignIn?.();
});
onClick('#venue-copy-link', () => void copyLink());
// Goes straight to the join dialog for an id the service already knows, with no publishing and no
// stored reference.
onAction('data-vq27-join-qr', vq27ShowJoin);
