/** Every way in which the service says no. */
import { REFUSAL_SENTENCES } from '../../src/domain/refusals';

const SENTENCES = {
  ...REFUSAL_SENTENCES,
  invalid_request: 'The request could not be read.',
  request_too_large: 'The request is too large.',
  not_found: 'There is no such route.',
  internal_error: 'The service failed. Nothing was changed.',
  service_unavailable: 'The league service is unavailable on this machine.',
  too_many_requests: 'Please wait a minute and try again.',
  id_already_used: 'This id was already used for something else.',

  invalid_api_key: 'This page was built for another service.',
  invalid_credentials: 'The email or the password is wrong.',
  unauthorized: 'Sign in again.',
  refresh_token_not_found: 'This sign-in is not known.',
  refresh_token_already_used: 'This sign-in was already renewed.',
  session_not_found: 'This sign-in has ended.',
  session_expired: 'This sign-in has expired.',
  event_session_ended: 'Event access has ended.',

  email_address_invalid: 'Enter a valid email address.',
  weak_password: 'A password has at least 8 characters.',
  email_not_confirmed: 'This email has not been confirmed.',
  over_email_send_rate_limit: 'Please wait a minute before asking for another email.',
  otp_expired: 'This link was already used or has expired. Request a new email.',
  reset_expired: 'This password reset has ended. Request a new email.',
  league_code_not_available: 'No league has this code.',
  player_already_registered: 'This account already has a player in that league.',
  registration_already_reviewed: 'This request was already decided.',
  invitation_not_found: 'This invitation is not in the league.',
  invitation_not_available: 'This invitation is not available to this account.',
  invitation_expired: 'This invitation has expired.',
  player_already_linked: 'This account or player is already linked.',
  own_profile_required: 'This is not an active player of this account.',
  invalid_player_profile: 'The profile is not valid.',
  participant_required: 'Only a linked participant can enter this night.',

  player_not_found: 'This player is not in the league.',
  league_night_not_found: 'This night is not in the league.',
  league_night_deleted: 'This night was deleted.',
  match_not_found: 'This match is not in the league.',
  board_not_found: 'This board is not in the league.',
  device_not_found: 'This device is not in the league.',
  submission_not_found: 'This score is not in the league.',
  event_not_found: 'This tournament is not in the league.',
  registration_not_found: 'This registration code is not valid.',
  request_not_found: 'This signup is not in the league.',

  night_paused: 'The host has paused this night.',
  finish_or_release_active_matches_first: 'Finish or release the active matches first.',
  resolve_pending_results_first: 'Review the pending results first.',
  stage_already_published: 'This stage is already published to scoring devices.',
  night_configuration_missing: 'The stages of this night have not been shared.',
  night_changed_preview_again: 'The night has changed since its preview.',
  not_a_practice_night: 'Only nights created as Practice can be permanently deleted.',
  match_not_ready: 'This match can no longer be played.',
  discard_not_confirmed: 'This match is being scored. Confirm that its score is to be discarded.',
  result_not_accepted: 'This match has no accepted result to correct.',
  submission_not_returned: 'Only a returned result can be corrected.',
  board_label_taken: 'Another board has this name.',
  board_has_live_match: 'Finish the current match before removing this board device.',
  registration_closed: 'Registration is closed or the QR has expired.',
  pairing_already_used: 'This board QR has already been used. Ask the host for a new one.',
  request_already_reviewed: 'This signup was already decided.',
  event_closed: 'This tournament has ended.',

  account_not_linked: 'This account belongs to no league.',
  album_not_found: 'There is no such album.',
  season_not_found: 'The league has no night in this season.',
  photo_not_found: 'This photo is no longer available.',
  photo_access_denied: 'This is for the photo’s uploader or an administrator of the gallery.',
  photo_changed: 'This photo was changed meanwhile.',
  photo_invalid: 'The request holds no photo.',
  photo_type_required: 'A photo must be a JPEG, PNG or WebP.',
  photo_decode_failed: 'This photo could not be read.',
  photo_too_large: 'A photo may have up to 5 MB.',
  tag_unavailable: 'A tag cannot be put on this photo.',
  upload_conflict: 'This request id belongs to another upload.',
  upload_in_progress: 'This photo is still being processed.',
  upload_limit_reached: 'Too many photos from this network. Try again in an hour.',
};

export type RefusalCode = keyof typeof SENTENCES;

/** Any other refusal is a 404 when something was not found, else a 409: it would be taken in another state. */
const STATUSES: Record<number, RefusalCode[]> = {
  400: [
    'invalid_request',
    'invalid_credentials',
    'refresh_token_not_found',
    'refresh_token_already_used',
    'session_not_found',
    'session_expired',
    'email_address_invalid',
    'weak_password',
    'email_not_confirmed',
  ],
  401: ['unauthorized', 'reset_expired'],
  403: [
    'photo_access_denied',
    'invalid_api_key',
    'organization_access_denied',
    'board_scope_only',
    'night_scope_only',
    'match_scope_only',
    'board_registration_expired',
    'night_session_ended',
    'pickup_session_ended',
    'event_session_ended',
    'otp_expired',
    'own_profile_required',
    'participant_required',
  ],
  404: ['league_code_not_available', 'invitation_not_available'],
  410: ['invitation_expired', 'league_night_deleted', 'registration_closed', 'match_code_expired', 'night_join_closed'],
  413: ['photo_too_large', 'request_too_large'],
  415: ['photo_type_required'],
  422: [
    'photo_invalid',
    'photo_decode_failed',
    'tag_unavailable',
    'invalid_player_profile',
    'assigned_rules_changed',
    'id_already_used',
    'submission_not_returned',
  ],
  429: ['upload_limit_reached', 'too_many_requests', 'over_email_send_rate_limit'],
  500: ['internal_error'],
  503: ['service_unavailable'],
};

function statusOf(code: RefusalCode): number {
  const [listed] = Object.entries(STATUSES).find(([, codes]) => codes.includes(code)) ?? [];
  return Number(listed ?? (code.endsWith('not_found') ? 404 : 409));
}

export class Refusal extends Error {
  readonly code: RefusalCode;
  readonly status: number;

  constructor(code: RefusalCode, { message = SENTENCES[code], status = statusOf(code) } = {}) {
    super(message);
    this.code = code;
    this.status = status;
  }

  response(): Response {
    return Response.json({ code: this.code, message: this.message }, { status: this.status });
  }
}

export function refuse(code: RefusalCode, otherwise?: { message?: string; status?: number }): never {
  throw new Refusal(code, otherwise);
}
