/** League nights for tests, made as the application makes them. */
import { ops } from '../core/operations';
import { replaceState } from '../data/document';
import type { MatchRecord, NightRecord, PlayerId, StagePlan } from '../data/records';
import { stageConfig } from '../domain/nights/stages/config';
import type { NightOptions } from '../domain/nights/start-night';
import { completeParts } from '../intake/defaults/complete';
import { DEFAULT_LEAGUE_ID } from '../intake/defaults/initial';
import '../domain';
import { aDocument, aPlayer } from './documents';
import { useStorage } from './storage';

/** A document of its own with the players `a` to `l`, and nothing to draw. */
export function useLeague() {
  const storage = useStorage();
  const document = aDocument({ players: [...'abcdefghijkl'].map(id => aPlayer(id)) });
  completeParts(document);
  replaceState(document);
  ops.renderApp = () => {};
  return storage;
}

/** `players` has one letter for each. */
export const aStage = (choice: string, players: string, change: Partial<StagePlan> = {}): StagePlan => ({
  ...stageConfig(choice, [...players], 1),
  ...change,
});

/** A short leg of X01, which any darts end. */
export const x01 = (players: string, change: Partial<StagePlan> = {}): StagePlan =>
  aStage('301:1', players, { type: '101', roundLimit: 0, ...change });

export const inTeams = (a: string, b: string): Partial<StagePlan> => ({
  playMode: 'teams',
  teamSetup: {
    sides: [
      { key: 'A', displayName: 'Team A', playerIds: [...a] },
      { key: 'B', displayName: 'Team B', playerIds: [...b] },
    ],
    startingSideKey: 'A',
  },
});

export const inGroups = (a: string, b: string, playoff = true): Partial<StagePlan> => ({
  vq46Groups: { a: [...a], b: [...b], playoff },
});

export const aLeagueNight = (plans: StagePlan[], options: NightOptions = {}): NightRecord =>
  ops.startNight('2026-02-01', plans, { leagueId: DEFAULT_LEAGUE_ID, ...options });

/** Gives a match to a player, or to that player's side, without a dart. */
export function award(match: MatchRecord, playerId: PlayerId, legs = 1): void {
  const side = match.sides?.find(({ playerIds }) => playerIds.includes(playerId));
  Object.assign(match, { status: 'completed' }, side ? { winnerSideId: side.id } : { winnerId: playerId });
  match.legWins[side?.id ?? playerId] = legs;
}
