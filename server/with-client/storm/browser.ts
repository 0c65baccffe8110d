/** A device: its storage, its clock, and the application in a world of its own, as in a browser that shows nothing. */
import { createContext, Script } from 'node:vm';
import { build, type Rolldown } from 'vite';
import { memoryStore } from '../../../src/core/storage';
import type { Timeline } from './timeline';

export type Page = typeof import('./page');

async function builtPage(): Promise<Script> {
  const entry = new URL('./page.ts', import.meta.url).pathname;
  const built = await build({
    configFile: false,
    logLevel: 'warn',
    build: { write: false, minify: false, target: 'es2022', lib: { entry, formats: ['iife'], name: 'page' } },
  });
  const [{ output }] = built as [Rolldown.RolldownOutput];
  return new Script(output[0].code, { filename: 'page.js' });
}
const application = await builtPage();
const clockAndChance = new Script('Date.now = deviceNow; Math.random = deviceChance;');

export interface Reply {
  status: number;
  headers?: Headers;
  text: string;
}
/** Carries a request to the service. */
export type Ask = (address: string, options: RequestInit) => Promise<Reply>;

interface Surroundings {
  name: string;
  time: Timeline;
  chance: () => number;
  ask: Ask;
  /** Hears what the person at the device is told. */
  tell: (text: string) => void;
}

/** Whatever is done to it, nothing comes of it. */
const element = () => ({
  dataset: {},
  classList: { add() {}, remove() {}, toggle() {} },
  append() {},
  remove() {},
  getAttribute: () => null,
  setAttribute() {},
  toggleAttribute() {},
});

/** What belongs to the platform and has no part in what happens. */
const PLATFORM = {
  AbortController,
  console,
  CustomEvent,
  DOMException,
  Event,
  EventTarget,
  queueMicrotask,
  structuredClone,
  TextDecoder,
  TextEncoder,
  URL,
  URLSearchParams,
};

export class Browser {
  readonly name: string;
  /** The application that runs now. */
  page!: Page;
  /** How far its clock is ahead of the true time. */
  clockAhead = 0;
  private online = true;
  /** Only the latest start of the application is alive. */
  private starts = 0;
  private window!: EventTarget;
  private readonly storage;
  private readonly around: Surroundings;

  constructor(around: Surroundings, stored: Record<string, string>) {
    this.name = around.name;
    this.around = around;
    this.storage = memoryStore(Object.entries(stored));
    this.start();
  }

  /** Ends the application, whatever it is doing, and starts it on what is stored. */
  start(): void {
    const start = ++this.starts;
    const lives = () => start === this.starts;
    const context = createContext(this.globals(lives));
    Object.assign(context, { window: context });
    clockAndChance.runInContext(context);
    application.runInContext(context);
    this.window = context as EventTarget;
    this.page = (context as { page: Page }).page;
    this.page.start();
  }

  /** Nothing follows. */
  end(): void {
    this.starts += 1;
  }

  connect(online: boolean): void {
    if (online === this.online) return;
    this.online = online;
    this.window.dispatchEvent(new Event(online ? 'online' : 'offline'));
  }

  private globals(lives: () => boolean) {
    const { time, chance } = this.around;
    const startedAt = time.now;
    const events = new EventTarget();
    return {
      ...PLATFORM,
      ...this.timers(lives),
      addEventListener: events.addEventListener.bind(events),
      removeEventListener: events.removeEventListener.bind(events),
      dispatchEvent: events.dispatchEvent.bind(events),
      document: this.document(),
      fetch: this.fetch(lives),
      localStorage: this.storage,
      location: { protocol: 'http:', origin: 'http://service', reload: () => time.after(0, () => this.start()) },
      navigator: Object.defineProperty({}, 'onLine', { get: () => this.online }),
      performance: { timeOrigin: startedAt + this.clockAhead, now: () => time.now - startedAt },
      crypto: { getRandomValues: (bytes: Uint8Array) => bytes.map(() => Math.floor(chance() * 256)) },
      confirm: () => true,
      alert: this.around.tell,
      scrollTo() {},
      deviceNow: () => time.now + this.clockAhead,
      deviceChance: chance,
    };
  }

  private timers(lives: () => boolean) {
    const running = new Map<number, () => void>();
    let last = 0;
    const setTimeout = (work: () => void, delay = 0) => {
      const id = ++last;
      const callOff = this.around.time.after(delay, () => {
        running.delete(id);
        if (lives()) work();
      });
      running.set(id, callOff);
      return id;
    };
    const clearTimeout = (id: number) => {
      running.get(id)?.();
      running.delete(id);
    };
    const setInterval = (work: () => void, delay: number): number =>
      setTimeout(() => {
        setInterval(work, delay);
        work();
      }, delay);
    return { setTimeout, clearTimeout, setInterval, requestAnimationFrame: (work: () => void) => setTimeout(work, 16) };
  }

  private document() {
    const toast = Object.defineProperty(element(), 'textContent', { set: this.around.tell });
    return Object.assign(new EventTarget(), {
      visibilityState: 'visible',
      body: element(),
      documentElement: { ...element(), lang: 'en' },
      createElement: element,
      getElementById: (id: string) => (id === 'toast' ? toast : null),
      // A device that is not in the scorer shows its card, and then asks more often.
      querySelector: (selector: string) =>
        selector === '[data-m22-panel]' && !this.page?.inScorer() ? element() : null,
      querySelectorAll: () => [],
    });
  }

  private fetch(lives: () => boolean) {
    return (address: string, options: RequestInit) =>
      new Promise((resolve, reject) => {
        options.signal?.addEventListener('abort', () => reject(new DOMException('Aborted', 'AbortError')));
        const reply = this.online
          ? this.around.ask(address, options)
          : Promise.reject(new TypeError('Failed to fetch'));
        reply.then(
          ({ status, text, headers = new Headers() }) =>
            lives() && resolve({ ok: status < 400, status, headers, text: async () => text }),
          error => lives() && reject(error),
        );
      });
  }
}
