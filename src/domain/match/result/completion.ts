/** The end of a leg and the end of a match. */
import { nowISO } from '../../../core/clock';
import { ops } from '../../../core/operations';
import { state } from '../../../data/document';
import type { CompetitorId, MatchRecord, NightRecord } from '../../../data/records';
import { hfFormatForMatch } from '../../match-format';
import { syncNightStages } from '../../nights/progress';
import { activeNight, openNight } from '../../open-play';
import { isTeamPlay } from '../../sides/sides';
import { adopt, completeWithResult } from '../contract';
import '../throwing/cues';
import { type EngineFamily, familyIdOf, familyOf } from '../families';
import { countWonLeg, isInPlay, type LegResult } from '../lifecycle';
import { vqPlacementWinner, vqRecordPlacement } from './placements';
import { type MatchResult, resultFor } from './result';
import { vq27Unconfirmed } from './shared';

declare module '../../../core/operations' {
  interface Operations {
    hfCompleteWinner(night: NightRecord | null, match: MatchRecord, winner: CompetitorId): MatchRecord;
    /** Answers the result, or the match when it goes on. */
    completeMatch(night: NightRecord | null, match: MatchRecord, winner: CompetitorId): MatchResult | MatchRecord;
  }
}

export const SCORER_CONTEXT_LOST = 'Tournament scorer context no longer matches this CompetitionMatch.';

/** A tournament takes results only from the match that its scorer has open. */
function requireTournamentScorer(night: NightRecord | null, match: MatchRecord): void {
  const ofTournament = night?.mode === 'tournament' && !isTeamPlay(match);
  if (ofTournament && state.ui.competitionContext?.competitionMatchId !== match.id)
    throw new Error(SCORER_CONTEXT_LOST);
}

function recordWinner(_night: NightRecord | null, match: MatchRecord, winner: CompetitorId): void {
  const team = isTeamPlay(match);
  match.status = 'completed';
  match.completedAt = nowISO();
  match.winnerId = team ? null : winner;
  if (team) match.winnerSideId = winner;
}

/** A finished league match hands the screen back to its night, unless its result must be confirmed first. */
function m15dReturnLeagueContext(night: NightRecord | null, match: MatchRecord): void {
  if (night?.mode !== 'league' || match.status !== 'completed' || vq27Unconfirmed(match)) return;
  syncNightStages(night);
  night.currentMatchId = null;
  openNight(night);
}

type WonStep = (night: NightRecord | null, match: MatchRecord, winner: CompetitorId) => void;
const nothing: WonStep = () => {};

/** What a won match sets in motion, in order, whichever road led to it. */
export const wonSteps = {
  tournamentScorer: requireTournamentScorer,
  winner: recordWinner,
  /** A tournament advances its bracket and tables. */
  tournament: nothing,
  undo: (_night, match) => familyOf(match)?.trimUndo?.(match),
  league: m15dReturnLeagueContext,
} satisfies Record<string, WonStep>;

function finish(night: NightRecord | null, match: MatchRecord, winner: CompetitorId): MatchRecord {
  for (const step of Object.values<WonStep>(wonSteps)) step(night, match, winner);
  return match;
}

ops.hfCompleteWinner = (night, match, winner) => {
  finish(night, match, winner);
  if (match.engine) match.engine.phase = 'match-complete';
  ops.hfCue('match-win');
  return match;
};

/** Counts a leg that has been recorded. It ends the match, or play waits for the next leg. */
export function endLeg(
  night: NightRecord | null,
  match: MatchRecord,
  winner: CompetitorId,
  adapter?: EngineFamily,
): LegResult {
  const kind = countWonLeg(match, winner, adapter);
  if (kind === 'match') completeOrTakeBack(night, match, winner);
  else ops.hfCue(`${kind}-win`);
  return kind;
}

/** A match that its tournament does not take is open again, as it was before the winning action. */
function completeOrTakeBack(night: NightRecord | null, match: MatchRecord, winner: CompetitorId): void {
  try {
    ops.hfCompleteWinner(night, match, winner);
  } catch (error) {
    if (error instanceof Error && error.message === SCORER_CONTEXT_LOST) familyOf(match)?.takeBackWin?.(match);
    throw error;
  }
}

/** Ends a game that has its winner, or, where legs are played, one leg of it. */
function finishGame(night: NightRecord | null, match: MatchRecord, winner: CompetitorId): MatchRecord {
  const id = familyIdOf(match);
  const record = id && familyOf(match)?.legs?.record;
  if (!record || hfFormatForMatch(match).mode === 'off') return finish(night, match, winner);
  if (!isInPlay(match)) return match;
  ops.hfInitLifecycle(match);
  record(match, winner);
  endLeg(night, match, winner, id);
  return match;
}

/** As `finishGame`, for two sides. */
export const t65Complete = (match: MatchRecord, sideId: CompetitorId): MatchRecord =>
  finishGame(activeNight() ?? null, match, sideId);

/** A game that reports its winner: a place under Finish All, a leg, or the end of the match, with its result kept. */
ops.completeMatch = (night, match, winner) => {
  if (vqRecordPlacement(night, match, winner)) return match;
  adopt(match, night);
  const result = resultFor(match, vqPlacementWinner(match, winner));
  result.completedAt ??= nowISO();
  return completeWithResult(match, result, { night, context: { night }, legacyComplete: finishGame });
};
