import { expect, it } from 'vitest';
import { Queue } from './queue';

it('runs two at once, lets two wait, refuses the rest, and goes on when one fails', async () => {
  const queue = new Queue(2, 2);
  const ends: ((failure?: Error) => void)[] = [];
  const add = () =>
    queue
      .run(() => new Promise<void>((done, fail) => ends.push(failure => (failure ? fail(failure) : done()))))
      .then(
        () => 'done',
        error => error.code ?? error.message,
      );
  const outcomes = [add(), add(), add(), add(), add()];
  expect([await outcomes[4], ends.length]).toEqual(['too_many_requests', 2]);
  ends[0]!(new Error('failed'));
  expect([await outcomes[0], ends.length]).toEqual(['failed', 3]);
  for (const end of ends) end();
  await outcomes[2];
  ends[3]!();
  expect(await Promise.all(outcomes.slice(1, 4))).toEqual(['done', 'done', 'done']);
  const later = add();
  ends[4]!();
  expect(await later).toBe('done');
});
