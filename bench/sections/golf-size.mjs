// How much of the storage one round of Golf takes.
import { load, row } from '../tools.mjs';

export default async function run() {
  const { golfSize } = await load('/bench/golf.ts');
  console.log('18 holes of Golf, stored:');
  row('four golfers, three darts each', golfSize() / 1000, 110, ' KB');
}
