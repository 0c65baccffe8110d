/** The application as the client sees it. Whatever the client changes in the state document goes through here. */
import { uuid } from '../core/clock';
import type { JsonRecord } from '../core/json';
import { neighbour } from '../core/neighbours';
import { state } from '../data/document';
import type {
  GolfGame,
  Id,
  MatchRecord,
  NightRecord,
  PlayerId,
  StateDocument,
  TournamentRecord,
} from '../data/records';
import type { RosterChoice } from '../data/roster-refresh/journal';
import type { VenueMatch } from '../domain/nights/shared-night';
import type { Board, HostedTournament, OfficialResult, VenueCopy } from './backend/answers';
import { client } from './memory';
import type { SideDocument } from './records';
import type { RosterCommit, RosterInspection } from './roster-refresh/commit';

/** A match that the host could offer to other devices. */
export interface Publishable {
  localMatchId: Id;
  eventType: string;
  eventKey: string;
  stageNumber: number;
  leagueNightLocalId: Id | null;
  localPlayerIds: PlayerId[];
  gameType: string;
  matchConfig: JsonRecord;
}

interface VenuePayload extends VenueCopy {
  results?: OfficialResult[];
  currentDeviceId: Id | null;
}

/** A step whose member is missing is skipped. */
export interface VenueRuntime {
  getState(): StateDocument;
  setState(document: StateDocument): StateDocument;
  applySharedData(copy: StateDocument): void;
  applySharedDeletion(copy: StateDocument): void;
  localMatch(id: Id): MatchRecord | GolfGame | null;
  render(): void;
  renderRosterView(): boolean;
  setPage(page: string): void;
  manageNight(): unknown;
  commitRosterRefresh(commit: RosterCommit): unknown;
  inspectRosterRecovery(side: SideDocument): RosterInspection;
  resolveRosterRecovery(choice: RosterChoice, side: SideDocument): { committed: true; resolution: RosterChoice };

  publishables?(): Publishable[];
  /** Every match of the night or tournament that was once offered to the venue, played or not. */
  publishedOf?(eventId: Id): Publishable[];
  /** Puts the hosted tournaments on the service again that an older copy of its data lacks. */
  restoreTournament?(tournament: TournamentRecord): Promise<unknown>;
  /** The hosted tournaments of an imported backup go on from where the league has them, and so after weeks away. */
  takeUpTournaments?(listed: HostedTournament[]): Promise<void>;
  /** Brings the hosted tournaments of this device and those of the league together. */
  meetTournaments?(listed: HostedTournament[]): Promise<void>;
  currentEventKey?(): string | null;
  eventBoardCount?(): number | null;
  eventBoards?(venue: VenueCopy): Board[];
  applyRemoteVenueState?(payload: VenuePayload): unknown;
  applyRemoteResults?(results: OfficialResult[]): unknown;
  /** What the service says now counts, whichever results and revisions it told of before. */
  forgetRevisions?(): void;
  claimMatch?(match: VenueMatch): Promise<unknown>;
  /** The saved score of a match goes on under a new claim. False when there is none. */
  keepAttempt?(match: VenueMatch): boolean;
  claimStateChanged?(): void;
  enableNightSharing?(nightId: Id): unknown;
}

declare module '../core/neighbours' {
  interface Neighbours {
    VqM22Runtime: VenueRuntime;
  }
}

export const runtime = (): VenueRuntime => neighbour('VqM22Runtime')!;

export function changeDocument(change: (copy: StateDocument) => unknown): void {
  const copy = runtime().getState();
  change(copy);
  runtime().setState(copy);
}

/** Of the shared matches that this device has scored. */
export const copiesIn = ({ nights }: StateDocument): NightRecord[] => nights.filter(night => night.vqVenueProxy);

const marks = new WeakMap<StateDocument, Id>();

/** Changes when the live document is replaced: what was applied to the old one has to be applied again. */
export function documentMark(): Id {
  if (!marks.has(state)) marks.set(state, uuid());
  return marks.get(state)!;
}

/** Hands shared data over. What is saved meanwhile came from the service, and is not queued to go back there. */
export function withoutCapture<T>(handOver: () => T): T {
  const before = client.suppressCapture;
  client.suppressCapture = true;
  try {
    return handOver();
  } finally {
    client.suppressCapture = before;
  }
}
