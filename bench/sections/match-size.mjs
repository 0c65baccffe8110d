// How much of the storage one match takes.
import { load, median, row } from '../tools.mjs';

/** Chance decides whether a match takes two short legs or three long ones. */
const MATCHES = 15;
const LIMITS = { visits: 60, darts: 120 };

export default async function run() {
  const season = await load('/bench/season.ts');
  const matches = Array.from({ length: MATCHES }, () => season.matchSizes());
  console.log(`a best-of-three 501, stored (the median of ${MATCHES}):`);
  for (const [way, limit] of Object.entries(LIMITS)) {
    const sizes = matches.map(match => match[way] / 1000);
    row(`by ${way}`, median(sizes), limit, ' KB');
    console.log(`    the longest ${Math.max(...sizes).toFixed(2)} KB`);
  }
  console.log('a running 501 by darts:');
  row('the document in leg 4, at most', season.runningMatchSize() / 1000, 450, ' KB');
}
