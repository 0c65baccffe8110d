/** A pass is many requests, and on a bad network one of them always fails. */
import { client } from '../memory';
import { isTransportFailure } from './failure';
import type { Guard } from './session';

/**
 * Runs the steps in turn. One that fails keeps none of the others back; its failure is thrown at the end. Only after a
 * second failure without any answer in between the network is taken for gone.
 */
export async function inTurn(current: Guard, ...steps: (() => Promise<unknown>)[]): Promise<void> {
  const failures: unknown[] = [];
  let answers = -1;
  for (const step of steps) {
    if (!current()) break;
    try {
      await step();
    } catch (error) {
      failures.push(error);
      if (client.answers === answers) break;
      answers = client.answers;
    }
  }
  if (failures.length) throw failures[0];
}

/**
 * What the service refuses keeps nothing else back. One lost request says nothing of the next, and every request may
 * arrive twice.
 */
export async function tryTo<Answer>(work: () => Promise<Answer> | undefined): Promise<Answer | undefined> {
  for (const isLast of [false, true]) {
    try {
      return await work();
    } catch (error) {
      if (!isTransportFailure(error)) break;
      if (isLast) throw error;
    }
  }
  return undefined;
}
