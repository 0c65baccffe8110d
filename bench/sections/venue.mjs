// A visit in a shared match, on a board and on the host, after a shared season; and what that season stores on each.
import { load, row } from '../tools.mjs';
import { describeQueue } from './sync.mjs';
import { measure, printVisit } from './visit.mjs';

export default async function run() {
  const { sharedSeason } = await load('/bench/shared-season.ts');
  for (const [device, text] of Object.entries(sharedSeason())) {
    console.log(`shared season on the ${device} (${(text.length / 1e6).toFixed(2)} MB):`);
    const got = await measure(text, { prepare: describeQueue });
    printVisit(got);
    row('side document writes a tap', got.sideWrites, 0);
  }
}
