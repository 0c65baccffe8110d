/** Where play goes on after a match that is over. */

import { neighbour } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { Id, MatchRecord, NightRecord, UiState } from '../../data/records';
import { change } from '../../data/save';
import { allNightDone, leaguePlayableFixtures } from '../../domain/nights/progress';
import { venuePlaces } from '../../domain/nights/shared-night';
import {
  activeNight,
  closePlay,
  leavePlay,
  matchById,
  nightById,
  nightCanResume,
  onlyGame,
  openNight,
  openPlayHub,
} from '../../domain/open-play';
import { v35TournamentById } from '../../domain/tournaments/records';

type CompletionContext = 'board' | 'tournament' | 'league' | 'casual';

function m22CompletionContext(
  night: NightRecord | undefined,
  match: MatchRecord | undefined,
): { kind: CompletionContext } {
  if (night?.vqVenueProxy) return { kind: 'board' };
  if (night?.mode === 'tournament' || match?.tournamentId) return { kind: 'tournament' };
  return { kind: night && night.mode !== 'casual' ? 'league' : 'casual' };
}

/** Leaves a tournament's match for the page of its tournament. */
export function rcExitTournamentScorer(): void {
  const { competitionContext, tournamentId: shown } = state.ui;
  const tournamentId = v35TournamentById(competitionContext?.tournamentId ?? shown)?.id ?? null;
  const page = tournamentId ? 'tournament-detail' : 'tournaments';
  change(() => leavePlay({ page, tournamentId }));
  window.scrollTo(0, 0);
}

const GO_ON = 'CONTINUE LEAGUE NIGHT';

/** What follows a league match: the only fixture that can be played, else the night's page. */
export function leagueContinuation(night: NightRecord, finished?: MatchRecord) {
  const playable = leaguePlayableFixtures(night, finished);
  if (allNightDone(night)) return { kind: 'complete', label: GO_ON, playable, competitionComplete: true };
  if (playable.length === 1) return { kind: 'next', label: 'NEXT MATCH', playable, next: playable[0] };
  return { kind: 'context', label: GO_ON, playable };
}

function leagueContinueAfterMatch(night: NightRecord, finished?: MatchRecord): void {
  const { next } = leagueContinuation(night, finished);
  change(() => {
    openNight(night);
    if (next) ops.startMatch(night, next.m);
  });
}

function continueLeague(night: NightRecord | undefined, match: MatchRecord): void {
  const leagueHubId = night?.leagueId ?? null;
  if (nightCanResume(night)) leagueContinueAfterMatch(night, match);
  else leavePlay({ page: 'leagues', leagueHubId });
}

function tournamentOf(proxy: NightRecord | undefined): Id | undefined {
  const copy = proxy && onlyGame(proxy);
  return copy && venuePlaces.sharedCopyOf(copy.id)?.matchConfig?.tournamentId;
}

/** Its next matches are published only while its page is shown. */
function pageOfTournament(proxy: NightRecord | undefined): Partial<UiState> | undefined {
  const tournament = v35TournamentById(tournamentOf(proxy));
  return tournament && { page: 'tournament-detail', tournamentId: tournament.id };
}

/** The host goes back to the event that the copy's match belongs to, any other device to its card on Home. */
export function leaveCopy(proxy: NightRecord | undefined): void {
  const [night, tournamentPage] = [nightById(proxy?.hostParentNightId), pageOfTournament(proxy)];
  if (night) openNight(night);
  else closePlay({ page: 'home' });
  if (tournamentPage) leavePlay(tournamentPage);
}

/** Who scores in a live tournament finds it, with the next match, in a view over the page, which is drawn first. */
export function backToEvent(proxy: NightRecord | undefined): void {
  const tournamentId = tournamentOf(proxy);
  leaveCopy(proxy);
  queueMicrotask(() => venuePlaces.showLiveEvent(tournamentId));
}

export function continueAtBoard(proxy: NightRecord | undefined): void {
  neighbour('VqM22Sync')?.syncNow?.();
  backToEvent(proxy);
}

/** What each kind of play does next. All of it is one change. */
const CONTINUATIONS: Record<CompletionContext, (night: NightRecord | undefined, match: MatchRecord) => void> = {
  board: continueAtBoard,
  tournament: rcExitTournamentScorer,
  league: continueLeague,
  casual: openPlayHub,
};

/** Moves on from a match that is over; false, with nothing done, while it is not. */
export function m22ContinueCompleted(): boolean {
  const night = activeNight() ?? nightById(state.currentNightId);
  const match = matchById(night, state.ui.nightMatchId);
  if (match?.status !== 'completed') return false;
  change(() => CONTINUATIONS[m22CompletionContext(night, match).kind](night, match));
  window.scrollTo(0, 0);
  return true;
}
