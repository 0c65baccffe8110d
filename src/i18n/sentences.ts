/**
 * Rows with holes. In the English, `{n}` is a number, `{name}` is put in as it stands, `{id}` too but has no space,
 * `{text}` is looked up in turn, and `{leg|legs}` is either wording. In the Chinese, `$1` is the first hole; a choice of
 * wordings is no hole.
 */
import { isStandIn } from '../core/markup';

type Translate = (text: string) => string;

/** A hole ends with its sentence or its item of a list, but for a text that fixed words lead into. */
const ITEM = String.raw`((?:(?! · |(?<=\w{3}|\d|[AP]M)[.?!] [^\s(]).)+?)`;
const HOLES: Record<string, string> = {
  n: String.raw`([-+−]?\d+(?:[.,]\d+)*%?|[—–∞?-])`,
  id: String.raw`(\S+)`,
  name: ITEM,
  text: ITEM,
};
const BRACES = /\{([^{}]*)\}/;
const HAN = /[\u3000-\u9fff\uff00-\uffef]/;

export const hasHoles = (english: string): boolean => BRACES.test(english);

export const literally = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

interface Sentence {
  /** Fixed words at the even places, what stood in braces at the odd ones. */
  parts: string[];
  chinese: string;
  /** The longest fixed words: a text without them is not worth matching. */
  clue: string;
  fixedLength: number;
  pattern?: RegExp;
}

function sentenceOf([english, chinese]: [string, string]): Sentence {
  const parts = english.split(BRACES);
  const fixed = parts.filter((_, place) => place % 2 === 0);
  const clue = fixed.reduce((longest, words) => (words.length > longest.length ? words : longest)).toLowerCase();
  const fixedLength = english.replace(/\{(id|name|text)\}|\|[^{}]*/g, '').length;
  return { parts, chinese, clue, fixedLength };
}

function patternOf({ parts }: Sentence): RegExp {
  const firstWords = parts.findIndex((part, place) => place % 2 === 0 && /[A-Za-z]/.test(part));
  const pieces = parts.map((part, place) => {
    if (place % 2 === 0) return literally(part);
    if (part === 'text' && firstWords >= 0 && firstWords < place) return '(.+?)';
    return HOLES[part] ?? `(?:${part.split('|').map(literally).join('|')})`;
  });
  return new RegExp(`^${pieces.join('')}$`, 'i');
}

function fill({ parts, chinese }: Sentence, found: RegExpExecArray, translate: Translate): string {
  const holes = parts.filter((part, place) => place % 2 && part in HOLES);
  return chinese.replace(/( ?)\$(\d)( ?)/g, (whole, before: string, hole: string, after: string, at: number) => {
    const value = found[Number(hole)]!;
    if (holes[Number(hole) - 1] !== 'text' && !isStandIn(value)) return before + value + after;
    const text = translate(value);
    // Chinese meets Chinese without a space.
    const gap = (space: string, left = '', right = '') => (HAN.test(left) && HAN.test(right) ? '' : space);
    return gap(before, chinese[at - 1], text[0]) + text + gap(after, text.at(-1), chinese[at + whole.length]);
  });
}

const KEY_LENGTH = 4;

/** Finds the rows whose clue stands in a text, in their order, without a look at each of the hundreds of others. */
function finderOf(sentences: Sentence[]): (lower: string) => Sentence[] {
  const byKey = new Map<string, number[]>();
  for (const [place, { clue }] of sentences.entries()) {
    const key = clue.length < KEY_LENGTH ? '' : clue.slice(0, KEY_LENGTH);
    if (!byKey.has(key)) byKey.set(key, []);
    byKey.get(key)!.push(place);
  }
  return lower => {
    const places = new Set(byKey.get(''));
    for (let at = 0; at + KEY_LENGTH <= lower.length; at += 1) {
      const keyed = byKey.get(lower.slice(at, at + KEY_LENGTH));
      if (keyed) for (const place of keyed) if (lower.startsWith(sentences[place]!.clue, at)) places.add(place);
    }
    return [...places].sort((a, b) => a - b).map(place => sentences[place]!);
  };
}

/** Of the rows that cover a whole text, the one with the most fixed words decides. */
export function sentenceTranslator(rows: [string, string][]) {
  const worthMatching = finderOf(rows.map(sentenceOf).sort((a, b) => b.fixedLength - a.fixedLength));
  return (core: string, translate: Translate): string | undefined => {
    for (const sentence of worthMatching(core.toLowerCase())) {
      sentence.pattern ??= patternOf(sentence);
      const found = sentence.pattern.exec(core);
      if (found) return fill(sentence, found, translate);
    }
    return undefined;
  };
}
