// The same visit and the same start in English and in Chinese: what translating the drawn screen costs.
import { load, row, SLOWDOWNS } from '../tools.mjs';
import { measure, printStart, settled } from './visit.mjs';

/** Milliseconds more than in English, for each slowdown of the processor. */
const LIMITS = { 1: 2, 4: 8 };

export default async function run() {
  const { documents } = await load('/bench/season.ts');
  const text = await settled(Object.values(documents())[0]);
  const inChinese = async page => {
    await page.evaluate(() => window.VqLocalization.setLanguage('zh-CN'));
    return text;
  };
  for (const slowdown of SLOWDOWNS) {
    const [english, chinese] = [
      await measure(text, slowdown, 'dark'),
      await measure(text, slowdown, 'dark', inChinese),
    ];
    console.log(`Chinese, processor at 1/${slowdown}:`);
    row('not saving, more than in English', chinese.beside - english.beside, LIMITS[slowdown], ' ms');
    console.log(`    ${chinese.beside.toFixed(1)} ms; in English ${english.beside.toFixed(1)} ms`);
    printStart(chinese);
    console.log(`    in English ${english.start.toFixed(1)} ms`);
  }
}
