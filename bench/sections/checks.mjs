// The built-in checks travel in the page: what they cost every start, and how long a run of them takes.
import { builtPage, load, newTablet, openWith, row, servedBuild, watchFirstScreen } from '../tools.mjs';

const STARTS = 15;
const RUNS = 3;

const withoutChecks = {
  name: 'without-checks',
  enforce: 'pre',
  load: id => (id.endsWith('/src/acceptance/index.ts') ? 'export function publishChecks() {}' : null),
};

/** The best time of each measure: a busy machine only ever adds to it. They take turns, so that it slows them alike. */
async function inTurns(times, measures) {
  const taken = measures.map(() => []);
  for (let turn = 0; turn < times; turn += 1) {
    for (const [place, measure] of measures.entries()) taken[place].push(await measure());
  }
  return taken.map(times => Math.min(...times));
}

async function starter(address) {
  const page = await newTablet('dark', address);
  await page.addInitScript(watchFirstScreen);
  await page.goto(address);
  return {
    page,
    async measure() {
      await page.reload();
      return page.evaluate(() => window.firstScreen);
    },
  };
}

async function runner(text) {
  const page = await openWith(text);
  const measure = () =>
    page.evaluate(() => {
      const begun = performance.now();
      window.WenloDartsTest.runAcceptanceTests();
      return (performance.now() - begun) / 1000;
    });
  return { page, measure };
}

async function compare(times, subjects) {
  const measures = subjects.map(subject => subject.measure);
  const best = await inTurns(times, measures);
  for (const { page } of subjects) await page.close();
  return best;
}

export default async function run() {
  const addresses = [(await builtPage()).address, await servedBuild([withoutChecks])];
  const [whole, bare] = await compare(STARTS, await Promise.all(addresses.map(starter)));
  console.log(`built-in checks (a start takes ${whole.toFixed(0)} ms, ${bare.toFixed(0)} ms without them):`);
  row('what they add to a start', whole - bare, 15, ' ms');

  const { empty, season } = (await load('/bench/season.ts')).documents();
  const [fresh, played] = await compare(RUNS, await Promise.all([empty, season].map(runner)));
  row('a run', fresh, 10, ' s');
  row('a run with a season, against it', played / fresh, 1.25, ' ×');
}
