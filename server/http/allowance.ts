/** How much may be sent in a minute. While a long body is read into records, everybody else waits. */
import { clock } from '../../src/core/clock';
import { MINUTE } from '../store/times';
import { refuse } from './refusal';

export class Allowance {
  readonly #most: number;
  #sent = new Map<string, number>();
  #since = 0;

  constructor(most: number) {
    this.#most = most;
  }

  /** Counts what the sender has sent, or refuses it until the minute is over. */
  count(sender: string, length: number): void {
    if (Math.abs(clock.now() - this.#since) >= MINUTE) {
      this.#sent.clear();
      this.#since = clock.now();
    }
    const sent = this.#sent.get(sender) ?? 0;
    if (sent >= this.#most) refuse('too_many_requests');
    this.#sent.set(sender, sent + length);
  }
}
