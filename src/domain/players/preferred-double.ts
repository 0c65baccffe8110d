/*
 * Offers the doubles as options and reads a player's choice back, as text or as points. Empty text
 * means no preference, and a value that isPreferredDouble refuses is treated the same way, giving
 * '' or 0.
 */
import { flag, html, type Markup } from '../../core/markup';
import { isPreferredDouble } from '../../core/profile';
import { state } from '../../data/document';
import { resolvePlayerById } from './record';

/** The doubles in the order in which players like to finish. */
export const PREFERRED_DOUBLE_ORDER = [20, 16, 18, 12, 10, 8, 4, 2, 1, 14, 6, 5, 3, 7, 9, 11, 13, 15, 17, 19];

export function preferredDoubleOptions(selected = ''): Markup {
  const doubles = PREFERRED_DOUBLE_ORDER.map(number => [`D${number}`, `D${number}`] as const);
  const choices = [['', 'No preference'] as const, ...doubles, ['DB', 'Double Bull'] as const];
  return html`${choices.map(
    ([value, label]) => html`<option value="${value}"${flag('selected', value === selected)}>${label}</option>`,
  )}`;
}

export function preferredDoubleOf(playerId: unknown): string {
  const preferred = resolvePlayerById(state, playerId)?.preferredDouble;
  return isPreferredDouble(preferred) ? preferred! : '';
}

/**
 * 'D16' gives 2 × 16 = 32. 'DB' is handled apart, because its second letter is no number.
 */
export function preferredDoubleValue(double: unknown): number {
  if (!isPreferredDouble(double)) return 0;
  return double === 'DB' ? 50 : 2 * Number((double as string).slice(1));
}
