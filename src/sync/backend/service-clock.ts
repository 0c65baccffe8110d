/** The time at the service, as its answers tell it. A device's own clock may be hours off, and be set at any moment. */
import { ORDER_HEADER } from '../../core/answer-headers';
import { clock } from '../../core/clock';
import type { IsoTime } from '../../data/records';
import { client } from '../memory';

/** Later than any answer can be that is still waited for. */
const WAS_SET_BACK = 60_000;

/** A slow answer tells of a time that has passed, so of two the later one is nearer to the truth. */
export function hearTime(told: string | null): void {
  const ahead = Date.parse(told ?? '') - clock.steady();
  if (Number.isNaN(ahead)) return;
  const known = client.serviceAhead;
  if (known === null || ahead > known || ahead < known - WAS_SET_BACK) client.serviceAhead = ahead;
}

/** Until the first answer, the device's own. */
export const serviceNow = (): number =>
  client.serviceAhead === null ? clock.now() : clock.steady() + client.serviceAhead;

/**
 * Grows with every change that this device sends, also over a start, and from one copy of the page to the next, which may
 * know the time less well. Only a service that tells its time is known to let the header through.
 */
export function orderHeader(): Record<string, string> {
  if (client.serviceAhead === null) return {};
  const { side, waiting } = client;
  side.lastOrder = Math.max((side.lastOrder ?? 0) + 1, Math.round(serviceNow()));
  waiting.times = true;
  return { [ORDER_HEADER]: String(side.lastOrder) };
}

export const serviceTime = (): IsoTime => new Date(serviceNow()).toISOString();

/** A few seconds ahead are now: a service that does not tell its time is compared with the device's own clock. */
const CLOCKS_DIFFER = 10_000;

/** Not a number for what was never seen. */
export function ageOf(time: string | null | undefined): number {
  const age = serviceNow() - Date.parse(time ?? '');
  return age < 0 && age >= -CLOCKS_DIFFER ? 0 : age;
}
