/** What is being played now. */

import { clone } from '../core/json';
import { ops } from '../core/operations';
import { isFull } from '../data/compact/fit';
import { state } from '../data/document';
import type { GolfGame, Id, MatchRecord, NightRecord, StateDocument, UiState } from '../data/records';
import { attempt, settleSteps } from '../data/save';
import { isOver, isReturned, type Played, vq27Unconfirmed } from './match/result/shared';
import { venuePlaces } from './nights/shared-night';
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

export const golfById = (id: unknown): GolfGame | undefined => state.golfGames.find(game => game.id === id);

/** The Golf game that was opened last and is not over, also while Play shows something else. */
export function currentGolf(): GolfGame | undefined {
  const golf = golfById(state.currentGolfId);
  return golf?.status === 'complete' ? undefined : golf;
}

export interface OpenPlay {
  night?: NightRecord;
  match?: MatchRecord;
  golf?: GolfGame;
}

/**
 * What Play shows: one match of a night, or a Golf game, or a night; nothing on the Play hub. The page is drawn from
 * this answer, so it also holds for a stored document whose fields name two games at once.
 */
export function openPlay(): OpenPlay {
  const { playHub, currentKind, nightMatchId } = state.ui;
  const golf = golfById(state.currentGolfId);
  const over = golf?.status === 'complete';
  if (over && currentKind === 'golf') return { golf };
  if (playHub) return {};
  const night = activeNight();
  const match = matchById(night, nightMatchId);
  if (match) return { night, match };
  return golf && !over && (currentKind === 'golf' || !night) ? { golf } : { night };
}

/** The match that is open in the scorer. */
export const openMatch = (): MatchRecord | undefined => openPlay().match;

/** The Golf game that is open in its scorer. */
export function activeGolf(): GolfGame | undefined {
  const { golf } = openPlay();
  return golf?.status === 'complete' ? undefined : golf;
}

/** The golf game or the match that is being scored. */
export const ui653ActiveMatch = (): Game | null => openMatch() ?? activeGolf() ?? null;

type Pointers = Partial<Pick<StateDocument, 'currentNightId' | 'currentGolfId'>>;
/** A copy of the fields that tell what is open, among others of `ui`. */
export type OpenFields = Pointers & { ui: Partial<UiState> };

/** The one place that sets what is open: all of it at once, so that no field is left over from another game. */
function open(ui: Partial<UiState>, pointers: Pointers = {}, document = state): void {
  const nothing = { playHub: false, currentKind: null, nightMatchId: null, competitionContext: null };
  Object.assign(document, { currentGolfId: null, ...pointers });
  Object.assign(document.ui, nothing, ui);
}

/** Play shows the night, or one match of it. */
export function openNight({ id, mode }: NightRecord, match?: MatchRecord | null): void {
  const shown = { page: 'current', nightMatchId: match?.id ?? null };
  // The night that stands for a tournament is not stored: its match is found by the context.
  if (mode === 'tournament') open({ ...shown, currentKind: mode, competitionContext: state.ui.competitionContext });
  else open({ ...shown, currentKind: mode === 'casual' ? mode : 'league' }, { currentNightId: id });
}

/** Play shows a match of a staged tournament. */
export const openTournamentMatch = (tournamentId: Id, tournamentStageId: Id, competitionMatchId: Id): void =>
  open({
    page: 'current',
    currentKind: 'tournament',
    nightMatchId: competitionMatchId,
    competitionContext: { contextType: 'tournament', tournamentId, tournamentStageId, competitionMatchId },
  });

/** Play shows the Golf game: its scorer, or its result. A night that runs beside it stays the current one. */
export const openGolf = ({ id, leagueNightId }: GolfGame): void =>
  open(
    { page: 'current', currentKind: 'golf', historyDetail: null },
    { currentGolfId: id, ...(leagueNightId && { currentNightId: leagueNightId }) },
  );

/** What the record around one game is for: its match, or the Golf game that stands beside it. */
export const onlyGame = ({ id, matches }: NightRecord, { golfGames } = state): Played | undefined =>
  matches[0] ?? golfGames.find(game => game.leagueNightId === id);

/** Play shows what the night was left at. */
export function openWhereLeft(night: NightRecord): void {
  // The copy of a shared match is nothing but that match, whose result may still wait to be confirmed or put right.
  const copy = night.vqVenueProxy ? onlyGame(night) : undefined;
  const golf = golfById(copy?.id);
  const match =
    matchById(night, copy?.id) ??
    matchInProgress(night, night.currentMatchId || state.ui.nightMatchId) ??
    night.matches.find(({ status }) => status === 'in-progress');
  if (golf) openGolf(golf);
  else openNight(night, match);
}

/** Play shows its hub, where whatever is unfinished can be resumed. */
export const openPlayHub = (): void => open({ page: 'current', currentKind: 'hub', playHub: true });

/** The scorer of the match, or of none, stands open. Nothing else changes, and no page is shown. */
export function pointAt(match: MatchRecord | null): void {
  state.ui.nightMatchId = match?.id ?? null;
}

/** Whatever is open is shown again, but no match that its night has lost. */
export function showPlay(): void {
  if (!matchById(activeNight(), state.ui.nightMatchId)) pointAt(null);
  state.ui.page = 'current';
}

/** Another page is shown. The open match or Golf game is closed; the hub, or the night, stays what Play shows. */
export function leavePlay(screen: Partial<UiState>, document = state): void {
  const { playHub, currentKind } = document.ui;
  const isClosed = currentKind === 'golf' || currentKind === 'tournament';
  open({ ...(!isClosed && { playHub, currentKind }), ...screen }, {}, document);
}

/** Back ends at Home, and leaves the hub, too. */
export const backToHome = (): void => leavePlay({ page: 'home', playHub: false });

/** Nothing is open any more, no night either. */
export const closePlay = (screen: Partial<UiState> = {}, document = state): void =>
  open(screen, { currentNightId: null }, document);

/** Home is shown, and the night is the current one no more. A link to Play leads to the one that still is. */
export function leaveNight({ id }: NightRecord): void {
  if (state.ui.backgroundLeagueId === id) state.ui.backgroundLeagueId = null;
  (state.currentNightId === id ? closePlay : leavePlay)({ page: 'home', playHub: false, currentKind: null });
}

/** Whether somebody looks at the night, or plays in it. */
export function isOnScreen({ id }: NightRecord): boolean {
  const { night, golf } = openPlay();
  return state.ui.page === 'current' && (night?.id ?? golf?.leagueNightId) === id;
}

/**
 * Before a night goes that another device has ended. Who looks at it is led to the page; who does something else stays
 * there. The document may be a copy of the live one.
 */
export function withdrawNight(night: NightRecord, page: string, document = state): void {
  if (document.ui.backgroundLeagueId === night.id) document.ui.backgroundLeagueId = null;
  if (isOnScreen(night)) closePlay({ page }, document);
  else if (document.currentNightId === night.id) document.currentNightId = null;
}

/** What was open when the fields were copied is open again. A field of `ui` that was not copied stays. */
export function openAsBefore({ ui, currentNightId, currentGolfId }: OpenFields): void {
  Object.assign(state, { currentNightId: currentNightId ?? null, currentGolfId: currentGolfId ?? null });
  Object.assign(state.ui, ui);
}

/** This device has played its copy of a shared match to the end, handed that in, and not got it back. */
function isPlayedOut({ id, vqVenueProxy, matches }: NightRecord): boolean {
  if (!vqVenueProxy) return false;
  const isDone = (golf: boolean) => (record: Played) =>
    isOver(record) && !vq27Unconfirmed(record, golf) && !isReturned(record, golf);
  const games = state.golfGames.filter(game => game.leagueNightId === id);
  return matches.every(isDone(false)) && games.every(isDone(true));
}

export const activeSessions = (): NightRecord[] =>
  state.nights.filter(night => nightCanResume(night) && !night.handedIn && !isPlayedOut(night));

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

/**
 * What Play shows after a session has ended: the night in the background, another open one, or Home. A shared match that
 * has been decided without this device is only there for who looks for it.
 */
export function restoreBackgroundSession(excludeId: Id | null = null): NightRecord | null {
  const { ui } = state;
  if (ui.backgroundLeagueId === excludeId) ui.backgroundLeagueId = null;
  const background = nightById(ui.backgroundLeagueId);
  const next =
    background && background.id !== excludeId && nightCanResume(background)
      ? background
      : activeSessions().find(night => night.id !== excludeId && venuePlaces.isAwaited(night));
  if (next) openNight(next, matchInProgress(next, next.currentMatchId));
  else closePlay({ page: 'home' });
  return next ?? null;
}
