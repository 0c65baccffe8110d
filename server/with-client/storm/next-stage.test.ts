/** How long the boards wait for the next stage, on a network that loses requests. */
import { expect, it } from 'vitest';
import { clock } from '../../../src/core/clock';
import { STORAGE_KEY } from '../../../src/data/keys';
import { aDocument, aPlayer } from '../../../src/testing/documents';
import { seeded } from '../../../src/testing/games/matches';
import { x01 } from '../../../src/testing/nights';
import { addHostedLeague, setPassword } from '../../accounts/accounts';
import { hashPassword } from '../../accounts/secrets';
import { issueTokens } from '../../accounts/tokens';
import { aService, Client } from '../../testing/client';
import { Browser } from './browser';
import { aNetwork } from './network';
import { Timeline } from './timeline';

const SECOND = 1000;
const passwordHash = await hashPassword('password', [2, 1, 1]);
const STAGES = 12;

/** Seconds from the last result of each stage to the next stage's match at the board. */
async function waits(seed: number): Promise<number[]> {
  const service = aService();
  const time = new Timeline();
  // The network and both browsers draw from this one sequence, so an extra draw anywhere shifts
  // every later one and changes the waits of that seed.
  const chance = seeded(seed);
  // The clock is shared by the whole module, and each run points it at its own timeline. Two runs
  // at once would read each other's time.
  clock.now = () => time.now;
  const network = aNetwork({ time, below: (limit: number) => Math.floor(chance() * limit), note: () => {} }, service);
  const account = setPassword(service.db, 'host@example.com', passwordHash);
  const league = Object.assign(new Client(service), {
    organizationId: addHostedLeague(service.db, account, 'League').id,
    token: issueTokens(service.db, account).access_token,
  });
  // One player for each letter: 'ab' gives the host two, while the board starts with none.
  const newDevice = (role: string, players = '') => {
    const document = aDocument({ players: [...players].map(id => aPlayer(id)) });
    const stored = { [STORAGE_KEY]: JSON.stringify(document), 'vq.device-role': role };
    return new Browser({ name: role, time, chance, ask: network.from(role), tell: () => {} }, stored);
  };
  const host = newDevice('host', 'ab');
  await time.until(host.page.connectAsHost('host@example.com', 'password'));
  const stages = Array.from({ length: STAGES }, () => x01('ab'));
  host.page.beginNight({ stages });
  await time.pass(20 * SECOND);
  const [board] = (await league.ok('GET venue-state')).boards;
  const link = { kind: 'board_pair', scopeType: 'board', scopeKey: board.id, label: 'Board' };
  const { code } = await league.ok('POST registration/links', link);
  const { page } = newDevice('board');
  await time.until(page.pairBoard(code));

  const toTake = () => page.buttons().find(({ takes }) => takes);
  const took: number[] = [];
  // Raised only after sign-in and pairing, which are tried just once here.
  network.badness = 16;
  for (let stage = 0, over = 0; stage < STAGES; stage += 1) {
    while (!toTake()) await time.pass(SECOND / 4);
    // The first stage has no result before it, so 12 stages give 11 waits. Looking every quarter
    // of a second can make a wait seem that much longer than it was.
    if (over) took.push((time.now - over) / SECOND);
    // The first button need not be the one that takes the match, and a tap may come to nothing, so
    // it taps again every five seconds until the scorer is open.
    while (!page.inScorer()) {
      const next = page.buttons()[0];
      if (next) page.tap(next.control, next.value);
      await time.pass(5 * SECOND);
    }
    await time.pass(60 * SECOND);
    page.throwDarts(page.inScorer()!);
    page.confirmResult(page.inScorer()!);
    over = time.now;
  }
  return took;
}

it('in 9 of 10 tries it is there within 20 seconds', { timeout: 120_000 }, async () => {
  const all = [];
  for (const seed of [1, 2]) all.push(...(await waits(seed)));
  // Two seeds give 22 waits: 20 in time pass (0.909), 19 do not (0.864).
  expect(all.filter(seconds => seconds <= 20).length / all.length).toBeGreaterThanOrEqual(0.9);
});
