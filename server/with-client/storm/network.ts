/** What lies between the devices and the service. Chance decides what becomes of each request. */
import type { TestService } from '../../testing/client';
import type { Ask, Reply } from './browser';
import { aWitness } from './witness';
import type { World } from './world';

type Deliver = (delay: number) => Promise<Reply>;

const SOON = 80;
const LATE = 60_000;

const noNetwork = () => Promise.reject<Reply>(new TypeError('Failed to fetch'));

const shortened = (address: string) => address.replace(/^.*\/(organizations\/[^/]+|v1)\//, '');

export function aNetwork({ time, below, note }: Pick<World, 'time' | 'below' | 'note'>, service: TestService) {
  let request: TestService['request'] | null = service.request;

  const witness = aWitness(service, note);

  const deliver = (name: string, address: string, options: RequestInit, delay: number) =>
    new Promise<Reply>((resolve, reject) => {
      time.after(delay, async () => {
        if (!request) return reject(new TypeError('Failed to fetch'));
        const { method, headers, body } = options;
        const send = request;
        const answer = await witness.sees(name, options, async () => send(address, { method, headers, body }));
        const reply = { status: answer.status, headers: answer.headers, text: await answer.text() };
        if (reply.status >= 500) note(`THE SERVICE FAILED: ${method} ${address} ${reply.text}`);
        else if (reply.status >= 400) note(`refused: ${method} ${shortened(address)} ${reply.text}`);
        time.after(below(SOON), () => resolve(reply));
      });
    });

  const fates: Record<string, (deliver: Deliver) => Promise<Reply>> = {
    'is lost': noNetwork,
    'loses its answer': deliver => deliver(SOON).then(noNetwork),
    // Whoever sends a request a second time on its way has seen no answer to the first.
    'arrives twice': deliver => {
      deliver(SOON).catch(() => {});
      return deliver(SOON + below(LATE));
    },
    'is late': deliver => deliver(below(LATE)),
    'gets no answer': () => new Promise(() => {}),
    'is refused with 503': async () => ({ status: 503, text: '{"code":"service_unavailable"}' }),
  };

  return {
    /** Of a hundred requests, how many something happens to. */
    badness: 0,
    /** The way from the device of that name. */
    from(name: string): Ask {
      return (address, options) => {
        witness.sends(options);
        const send: Deliver = delay => deliver(name, address, options, delay);
        if (below(100) >= this.badness) return send(below(SOON));
        const fate = Object.keys(fates)[below(Object.keys(fates).length)]!;
        note(`${name}: ${options.method} ${shortened(address)} ${fate}`);
        return fates[fate]!(send);
      };
    },
    killService(): void {
      request = null;
    },
    /** Meanwhile its data are copied, or an older copy is put in their place. */
    startService(isPutBack: boolean, meanwhile: () => void): void {
      service.restart(meanwhile);
      if (isPutBack) witness.forget();
      request = service.request;
    },
  };
}
export type Network = ReturnType<typeof aNetwork>;
