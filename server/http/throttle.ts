/** Slows down whoever guesses passwords or codes, or asks for mail after mail. */
import { clock } from '../../src/core/clock';
import { MINUTE } from '../store/times';
import { Refusal, type RefusalCode, refuse } from './refusal';

const WRONG_FOR_ONE_SUBJECT = 10;
/** Higher, since a whole bar may sit behind one address. */
const WRONG_FOR_ONE_ADDRESS = 100;

interface Guess {
  address: string;
  subject: string;
  at: number;
}

export class Throttle {
  #guesses: Guess[] = [];

  /** Counts a try for a minute, or refuses it as one too many. */
  count(address: string, subject: string, tooMany: RefusalCode = 'too_many_requests'): Guess {
    this.#guesses = this.#guesses.filter(({ at }) => at > clock.now() - MINUTE);
    const fromThere = this.#guesses.filter(guess => guess.address === address);
    const atSubject = fromThere.filter(guess => guess.subject === subject);
    if (fromThere.length >= WRONG_FOR_ONE_ADDRESS || atSubject.length >= WRONG_FOR_ONE_SUBJECT) refuse(tooMany);
    const guess = { address, subject, at: clock.now() };
    this.#guesses.push(guess);
    return guess;
  }

  /** A try counts from its start, so that many at once gain nothing, and is forgotten unless it fails as `wrong`. */
  async guess<T>(address: string, subject: string, wrong: RefusalCode, work: () => T | Promise<T>): Promise<T> {
    const guess = this.count(address, subject);
    let wasWrong = false;
    try {
      return await work();
    } catch (error) {
      wasWrong = error instanceof Refusal && error.code === wrong;
      throw error;
    } finally {
      if (!wasWrong) this.#guesses = this.#guesses.filter(other => other !== guess);
    }
  }
}
