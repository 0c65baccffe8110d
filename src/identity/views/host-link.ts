/** The host decides which account belongs to a player: the host's own, or one that is invited. */

import { clock } from '../../core/clock';
import { html, type Markup, personName } from '../../core/markup';
import { chineseLocale } from '../../core/neighbours';
import { path } from '../../core/paths';
import { askToConfirm } from '../../page/ask';
import { copyText } from '../../page/clipboard';
import { listRow } from '../../page/kit';
import { askAsHost, configuration, hostAccount } from '../account';
import { guarded, isBusy, part, run, sameDialog, sameDialogAndAccount, say, show, transition } from '../dialog';
import { button, entered, entryOf, form, input, note, submit } from '../form';
import { open } from '../open';
import { isWellFormedEmail } from '../transport';

/**
 * `revokedAt` and `acceptedAt` may be absent, null or empty, and all three read as "has not
 * happened". `expiresAt` is text that `Date.parse` has to understand.
 */
interface Invitation {
  id: string;
  expiresAt: string;
  revokedAt?: string | null;
  acceptedAt?: string | null;
}

interface PlayerLink {
  displayName: string;
  linked: boolean;
  isMine: boolean;
  invitations: Invitation[];
}

interface Player {
  organizationId: string;
  playerId: string;
}

const TITLE = 'Player account link';

const linkRoute = ({ organizationId, playerId }: Player) =>
  path`/api/v1/organizations/${organizationId}/player-accounts/${playerId}`;
const invitationsRoute = ({ organizationId }: Player) =>
  path`/api/v1/organizations/${organizationId}/community/invitations`;

/**
 * The comparison is strict, so an invitation that expires at this very millisecond is already
 * closed. An unreadable date parses to NaN, every comparison with NaN is false, and the invitation
 * counts as closed too.
 */
const isOpenInvitation = ({ revokedAt, acceptedAt, expiresAt }: Invitation) =>
  !revokedAt && !acceptedAt && Date.parse(expiresAt) > clock.now();

/**
 * `isMine` matters only when `linked` is set. The unlinked case alone renders the invitation form
 * and, right after it, the empty container that `invite` fills later. Moving that container breaks
 * `invite`, which finds the form as its previous sibling.
 */
function linkState({ linked, isMine }: PlayerLink): Markup {
  if (linked && isMine) {
    return html`
      ${note('Linked to your account. Your host permissions are unchanged.')}
      ${button('Edit my profile', 'edit', { primary: true })}`;
  }
  if (linked) return note('Linked to a player account.');
  return html`
    ${note('No account linked. Choose your own account or invite this player using their email.')}
    ${button('Link my account to this player', 'linkSelf')}
    ${form('invite', input('Player’s sign-in email', 'email', 'email'), submit('Create player invitation'))}
    <div id="pa-new-invitation" class="stack"></div>`;
}

/**
 * `value` is the position that `map` hands over, so it counts within the filtered list that
 * `showLink` passes in, not within `PlayerLink.invitations`.
 */
const invitationRow = ({ expiresAt }: Invitation, value: number): Markup =>
  listRow({
    title: html`Invitation expires <time>${new Date(expiresAt).toLocaleDateString(chineseLocale())}</time>`,
    trail: button('Revoke', 'revoke', { value }),
  });

/**
 * The read-only text area is also the source for copying: `copyInvitation` reads the text from the
 * element, so the token is held nowhere else in this module.
 */
const newInvitation = (token: string): Markup => html`
  <p id="pa-invitation-note" class="note">${'Give this one-time invitation to the player. They open Players → My account, create/sign in with the email above, then paste it. No admin access is granted.'}</p>
  <textarea id="pa-invitation-link" rows="3" readonly aria-labelledby="pa-invitation-note">vqplayer://join?code=${token}</textarea>
  ${button('Copy invitation', 'copy', { primary: true })}`;

async function invite(player: Player): Promise<void> {
  const email = entered('email');
  if (!isWellFormedEmail(email)) throw new Error('Enter the player’s email.');
  // Taken before the request, because the dialog or the account may change while it is under way.
  // A late reply is then dropped without touching the view, although the request itself is not
  // undone.
  const isCurrent = sameDialogAndAccount();
  const body = { email, organizationPlayerId: player.playerId };
  const { token } = await askAsHost<{ token: string }>(invitationsRoute(player), 'POST', body);
  if (!isCurrent()) return;
  part('new-invitation').innerHTML = String(newInvitation(token));
  // It is handed on next.
  part('new-invitation').previousElementSibling?.querySelector('.primary')?.classList.remove('primary');
  say('Invitation ready. Expires in 7 days. No email has been sent.');
  // With `nearest`, nothing scrolls when the container is already in view.
  part('new-invitation').scrollIntoView({ block: 'nearest' });
}

/**
 * Copying asks nothing of the account, so it is enough that the same dialog is still open. When
 * copying fails, the text area stays on screen and the message asks the player's host to select
 * the text by hand.
 */
async function copyInvitation(): Promise<void> {
  const isOpen = sameDialog();
  const copied = await copyText(part<HTMLTextAreaElement>('invitation-link'));
  if (isOpen()) say(copied ? 'Invitation copied.' : 'Select and copy the invitation text.');
}

/** Sends a change, and shows the player's link as it is then. */
async function change(player: Player, route: string, body: object): Promise<void> {
  const isCurrent = sameDialogAndAccount();
  await askAsHost(route, 'POST', body);
  // The link is loaded again through `manage` instead of being patched here, so the view shows
  // what the host's request returns after the change.
  if (isCurrent()) transition(() => manage(player.organizationId, player.playerId));
}

/**
 * Declining the question sends nothing. `configuration.changed` runs after `change` resolves, even
 * if the dialog was left meanwhile, because `change` then returns normally; a rejected request
 * skips it.
 */
async function linkSelf(player: Player, name: string): Promise<void> {
  const question = `Link your signed-in account to ${name}? Only choose your own player profile.`;
  if (!askToConfirm(question)) return say('Cancelled.');
  await change(player, `${linkRoute(player)}/link-self`, { confirm: true });
  configuration.changed?.();
}

/**
 * One filtered array serves both the rows and the lookup in `revoke`. If the first of three
 * invitations has expired, the second gets value 0, and `entryOf` finds it at 0 only in this
 * filtered list.
 */
function showLink(player: Player, link: PlayerLink): void {
  const invitations = link.invitations.filter(isOpenInvitation);
  const view = html`
    <h3>${personName(link.displayName)}</h3>
    ${linkState(link)}
    ${invitations.map(invitationRow)}`;
  const revoke = ({ id }: Invitation) => change(player, invitationsRoute(player) + path`/${id}/revoke`, {});
  show(TITLE, view, {
    linkSelf: guarded(() => linkSelf(player, link.displayName)),
    invite: guarded(() => invite(player)),
    revoke: guarded(control => revoke(entryOf(invitations, control))),
    copy: () => void copyInvitation(),
    edit: () => open(),
  });
}

async function loadLink(player: Player): Promise<void> {
  const isCurrent = sameDialogAndAccount();
  const link = await askAsHost<PlayerLink>(linkRoute(player));
  if (isCurrent()) transition(() => showLink(player, link));
}

/**
 * Does nothing while an action is running, and opens the general dialog when there is no host
 * account. The waiting note is shown before `loadLink` starts, so its check for the same dialog is
 * taken with this view already up.
 */
export function manage(organizationId: string, playerId: string): void {
  if (isBusy()) return;
  if (!hostAccount()) {
    open();
    return;
  }
  show(TITLE, note('Checking this player…'));
  void run(() => loadLink({ organizationId, playerId }));
}
