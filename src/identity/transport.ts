/** One request to the league's service: a deadline, a JSON answer, and a failure that can be shown. */
import { buildSettings } from '../core/build-settings';
import { isRecord, type JsonRecord } from '../core/json';

export interface Failure extends Error {
  code?: string;
  /** Missing when no answer came. */
  status?: number;
}

/**
 * What is empty or zero is left off altogether, so the error has no such property instead of an
 * undefined one.
 */
export const failure = (message: string, code?: string, status?: number): Failure =>
  Object.assign(new Error(message), code ? { code } : {}, status ? { status } : {});

/** What is said of an answer that is no JSON, and of a refusal without a message. */
export interface Words {
  unreadable: string;
  /**
   * Becomes the code of the failure when the answer is no JSON. Without it that failure has none.
   */
  unreadableCode?: string;
  refused: string;
}

export interface Call {
  method?: string;
  /** A multipart form goes as it is, anything else as JSON. */
  body?: unknown;
  bearer?: string;
  headers?: Record<string, string>;
}

const DEADLINE = 25_000;
const UPLOAD_DEADLINE = 60_000;

/**
 * Told apart by name, as there is no status. A caller that signs out on a 401 therefore leaves the
 * session alone when the service is out of reach.
 */
const unanswered = (name: string, message: string) => Object.assign(new Error(message), { name });

function optionsOf({ method = 'GET', body, bearer, headers: given }: Call): RequestInit {
  const headers = new Headers(given);
  // Set after the given headers, so the bearer wins over an Authorization among them.
  if (bearer) headers.set('Authorization', `Bearer ${bearer}`);
  // Returns before a Content-Type is set, because fetch has to write that header itself with the
  // form's boundary.
  if (body instanceof FormData) return { method, headers, body };
  headers.set('Content-Type', 'application/json');
  // Null counts as no body, but false, 0 and an empty text are sent as JSON.
  return { method, headers, body: body === undefined || body === null ? undefined : JSON.stringify(body) };
}

/** A slow body counts against the deadline too. */
async function exchange(route: string, call: Call) {
  const deadline = new AbortController();
  const timer = setTimeout(() => deadline.abort(), call.body instanceof FormData ? UPLOAD_DEADLINE : DEADLINE);
  try {
    const response = await fetch(buildSettings.baseAddress + route, { ...optionsOf(call), signal: deadline.signal });
    // The text is awaited inside the try, so that a connection lost halfway gets the same wording
    // as one never made.
    return { ok: response.ok, status: response.status, text: await response.text() };
  } catch {
    // Fetch rejects in both cases; the signal tells whether the deadline was the reason.
    throw deadline.signal.aborted
      ? unanswered('AbortError', 'The league’s service took too long to answer. Try again.')
      : unanswered('NetworkError', 'Cannot reach the league’s service. Check your connection and try again.');
  } finally {
    clearTimeout(timer);
  }
}

const firstText = (...values: unknown[]) =>
  values.find((value): value is string => typeof value === 'string' && !!value);

/**
 * The first text that is not empty wins, so {"code":409,"error_code":"busy"} gives busy. The error
 * field may be an object with its own message and code, or the code itself.
 */
function refusal(body: unknown, status: number, words: Words): Failure {
  const said = isRecord(body) ? body : {};
  const inner = isRecord(said.error) ? said.error : {};
  const message = firstText(said.message, said.msg, said.error_description, inner.message) ?? words.refused;
  return failure(message, firstText(said.code, said.error_code, inner.code, said.error), status);
}

export async function send<Answer = JsonRecord>(route: string, call: Call, words: Words): Promise<Answer> {
  // Without a base address the route would be relative and go to wherever the page came from.
  if (!buildSettings.baseAddress) {
    throw unanswered('NetworkError', 'Accounts need the league’s service. Open the app from the league’s address.');
  }
  const { ok, status, text } = await exchange(route, call);
  let body: unknown;
  try {
    body = JSON.parse(text);
  } catch {
    // Parsing comes before the look at ok, so an HTML error page with status 502 fails as
    // unreadable and keeps its 502. An empty body fails likewise.
    throw failure(words.unreadable, words.unreadableCode, status);
  }
  if (!ok) throw refusal(body, status, words);
  return body as Answer;
}

/**
 * Everything is optional because nothing checks the answer here; whoever takes it must look for
 * the tokens.
 */
export interface AuthReply {
  access_token?: string;
  refresh_token?: string;
  expires_in?: number;
  user?: { id?: string; email?: string } | null;
}

/** A call of the authentication service. */
export const sendAuth = (route: string, call: Call, words: Words): Promise<AuthReply | null> =>
  send(`/auth/v1/${route}`, { method: 'POST', headers: { apikey: buildSettings.publishableKey }, ...call }, words);

export const isWellFormedEmail = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
