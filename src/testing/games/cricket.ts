/** Matches of Cricket, Tactics and Mickey Mouse, played through their real rules. */
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { MatchRecord } from '../../data/records';
import { cricketTargets } from '../../domain/games/cricket-targets';
import '../../domain/match/start/start';
import { hfFormatForMatch } from '../../domain/match-format';
import { activeNight } from '../../domain/open-play';
import { variantOf } from '../../games/cricket/engine';
import { creditedDart, cricketDart, dartRefusal, endTurn, enterDart, MISS } from '../../games/cricket/entry';
import '../../games/cricket/family';
import { aMatch } from '../documents';
import { inNight } from './matches';
import { aSidedMatch } from './sides';

/** Starts a casual game that scores, alone in the document. `who` is `a b c`, or two sides: `a b / c`. */
export function startTarget(game: string, who = 'a b', change: Partial<MatchRecord> = {}): MatchRecord {
  const [first = '', second] = who.split(' / ');
  const board = { cricketVariant: game, tacticsRange: change.tacticsRange };
  const rules = {
    ...(game === 'mickey' ? { type: game } : { type: 'cricket', cricketVariant: game, targets: cricketTargets(board) }),
    scoringMode: true,
    ...change,
  };
  const match = second ? aSidedMatch(first, second, rules) : aMatch('m', { playerIds: first.split(' '), ...rules });
  const night = inNight(match);
  state.ui.hfFormat = hfFormatForMatch(match);
  ops.startMatch(night, match);
  return match;
}

function dartOf(match: MatchRecord, word: string) {
  if (word === 'miss') return MISS;
  const [hit = '', credit] = word.split('>');
  const [ring, bull] = [hit[0]!, hit.endsWith('B')];
  const row = bull ? 'Bull' : hit.slice(1);
  if (!['mickey', 'tactics'].includes(variantOf(match))) return cricketDart(row, 'SDT'.indexOf(ring) + 1);
  return creditedDart(match, ring, bull ? hit : row, credit === undefined ? row : credit || null);
}

/** Enters darts and ends turns: `T20 DB miss next`. `D5>D` is credited to the doubles, and `S5>` to nothing. */
export function throwDarts(match: MatchRecord, darts: string): MatchRecord {
  const night = activeNight() ?? null;
  for (const word of darts.split(' ').filter(Boolean)) {
    if (word === 'next') endTurn(night, match);
    else if (dartRefusal(match)) throw new Error(`${word} is refused.`);
    else enterDart(night, match, dartOf(match, word));
  }
  return match;
}

/** The first of two to throw wins the standard board with the last dart of these, while the other misses. */
export const CLOSE_ALL = 'T20 T19 T18 next next T17 T16 T15 next next DB SB';
