/** Why a request failed, and how that is said. */
import { nowISO } from '../../core/clock';
import { REFUSAL_SENTENCES } from '../../domain/refusals';
import type { ErrorRecord } from '../records';

export interface Failure extends Error {
  code?: string;
  /** Missing when no answer came. */
  status?: number;
  body?: unknown;
  /** The password was right, but the device is not connected yet. */
  setupPending?: boolean;
}

export const failure = (message: string, code?: string, status?: number): Failure =>
  Object.assign(new Error(message), { code, status });

export const UNCONFIRMED = 'Could not confirm the result. Refresh before retrying.';

export const sessionChanged = (): Failure => failure('Session changed', 'signed_out');

/** Of anything that was thrown. The platform's own errors have numbers for codes, which tell nothing here. */
export function factsOf(error: unknown): { name: string; message: string; code: string; status: number | null } {
  const { name, message, code, status } = Object(error) as Partial<Failure>;
  return {
    name: name ?? '',
    message: message ?? '',
    code: typeof code === 'string' ? code : '',
    status: status ?? null,
  };
}

export function errorRecord(error: unknown, otherwise: string): ErrorRecord {
  const { code, message, status } = factsOf(error);
  return { code: code || otherwise, message, status, at: nowISO() };
}

export const NO_ANSWER_CODES = ['offline', 'network_error', 'network_timeout'];

/** No answer came, or one that says to try again. */
export function isTransportFailure(error: unknown): boolean {
  const { name, message, code, status } = factsOf(error);
  if (NO_ANSWER_CODES.includes(code) || name === 'AbortError' || name === 'NetworkError') return true;
  if (status) return status === 408 || status === 429 || status >= 500;
  return /Failed to fetch|NetworkError|Load failed|network request failed/i.test(message);
}

/** A claim that another sign-in has left without an answer is refused so, once. */
export const OTHER_SESSION = 'other_scoring_session';

/** The host has ended a board's pairing, or its service was begun anew and never heard of it. */
export const endsPairing = (error: unknown): boolean =>
  ['board_registration_expired', 'unauthorized'].includes(factsOf(error).code);

/** A refusal as a sentence that a host, a scorer or a player can act on. */
export function assignmentExplanation(error: unknown): string {
  const { name, message, code, status } = factsOf(error);
  const key = code || message;
  if (['not_found', 'http_404'].includes(key) && status === 404) return 'Server update required — nothing was changed.';
  if (key === 'invalid_response' || name === 'AbortError' || /Failed to fetch|NetworkError/i.test(message)) {
    return UNCONFIRMED;
  }
  if (Object.hasOwn(REFUSAL_SENTENCES, key)) return REFUSAL_SENTENCES[key as keyof typeof REFUSAL_SENTENCES];
  return message || 'The action could not be saved.';
}
