/** What the features of the application expect to find in the live document, added only where it is missing. */
import { isRecord, type JsonRecord } from '../core/json';
import { state } from '../data/document';
import type { PlayerRecord } from '../data/records';
import { a63NormalizeStateAppearance } from '../domain/accent';
import { ensureLeagueState } from './normalize';

/**
 * The order matters: `realName` is taken from the old `displayName` before that is worked out
 * anew. A record with just `displayName: 'Ace'` gets 'Ace' as its real name, mode 'real', and
 * still shows 'Ace'. Nickname mode with an empty nickname shows the real name.
 */
function completeNames(player: PlayerRecord): void {
  player.realName ??= player.displayName ?? '';
  player.nickname ??= '';
  if (player.nameMode !== 'nickname') player.nameMode = 'real';
  if (typeof player.photoData !== 'string') player.photoData = '';
  player.displayName =
    player.nameMode === 'nickname' && player.nickname ? player.nickname : player.realName || player.displayName;
}

/**
 * Two to four digits, as text or number: 501 passes, 'x01' does not.
 */
const isX01Type = (type: unknown) => /^\d{2,4}$/.test(String(type));

/** Rounds a leg may take; 0 means any number. */
function completeRoundLimit(record: JsonRecord): void {
  if (!isX01Type(record.type) || record.roundLimit !== undefined) return;
  // A missing `maxRounds` becomes -1 and so gives 15, as does text that is no number; 0 stays 0,
  // and 12.7 becomes 12.
  const rounds = Number(record.maxRounds ?? -1);
  record.roundLimit = rounds >= 0 ? Math.floor(rounds) : 15;
}

function completeX01(): void {
  for (const night of state.nights) {
    for (const plan of night.stagePlans ?? []) completeRoundLimit(plan);
    for (const match of night.matches ?? []) {
      completeRoundLimit(match);
      if (isRecord(match.engine) && match.engine.kind === 'x01') match.engine.pendingBull ??= null;
    }
  }
}

function completeUi(): void {
  const { ui, players } = state;
  ui.tournamentId ??= null;
  ui.playHub = ui.playHub === true;
  ui.leagueHubId ??= null;
  ui.tournamentLeague ??= '';
  // The first active player, else the first of all, else empty when there are no players.
  ui.achievementPlayer ??= (players.find(player => player.active) ?? players[0])?.id ?? '';
  ui.playerProfileId ??= '';
  ui.leagueStatsSeason ??= {};
  ui.scorerOriginCategory ??= ui.gameCategory || 'x01';
  ui.competitionContext ??= null;
}

/**
 * A function, so that each call makes new arrays and no two documents share them.
 */
const noVenue = () => ({
  remote: { boards: [], assignments: [], devices: [], matches: [], results: [], currentDeviceId: null },
  mode: 'host',
  boardId: null,
});

/**
 * Changes the live document in place. The name, round and `ui` steps keep valid values, so running
 * them again changes nothing.
 */
export function completeDocument(): void {
  ensureLeagueState();
  for (const player of state.players) if (isRecord(player)) completeNames(player);
  completeX01();
  a63NormalizeStateAppearance(state);
  state.venue ??= noVenue();
  completeUi();
}
