/** Reads something again and again while it is on screen, and less often while that fails. */
import { pageHidden } from '../../sync/memory';

const [STEP, LONGEST_WAIT] = [5000, 30_000];

export interface Watched<Answer> {
  load(): Promise<Answer>;
  /** Once false, it stays so: nothing is read or shown any more. */
  isShown(): boolean;
  show(answer: Answer): unknown;
  fail(error: unknown): void;
}

export function watch<Answer>({ load, isShown, show, fail }: Watched<Answer>) {
  const listening = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let running: Promise<void> | null = null;
  let failures = 0;

  const pause = () => clearTimeout(timer);
  const isLive = () => !listening.signal.aborted && isShown();

  function end(): void {
    pause();
    listening.abort();
  }

  async function read(): Promise<void> {
    try {
      const answer = await load();
      failures = 0;
      if (isLive()) await show(answer);
    } catch (error) {
      failures += 1;
      if (isLive()) fail(error);
    }
  }

  async function refresh(): Promise<void> {
    if (!isLive()) return end();
    if (running) return running;
    pause();
    if (pageHidden()) return;
    running = read();
    await running;
    running = null;
    if (isLive() && !pageHidden()) timer = setTimeout(refresh, Math.min(LONGEST_WAIT, STEP * Math.max(1, failures)));
  }

  /** After a write: a read that left before it would show what was. */
  async function refreshAnew(): Promise<void> {
    await running;
    await refresh();
  }

  const { signal } = listening;
  document.addEventListener('visibilitychange', refresh, { signal });
  for (const back of ['vq:resume', 'online']) window.addEventListener(back, refresh, { signal });
  void refresh();
  return { refreshAnew, pause, end };
}
