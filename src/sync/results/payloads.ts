/** A finished game as it leaves the device: the whole record, as evidence. */
import { clone, type JsonRecord } from '../../core/json';
import type { GolfGame, IsoTime, MatchRecord, NightRecord, PlayerId } from '../../data/records';
import type { Played } from '../../domain/match/result/shared';
import { client } from '../memory';
import { normalizeGameType } from '../queue/views';

/**
 * Open through JsonRecord, so the builders can add ids such as localNightId or localGolfId that
 * are not named here.
 */
export interface ResultPayload extends JsonRecord {
  source: string;
  schema: string;
  gameType: string;
  result: { winnerLocalPlayerId: PlayerId | null; completedAt: IsoTime | null; status: string; manual?: boolean };
  /** A confirmed Golf game stands here too. */
  match?: Played;
  golf?: GolfGame;
  confirmation?: { contract: string; confirmed: boolean };
  outcome?: unknown;
}

const HEAD = { source: 'vq-vantor-lab', schema: 'vq-result-v1' };

/**
 * An empty or missing winner or completion time becomes null, because JSON would drop an undefined
 * field altogether.
 */
const resultOf = ({ winnerId, completedAt, status }: Played) => ({
  winnerLocalPlayerId: winnerId || null,
  completedAt: completedAt || null,
  status,
});

/**
 * Without vqQuickConfirmed this answers a falsy value, and spreading that adds no fields, so the
 * payload then has neither confirmation nor outcome.
 */
const confirmationOf = ({ vqQuickConfirmed }: Played) =>
  vqQuickConfirmed && {
    confirmation: { contract: 'vq-confirmed-v1', confirmed: true },
    outcome: clone(vqQuickConfirmed.outcome),
  };

/**
 * The night, match and season are cloned where they are nested, so later play does not alter a
 * payload already built. A night without an entity in the side document gets a null
 * leagueNightClientId.
 */
export const safeResultPayload = (night: NightRecord, match: MatchRecord): ResultPayload => ({
  ...HEAD,
  gameType: normalizeGameType(match),
  leagueNightClientId: client.side.entities.nights[night.id]?.clientId ?? null,
  localNightId: night.id,
  localMatchId: match.id,
  night: {
    date: night.date,
    season: clone(night.season) ?? null,
    mode: night.mode,
    leagueId: night.leagueId ?? null,
    stage: match.stage ?? null,
  },
  result: resultOf(match),
  match: clone(match),
  ...confirmationOf(match),
});

/**
 * A quick confirmed game is cloned twice, under golf and under match, so the two copies share no
 * objects.
 */
export const safeGolfPayload = (game: GolfGame): ResultPayload => ({
  ...HEAD,
  gameType: 'golf',
  localGolfId: game.id,
  result: resultOf(game),
  golf: clone(game),
  ...(game.vqQuickConfirmed && { match: clone(game) }),
  ...confirmationOf(game),
});
