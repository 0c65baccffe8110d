/** The two ways into a league: the host's invitation, and asking with the league's code. */
import { isUuid } from '../../core/clock';
import { flag, html, type Markup } from '../../core/markup';
import { fold } from '../../page/kit';
import { ask } from '../account';
import { type Actions, guarded } from '../dialog';
import { codeInput, entered, form, input, note, submit } from '../form';
import { addressIn } from '../mail-links';
import type { WayBack } from './visit';

/**
 * Exactly 64 lowercase hexadecimal digits. The anchors refuse surrounding text, so 63 digits or
 * one capital letter fail before anything is sent.
 */
const INVITATION_CODE = /^[0-9a-f]{64}$/;
const LONGEST_NAME = 80;

/**
 * Only the invitation fold can start open; the caller decides that with `invitationOpen`.
 */
export const joiningSections = (invitationOpen: boolean): Markup => html`
  ${fold(
    'Link using a host invitation',
    form('accept', codeInput('Invitation code or link', 'invitation'), submit('Link my player profile')),
    flag('open', invitationOpen),
  )}
  ${fold(
    'Register with a league',
    form(
      'register',
      note(
        'Get the league code from your host. Your host will review your request and link or create your player profile.',
      ),
      codeInput('League code or link', 'league-code'),
      input('Your player name', 'player-name'),
      submit('Request to join league'),
    ),
  )}`;

/** A code is pasted bare, or inside a link of the given scheme. */
function codeIn(text: string, scheme: string): string {
  // A link with `?code=abc` gives `abc`, and one without the parameter gives an empty string. Text
  // with another scheme, or that `addressIn` cannot read, comes back unchanged and is left to the
  // caller's format check.
  const link = text.startsWith(scheme) && addressIn(text);
  return link ? (link.searchParams.get('code') ?? '') : text;
}

async function acceptInvitation(back: WayBack): Promise<void> {
  const token = codeIn(entered('invitation'), 'vqplayer:');
  if (!INVITATION_CODE.test(token)) throw new Error('Paste the complete invitation code or link.');
  await ask('/accept', 'POST', { token });
  await back.reloadChanged();
}

async function askToJoin(back: WayBack): Promise<void> {
  const organizationId = codeIn(entered('league-code'), 'vqleague:');
  const displayName = entered('player-name');
  if (!isUuid(organizationId)) throw new Error('Paste the league code provided by your host.');
  // `length` counts UTF-16 units, so 80 pass and 81 are refused, while an emoji can take two or
  // more.
  if (!displayName || displayName.length > LONGEST_NAME)
    throw new Error('Enter your player name (up to 80 characters).');
  await ask('/register', 'POST', { organizationId, displayName });
  // Goes through `reload`, so `configuration.changed` is not called for a mere request, unlike in
  // `acceptInvitation`.
  await back.reload('Registration request received. Your host reviews it in Player Admin.');
}

export const joiningActions = (back: WayBack): Actions => ({
  accept: guarded(() => acceptInvitation(back)),
  register: guarded(() => askToJoin(back)),
});
