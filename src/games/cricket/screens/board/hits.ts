/** The controls beside a row, by which its darts are entered. */
import { html, type Markup } from '../../../../core/markup';
import type { MatchRecord } from '../../../../data/records';
import type { Ring } from '../../../../domain/darts';
import { type Option, options } from '../../../../page/kit';
import type { Target } from '../../engine';
import { isBand, isSlop, tacticsRangeOf } from '../../rules';
import { vqTargetDisabledAttrs } from './rows';

export const RING_WORDS: Record<Ring, string> = { S: 'Single', D: 'Double', T: 'Treble' };
export const BAND_WORDS = { D: 'DOUBLE', T: 'TREBLE' };

export interface RowHit {
  ring: Ring;
  multiplier: number;
  /** As the rules take it: the row's number, `SB` or `DB`. */
  number: string;
}

/** The darts that land on a row. A band has none of its own. */
export function hitsOn(target: Target): RowHit[] {
  // Only Bull and targets made of digits pass. The bands D and T get an empty list, so callers
  // that map over the hits print no buttons and need no test of their own.
  if (target !== 'Bull' && !/^\d+$/.test(target)) return [];
  const rings: Ring[] = target === 'Bull' ? ['S', 'D'] : ['S', 'D', 'T'];
  // The place in the list gives the multiplier, so the rings must stay in the order S, D, T.
  // Target 20 gives multipliers 1, 2 and 3, all with number 20; Bull gives 1 with SB and 2 with
  // DB.
  return rings.map((ring, index) => ({ ring, multiplier: index + 1, number: target === 'Bull' ? `${ring}B` : target }));
}

/** The attribute by which a game's handler knows a hit. */
export type HitMark = (target: Target, hit: RowHit) => Markup;
/**
 * Holds the row and the multiplier but no ring: a double 20 reads 20|2, a double bull Bull|2.
 */
export const cricketHit: HitMark = (target, { multiplier }) => html`data-cricket-direct="${target}|${multiplier}"`;
/**
 * Holds the dart and leaves the row out: a double bull reads D|DB. The Slop buttons of the classic
 * screen write this attribute by hand, so a change of its form must reach them too.
 */
export const tacticsHit: HitMark = (_target, { ring, number }) => html`data-v45-tactics-hit="${ring}|${number}"`;
/**
 * Keeps the row behind the dart, as in T|20|20 or D|DB|Bull.
 */
const mickeyHit: HitMark = (target, { ring, number }) => html`data-v48-mickey-hit="${ring}|${number}|${target}"`;

function hitButtons(match: MatchRecord, target: Target, mark: HitMark): Markup {
  const name = target.toUpperCase();
  // Asked once for the row, so its buttons are disabled together, and only when every competitor
  // has closed it.
  const disabled = vqTargetDisabledAttrs(match, target);
  return html`${hitsOn(target).map(
    hit => html`
      <button type="button" ${mark(target, hit)} aria-label="${RING_WORDS[hit.ring]} ${name}"${disabled}>
        ${name}<small aria-hidden="true">${'•'.repeat(hit.multiplier)}</small>
      </button>`,
  )}`;
}

type Band = keyof typeof BAND_WORDS;

interface BandControl {
  numbers: readonly number[];
  withBull: boolean;
  /** The attributes of the list, and of its button. */
  list: Markup;
  button: Markup;
}

/** Any double or any treble: which one it was is chosen from a list. */
function bandControl(match: MatchRecord, band: Band, { numbers, withBull, list, button }: BandControl): Markup {
  const darts = numbers.map((number): Option => [number, `${band}${number}`]);
  // The bull has no treble, so withBull changes nothing for the band T.
  if (band === 'D' && withBull) darts.push(['DB', 'DB']);
  // The band is asked about as a target of its own: closing D or T itself disables the list and
  // the button, whatever the state of the single numbers.
  const disabled = vqTargetDisabledAttrs(match, band);
  return html`
    <select ${list}${disabled}>${options(darts, numbers[0])}</select>
    <button type="button" class="m13-record" ${button}${disabled}>RECORD ${BAND_WORDS[band]}</button>`;
}

/**
 * Both ends are included: 15 gives a length of 6 and the list 20, 19, 18, 17, 16, 15. A lowest
 * number above 20 gives an empty list.
 */
export const numbersDownTo = (lowest: number): number[] => Array.from({ length: 21 - lowest }, (_, step) => 20 - step);

export type ControlRenderer = (match: MatchRecord, target: Target) => Markup;

export const m13dCricketHitButtons: ControlRenderer = (match, target) => hitButtons(match, target, cricketHit);

export const m13fTacticsHitButtons: ControlRenderer = (match, target) =>
  isBand(target)
    ? bandControl(match, target, {
        numbers: numbersDownTo(isSlop(match) ? 1 : tacticsRangeOf(match)),
        withBull: isSlop(match),
        list: html`data-m13f-tactics-objective="${target}" aria-label="${BAND_WORDS[target]} objective dart"`,
        button: html`data-m13f-tactics-submit="${target}"`,
      })
    : hitButtons(match, target, tacticsHit);

/**
 * This list runs upwards, so the first number handed to options is 1, where Tactics hands over 20.
 * Reversing in place is harmless because numbersDownTo builds a new array on each call.
 */
export const m13aHitButtons: ControlRenderer = (match, target) =>
  isBand(target)
    ? bandControl(match, target, {
        numbers: numbersDownTo(1).reverse(),
        withBull: true,
        list: html`data-m13a-special-select="${target}" aria-label="${BAND_WORDS[target]} target"`,
        button: html`data-m13a-special-submit="${target}"`,
      })
    : hitButtons(match, target, mickeyHit);
