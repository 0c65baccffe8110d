/** From a displayed English text to its Chinese. The English text itself is the key. */
import { byPattern } from './patterns';
import { phraseTranslator } from './phrases';
import { LATE_ROWS, ROWS } from './rows';
import { hasHoles, sentenceTranslator } from './sentences';

const TRANSLATION_CACHE_LIMIT = 1024;
const LONGEST_CACHED = 512;
const LATIN = /[A-Za-z]/;
const BETWEEN_ITEMS = ' · ';
const BETWEEN_SENTENCES = /(?<=[.?!]) (?=\S)/;

function buildTables() {
  const rows = ROWS.flatMap(table => Object.entries(table));
  const plain = rows.filter(([english]) => !hasHoles(english));
  const exactLower = new Map(plain.map(([english, chinese]) => [english.toLowerCase(), chinese]));
  return {
    exact: new Map([...plain, ...Object.entries(LATE_ROWS)]),
    exactLower,
    bySentence: sentenceTranslator(rows.filter(([english]) => hasHoles(english))),
    byPhrases: phraseTranslator(phrase => exactLower.get(phrase.toLowerCase())!),
  };
}

let built: ReturnType<typeof buildTables> | undefined;
/** A device that stays in English never builds them. */
const tables = () => (built ??= buildTables());

/** Only what a single row covers. */
export function byRow(core: string): string | undefined {
  const { exact, exactLower, bySentence } = tables();
  return exact.get(core) ?? exactLower.get(core.toLowerCase()) ?? bySentence(core, tx);
}

/** Whether a text is fixed: no part of it can be a name. */
export const isFixed = (core: string): boolean =>
  tables().exact.has(core) || tables().exactLower.has(core.toLowerCase());

/** A text put together from pieces: each longest run of them that has a row takes it. Nothing when none has. */
function byPieces(pieces: string[], englishJoint: string): string[] | undefined {
  if (pieces.length < 2) return undefined;
  const rendered: string[] = [];
  let anyRow = false;
  for (let from = 0, to = 0; from < pieces.length; from = to) {
    let row: string | undefined;
    for (to = pieces.length; to > from; to -= 1) {
      row = byRow(pieces.slice(from, to).join(englishJoint));
      if (row !== undefined || to === from + 1) break;
    }
    anyRow ||= row !== undefined;
    rendered.push(row ?? tx(pieces[from]));
  }
  return anyRow ? rendered : undefined;
}

/** A line that goes on beside a name in another element begins or ends with its dot. */
const byItems = (core: string) =>
  byPieces(core.replace(/^· /, BETWEEN_ITEMS).replace(/ ·$/, BETWEEN_ITEMS).split(BETWEEN_ITEMS), BETWEEN_ITEMS)
    ?.join(BETWEEN_ITEMS)
    .trim();

const bySentences = (core: string) =>
  byPieces(core.split(BETWEEN_SENTENCES), ' ')
    ?.join(' ')
    .replace(/([。？！]) /g, '$1');

const byLines = (core: string) => byPieces(core.split('\n'), '\n')?.join('\n');

const bySum = (core: string) => byPieces(core.split(' + '), ' + ')?.join(' + ');

function txUncached(text: string): string {
  if (!LATIN.test(text)) return text;
  const core = text.trim();
  const start = text.length - text.trimStart().length;
  const rendering =
    byRow(core) ??
    byLines(core) ??
    bySentences(core) ??
    byItems(core) ??
    bySum(core) ??
    byPattern(core) ??
    tables().byPhrases(core);
  return text.slice(0, start) + rendering + text.slice(start + core.length);
}

export const translationCache = new Map<string, string>();

export function tx(value?: unknown): string {
  const text = String(value ?? '');
  if (text.length > LONGEST_CACHED || !LATIN.test(text)) return txUncached(text);
  const known = translationCache.get(text);
  if (known !== undefined) return known;
  const result = txUncached(text);
  if (translationCache.size >= TRANSLATION_CACHE_LIMIT) translationCache.delete(translationCache.keys().next().value!);
  translationCache.set(text, result);
  return result;
}
