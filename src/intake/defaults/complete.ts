/** What the features of the application expect to find in a document, added only where it is missing. */
import { isRecord } from '../../core/json';
import { state } from '../../data/document';
import type { MatchRecord, PlayerRecord, StateDocument } from '../../data/records';
import { a63NormalizeStateAppearance } from '../../domain/accent/accent';
import { v22RoundLimit } from '../../domain/games/labels/x01';
import { v27ApplyDisplayName } from '../../domain/players/names';
import { completeChallengeEngine } from '../../games/challenge/rules';
import { completeTargetEngine } from '../../games/cricket/engine';
import { completeX01Engine } from '../../games/x01/engine';
import { ensureLeagueState } from './normalize';
import { completeSettings } from './settings';

function completePlayer(player: PlayerRecord): void {
  v27ApplyDisplayName(player);
  if (typeof player.photoData !== 'string') player.photoData = '';
}

const isX01Type = (type: unknown) => /^\d{2,4}$/.test(String(type));

/** Rounds a leg may take; 0 means any number. */
function completeRoundLimit(record: Pick<MatchRecord, 'type' | 'roundLimit' | 'maxRounds'>): void {
  if (isX01Type(record.type)) record.roundLimit ??= v22RoundLimit(record.maxRounds);
}

function completeX01({ nights }: StateDocument): void {
  for (const night of nights) {
    for (const plan of night.stagePlans ?? []) completeRoundLimit(plan);
    for (const match of night.matches ?? []) {
      completeRoundLimit(match);
      if (isRecord(match.engine) && match.engine.kind === 'x01') match.engine.pendingBull ??= null;
    }
  }
}

const ENGINES = new Map<unknown, (match: MatchRecord) => void>([
  ['x01', completeX01Engine],
  ['cricket', completeTargetEngine],
  ['mickey', completeTargetEngine],
  ['challenge', completeChallengeEngine],
]);

function completeRunningEngines({ nights }: StateDocument): void {
  for (const match of nights.flatMap(night => night.matches ?? [])) {
    if (match.status === 'in-progress') ENGINES.get(match.engine?.kind)?.(match);
  }
}

/** A backup may name the players of a match by its two seats alone; the scorers go by the list. */
function completeMatchPlayers({ nights }: StateDocument): void {
  for (const match of nights.flatMap(night => night.matches ?? [])) {
    if (!match.playerIds && match.a && match.b) match.playerIds = [match.a, match.b];
  }
}

function completeUi({ ui, players }: StateDocument): void {
  ui.tournamentId ??= null;
  ui.playHub = ui.playHub === true;
  ui.leagueHubId ??= null;
  ui.tournamentLeague ??= '';
  ui.achievementPlayer ??= (players.find(player => player.active) ?? players[0])?.id ?? '';
  ui.playerProfileId ??= '';
  ui.leagueStatsSeason ??= {};
  // An older document does not tell whose list was only visited. The next way into History shows everybody.
  if (!ui.lastSeason && ui.historyPlayer !== 'all') ui.historyVisited ??= ui.historyPlayer;
  ui.scorerOriginCategory ??= ui.gameCategory || 'x01';
  ui.competitionContext ??= null;
}

export const noVenue = (): NonNullable<StateDocument['venue']> => ({
  remote: { boards: [], assignments: [], devices: [], matches: [], results: [], currentDeviceId: null },
  mode: 'host',
  boardId: null,
});

/** Completes a document of the current version; a second run changes nothing. */
export function completeParts(document: StateDocument): void {
  for (const player of document.players) if (isRecord(player)) completePlayer(player);
  completeMatchPlayers(document);
  completeX01(document);
  completeRunningEngines(document);
  a63NormalizeStateAppearance(document);
  completeSettings(document.settings);
  document.venue ??= noVenue();
  completeUi(document);
}

/** Completes the live document, right after it was loaded. */
export function completeDocument(): void {
  ensureLeagueState();
  completeParts(state);
}
