/**
 * The records of the state document. A room that adds fields of its own to a record declares them in its own file:
 * `declare module '../../data/records' { interface MatchRecord { roundLimit?: number } }`.
 */
import type { Season } from '../core/clock';
import type { Profile } from '../core/profile';

export type Id = string;
export type PlayerId = Id;
/** The player or the side that a score belongs to. */
export type CompetitorId = Id;
export type IsoTime = string;

export interface PlayerRecord extends Profile {
  id: PlayerId;
  /** The real name or the nickname. */
  displayName: string;
  photoData: string;
  active: boolean;
  createdAt: IsoTime;
}

export type AccentOverride =
  | { kind: 'preset'; presetId: string }
  | { kind: 'color'; color: string; source: 'manual' | 'logo' }
  | { kind: 'global' };

export interface League {
  id: Id;
  name: string;
  active: boolean;
  createdAt: IsoTime;
  /** An inline picture or an HTTPS address; shown only through `v32ImageSource`. */
  logoData?: string;
  accentOverride?: AccentOverride | null;
}

export interface MatchFormat {
  mode: 'off' | 'legs' | 'sets';
  legsToWin: number;
  setsToWin: number;
  legsPerSetToWin: number;
}

/** One of the two sides of a team match. */
export interface MatchSide {
  id: Id;
  playerIds: PlayerId[];
  displayName: string | null;
  competitionEntryId: Id | null;
}

/** One turn of a two-side throwing order. */
export interface TurnSlot {
  sideId: Id;
  playerId: PlayerId;
  memberIndex: number;
}

export type EnginePhase = 'active' | 'leg-complete' | 'set-complete' | 'match-complete';

/** The fields of one family's engine, for whoever has just any engine, and must look at what they hold. */
export type OfOneFamily<Fields> = { [Name in keyof Fields]?: unknown };

/** An engine as it was before an entry. */
export interface EngineSnapshot extends Partial<EngineRecord> {
  /** So many events of the log are left out of it. */
  closedEvents?: number;
}

/** What every scoring engine has; each game family extends it. */
export interface EngineRecord {
  kind: string;
  undoStack: EngineSnapshot[];
  phase?: EnginePhase;
  legNumber?: number;
  setNumber?: number;
  activeIndex?: number;
  /** Two sides only: the order of the current leg and the slot that throws. */
  teamMode?: boolean;
  turnOrder?: TurnSlot[];
  turnCursor?: number;
}

/** A won leg. */
export interface MatchLeg {
  id: Id;
  number: number;
  winnerId: PlayerId | null;
  winnerSideId: Id | null;
  completedAt: IsoTime;
}

type MatchStatus = 'not-started' | 'in-progress' | 'completed' | 'cancelled';
export type PlayMode = 'individual' | 'teams';
export type Tally = Record<CompetitorId, number>;

export interface MatchRecord {
  id: Id;
  stage: number;
  /** An X01 start score as digits, `cricket`, `mickey`, or the id of a practice or party game. */
  type: string;
  scoringMode: boolean | null;
  order: number;
  boardNumber: number;
  /** Individual play: in throwing order. Two sides: the first side's members, then the second's. */
  playerIds: PlayerId[];
  status: MatchStatus;
  winnerId: PlayerId | null;
  startedAt: IsoTime | null;
  completedAt: IsoTime | null;
  cancelledAt: IsoTime | null;
  bestOf: number;
  outMode: 'straight' | 'double' | 'master';
  inMode: 'straight' | 'double' | 'master';
  inputMode: 'dart' | 'round';
  legWins: Tally;
  legs: MatchLeg[];
  engine: EngineRecord | null;

  matchFormat?: MatchFormat;
  setWins?: Tally;
  currentSetLegWins?: Tally;
  startPolicy?: 'default' | 'random' | 'chosen' | 'ordered';
  startingPlayerId?: PlayerId | null;
  resolvedStartingPlayerId?: PlayerId | null;
  throwOrder?: PlayerId[];
  orderAnchorLeg?: number | null;

  playMode?: PlayMode;
  sides?: MatchSide[];
  winnerSideId?: Id | null;
  /** Who was level in first place, also when the Bull has named one of them the winner. */
  challengeTies?: CompetitorId[] | null;

  cricketVariant?: string;
  targets?: string[];
  challengeGame?: string;
  challengeCategory?: 'practice' | 'party' | null;
  maxRounds?: number;

  tournamentId?: Id;
  tournamentStageId?: Id;
}

/** A stage of a league night. */
export interface StagePlan {
  id: Id;
  number: number;
  type: string;
  status: string;
}

/** A league night, or the record around one casual game. */
export interface NightRecord {
  id: Id;
  mode: string;
  name?: string;
  date: string;
  season: Season;
  status: string;
  createdAt: IsoTime;
  completedAt: IsoTime | null;
  currentMatchId?: Id | null;
  matches: MatchRecord[];
  nightType?: string;
  countsForSeason?: boolean;
  leagueId?: Id | null;
  stagePlans?: StagePlan[];
}

export interface GolfGame {
  id: Id;
  status: string;
  date?: string;
  leagueId?: Id | null;
  leagueNightId?: Id | null;
}

export interface TournamentRecord {
  id: Id;
  leagueId?: Id | null;
  accentOverride?: AccentOverride | null;
}

export interface SettingsState {
  quickScores: number[];
  statsSort: { key: string; dir: number };
  globalAccentPresetId?: string;
  soundEnabled?: boolean;
}

export interface UiState {
  page: string;
  historyDetail?: { kind: string; id: Id } | null;
  leagueHubId?: Id | null;
  tournamentId?: Id | null;
  tournamentLeague?: Id;
  newNightLeague?: Id;
  achievementPlayer?: PlayerId;
  playerProfileId?: PlayerId;
  scorerOriginCategory?: string;
  nightMatchId: Id | null;
  currentKind: 'league' | 'casual' | 'golf' | 'tournament' | 'hub' | null;
  competitionContext: {
    contextType: 'tournament';
    tournamentId: Id;
    tournamentStageId: Id;
    competitionMatchId: Id;
  } | null;
  backgroundLeagueId: Id | null;
  gameCategory: string;
  playHub?: boolean;
}

export interface StateDocument {
  version: number;
  leagues: League[];
  players: PlayerRecord[];
  nights: NightRecord[];
  golfGames: GolfGame[];
  tournaments?: TournamentRecord[];
  currentNightId: Id | null;
  currentGolfId: Id | null;
  settings: SettingsState;
  ui: UiState;
  /** New with every import and every reset: what was known of the records before may be older, or of others. */
  documentId?: Id;
}
