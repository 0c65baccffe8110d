/** A failure as the dialogs say it. A known code wins over the failure's own message. */
import type { Failure } from './transport';

/**
 * Keys must match a failure's code exactly, case included; a code without an entry here falls
 * through to the failure's own message.
 */
const TEXTS: Record<string, string> = {
  verified_account_required: 'Confirm your email first, then sign in again.',
  email_not_confirmed: 'Confirm your email first, then sign in.',
  invalid_credentials: 'Email or password is incorrect.',
  invalid_login_credentials: 'Email or password is incorrect.',
  invitation_not_available: 'This invitation is unavailable or was issued for a different email address.',
  invitation_expired: 'This invitation expired. Ask the host for a new one.',
  player_already_registered: 'This account is already linked to a player in that league.',
  league_code_not_available: 'Check the league code with your host.',
  registration_already_reviewed: 'This request was already reviewed. Refresh the list.',
  player_already_linked: 'This account or player is already linked. Ask the host to check the correct profile.',
  own_profile_required: 'You can edit only your own linked, active player profile.',
  stale_revision: 'This profile changed elsewhere. Close and reopen My account before saving again.',
  membership_manage_required: 'Only the host or membership administrator can link or invite players.',
  organization_access_denied: 'Your account cannot manage players in this league.',
  over_email_send_rate_limit: 'Email sending is temporarily limited. Wait before requesting another confirmation.',
  email_address_not_authorized:
    'The email service is not configured to send to this address. Ask the host to configure email delivery.',
  invalid_player_profile: 'Check all profile fields and try again.',
};

/**
 * The dialog's `run` calls this inside its catch block, so it has to give a text for whatever was
 * thrown, not only for an Error.
 */
export function errorText(error: unknown): string {
  // `Object()` turns null or undefined into an empty object, which can be destructured without
  // throwing; a thrown string has neither field and ends at the general text.
  const { code = '', message } = Object(error) as Partial<Failure>;
  // `hasOwn` keeps a code such as `constructor` from finding an inherited member. With `||`, an
  // empty message also gets the general text.
  return Object.hasOwn(TEXTS, code) ? TEXTS[code]! : message || 'Could not confirm the response. Reconnect and retry.';
}
