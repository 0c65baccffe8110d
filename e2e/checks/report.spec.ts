/*
 * Runs the checks that the app publishes on its own window inside a browser page and fails on rows
 * that do not pass. The two loops declare one test for each pairing of viewport and stored
 * document. A test opens the page, may write a season that a separate Node process has played, and
 * then fetches the rows in a single evaluate call. The rows are then judged here, in the test
 * process.
 */
import { execFileSync } from 'node:child_process';
import { expect, type Page, test } from '@playwright/test';
import { SIZES } from '../../playwright.config';
import type { Row } from '../../src/acceptance/runner';
import { watchErrors } from '../support/hands';

// biome-ignore lint/suspicious/noExplicitAny: a harness knows the page by its published names
declare const window: Window & Record<string, any>;

/** Every row of the report, and of every suite and probe that is published beside it. */
const runEverything = (page: Page) =>
  page.evaluate(() => {
    const report: Row[] = window.WenloDartsTest.runAcceptanceTests();
    const of = (group: string, rows: Row[]) => rows.map(row => ({ ...row, group }));
    // The runtime's list is the beginning of the report.
    const records = Object.keys(window).filter(name => /^Vq./.test(name) && name !== 'VqM22Runtime');
    // A record may offer both runs, one or neither; a missing one adds no rows. The run is part of
    // the group, so equal names in the two runs of a record don't collide.
    const suites = records.flatMap(name =>
      ['runTests', 'runGroupA'].flatMap(run => (window[name]?.[run] ? of(`${name}.${run}`, window[name][run]()) : [])),
    );
    const probes = Object.entries<(step: number) => boolean>(window.VqV98SetupContracts).map(([name, probe]) => ({
      group: 'VqV98SetupContracts',
      name,
      pass: probe(3),
    }));
    // Compares identity, not content. That has to happen in the page, because the returned rows
    // are a serialized copy.
    const kept = window.__WD_TEST_REPORT__ === report;
    return { kept, rows: [...report, ...suites, ...window.Vq.PlatformReadiness.run(), ...probes] as Row[] };
  });

const keyOf = ({ group, name }: Row) => `${group}|${name}`;

/** A season as the bench plays it. */
function playedSeason(): string {
  const script = `import { closeTools, load } from './bench/tools.mjs';
    const { season } = (await load('/bench/season.ts')).documents();
    await closeTools();
    process.stdout.write(season);`;
  // Output beyond maxBuffer makes the call throw, so the limit is raised to 64 MiB.
  return execFileSync(process.execPath, ['--input-type=module', '-e', script], {
    encoding: 'utf8',
    maxBuffer: 2 ** 26,
  });
}

for (const size of ['landscape', 'phone'] as const) {
  for (const stored of ['a fresh document', 'a season']) {
    test(`every built-in check passes: ${size}, ${stored}`, async ({ page }) => {
      const errors = watchErrors(page);
      const thrown: string[] = [];
      page.on('console', message => message.type() === 'debug' && thrown.push(message.text().slice(0, 400)));
      await page.setViewportSize(SIZES[size]);
      await page.goto('/');
      if (stored === 'a season') {
        await page.evaluate(text => window.Vq.Storage.writeRaw(text), playedSeason());
        // The app has to start again to read the season as its stored document.
        await page.reload();
      }
      const { kept, rows } = await runEverything(page);
      expect(rows.filter(row => !row.pass).map(keyOf), thrown.join('\n')).toEqual([]);
      const keys = rows.map(keyOf);
      // Keeps a key that already stood at an earlier place: of a, b, a the last one remains.
      expect(keys.filter((key, place) => keys.indexOf(key) !== place)).toEqual([]);
      expect({ kept, errors }).toEqual({ kept: true, errors: [] });
    });
  }
}
