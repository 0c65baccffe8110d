// How much of the storage one match takes.
import { load, row } from '../tools.mjs';

export default async function run() {
  const season = await load('/bench/season.ts');
  const sizes = season.matchSizes();
  console.log('a best-of-three 501, stored:');
  row('by visits', sizes.visits / 1000, 60, ' KB');
  row('by darts', sizes.darts / 1000, 120, ' KB');
  console.log('a running 501 by darts:');
  row('the document in leg 4, at most', season.runningMatchSize() / 1000, 450, ' KB');
}
