// The same visit and the same start in English and in Chinese: what translating the drawn screen costs.
import { load, row, SLOWDOWNS } from '../tools.mjs';
import { medianOf, printStart, ROUNDS, startOf, tabletWith } from './visit.mjs';

/** Milliseconds more than in English, for each slowdown of the processor. */
const LIMITS = { 1: 2, 4: 8 };

const inChinese = page => page.evaluate(() => window.VqLocalization.setLanguage('zh-CN'));

export default async function run() {
  const { empty } = (await load('/bench/season.ts')).documents();
  const tablets = [await tabletWith(empty), await tabletWith(empty, { prepare: inChinese })];
  for (const slowdown of SLOWDOWNS) {
    const [english, chinese] = [[], []];
    // In turns, so that a busy machine slows both alike.
    for (let round = 0; round < ROUNDS[slowdown]; round += 1) {
      english.push(await tablets[0].round(slowdown));
      chinese.push(await tablets[1].round(slowdown));
    }
    const [besideEnglish, besideChinese] = [english, chinese].map(runs => medianOf(runs, 'beside'));
    console.log(`Chinese, processor at 1/${slowdown}:`);
    row('not saving, more than in English', besideChinese - besideEnglish, LIMITS[slowdown], ' ms');
    console.log(`    ${besideChinese.toFixed(1)} ms; in English ${besideEnglish.toFixed(1)} ms`);
    printStart(startOf(chinese), slowdown);
    console.log(`    in English ${startOf(english).start.toFixed(1)} ms`);
  }
  for (const tablet of tablets) await tablet.close();
}
