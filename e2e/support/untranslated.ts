/** What is wrong with the Chinese of the texts that a walk has met. */

import { readdirSync, readFileSync } from 'node:fs';
import { tx } from '../../src/i18n/lookup';
import { txAroundNames } from '../../src/i18n/names';
import { literally } from '../../src/i18n/sentences';

export interface Met {
  /** A text to translate, one marked to be kept, an entry, a record's name, or an option that would submit its text. */
  kind: 'text' | 'kept' | 'typed' | 'name' | 'valueless';
  text: string;
  where: string;
}

/** What stays in Latin letters. */
const ALLOWED = new Set(
  `Vq Vantor Lab Wenlo English Android Spotify KTPV JDC Half It Shanghai Gotcha Halvers Tactics
  VS SB DB PPR PPD MPR ID UUID URL JSON HTTP HTTPS VPN MB MiB`
    .toLowerCase()
    .split(/\s+/),
);

/** Names that the application gives itself; addresses, ids and codes. */
const NOT_WORDS = [
  /Wenlo & Darts|re-dev-ire|Language \/ 语言|^(Home|Away)\b|#[\da-f]{6}\b/gi,
  /\S+@\S+|\w+:\/\/\S+|\b\w+_\w+\b|\b[\da-f-]{36}\b/g,
  /\b[A-Z\d]{4}-[A-Z\d]{4}\b|比赛 [A-Z]{2}\b|设备 [\da-f]{4}\b/g,
];

const anyOf = (names: string[]) =>
  new RegExp(
    `(?<![A-Za-z])(?:${
      names
        .toSorted((a, b) => b.length - a.length)
        .map(literally)
        .join('|') || '(?!)'
    })(?![A-Za-z])`,
    'gi',
  );

const regions = new Intl.DisplayNames('en', { type: 'region', fallback: 'none' });
const LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'];
/** What the platform words in the language of the page: dates and times, and countries. */
const DATES = /\b(Jan|Feb|Mar|Apr|May|Jun|Jul|Aug|Sep|Oct|Nov|Dec)[a-z]* \d+|\d\s?[AP]M\b/g;
const COUNTRIES = anyOf(LETTERS.flatMap(first => LETTERS.flatMap(second => regions.of(first + second) ?? [])));

function wordsLeft(chinese: string, names = anyOf([]), isInEnglish = true): string[] {
  // Somebody may be called "28", and a name may hold a country.
  const patterns = isInEnglish ? [...NOT_WORDS, DATES, names, COUNTRIES] : [...NOT_WORDS, names];
  const rest = patterns.reduce((text, pattern) => text.replace(pattern, ' '), chinese);
  return (rest.match(/[A-Za-z]{2,}/g) ?? []).filter(word => !ALLOWED.has(word.toLowerCase()));
}

/** Of a text that a Chinese page shows. */
export const englishWords = (chinese: string, names: string[]): string[] => wordsLeft(chinese, anyOf(names), false);

/** Texts that choose their language themselves stand in the sources right before their Chinese. */
const OWN_LANGUAGE = new Set(
  ['src/competition', 'src/venue'].flatMap(room =>
    readdirSync(room, { recursive: true, encoding: 'utf8' })
      .filter(file => /(?<!\.test)\.ts$/.test(file))
      .flatMap(file => [
        ...readFileSync(`${room}/${file}`, 'utf8').matchAll(/'([^'\n]+)'[,:]\s*'[^'\n]*[\u4e00-\u9fff]/g),
      ])
      .map(([, english]) => english!.trim().toLowerCase()),
  ),
);

/** Put in the place of each name: every rule that can reach a name would change this one. */
const TOUCHY_NAME = 'Bust';
const count = (text: string) => text.split(TOUCHY_NAME).length;

export function untranslated(met: Met[]): string[] {
  const textsOf = (...kinds: Met['kind'][]) => met.filter(({ kind }) => kinds.includes(kind)).map(({ text }) => text);
  // A name that is also a text of the application cannot be told from it.
  const ownWords = (name: string) => wordsLeft(tx(name)).length > 0;
  const given = anyOf([...new Set([...textsOf('name', 'typed'), ...textsOf('kept').filter(ownWords)])]);
  const names = anyOf([...new Set(textsOf('name'))].filter(ownWords));

  function faultOf({ kind, text }: Met): string | false {
    if (kind === 'valueless') return 'has no value';
    if (kind !== 'text' || text.split(' vs ').every(part => OWN_LANGUAGE.has(part.toLowerCase()))) return false;
    const chinese = tx(text);
    if (wordsLeft(chinese, given).length) return `needs a row: ${chinese}`;
    const touchy = text.replace(names, name => (chinese.includes(name) ? TOUCHY_NAME : name));
    return (
      count(txAroundNames(touchy, item => item === TOUCHY_NAME)) <= count(touchy) - count(text) &&
      'would translate a name'
    );
  }
  return [
    ...new Set(
      met.flatMap(one => {
        const fault = faultOf(one);
        return fault ? [`"${one.text}" (${one.where}) ${fault}`] : [];
      }),
    ),
  ];
}
