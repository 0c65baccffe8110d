/** A new link, and its code as the host shows it to a tablet or to the players. */

import { $ } from '../../core/dom';
import { html, personName } from '../../core/markup';
import { remembered } from '../../core/memory';
import { chineseLocale, setText } from '../../core/neighbours';
import type { Id } from '../../data/records';
import { copyText } from '../../page/clipboard';
import { serviceNow } from '../../sync/backend/service-clock';
import { client, registrationClient } from '../client';
import { m22DeviceLabel } from '../labels';
import { drawQr } from '../qr';
import { m22Remote } from '../record';
import { appLink, signupLink } from './links';
import { m31Dialog, m31Error, onOverlayAction, overlayState, stillWanted } from './overlay';
import { m31Receive } from './receive';
import { type LinkWish, m31Refresh, portal, type RegistrationLink, storeCode } from './records';

const ADVICE = {
  board_pair:
    'On the scoring device, choose Board tablet → scan or paste this code. This code pairs one device and expires in 10 minutes.',
  players: 'Players can scan this QR with their phone camera and submit their name. Each request needs approval.',
};

/** What the buttons of the screen act on. */
const shown = remembered(() => ({ link: null as RegistrationLink | null, text: '' }));

/** So many seconds pass between two looks at whether a tablet has used the code. */
const GLANCE = 5;

/** The device that has been paired with a board. */
export async function deviceAt(boardId: Id): Promise<Id | undefined> {
  // A function rather than a value, so that the second call reads the snapshot as the refresh has
  // left it.
  const known = () => m22Remote().assignments.find(assignment => assignment.boardId === boardId)?.deviceId;
  // The usual pull gives way to a newer one, and then ends before it has brought anything.
  if (!known()) await client().refreshRecovery();
  return known();
}

/** The host need not ask the tablet whether it worked. */
async function tellWhenPaired(panel: HTMLElement, { id, scopeKey, label }: RegistrationLink): Promise<void> {
  const { links, boardCredentials } = await m31Refresh();
  const used = links.some(link => link.id === id && link.status === 'closed');
  // Both signs are needed. When a board is paired anew, an older credential may still be live
  // while this link is open, and a revoked one proves nothing.
  const registered = boardCredentials.some(({ boardId, revokedAt }) => boardId === scopeKey && !revokedAt);
  // The host may have closed the panel during the request. The check is repeated after the next
  // wait, so that the success message does not replace another screen.
  if (!panel.isConnected || !used || !registered) return;
  const deviceId = await deviceAt(scopeKey);
  if (!panel.isConnected) return;
  m31Dialog(
    'Board registered',
    html`
      <div class="notice good stack">
        <h3 class="venue-players">${personName(label)}</h3>
        ${deviceId && html`<p>${personName(m22DeviceLabel(deviceId))}</p>`}
      </div>
      <button type="button" class="primary" data-m31-open="boards">Manage registrations</button>`,
  );
}

function countDown(panel: HTMLElement, link: RegistrationLink): void {
  const part = (name: string) => $(`#m31-${name}`, panel)!;
  const tick = () => {
    // Measured by the service's clock, rounded up and never below zero: 59.2 seconds left count as
    // 60, and zero is reached only at the expiry itself.
    const seconds = Math.max(0, Math.ceil((Date.parse(link.expiresAt) - serviceNow()) / 1000));
    // What cannot be asked now is asked again at the next look.
    if (seconds % GLANCE === 1) tellWhenPaired(panel, link).catch(() => {});
    // Minutes are rounded up too: 61 seconds read as 2 minutes, 60 as 1.
    if (seconds) return setText(part('expiry'), `Pairing code expires in ${Math.ceil(seconds / 60)} minute(s)`);
    clearInterval(timer);
    setText(part('expiry'), 'Code expired. Tap New pairing code.');
    // An expired code must not be scanned or copied any more, so the picture, the text and the
    // copy button go out of use and renewing becomes the main action.
    for (const name of ['qr', 'link']) part(name).hidden = true;
    part('copy').toggleAttribute('disabled', true);
    part('renew').classList.add('primary');
  };
  const timer = setInterval(tick, 1000);
  // Lets the interval be ended from outside, since it would otherwise run on until the expiry
  // after the panel has gone.
  overlayState.stop = () => clearInterval(timer);
  // The first tick comes after `timer` is set, because a link that has already expired clears it
  // at once. It also spares the host a second of waiting for the countdown text.
  tick();
}

export function m31ShowQr(link: RegistrationLink, code: string): void {
  const pairs = link.kind === 'board_pair';
  // The buttons read `shown` when they are pressed, so it has to hold this link and its text from
  // now on. A later code simply replaces both.
  Object.assign(shown, { link, text: pairs ? appLink('board', code) : signupLink(code) });
  const own = pairs
    ? html`<button type="button" id="m31-renew">New pairing code</button>`
    : html`<button type="button" class="primary" id="m31-register-here">Register player here</button>`;
  const panel = m31Dialog(
    pairs ? `Pair ${link.label}` : personName(link.label),
    html`
      <p>${ADVICE[link.kind]}</p>
      <canvas id="m31-qr" role="img" aria-label="QR code"></canvas>
      <code id="m31-link" data-vq-no-translate>${shown.text}</code>
      <p class="note" id="m31-expiry">Expires ${new Date(link.expiresAt).toLocaleString(chineseLocale())}</p>
      <div class="button-row">
        <button type="button" id="m31-copy">Copy link</button>
        ${own}
        <button type="button" data-m31-open="${pairs ? 'boards' : 'players'}">Manage registrations</button>
      </div>`,
    'm31-code',
  );
  // The canvas exists only once the dialog has been built, so the drawing comes after it.
  drawQr($('#m31-qr', panel)!, shown.text, { width: 320, errorCorrectionLevel: 'M' }, m31Error);
  // Only pairing codes count down; a link for players keeps the fixed expiry date written in the
  // panel.
  if (pairs) countDown(panel, link);
}

export async function m31CreateLink({ kind, scopeType, scopeKey, label }: LinkWish) {
  // Taken before the request, so that it can tell afterwards whether the host still wants this
  // screen.
  const wanted = stillWanted();
  const body = { kind, scopeType, scopeKey, label };
  const reply = await registrationClient().manage<{ link: RegistrationLink; code: string }>('links', body);
  // The code is stored and the link selected even if the host has moved on; only showing the
  // screen depends on that.
  storeCode(reply.link, reply.code);
  portal.selectedLinkId = reply.link.id;
  if (wanted()) m31ShowQr(reply.link, reply.code);
  return reply;
}

onOverlayAction('#m31-copy', async (_value, button) => {
  // `copyText` works on a field, so a read-only one holding the full link is put beside the button
  // for a moment. It is removed before the answer is looked at, so that a refused copy leaves
  // nothing behind.
  const field = Object.assign(document.createElement('textarea'), { value: shown.text, readOnly: true });
  button.after(field);
  const copied = await copyText(field);
  field.remove();
  if (!copied) throw new Error('Select and copy the link shown above.');
  setText(button, 'Copied');
});
// The old link serves as the wish for the new one: kind, scope and label are carried over, and the
// reply brings a fresh link and code.
onOverlayAction('#m31-renew', async () => shown.link && m31CreateLink(shown.link));
// The signup link on the screen is handed over as if this device had received it.
onOverlayAction('#m31-register-here', () => m31Receive(shown.text));
