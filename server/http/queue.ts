import { refuse } from './refusal';

/**
 * Lets a few works run at once and a few more wait, and refuses the rest. All heavy work of the machine shares four
 * threads: whoever floods it holds up only those who want the same.
 */
export class Queue {
  readonly #atOnce: number;
  readonly #longest: number;
  readonly #waiting: (() => void)[] = [];
  #running = 0;

  constructor(atOnce: number, longest: number) {
    this.#atOnce = atOnce;
    this.#longest = longest;
  }

  async run<T>(work: () => Promise<T>): Promise<T> {
    if (this.#running < this.#atOnce) this.#running += 1;
    else if (this.#waiting.length >= this.#longest) refuse('too_many_requests');
    else await new Promise<void>(begin => this.#waiting.push(begin));
    try {
      return await work();
    } finally {
      // Whoever is next takes this place.
      const next = this.#waiting.shift();
      if (next) next();
      else this.#running -= 1;
    }
  }
}
