/** From a tile of a staged event into the scorer. */
import { nowISO } from '../../core/clock';
import { onClick } from '../../core/controls';
import { emit } from '../../core/events';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { Id, MatchRecord } from '../../data/records';
import { adopt } from '../../domain/match/contract';
import { engineOwnerOf, initializeEngine } from '../../domain/match/start/engine-owners';
import { refill } from '../../domain/match/taking-back/undo';
import { wholly } from '../../domain/match/taking-back/wholly';
import { attemptStart, leavePlay, openTournamentMatch } from '../../domain/open-play';
import { resolvePlayerById } from '../../domain/players/record';
import { setStarterIndex } from '../../domain/sides/pending-order';
import { isX01 } from '../../domain/sides/sides';
import { contextFor } from '../../domain/tournaments/event-matches';
import { rcTournamentContinuation } from '../../domain/tournaments/match-states';
import { type EventMatch, hasBothSides, v35TournamentById, v50FindEventMatch } from '../../domain/tournaments/records';
import { rcRequire } from '../../intake/import/references';
import { rcExitTournamentScorer } from '../../match-end/leaving/continue';
import { rcTournamentContext } from './context';

/**
 * The checks build on each other: the match is looked up only in a tournament that was found, and
 * its players only once both sides are filled. A failed `rcRequire` throws its message, so a
 * caller that gets an answer can rely on all of it.
 */
export function rcResolveTournamentTuple(tournamentId: Id, stageId: Id, matchId: Id): EventMatch {
  const tournament = v35TournamentById(tournamentId);
  rcRequire(tournament?.eventVersion, 'Tournament could not be found.');
  const { stage, match, index = 0 } = v50FindEventMatch(tournament, stageId, matchId);
  rcRequire(stage && match, 'Tournament match could not be found.');
  const { a, b, playerIds } = match;
  const seated = hasBothSides(match) && Array.isArray(playerIds) && playerIds.length >= 2;
  rcRequire(seated, 'Tournament match does not have two valid participants.');
  const known = [a, b, ...playerIds].every(id => resolvePlayerById(state, id));
  rcRequire(known, 'Tournament match references a missing player.');
  return { tournament, stage, match, index };
}

/** Answers false when it has sent the user elsewhere; throws to refuse. */
type OpeningStep = (found: EventMatch) => unknown;
/**
 * Gives undefined, which is not false, so the opening goes on to the next step.
 */
const nothing: OpeningStep = () => {};

/**
 * Reads the record without changing it. What is needed depends on the status: a completed match
 * needs a winner, one in progress needs its engine, and any other must not have an engine yet.
 */
function requireSoundRecord({ match }: EventMatch): void {
  const { status, engine, winnerId, legs } = match;
  // Missing legs pass, because `open` fills them in later; a value such as an object is refused.
  // The rule is for X01 alone.
  const legsSound = !isX01(match) || Array.isArray(legs ?? []);
  rcRequire(legsSound, 'Tournament X01 leg history is invalid. Restore a valid saved match before scoring.');
  if (status === 'completed') rcRequire(winnerId, 'Completed Tournament match is missing its winner.');
  else if (status === 'in-progress') rcRequire(engine, 'A resumable Tournament match is missing its scorer engine.');
  else {
    rcRequire(!engine, 'A NEW Tournament match cannot already contain a scorer engine.');
    // Tried on a copy: starting an engine writes to the match, and a refusal must leave the real
    // one as it was.
    const scorable = initializeEngine(clone(match));
    rcRequire(scorable, `Tournament game ${match.gameId || match.type} has no converged game engine.`);
  }
}

/** Who has a say before any match is opened, in order: two devices must never score the same one. */
export const openingSteps = {
  hostedGate: nothing,
  venueGate: nothing,
  record: requireSoundRecord,
};

/**
 * Called only for a match without an engine. `||=` keeps an earlier start time, while any old
 * result is cleared.
 */
function begin(match: MatchRecord): void {
  initializeEngine(match);
  setStarterIndex(match, 0);
  match.startedAt ||= nowISO();
  Object.assign(match, { status: 'in-progress', completedAt: null, winnerId: null, winnerSideId: null });
}

function open({ tournament, stage, match }: EventMatch): void {
  adopt(match, null, contextFor(match, tournament, stage));
  // A result that was set by hand has no score to show.
  if (match.status === 'completed' && !match.engine) {
    leavePlay({ tournamentId: tournament.id, page: 'tournament-detail' });
    return;
  }
  if (!Array.isArray(match.legs)) match.legs = [];
  // A match that already has an engine is resumed as it stands, with its starter and its score.
  if (!match.engine) begin(match);
  openTournamentMatch(tournament.id, stage.id, match.id);
}

// Three outcomes: the match when it was opened or led to its tournament's page, false when a step
// kept it back, and a throw when it is refused. The record is resolved before any step is asked,
// so the steps receive one that was found.
ops.rcOpenTournamentMatch = (tournamentId, stageId, matchId, { persist = true, render = true } = {}) => {
  const found = rcResolveTournamentTuple(tournamentId, stageId, matchId);
  if (Object.values<OpeningStep>(openingSteps).some(step => step(found) === false)) return false;
  const { match } = found;
  if (persist) {
    // Taken before `open` touches the match, so that a start that cannot be stored can be put back
    // exactly.
    const before = clone(match);
    attemptStart(
      () => open(found),
      () => refill(match, before),
      render,
    );
  } else {
    // This way asks for no write of its own, and the drawing, which is handed to `attemptStart`
    // above, has to be done here.
    wholly(match, () => open(found));
    if (render) ops.renderApp();
  }
  // Resuming is announced too, not only a first start; a completed match is not. Listeners get a
  // copy of the context, so they cannot alter the record's.
  if (match.status !== 'completed') {
    emit('match:started', { matchId, context: clone(match.context), engineOwner: engineOwnerOf(match) });
  }
  return match;
};

/** Opens the one match that is left to play; with none or several it is the organiser's choice. */
export function rcContinueTournamentAfterMatch(): void {
  // Without an open tournament match `next` is null as well, which leads to the exit.
  const live = rcTournamentContext();
  const next = live && rcTournamentContinuation(live.tournament, live.match).next;
  if (next) ops.rcOpenTournamentMatch(live.tournament.id, next.stage.id, next.match.id);
  else rcExitTournamentScorer();
}

// The attribute holds the ids in the order tournament, stage, match, as in "t1|s1|m4".
onClick('data-rc-tournament-match', ids => {
  const [tournamentId = '', stageId = '', matchId = ''] = ids.split('|');
  ops.rcOpenTournamentMatch(tournamentId, stageId, matchId);
});
