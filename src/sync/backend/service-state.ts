/** Which state the service's data are in. Its folder may be put back to an older copy, and then it knows less than we do. */
import { PUT_BACK_HEADER, STATE_HEADER, TIME_HEADER } from '../../core/answer-headers';
import { client } from '../memory';
import { saveSide } from '../side';
import type { Reply } from './http';

/** A state is a run of the service, and how many changes it has made. */
const partsOf = (state = '') => {
  const [run, changes] = state.split('.');
  return { run, changes: Number(changes) };
};

export const stateHeader = (): Record<string, string> => {
  const { serviceState } = client.side;
  return serviceState ? { [STATE_HEADER]: serviceState } : {};
};

/** The service's lists go back two weeks. Who has not read them for so long may lack results that they hold no more. */
const LONG_AWAY = 13 * 24 * 3_600_000;

/** `sent` is what the request told of. */
export function hearState({ headers }: Reply, sent: string | undefined): void {
  const { side } = client;
  const told = headers.get(STATE_HEADER);
  const [now, known] = [partsOf(told ?? ''), partsOf(side.serviceState)];
  // Whatever was asked before a later run of the service was heard of tells nothing new.
  if (!told || partsOf(sent).run !== known.run) return;
  if (headers.has(PUT_BACK_HEADER)) {
    Object.assign(side, { serviceState: told, putBack: true, toBringBack: true, met: false });
    client.putBacks += 1;
    saveSide();
  } else if (now.run !== known.run || now.changes > known.changes) {
    const time = headers.get(TIME_HEADER) ?? '';
    if (side.met && Date.parse(time) - Date.parse(side.readAt ?? '') > LONG_AWAY) side.met = false;
    // Until they have met again, it tells what has come since.
    if (side.met !== false) side.heardAt = time;
    side.serviceState = told;
    client.waiting.times = true;
  }
}
