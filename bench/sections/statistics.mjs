// The markup of Records, Achievements, History and a league's page, as the seasons and the roster grow.
import { load, median, row } from '../tools.mjs';

const ROUNDS = 41;

export default async function measureStatistics() {
  const { PAGES, seasonsDocument, timeOn } = await load('/bench/statistics.ts');
  const documents = [seasonsDocument(1), seasonsDocument(5), seasonsDocument(5, 4)];
  const [, five] = documents;
  const storing = median(Array.from({ length: ROUNDS }, () => timeOn(five, () => JSON.stringify(five))));

  for (const [name, draw] of Object.entries(PAGES)) {
    // In turns, so that a busy machine slows all alike.
    const rounds = Array.from({ length: ROUNDS }, () => documents.map(document => timeOn(document, draw)));
    const [one, many, crowded] = documents.map((_, place) => median(rounds.map(times => times[place])));
    console.log(
      `${name}, five seasons (${(JSON.stringify(five).length / 1e6).toFixed(1)} MB) in ${many.toFixed(1)} ms:`,
    );
    row('against one season', many / one, 6, '×');
    row('against the document as text', many / storing, 1, '×');
    row('with four times the roster', crowded / many, 2, '×');
  }
}
