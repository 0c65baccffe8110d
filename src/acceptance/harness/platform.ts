/** The browser as a check meets it: nothing is timed, asked, requested, sounded, opened or added to its history. */
import { type AsideStep, remembered, setAside, swapMembers } from '../../core/memory';
import { standIns } from '../../core/neighbours';
import { speaker } from '../../scorers/cues';

/** What the check under way has asked of the browser, and how its questions are answered. */
export const platform = remembered(() => ({
  confirms: true,
  typedAnswer: null as string | null,
  /** The texts of `confirm`, `prompt` and `alert`. */
  asked: [] as string[],
  opened: [] as string[],
  historyEntries: [] as unknown[],
  loggedErrors: [] as unknown[],
}));

/** Puts other members in front of an object's own or inherited ones. */
const covering =
  (target: () => object, members: Record<string, unknown>): AsideStep =>
  () => {
    const object = target();
    const own = Object.keys(members).map(name => [name, Object.getOwnPropertyDescriptor(object, name)] as const);
    Object.assign(object, members);
    return () => {
      for (const [name, descriptor] of own) {
        if (descriptor) Object.defineProperty(object, name, descriptor);
        else Reflect.deleteProperty(object, name);
      }
    };
  };

const idle = () => {};
/** The id of a timer that never fires; no real one has it. */
const never = () => -1;

function asking<Answer>(answer: () => Answer) {
  return (question: unknown): Answer => {
    platform.asked.push(String(question));
    return answer();
  };
}

const MISSING_NEIGHBOURS = [
  'VqNative',
  'Android',
  'NativeBridge',
  'VqM22Sync',
  'VqRegistration',
  'VqRegistrationSync',
  'VqMatchWorkspace',
  'VqWebsiteSession',
  'VqLocalization',
];

/** A fragment of the address can open the setup. */
const dropFragment: AsideStep = () => {
  const { hash, href } = location;
  if (!hash) return idle;
  history.replaceState(history.state, '', href.slice(0, -hash.length));
  return () => history.replaceState(history.state, '', href);
};

const STEPS: AsideStep[] = [
  dropFragment,
  covering(() => window, {
    setTimeout: never,
    setInterval: never,
    // The person's own timers keep running.
    clearTimeout: idle,
    clearInterval: idle,
    queueMicrotask: idle,
    confirm: asking(() => platform.confirms),
    prompt: asking(() => platform.typedAnswer),
    alert: asking(idle),
    open: (address: unknown) => void platform.opened.push(String(address)),
    // No answer either, or the work that waits for it would go on after the run.
    fetch: () => new Promise(idle),
  }),
  covering(() => history, {
    pushState: (entry: unknown) => void platform.historyEntries.push(entry),
    replaceState: idle,
    back: idle,
  }),
  covering(() => console, { error: (error: unknown) => void platform.loggedErrors.push(error) }),
  // This is how a file is handed to the browser.
  covering(() => URL, { createObjectURL: () => '' }),
  covering(() => HTMLAnchorElement.prototype, {
    click(this: HTMLAnchorElement) {
      platform.opened.push(this.download || this.href);
    },
  }),
  covering(() => speaker, { available: () => true, play: () => idle }),
  () => swapMembers(standIns, Object.fromEntries(MISSING_NEIGHBOURS.map(name => [name, undefined]))),
];

export const setPlatformAside: AsideStep = () => setAside(STEPS);
