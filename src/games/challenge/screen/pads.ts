/** The pads: each offers the places where a dart at the current target is worth telling apart. */

import { html, type Markup, type MarkupPart } from '../../../core/markup';
import type { CompetitorId, MatchRecord } from '../../../data/records';
import { dartHit, type Ring } from '../../../domain/darts';
import type { Section } from '../../../domain/games/options';
import { numbersUpTo } from '../../../domain/games/tables';
import { renderDartPad } from '../../../scorers/dart-pad';
import { challengeEngine } from '../engine';
import { HALF_IT } from '../half-it/tokens';
import { v45KillerPad } from '../killer/screen';
import { lowestCricketNumber } from '../rules/drills';
import { KILLER } from '../rules/killer';
import { GOTCHA } from '../rules/party';
import { accuracyNumber, BULLS, TWENTIES } from '../rules/races';
import { ringsOf } from '../targets';
import { keyFace, padOf, v45HitButton } from './keys';

/**
 * Twenty first, as strings, because targets and key attributes carry numbers as text. The array is
 * shared by several pads, so it may be mapped or filtered but not sorted or reversed in place.
 */
const DOWNWARDS = numbersUpTo(20).reverse();
const isNumber = (target: string) => /^\d+$/.test(target);

/** The ring and the number of a target such as "D16". */
function exactOf(target: string): [Ring, string] | null {
  // "D16" gives ['D', '16']. "DB" has no digits and does not match, which is why callers test for
  // it separately. The empty array stands in for a failed match, so number is then undefined and
  // the result null.
  const [, ring, number] = /^([SDT])(\d+)$/.exec(target) ?? [];
  return number ? [ring as Ring, number] : null;
}

/**
 * The small print is the value of the dart, so a treble 20 reads "T-20" with 60 below it.
 */
const valueButton = (ring: Ring, number: string, label = `${ring}-${number}`) =>
  v45HitButton(ring, number, label, dartHit(ring, number).value);

const numberPad = (number: string, section?: Section) =>
  padOf(
    'few',
    ringsOf(section).map(ring => valueButton(ring, number)),
  );

const ringButtons = (ring: Ring) =>
  DOWNWARDS.map(number => v45HitButton(ring, number, ring === 'S' ? number : ring + number));

/**
 * Sixty-two keys: twenty numbers in each of three rings, then the two bulls.
 */
const v45FullBoardPad = (): Markup =>
  padOf('board', [ringsOf().map(ringButtons), v45HitButton('S', 'SB', 'SB 25'), v45HitButton('D', 'DB', 'DB 50')]);

/**
 * "D" and "T" alone mean any double or any treble. The double pad adds the bull, making 21 keys;
 * the treble pad has 20. A target that is neither a known word nor a plain number falls through to
 * the whole board.
 */
function v45TargetTrio(target: string): Markup {
  if (target === 'Bull') return padOf('few', [valueButton('S', 'SB', 'SBULL'), valueButton('D', 'DB', 'DBULL')]);
  if (target === 'DB') return padOf('few', valueButton('D', 'DB', 'DOUBLE BULL'));
  if (target === 'D') return padOf('many', [ringButtons('D'), v45HitButton('D', 'DB', 'DBULL')]);
  if (target === 'T') return padOf('many', ringButtons('T'));
  return isNumber(target) ? numberPad(target) : v45FullBoardPad();
}

export function v45SpecialPad(match: MatchRecord, playerId: CompetitorId, target: string): Markup {
  // Killer is settled first because its pad depends on who throws. Gotcha and Half It get the
  // whole board whatever the target says, and the rest are narrowed by the target.
  if (match.challengeGame === KILLER) return v45KillerPad(match, playerId);
  return match.challengeGame === GOTCHA || match.challengeGame === HALF_IT ? v45FullBoardPad() : v45TargetTrio(target);
}

function sectionOf({ challengeGame, atcMode, practiceSection }: MatchRecord): Section | undefined {
  // For this drill its own section wins, and atcMode is the fallback. Round the clock has just
  // atcMode, which may be undefined; ringsOf then applies its default.
  if (challengeGame === 'practice-99-at') return practiceSection ?? atcMode;
  return challengeGame === 'practice-around-clock' ? atcMode : 'entire';
}

export function v46ChallengeTargetPad(match: MatchRecord, target: string): Markup {
  const exact = exactOf(target);
  // An exact target needs one key, so it is tried before anything that would offer several rings.
  // "T5" gives a single key for the treble 5.
  if (exact) return padOf('few', valueButton(...exact));
  if (target === 'DB') return padOf('few', valueButton('D', 'DB', 'DBULL'));
  return isNumber(target) ? numberPad(target, sectionOf(match)) : v45TargetTrio(target);
}

const RING_NAMES: Record<Ring, string> = { S: 'Single', D: 'Double', T: 'Treble' };

/**
 * Ring and number travel in two attributes here, while v45HitButton joins them in one as
 * "ring|number". Whatever reads the clicks has to know both forms.
 */
const v24DirectPracticeButton = (ring: Ring, number: string, detail: string): Markup => html`
  <button type="button" class="hit-key ring-${ring}" data-challenge-direct-ring="${ring}" data-challenge-direct-number="${number}">
    ${keyFace(dartHit(ring, number).label, detail)}
  </button>`;

const v24NumberTargetButtons = (number: string, rings: readonly Ring[] = ringsOf()): Markup =>
  padOf(
    'few',
    rings.map(ring => v24DirectPracticeButton(ring, number, RING_NAMES[ring])),
  );

const bullButtons = (single: string, double: string): Markup =>
  padOf('few', [v24DirectPracticeButton('S', 'SB', single), v24DirectPracticeButton('D', 'DB', double)]);

/**
 * Null for a target that names no exact segment. t65ChallengePad takes that as a sign to draw the
 * practice pad instead.
 */
function v24ExactTargetButton(target: string): Markup | null {
  if (target === 'DB') return padOf('few', v24DirectPracticeButton('D', 'DB', 'Double Bull'));
  const exact = exactOf(target);
  return exact && v24NumberTargetButtons(exact[1], [exact[0]]);
}

/** Empty for a drill that takes the full pad. */
function v24ContextualPracticePad(match: MatchRecord, ring = 'S'): Markup | '' {
  if (match.challengeGame === BULLS) return bullButtons('+1 Bull point', '+2 Bull points');
  if (match.challengeGame === TWENTIES) return v24NumberTargetButtons(accuracyNumber(match));
  if (match.challengeGame !== 'practice-cricket-countup') return '';
  // Numbers below the lowest that counts are left off. With 15 as the lowest, the keys run from 20
  // down to 15.
  const numbers = DOWNWARDS.map(Number).filter(number => number >= lowestCricketNumber(match));
  return html`<div class="reduced-pad">${renderDartPad('challenge', ring, numbers)}</div>`;
}

export function practicePad(match: MatchRecord): Markup {
  const { ring } = challengeEngine(match);
  // The empty string from the contextual pad is falsy, so a drill without a pad of its own gets
  // the full one, set to the ring chosen in the engine.
  return v24ContextualPracticePad(match, ring) || renderDartPad('challenge', ring);
}

/**
 * An entry may return false or null for a target it has no keys for, and the caller then falls
 * back. To give another relay drill a narrow pad, add it here under its challengeGame.
 */
const RELAY_PADS: Record<string, (target: string, match: MatchRecord) => MarkupPart> = {
  'practice-around-clock': (target, { atcMode }) =>
    target === 'Bull'
      ? bullButtons('Single Bull', 'Double Bull')
      : isNumber(target) && v24NumberTargetButtons(target, ringsOf(atcMode)),
  'practice-jdc': target => (isNumber(target) ? v24NumberTargetButtons(target) : v24ExactTargetButton(target)),
  'practice-99-at': target => (target === 'Bull' ? bullButtons('1 mark', '2 marks') : v24NumberTargetButtons(target)),
  'practice-round-world': v24ExactTargetButton,
  'practice-bobs-27': v24ExactTargetButton,
};

/**
 * A game missing from the table, or a match with no challengeGame, gives undefined. That takes the
 * same way to practicePad as an entry that declined the target.
 */
export const t65ChallengePad = (match: MatchRecord, target: string): MarkupPart =>
  RELAY_PADS[match.challengeGame ?? '']?.(target, match) || practicePad(match);
