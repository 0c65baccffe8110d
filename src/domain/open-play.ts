/** What is being played now. */

import { clone } from '../core/json';
import { ops } from '../core/operations';
import { isFull } from '../data/compact/fit';
import { state } from '../data/document';
import type { GolfGame, Id, MatchRecord, NightRecord } from '../data/records';
import { attempt, settleSteps } from '../data/save';
import type { Contested } from './sides/sides';
import type { Game } from './sides/thrower';
import { matchOfContext } from './tournaments/matches';

declare module '../core/operations' {
  interface Operations {
    /** The night that stands for an open tournament match in the scorer; it is never stored. */
    rcTournamentAdapter(): NightRecord | undefined;
  }
}
ops.rcTournamentAdapter = () => undefined;

/** A match that is gone is not open; a backup that still named it would be refused. */
settleSteps.competitionContext = () => {
  const { ui, tournaments } = state;
  if (ui.competitionContext && !matchOfContext(tournaments, ui.competitionContext)) ui.competitionContext = null;
};

const OVER = ['complete', 'completed', 'cancelled'];

export const nightCanResume = (night: NightRecord | undefined): night is NightRecord =>
  Boolean(night) && !OVER.includes(night!.status);

export const nightById = (id: unknown): NightRecord | undefined => state.nights.find(night => night.id === id);
export const matchById = (night: NightRecord | undefined, id: unknown): MatchRecord | undefined =>
  night?.matches?.find(match => match.id === id);

export const matchInProgress = (night: NightRecord, id: unknown): MatchRecord | undefined =>
  night.matches.find(match => match.id === id && match.status === 'in-progress');

/** What a match is played in. A device's copy of a shared match stands for its league night or tournament. */
export function playedIn(night: Pick<NightRecord, 'mode'> | null | undefined, { tournamentId }: Contested): string {
  if (night?.mode !== 'venue-board') return night?.mode ?? 'casual';
  return tournamentId ? 'tournament' : 'league';
}

export function activeNight(): NightRecord | undefined {
  if (state.ui.currentKind === 'tournament' && state.ui.competitionContext) {
    const night = ops.rcTournamentAdapter();
    if (night) return night;
  }
  const night = nightById(state.currentNightId);
  return nightCanResume(night) ? night : undefined;
}

/** The match that is open in the scorer. */
export const openMatch = (): MatchRecord | undefined => matchById(activeNight(), state.ui.nightMatchId);

export const golfById = (id: unknown): GolfGame | undefined => state.golfGames.find(game => game.id === id);

export const activeGolf = (): GolfGame | undefined =>
  state.golfGames.find(game => game.id === state.currentGolfId && game.status !== 'complete');

/** The golf game or the match that is being scored. */
export const ui653ActiveMatch = (): Game | null => activeGolf() ?? openMatch() ?? null;

export const activeSessions = (): NightRecord[] =>
  state.nights.filter(night => nightCanResume(night) && !night.handedIn);

export const activeLeagueNights = (): NightRecord[] =>
  activeSessions().filter(night => night.mode !== 'casual' && !night.vqVenueProxy);

export const standaloneGolfGames = (): GolfGame[] =>
  state.golfGames.filter(game => game.status !== 'complete' && !game.leagueNightId);

const FULL = 'The storage of this device is full, so the game was not started.';

/** Starts something to play. When that fails its record goes again, and what was open before is open. */
export function attemptStart<T>(start: () => T, putBack = () => {}, render = true): T {
  const { nights, golfGames, currentNightId, currentGolfId, ui } = state;
  const before = { nights: [...nights], golfGames: [...golfGames], currentNightId, currentGolfId, ui: clone(ui) };
  const takeBack = () => {
    Object.assign(state, before);
    putBack();
  };
  try {
    return attempt(start, takeBack, render);
  } catch (error) {
    throw isFull(error) ? new Error(FULL, { cause: error }) : error;
  }
}

/** Keeps the running league night in mind while something else is played. */
export function rememberBackgroundLeague(): void {
  const active = activeNight();
  const night = active?.mode === 'league' ? active : activeLeagueNights()[0];
  if (night) state.ui.backgroundLeagueId = night.id;
}

/** What Play shows after a session has ended: the night in the background, another open one, or Home. */
export function restoreBackgroundSession(excludeId: Id | null = null): NightRecord | null {
  const { ui } = state;
  if (ui.backgroundLeagueId === excludeId) ui.backgroundLeagueId = null;
  const background = nightById(ui.backgroundLeagueId);
  const next =
    background && background.id !== excludeId && nightCanResume(background)
      ? background
      : activeSessions().find(night => night.id !== excludeId);
  state.currentNightId = next?.id ?? null;
  state.currentGolfId = null;
  ui.currentKind = next ? (next.mode === 'casual' ? 'casual' : 'league') : null;
  ui.nightMatchId = (next && matchInProgress(next, next.currentMatchId)?.id) ?? null;
  ui.page = next ? 'current' : 'home';
  return next ?? null;
}
