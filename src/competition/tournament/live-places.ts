/** What the tournaments that are hosted live add to these pages. They fill the places when loaded. */
import type { MarkupPart } from '../../core/markup';
import type { Id, TournamentRecord } from '../../data/records';

export const JOINED_EVENT_KEY = 'vq.tournament-access.viewer.v1';

const idle = (): void => {};

export const livePlaces = {
  /** Of a league's tournament: what this device is doing in it. */
  sharedPanel: (_tournament: TournamentRecord): MarkupPart => null,
  join: idle,
  hosted: idle,
  mine: idle,
  resumeJoined: idle,
  /** The league's live tournaments that this device does not have. The first may be what comes next. */
  elsewhere: (_leads: boolean): MarkupPart => null,
  /** Stands above the page of a staged event without a league. */
  hostedBlock: (_event: TournamentRecord): MarkupPart => null,
  /** Stands first on the page: what waits for the host. */
  hostTask: (_event: TournamentRecord): MarkupPart => null,
  /** Stands below all play: the ways to end a match whose device cannot, and to correct a result. */
  resultsByHand: (_event: TournamentRecord): MarkupPart => null,
  /** True when the tournament is hosted, and its live view has opened in place of abandoning it. */
  showsInsteadOfAbandon: (_tournamentId: Id): boolean => false,
};
