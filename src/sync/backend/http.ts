/** One fetch with a deadline, and one reader of its answer. */
import { TIME_HEADER } from '../../core/answer-headers';
import { buildSettings } from '../../core/build-settings';
import { isRecord, type JsonRecord } from '../../core/json';
import { leadsWhereItSays } from '../../core/paths';
import { onDisk } from '../../data/disk/disk';
import { client } from '../memory';
import { failure, UNCONFIRMED } from './failure';
import { hearTime } from './service-clock';

const DEADLINE = 30_000;

export const JSON_HEADERS = { Accept: 'application/json', 'Content-Type': 'application/json' };

/**
 * The route brings its own leading slash: with an apiFunction of 'f', '/x' becomes
 * '/functions/v1/f/x', and no route gives '/functions/v1/f'.
 */
export const apiPath = (route = ''): string => `/functions/v1/${buildSettings.apiFunction}${route}`;

interface Answered {
  ok: boolean;
  status: number;
  text: string;
}

export interface Reply extends Answered {
  headers: Headers;
}

/** `route` lies under the base address. A slow body counts against the deadline too. */
export async function authFetch(
  route: string,
  options: RequestInit = {},
  patience = DEADLINE,
  heard = () => {},
): Promise<Reply> {
  if (!buildSettings.baseAddress) throw failure('Offline', 'offline');
  // Status 400 keeps isTransportFailure from taking this for a lost request, so tryTo does not ask
  // again.
  if (!leadsWhereItSays(route)) throw failure('The action could not be saved.', 'invalid_route', 400);
  const deadline = new AbortController();
  // Started before the wait for the disk, so that wait uses up patience too. If it uses up all of
  // it, fetch gets an aborted signal and rejects without sending.
  const timer = setTimeout(() => deadline.abort(), patience);
  try {
    // What a request is known by has to outlive this device's battery.
    if (options.method !== 'GET') await onDisk();
    const response = await fetch(buildSettings.baseAddress + route, { ...options, signal: deadline.signal });
    heard();
    hearTime(response.headers.get(TIME_HEADER));
    const { ok, status, headers } = response;
    const reply = { ok, status, headers, text: await response.text() };
    // inTurn compares this count between two failures to tell a refusal from a dead network, so a
    // 404 counts as an answer and a 503 does not.
    if (reply.status < 500) client.answers += 1;
    return reply;
  } catch (error) {
    // Only the timer aborts this controller, so any other error is passed on as it came.
    if (!deadline.signal.aborted) throw error;
    throw failure('The connection is slow. Retry here; your saved connection and scores are kept.', 'network_timeout');
  } finally {
    clearTimeout(timer);
  }
}

export function bodyOf({ text }: Answered): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/**
 * Answer is only a cast: beyond being a record, nothing of the body's shape is checked here.
 */
export function parseResponse<Answer = JsonRecord>(reply: Answered): Answer {
  const body = bodyOf(reply);
  if (reply.ok) {
    if (isRecord(body)) return body as Answer;
    throw failure(UNCONFIRMED, 'invalid_response', body === undefined ? reply.status : undefined);
  }
  const said = isRecord(body) ? body : {};
  // The first field that is not empty wins. A 404 with an empty object gives 'http_404' as message
  // and code, which assignmentExplanation looks for.
  const message = String(said.error_description || said.msg || said.message || said.error || `http_${reply.status}`);
  const code = String(said.code || said.error_code || said.error || message);
  throw Object.assign(failure(message, code, reply.status), { body });
}
