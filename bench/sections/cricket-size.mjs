// How much of the storage a Cricket match takes.
import { load, row } from '../tools.mjs';

export default async function run() {
  const sizes = (await load('/bench/target-matches.ts')).targetMatchSizes();
  console.log('Cricket for two, 100 darts a leg, stored:');
  row('a single leg while it runs', sizes.running / 1000, 100, ' KB');
  row('a single leg that has ended', sizes.ended / 1000, 55, ' KB');
  row('an ended best-of-three', sizes.bestOfThree / 1000, 170, ' KB');
}
