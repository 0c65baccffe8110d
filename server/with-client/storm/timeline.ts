/** Time that jumps to the next thing that is due. All that one moment sets off ends before the next begins. */
interface Due {
  at: number;
  work: () => unknown;
}

const quiet = () => new Promise(resolve => setImmediate(resolve));

export class Timeline {
  now = Date.parse('2026-03-05T19:00:00Z');
  /** The latest first. */
  private due: Due[] = [];

  /** Answers what calls it off. */
  after(delay: number, work: () => unknown): () => void {
    const entry = { at: this.now + Math.max(0, delay || 0), work };
    const earlier = this.due.findIndex(({ at }) => at <= entry.at);
    this.due.splice(earlier < 0 ? this.due.length : earlier, 0, entry);
    return () => {
      this.due = this.due.filter(other => other !== entry);
    };
  }

  private async step(): Promise<void> {
    const next = this.due.pop();
    if (!next) throw new Error('Somebody waits for what will never come.');
    this.now = next.at;
    await next.work();
    await quiet();
  }

  async pass(milliseconds: number): Promise<void> {
    let over = false;
    this.after(milliseconds, () => {
      over = true;
    });
    while (!over) await this.step();
  }

  /** Lets time pass until the work has ended, and gives what came of it. */
  async until<T>(work: Promise<T>): Promise<T> {
    let over = false;
    const end = () => {
      over = true;
    };
    work.then(end, end);
    await quiet();
    while (!over) await this.step();
    return work;
  }
}
