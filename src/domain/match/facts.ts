/** What any stored match is: where it belongs, which game it is, how it stands. Older records lack the plain answer. */
import { clone, isRecord, type JsonRecord } from '../../core/json';
import type { NightRecord } from '../../data/records';
import { type Contested, isX01 } from '../sides/sides';

/**
 * `validateMatch` accepts just these four, so a new one has to be added to its list as well.
 */
export type ContextType = 'casual' | 'league' | 'tournament' | 'practice';

/** Where a match counts. */
export interface MatchContext {
  /**
   * The one part that is always worked out; the others are left out when nothing is known of them.
   */
  type: ContextType;
  competitionId?: string;
  stageId?: string | number;
  roundId?: string;
  /** The tournament's id for the match. */
  bracketMatchId?: string;
}

/** What a caller knows of a match's context: its type, or some of its parts, or the night that holds it. */
type ContextHint =
  string | (Partial<MatchContext> & { contextType?: string; tournamentId?: string; night?: NightRecord | null });

/**
 * The order decides. A practice challenge on a league night counts as league, but on a tournament
 * night it stays practice, because the night's tournament mode is asked last.
 */
function contextType(record: Contested, night?: NightRecord | null): ContextType {
  if (record.tournamentId) return 'tournament';
  if (record.leagueNightId || night?.mode === 'league') return 'league';
  if (record.challengeCategory === 'practice') return 'practice';
  return night?.mode === 'tournament' ? 'tournament' : 'casual';
}

/** A match that names its context keeps it, whatever the hint says. */
export function contextOf(record: Contested, hint?: unknown): MatchContext {
  // A copy, so that callers can change what they get without touching the record.
  if (isRecord(record.context)) return clone(record.context) as unknown as MatchContext;
  // Text is taken as the type itself. A hint that is neither text nor a record counts as no hint.
  const known = (typeof hint === 'string' ? { type: hint } : isRecord(hint) ? hint : {}) as Exclude<
    ContextHint,
    string
  >;
  const { night } = known;
  // A type from the hint beats what the record and the night suggest.
  const type = known.type || known.contextType || contextType(record, night);
  // For a match with stage 2 on a league night of league "l", the type is league, `competitionId`
  // is "l" and `stageId` is 2. The match's own id serves as `bracketMatchId` only in a tournament.
  const parts = {
    type,
    competitionId:
      known.competitionId ||
      record.tournamentId ||
      known.tournamentId ||
      night?.tournamentId ||
      night?.leagueId ||
      record.leagueId,
    stageId: known.stageId || record.tournamentStageId || record.stageId || record.stage,
    roundId: known.roundId || record.roundId,
    bracketMatchId: known.bracketMatchId || record.competitionMatchId || (type === 'tournament' && record.id),
  };
  // Parts without a value leave no key behind, so a bare match gives just its type.
  return Object.fromEntries(Object.entries(parts).filter(([, value]) => value)) as unknown as MatchContext;
}

/**
 * Any one of these signs is enough, even a list of hole results that is still empty.
 */
export const isGolf = ({ kind, golfFormat, holeResults }: Contested) =>
  kind === 'golf' || Boolean(golfFormat) || Array.isArray(holeResults);

/**
 * The first answer wins: type 501 gives "x01-501", and Cricket without a variant
 * "cricket-standard". Mickey is "mickey-0" only when `scoringMode` is exactly false; a missing
 * value gives "mickey-1". Null means that nothing names the game.
 */
export function gameIdOf(record: Contested): string | null {
  const { gameId, type, scoringMode, cricketVariant, challengeGame } = record;
  if (gameId) return String(gameId);
  if (isX01(record)) return `x01-${type}`;
  if (type === 'mickey') return scoringMode === false ? 'mickey-0' : 'mickey-1';
  if (type === 'cricket') return `cricket-${cricketVariant || 'standard'}`;
  if (challengeGame) return String(challengeGame);
  if (isGolf(record)) return 'party-golf';
  return type ? String(type) : null;
}

/**
 * A `roundLimit` that is missing or no number becomes 0.
 */
const x01Options = (record: Contested) => ({
  startingScore: Number(record.type),
  inMode: record.inMode || 'straight',
  outMode: record.outMode || 'double',
  inputMode: record.inputMode || 'round',
  roundLimit: Number(record.roundLimit) || 0,
});
/**
 * Shared by Cricket and Mickey. What the record does not say is null or false here, so the keys
 * are the same for both games.
 */
const targetOptions = (record: Contested) => ({
  scoringMode: record.scoringMode === false ? 'no-score' : 'scoring',
  cricketVariant: record.cricketVariant || null,
  targets: clone(record.targets ?? null),
  tacticsRange: record.tacticsRange || null,
  tacticsMode: record.tacticsMode || null,
  tacticsOverkill: Boolean(record.tacticsOverkill),
  maxRounds: record.maxRounds ?? null,
});

/**
 * Matched against the id from `gameIdOf`, so a change to the ids there must be followed here.
 */
const OPTIONS: [game: RegExp, options: (record: Contested) => JsonRecord][] = [
  [/^x01-/, x01Options],
  [/^(cricket|mickey)-/, targetOptions],
  [/^party-golf$/, record => ({ golfFormat: record.golfFormat || '18' })],
  [
    /^party-half-it$/,
    record => ({ halfItMode: record.halfItMode || 'default', halfItSequence: clone(record.halfItSequence ?? []) }),
  ],
];

/**
 * Stored options are copied whole, without filling gaps. A game that no pattern fits has no
 * options, which gives an empty object.
 */
export function gameOptionsOf(record: Contested): JsonRecord {
  if (isRecord(record.gameOptions)) return clone(record.gameOptions);
  const gameId = gameIdOf(record) ?? '';
  return OPTIONS.find(([game]) => game.test(gameId))?.[1](record) ?? {};
}

/**
 * The keys are in lower case because the status is lowered before it is looked up.
 */
const STATUS_NAMES: Record<string, string> = {
  active: 'in-progress',
  playing: 'in-progress',
  started: 'in-progress',
  complete: 'completed',
  finished: 'completed',
};
/**
 * "Started" is lowered and becomes "in-progress"; a missing or empty status is "not-started". An
 * unknown word comes back in lower case, for `validateMatch` to report.
 */
export function canonicalStatus(record: Contested): string {
  const status = String(record.status || 'not-started').toLowerCase();
  return STATUS_NAMES[status] ?? status;
}
