/** What a failure of pairing, joining or signing up says. */
import { messageOf } from '../../core/errors';
import { REFUSAL_SENTENCES } from '../../domain/refusals';
import { codeOf } from '../client';

/**
 * Keyed by what codeOf reads from a failure. A code that has no entry here is told in the
 * failure's own words.
 */
const SENTENCES = new Map([
  ['device_bound_elsewhere', REFUSAL_SENTENCES.device_bound_elsewhere],
  ['registration_closed', 'Registration is closed or the QR has expired.'],
  ['registration_not_found', 'This registration code is not valid.'],
  ['board_already_registered', 'This board already has a device. Remove its registration before pairing another.'],
  ['pairing_already_used', 'This board QR has already been used. Ask the host for a new one.'],
  ['board_registration_expired', 'Board registration expired or was revoked. Ask the host to pair this device again.'],
  ['board_has_live_match', 'Finish the current match before removing this board device.'],
  ['too_many_requests', 'Please wait a minute and try again.'],
  ['signed_out', 'Sign in as host, or scan a board pairing QR first.'],
  ['board_scope_only', 'This action belongs to the host.'],
]);

/**
 * The sentence for the code wins over the message that the error carries. An empty message counts
 * as none, hence || and not ??, and the error is then turned into text as it is, so that something
 * is left to show.
 */
export const m31Message = (error: unknown): string =>
  SENTENCES.get(codeOf(error)) ?? (messageOf(error) || String(error));
