/** What a league night, its stages and their matches hold. */
import type { Id, PlayerId } from '../../data/records';

export type NightType = 'league' | 'standalone' | 'practice' | 'league-event';

interface NightParticipant {
  id: Id;
  playerId: PlayerId;
  seatNumber: number;
  boardNumber: number;
}

export interface StageTeam {
  key: string;
  displayName: string | null;
  playerIds: PlayerId[];
}

export interface StageTeamSetup {
  sides: StageTeam[];
  startingSideKey: string | null;
  /** Who throws when, for whoever reads the plan. The match makes its own order from the sides. */
  turnOrder?: { sideKey: string; playerId: PlayerId; memberIndex: number }[];
}

export type GroupKey = 'a' | 'b';

export interface StageGroups extends Record<GroupKey, PlayerId[]> {
  /** The two group winners play a final. */
  playoff: boolean;
  finalists?: Record<GroupKey, PlayerId>;
}

export type SheetTeam = 'home' | 'away';
export type BothTeams<T> = Record<SheetTeam, T>;

/** What the two captains of a team night have entered. */
export interface ScoresheetLineup extends BothTeams<PlayerId[]> {
  names: BothTeams<string>;
  round1: BothTeams<PlayerId[]>;
  round2: BothTeams<PlayerId[]>;
  doubles: BothTeams<PlayerId[][]>;
  /** The opposing captain has chosen who of five plays an extra game. */
  extrasConfirmed?: boolean;
}

/** Of a stage, `home` and `away` are the whole teams; of a match, those who play it. */
export interface SheetSection extends BothTeams<PlayerId[]> {
  section: 'team' | 'round1' | 'round2' | 'doubles';
  points: number;
  names: BothTeams<string>;
  penalty: BothTeams<number>;
  config: ScoresheetLineup;
}

export interface StandingsRow {
  playerId: PlayerId;
  seat: number;
  stageWins: Record<number, number>;
  stage1Wins: number;
  stage2Wins: number;
  stage3Wins: number;
  otherStageWins?: number;
  totalMatchWins: number;
  individualMatchWins: number;
  teamMatchWins: number;
  matchesPlayed: number;
  losses: number;
  legsWon: number;
  legsAgainst: number;
  legDifference: number;
  individualLegsWon: number;
  teamLegsWon: number;
  scores100: number;
  scores140: number;
  scores180: number;
  checkout60: number;
  sharedPlacement: number;
  seasonPoints: number;
  tied: boolean;
}

/** A night that was concluded early has neither a display order nor tie groups. */
export interface NightResultRow extends StandingsRow {
  displayOrder?: number;
  tieGroup?: Id | null;
}

/** How a tie was broken. It decides the display order, and nothing else. */
export interface TieBreak {
  winnerId: PlayerId | null;
  selectedGame: string | null;
  gameChooserId: PlayerId | null;
  starterChooserId: PlayerId | null;
  startingPlayerId: PlayerId | null;
  notes: string;
}

export interface TieGroup extends TieBreak {
  id: Id;
  sharedPlacement: number;
  playerIds: PlayerId[];
}

declare module '../../data/records' {
  interface StagePlan {
    choice: string;
    scoringMode: boolean | null;
    bestOf: number;
    outMode: string;
    inMode?: string;
    inputMode?: string;
    cricketVariant: string;
    targets: string[] | null;
    challengeGame?: string | null;
    challengeCategory?: 'practice' | 'party' | null;
    maxRounds?: number;
    roundLimit?: number;
    matchFormat?: MatchFormat;
    golfFormat?: string;
    /** In throwing order. */
    participantIds: PlayerId[];
    golfGameId: Id | null;
    winnerId: PlayerId | null;
    playMode?: PlayMode;
    teamSetup?: StageTeamSetup;
    vq46Groups?: StageGroups;
    vq46Sheet?: SheetSection;
    vq46Fixtures?: BothTeams<PlayerId[]>[];
    /** The night was concluded before the stage was done. */
    notPlayed?: boolean;
    requiresPreviousResults?: boolean;
  }

  interface NightRecord {
    boardNumber?: number;
    /** Only around the match of a tournament, while it is played. */
    tournamentId?: Id;
    participantIds?: PlayerId[];
    participants?: NightParticipant[];
    scoringLocation?: 'boards' | 'device' | 'shared';
    /** The first stage that is not done. */
    stage?: number;
    results?: NightResultRow[] | null;
    tieGroups?: TieGroup[];
    displayOrder?: PlayerId[];
    vqPaused?: boolean;
    vqConcluded?: boolean;
    vqConfigurationRevision?: number;
    /** Known only from the shared copy. */
    vqRemoteOnly?: boolean;
    /** Of such a night: this device is the host's too, and may run it. */
    vqSharedHost?: boolean;
    /** A device's own copy of one shared match. */
    vqVenueProxy?: boolean;
    venueCanonicalMatchId?: Id;
    /** The host's night that the copy belongs to. */
    hostParentNightId?: Id | null;
    /** There is nothing to come back to: the league has the copy's result, or its player has left the night. */
    handedIn?: boolean;
    /** Nights from before there were stage plans. */
    stage2Type?: string;
    stage2Scoring?: boolean;
    stage3Status?: string;
    stage3GolfId?: string;
    stage3WinnerId?: PlayerId;
  }

  interface MatchRecord {
    vq46Group?: GroupKey;
    /** The final of a stage's group winners. */
    vq46Final?: boolean;
    vq46Sheet?: SheetSection;
    vq46BullWinner?: SheetTeam;
    notPlayed?: boolean;
  }

  interface MatchSide {
    vq46Team?: SheetTeam;
  }

  interface UiState {
    newNightType?: string;
    statsLeague?: Id;
  }
}
