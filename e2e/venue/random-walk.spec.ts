/**
 * A host and its scoring devices take turns at tapping at random, and lose the network now and then.
 * `WALK_SEEDS=24` makes that many more walks, and longer.
 */
import { expect, type Page } from '@playwright/test';
import { SIZES } from '../../playwright.config';
import { aDocument, aPlayer } from '../../src/testing/documents';
import { asIfTyped } from '../support/collector';
import { type Devices, expectSoon, test } from '../support/devices';
import { answer, dialog, press } from '../support/hands';
import type { League } from '../support/league';
import { passTime, stopClock } from '../support/lockstep';
import { createCup, joinNight, nightCode, pairBoard, panel, startNight } from '../support/shared-play';
import { asMarkup, TEXTS, wander } from '../support/wanderer';

const NAMES = [asMarkup('Ann'), asMarkup('Ben'), '欧阳娜娜', 'Maximiliane Featherstonehaugh'];
const roster = () =>
  aDocument({ players: NAMES.map((name, place) => aPlayer('abcd'[place]!, { realName: name, displayName: name })) });

interface Scene {
  /** The host first. */
  begin(devices: Devices, league: League): Promise<Page[]>;
  /** The way back to the shared play, by whichever of these controls the device has. */
  wayBack: string[];
  /** Visits that win a leg. */
  leg: number[];
}

const NIGHT: Scene = {
  async begin(devices, league) {
    const host = await devices.host(roster());
    await startNight(host, [
      ['301:1', 'abcd'],
      ['golf', 'cd', { golfFormat: 'front9' }],
    ]);
    await expectSoon(host, panel(host), 'are available ·');
    return [host, await pairBoard(devices, league), await joinNight(devices, await nightCode(league))];
  },
  wayBack: ['[data-nav="play"]', '[data-v44-resume-night]'],
  leg: [101],
};

const TOURNAMENT: Scene = {
  async begin(devices) {
    const host = await devices.host(roster());
    await createCup(host, asMarkup('Cup'));
    await press(host, 'JOIN CODE / QR');
    const code = await host.locator('.venue-quick-code').innerText();
    await press(host, 'Done', 'VIEW TOURNAMENT', ...Array(3).fill('REVEAL NEXT PLACE'));
    const phone = await devices.open('phone');
    await press(phone, /^Play Score/, /^Just score/, /Tournaments$/, /^Join tournament/);
    await phone.getByLabel('Event code').fill(code);
    await answer(phone, 'Join tournament').click();
    await expectSoon(phone, dialog(phone), 'Live draw · 3/4');
    return [host, phone];
  },
  wayBack: [
    '[data-nav="tournaments"]',
    '[data-live-tournaments="resumeJoined"]',
    '[data-open-tournament]',
    '[data-live-host]',
  ],
  leg: [180, 0, 121],
};

/** Few and short: what a longer walk finds gets a test of its own. Every third seed is a tournament. */
const KEPT = [
  { seed: 1, turns: 9 },
  { seed: 3, turns: 6 },
];
const MORE = Array.from({ length: Number(process.env.WALK_SEEDS ?? 0) }, (_, place) => ({
  seed: 100 + place,
  turns: 30,
}));
const STEPS = 8;
const SHARED_PLAY = '.m22-venue-panel *, .live-entry *, .live-view .list-row *, #manage-body *, #venue-review *';
/** What leads away from it, or ends it. */
const ELSEWHERE = [
  '[data-vq-sync-diagnostics], #vq-header-home, [data-ui6521-music], [data-m31-join], [data-m34-sync]',
  '[data-vq26-own-app], #vq22-board-leave, #vq22-board-replace, [data-vq116-night], #live-cancel',
].join();

/** Chance alone would leave the shared play for good, and never finish a leg. */
const lendAHand = (page: Page, { wayBack, leg }: Scene, lost: boolean) =>
  page.evaluate(
    ([controls, visits]) => {
      const tap = (control: string) => document.querySelector<HTMLElement>(control)?.click();
      if (controls.length) tap('#m31-close, #pa-close');
      if (document.querySelector('[role="dialog"]')) return;
      if (document.querySelector('[data-v25-submit]')) {
        for (const total of visits) {
          for (const digit of String(total)) tap(`[data-v25-key="${digit}"]`);
          tap('[data-v25-submit]');
        }
      } else if (!document.querySelector('.m22-venue-panel')) controls.forEach(tap);
    },
    [lost ? wayBack : [], leg] as const,
  );

for (const { seed, turns } of [...KEPT, ...MORE]) {
  const [scene, played] = seed % 3 ? [NIGHT, 'a shared night'] : [TOURNAMENT, 'a live tournament'];
  test(`a random walk from seed ${seed} through ${played} meets nothing wrong`, async ({ devices, league }) => {
    test.slow();
    asIfTyped(...TEXTS, ...NAMES, asMarkup('Cup'), league.name);
    const pages = await scene.begin(devices, league);
    const [trail, failures]: [string[], string[]] = [[], []];
    // Far ahead of the service's clock, which runs on: how long ago a device was seen then changes no screen.
    const now = Date.now() + 20 * 60_000;
    for (const [place, page] of pages.entries()) {
      page.on('response', reply => reply.status() >= 500 && failures.push(`${reply.status()} from ${reply.url()}`));
      await page.setViewportSize(Object.values(SIZES)[(seed + place) % 3]!);
      await stopClock(page, now);
    }

    for (let turn = 0; turn < turns; turn += 1) {
      const device = turn % pages.length;
      const page = pages[device]!;
      await page.context().setOffline((seed + turn) % 7 === 0);
      if ((seed + turn) % 7 === 3) await page.reload();
      await passTime(page, 5000);
      for (let step = 0; step < STEPS; step += 1) {
        if (step % 3 === 0) await lendAHand(page, scene, step === 0);
        await passTime(page, 300);
        const stretch = {
          seed: (seed * 100 + turn) * 100 + step,
          steps: 1,
          texts: TEXTS,
          liked: SHARED_PLAY,
          shunned: ELSEWHERE,
        };
        const wandered = await page.evaluate(wander, { ...stretch, clockStands: true });
        trail.push(`device ${device}, ${wandered.trail}`);
        expect([...wandered.faults, ...failures], `turn ${turn}, after\n${trail.slice(-24).join('\n')}`).toEqual([]);
      }
      await passTime(page, 300);
    }
  });
}
