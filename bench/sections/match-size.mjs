// How much of the storage one match takes.
import { load, row } from '../tools.mjs';

export default async function run() {
  const sizes = (await load('/bench/season.ts')).matchSizes();
  console.log('a best-of-three 501, stored:');
  row('by visits', sizes.visits / 1000, 60, ' KB');
  row('by darts', sizes.darts / 1000, 120, ' KB');
}
