// A visit in a league match of a twelve-player night, beside one in a casual game on the same document.
import { load } from '../tools.mjs';
import { measure, printVisit } from './visit.mjs';

export default async function run() {
  const { nightOfTwelve } = await load('/bench/league-night.ts');
  for (const open of ['league', 'casual']) {
    const text = nightOfTwelve(open);
    console.log(`${open} match on a night of twelve (${(text.length / 1e6).toFixed(2)} MB):`);
    printVisit(await measure(text));
  }
}
