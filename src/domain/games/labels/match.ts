/** A match in two short lines: which game it is, and how it is played. */
import { isRecord } from '../../../core/json';
import { hfFormat } from '../../match-format';
import { type Contested, isTargetGame, isX01 } from '../../sides/sides';
import { challengeDefinition } from '../challenge-games';
import { cricketTargets } from '../cricket-targets';
import { CRICKET_VARIANTS } from '../tables';
import { inRuleLabel, x01OutLabel, x01RoundLimit } from './x01';

/** Of a variant's key, or of a match. */
export function cricketVariantLabel(variantOrMatch: unknown): string {
  // A record is asked for its `cricketVariant`; any other value is taken as the key itself.
  const variant = isRecord(variantOrMatch) ? variantOrMatch.cricketVariant : variantOrMatch;
  // A missing or unknown key falls back to 'Standard Cricket', so a match without a stored variant
  // still gets a name.
  return CRICKET_VARIANTS.find(([key]) => key === variant)?.[1] ?? 'Standard Cricket';
}

/**
 * Either sign is enough: a stored `challengeGame`, or a `type` with the prefix. `String` turns a
 * missing type into 'undefined', which fails the pattern instead of throwing.
 */
const isChallenge = ({ type, challengeGame }: Contested) =>
  Boolean(challengeGame) || /^(practice|party)-/.test(String(type));

/** Of a match, or of a league stage. */
export function matchTitle(match: Contested): string {
  const type = String(match.type);
  // Answered before the lookup of definitions, so this title does not depend on one. With `||`, an
  // empty `challengeGame` gives way to the type.
  if ((match.challengeGame || type) === 'party-total-darts') return 'Total Darts';
  if (isChallenge(match)) return challengeDefinition(match.challengeGame || type)?.label ?? type;
  if (type === 'cricket') return cricketVariantLabel(match);
  if (type === 'mickey') return `Mickey Mouse · ${match.scoringMode ? 'Scoring' : 'No Scoring'}`;
  // For X01 the type is the score itself: '501' becomes '501 X01'. A type that no branch knows is
  // shown as it is.
  return isX01(match) ? `${type} X01` : type;
}

/**
 * Adds a capital S for every count but 1: '1 LEG', '3 LEGS'.
 */
const counted = (count: number, what: string) => `${count} ${what}${count === 1 ? '' : 'S'}`;

export function m15dFormatLabel(format: unknown): string {
  const { mode, legsToWin, setsToWin, legsPerSetToWin } = hfFormat(format);
  if (mode === 'legs') return `FIRST TO ${counted(legsToWin, 'LEG')}`;
  if (mode === 'sets') {
    // Three sets of two legs read 'FIRST TO 3 SETS · FIRST TO 2 LEGS / SET'.
    return `FIRST TO ${counted(setsToWin, 'SET')} · FIRST TO ${counted(legsPerSetToWin, 'LEG')} / SET`;
  }
  return 'SINGLE LEG';
}

function x01Options(match: Contested): string {
  // A match without a stored limit gets the usual 15 and reads '15-round limit'. Only a limit of
  // 0, or one rounded down to it, reads 'Unlimited rounds'.
  const limit = x01RoundLimit(match);
  return [
    `Best of ${match.bestOf || 1}`,
    inRuleLabel(match.inMode),
    x01OutLabel(match.outMode),
    match.inputMode === 'dart' ? 'Dart entry' : 'Visit entry',
    limit ? `${limit}-round limit` : 'Unlimited rounds',
  ].join(' · ');
}

export function matchFormat(match: Contested): string {
  const targets = isTargetGame(match);
  // A stored format takes precedence, but just for target games and X01. Other matches go on to
  // the branches below even when they have one.
  if (match.matchFormat && (targets || isX01(match))) {
    const scoring = targets ? (match.scoringMode ? 'SCORING · ' : 'NO SCORE · ') : '';
    return scoring + m15dFormatLabel(match.matchFormat);
  }
  // Reached only without a stored format, so the older `bestOf` is used, and a missing one counts
  // as 1.
  if (isX01(match)) return x01Options(match);
  if (match.type === 'cricket') return `${cricketVariantLabel(match)} · ${cricketTargets(match).join(', ')}`;
  if (match.type === 'mickey') return match.scoringMode ? 'Scoring' : 'No scoring';
  if (!isChallenge(match)) return '';
  return `${match.challengeCategory === 'practice' ? 'Practice' : 'Party'} · Manual dart entry`;
}
