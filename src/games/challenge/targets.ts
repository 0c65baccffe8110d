/** The targets that games call, and which darts count for them. */

import type { Hit } from '../../domain/darts';
import type { Section } from '../../domain/games/options';
import type { X01Rule } from '../../domain/match/record';

export const ANY_SEGMENT = 'Any scoring segment';
/** The target of someone who has thrown at all of them. */
export const COMPLETE = 'Complete';

export const isBullDart = ({ miss, number }: Hit): boolean => !miss && (number === 'SB' || number === 'DB');
export const isNumberedDart = ({ miss, number }: Hit): boolean => !miss && Number(number) >= 1 && Number(number) <= 20;

const SECTION_RINGS: Record<Section, readonly Hit['ring'][]> = {
  entire: ['S', 'D', 'T'],
  double: ['D'],
  treble: ['T'],
};
export const ringsOf = (section: Section = 'entire') => SECTION_RINGS[section] ?? SECTION_RINGS.entire;

const TARGET_FORMS: [form: RegExp, counts: (hit: Hit, parts: string[], section?: Section) => boolean][] = [
  [/^20–(12|13|15) & Bull$/, (hit, [, low]) => isBullDart(hit) || Number(hit.number) >= Number(low)],
  [new RegExp(`^${ANY_SEGMENT}$`), hit => hit.value > 0],
  [/^Bull$/, isBullDart],
  [/^[SD]B$/, (hit, [bull]) => hit.number === bull],
  [/^[DT]$/, (hit, [ring]) => hit.ring === ring],
  [/^([SDT])(\d+)$/, (hit, [, ring, number]) => hit.ring === ring && String(hit.number) === number],
  [/^\d+$/, (hit, [number], section) => String(hit.number) === number && ringsOf(section).includes(hit.ring)],
];

/** `section` narrows a bare number, and nothing else. */
export function challengeMatches(hit: Hit, target: string, section?: Section): boolean {
  if (hit.miss) return false;
  for (const [form, counts] of TARGET_FORMS) {
    const parts = form.exec(target);
    if (parts) return counts(hit, parts, section);
  }
  return false;
}

export const challengeTargetValue = (target: string): number =>
  target === 'Bull' || target === 'DB' ? 25 : Number(target.replace(/^[SDT]/, '')) || 0;

/** Whether the dart may end a game that is played by this out rule. */
export const mayFinish = ({ ring }: Hit, rule: X01Rule): boolean =>
  rule === 'straight' || ring === 'D' || (rule === 'master' && ring === 'T');

/** What a dart is worth in Cricket; the inner Bull is a double. */
export const marksOf = ({ ring }: Hit): number => 'SDT'.indexOf(ring) + 1;

export const isShanghai = (hits: readonly Hit[]): boolean => new Set(hits.map(hit => hit.ring)).size === 3;

export const totalOf = (darts: readonly Pick<Hit, 'value'>[]): number =>
  darts.reduce((sum, dart) => sum + dart.value, 0);
