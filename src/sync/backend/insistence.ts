/** A lost request is only known by its deadline, and a night cannot wait for that. */
import type { Reply } from './http';

const LATE = 4000;
const MOST = 5;

/** Calls `heard` when an answer begins to come, however long the rest of it takes. */
type Ask = (heard: () => void, cache: RequestCache) => Promise<Reply>;

/**
 * Every request may arrive twice. So while nothing is heard of one it goes again beside the first, and whichever is
 * answered first counts. A question that has failed is asked again at once; a change that has failed waits for its turn.
 */
export function insistently(ask: Ask, isQuestion: boolean): Promise<Reply> {
  return new Promise((resolve, reject) => {
    let asked = 0;
    let failures = 0;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const quiet = () => clearTimeout(timer);
    const end = (settle: () => void) => {
      quiet();
      asked = MOST;
      settle();
    };
    const failed = (settle: () => void) => {
      failures += 1;
      if (isQuestion && failures === 1 && asked < MOST) send();
      else end(settle);
    };
    const send = () => {
      quiet();
      asked += 1;
      if (asked < MOST) timer = setTimeout(send, LATE);
      // A browser holds a question back while the same one is under way, unless it is to keep nothing of the answer.
      ask(quiet, asked > 1 ? 'no-store' : 'default').then(
        reply => (reply.status < 500 ? end : failed)(() => resolve(reply)),
        error => failed(() => reject(error)),
      );
    };
    send();
  });
}
