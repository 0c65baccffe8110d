/** Keeps the open portal current, and asks nothing while nobody looks at it. */
import { deviceOnline } from '../../device/connectivity';
import { factsOf } from '../../sync/backend/failure';
import { pageHidden } from '../../sync/memory';
import { m31Message } from './messages';
import { accountScope, m31Refresh, portal } from './records';

const [USUAL_DELAY, LONGEST_DELAY] = [60_000, 300_000];
const DENIALS = ['signed_out', 'registration_scope_changed', 'board_registration_expired', 'board_scope_only'];

function isDenial(error: unknown): boolean {
  const { status, code } = factsOf(error);
  return status === 401 || status === 403 || DENIALS.includes(code);
}

export interface PolledScreen {
  /** Whether the user, or an action of theirs, is in the middle of something. */
  inUse(): boolean;
  tell(status: string): void;
  /** Ends this poller, and starts another. */
  redraw(): void;
}

/** Answers what stops it. */
export function m31StartPolling({ inUse, tell, redraw }: PolledScreen): () => void {
  // The text of the data that the screen was drawn from, and the account it was drawn for. Neither
  // is renewed, because a redraw replaces this poller by another.
  const [drawn, scope] = [JSON.stringify(portal.data), accountScope()];
  const life = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let [failures, polling] = [0, false];

  const resting = () => pageHidden() || !deviceOnline();

  function wait(): void {
    clearTimeout(timer);
    // Gives 60, 120 and 240 seconds after none, one and two failures, then 300. At rest no timer
    // is set, and the listeners below call wake to start one again.
    if (!resting()) timer = setTimeout(poll, Math.min(LONGEST_DELAY, USUAL_DELAY * 2 ** failures));
  }

  function stop(): void {
    clearTimeout(timer);
    // Takes the listeners away and also marks a read that is still under way, so that poll drops
    // its outcome.
    life.abort();
  }

  function giveUp(status: string): void {
    tell(status);
    stop();
  }

  function wake(): void {
    if (!deviceOnline()) tell('Offline. Registration updates will resume when connected.');
    else tell(pageHidden() ? '' : 'Automatic updates resume within one minute. Refresh checks now.');
    wait();
  }

  function refreshed(): void {
    failures = 0;
    tell('');
    // The page may have been hidden or gone offline during the read; wake then writes the fitting
    // status over the one just cleared.
    if (resting()) wake();
    else if (!inUse() && JSON.stringify(portal.data) !== drawn) redraw();
    else wait();
  }

  function failed(error: unknown): void {
    failures += 1;
    if (isDenial(error)) {
      giveUp(`${m31Message(error)} Close and reopen registration to try again.`);
    } else {
      tell('Registration could not refresh. Retrying less often; Refresh checks now.');
      wait();
    }
  }

  async function poll(): Promise<void> {
    if (scope !== accountScope()) return giveUp('Account changed. Close and reopen registration.');
    if (resting()) return wake();
    // wake can set a new timer while a read is running, so a second poll may come in before the
    // first has ended. It waits once more and reads nothing.
    if (polling || inUse()) return wait();
    polling = true;
    // The outcome is kept as a function and run after the check for stop. An error thrown in
    // refreshed is therefore not counted as a failed read.
    const next = await m31Refresh().then(
      () => refreshed,
      error => () => failed(error),
    );
    polling = false;
    if (!life.signal.aborted) next();
  }

  const { signal } = life;
  document.addEventListener('visibilitychange', wake, { signal });
  for (const change of ['online', 'offline']) window.addEventListener(change, wake, { signal });
  // Shows the first status and starts the first wait; nothing is read at once.
  wake();
  return stop;
}
