/*
 * Makes the writes of all scenes in one league, in a shuffled order, and checks that a poll after
 * each gets no outdated answer. Each round polls as five clients, makes one write and polls again,
 * then polls once more with `db.kept` replaced, so that nothing kept is used. The last two polls
 * must be equal.
 */
import { expect, it } from 'vitest';
import { useSeed } from '../../src/testing/games/matches';
import { wait } from '../testing/client';
import { aLeague } from '../testing/league';
import { WRITES } from '../testing/writes';

const POLLED = [
  'sync/deletions',
  'results?summary=1',
  'results',
  'league-nights',
  'venue-state',
  'result-submissions?state=all',
  'result-submissions',
];

it.each([1, 2])('after any writes, in the order of seed %i, what is kept is as if made anew', async seed => {
  const random = useSeed(seed);
  const league = await aLeague();
  const other = await aLeague(league.service);
  const { db } = league.service;
  const { kept } = db;
  const watchers = [
    league.host,
    await league.secondHostDevice(),
    await league.board(),
    await league.phone(),
    other.host,
  ];
  const polled = async () => {
    const answers: Record<string, unknown> = {};
    for (const [place, watcher] of watchers.entries())
      for (const path of POLLED) answers[`${place} ${path}`] = await watcher.send(`GET ${path}`);
    return answers;
  };
  let taken = 0;
  for (const [route, scene] of Object.entries(WRITES).sort(() => random() - 0.5)) {
    // Nobody is busy with what came before. A few scenes, such as linking a player, still come true only once.
    await league.toNight('clear', { confirmClear: true }).catch(() => {});
    await league.openNight();
    const write = await Promise.resolve(league)
      .then(scene)
      .catch(() => null);
    // Fills what is kept before the write. Without this, the next poll might make its values anew,
    // and equal answers would prove little.
    await polled();
    if (write) {
      // A copy, because `shift` below takes one id out for each `:name` in the route.
      const ids = [...(write.ids ?? [])];
      const outcome = await (write.by ?? league.host).outcome(
        route.replace(/:\w+/g, () => ids.shift()!),
        write.body,
      );
      taken += Number(outcome === 'ok');
    }
    wait(1000 * random());

    const answers = await polled();
    db.kept = (_organizationId, _name, make) => make();
    expect(answers, route).toEqual(await polled());
    db.kept = kept;
  }
  // A refused write tests little, so more than three quarters must get through.
  expect(taken).toBeGreaterThan(0.75 * Object.keys(WRITES).length);
});
