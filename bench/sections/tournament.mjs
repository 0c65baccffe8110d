// How a tournament's page grows with its field, and what a visit costs inside a large one.
import { KEY, load, median, openWith, row } from '../tools.mjs';
import { measure, printVisit } from './visit.mjs';

const FIELDS = [
  ['knockout', 16, 64],
  ['round-robin', 12, 24],
];

/** Runs in the page: draws it and lays it out, again and again. */
const drawTimes = () =>
  Array.from({ length: 21 }, () => {
    const begun = performance.now();
    window.__VqM16BHost.renderApp();
    document.getElementById('main').getBoundingClientRect();
    return performance.now() - begun;
  });

/** Runs in the page: throws a 301 to its end, and counts the writes of the last tap. */
function winningWrites(key) {
  const tap = selector => document.querySelector(selector).click();
  for (const total of ['180', '0', '121']) {
    for (const digit of total) tap(`[data-v25-key="${digit}"]`);
    tap('[data-v25-submit]');
  }
  let writes = 0;
  const { setItem } = Storage.prototype;
  Storage.prototype.setItem = function counted(name, text) {
    if (name === key) writes += 1;
    setItem.call(this, name, text);
  };
  tap('[data-x01-finish="3"]');
  return writes;
}

async function inPage(text, work) {
  const page = await openWith(text);
  const result = await page.evaluate(work, KEY);
  await page.close();
  return result;
}

export default async function run() {
  const { tournamentDocument } = await load('/bench/tournament.ts');
  for (const [type, few, many] of FIELDS) {
    const small = median(await inPage(tournamentDocument(type, few), drawTimes));
    const large = median(await inPage(tournamentDocument(type, many), drawTimes));
    const scoring = tournamentDocument(type, many, true);
    console.log(`${type} of ${many}:`);
    row(`its page, against that of ${few}`, large / small, 5, ' ×');
    console.log(`    ${large.toFixed(1)} ms against ${small.toFixed(1)} ms`);
    row('document writes of the winning tap', await inPage(scoring, winningWrites), 1);
    printVisit(await measure(scoring));
  }
}
