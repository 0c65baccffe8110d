/** The kinds of target that Half It calls, and what they are called. */
import type { MatchRecord } from '../../../data/records';
import { HALF_IT_DEFAULT } from '../../../domain/games/tables';
import { v47WedgeNumbers } from '../dartboard';

export const HALF_IT = 'party-half-it';

export const halfItTargets = ({ halfItSequence }: MatchRecord): readonly string[] =>
  halfItSequence?.length ? halfItSequence : HALF_IT_DEFAULT;

const LABELS = {
  D: 'Any Double',
  T: 'Any Treble',
  Bull: 'Bull',
  ANY: 'Any Score',
  ODD: 'Odd final score',
  EVEN: 'Even final score',
  '3C': 'Three Colours',
  BWB: 'Black → White → Black',
  WBW: 'White → Black → White',
  BOW: 'Bowtie',
};

/** A token is its own kind, unless it has a parameter. */
export type TokenKind = keyof typeof LABELS | 'NUMBER' | 'WEDGE' | 'SCORE';

/** Null for a text that is no token. */
export function kindOf(token: string): TokenKind | null {
  if (Object.hasOwn(LABELS, token)) return token as TokenKind;
  if (token.startsWith('Wedge:')) return 'WEDGE';
  if (token.startsWith('Score:')) return 'SCORE';
  return /^([1-9]|1\d|20)$/.test(token) ? 'NUMBER' : null;
}

/** The centre of a wedge, or the score that is required. */
export const parameterOf = (token: string): number => Number(token.split(':')[1]);

export function v45HalfLabel(token: string): string {
  const kind = kindOf(token);
  if (kind === 'WEDGE') return `Pie Wedge ${v47WedgeNumbers(parameterOf(token)).join(' · ')}`;
  if (kind === 'SCORE') return `Exact score ${parameterOf(token)}`;
  return kind && kind !== 'NUMBER' ? LABELS[kind] : token;
}
