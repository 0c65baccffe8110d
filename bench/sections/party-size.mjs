// How much of the storage the longest practice game takes.
import { load, row } from '../tools.mjs';

export default async function run() {
  const { running, ended } = (await load('/bench/party.ts')).ninetyNineSizes();
  console.log('99 Darts for eight players, stored:');
  row('while it runs', running / 1000, 400, ' KB');
  row('when it has ended', ended / 1000, 300, ' KB');
}
