/** From what an organiser has chosen to a staged event that is ready to be played. */
import { nowISO, today, uid } from '../../core/clock';
import type { Id, PlayerId, TournamentRecord } from '../../data/records';
import type { DraftEventStage, EventStage } from './records';
import { stageName, v50GameSpec } from './stage-types';
import { v50AdvanceEvent } from './stages';
import { v50Projection } from './view/projection';

export interface EventChoices {
  name: string;
  date?: string;
  leagueId?: Id;
  logoData?: string;
  playerIds: readonly PlayerId[];
  seedOrder: readonly PlayerId[];
  seeding: string;
  stages: readonly DraftEventStage[];
}

const BOARDS = 2;

/**
 * An id in the draft would win over the new one, since the draft is spread after it. What follows
 * the spread cannot be overridden: every stage starts locked and empty, and numbers count from 1.
 */
const newStage = (draft: DraftEventStage, index: number): EventStage => ({
  id: uid('tstage'),
  ...draft,
  number: index + 1,
  name: stageName(draft),
  status: 'locked',
  entrants: [],
  matchSpec: v50GameSpec(draft.gameChoice, draft.outMode, index + 1),
});

/** Stored nowhere yet. Throws what the organiser has to change. */
export function newStagedEvent(choices: EventChoices): TournamentRecord {
  const { playerIds, stages } = choices;
  const name = choices.name.trim();
  if (!name) throw new Error('Enter a tournament name.');
  if (playerIds.length < 2) throw new Error('Choose at least two participants.');
  // Only the first warning is thrown, so an organiser meets them one at a time. Seven players in
  // four groups hear first that 8 are needed, and of the size of the smallest group only if that
  // still applies.
  const [warning] = v50Projection(stages, playerIds.length).warnings;
  if (warning) throw new Error(warning);
  const now = nowISO();
  // An empty date or league counts as not chosen, which is why || is used for them. The lists of
  // players are copied, so the choices stay the caller's own.
  return v50AdvanceEvent({
    id: uid('tourney'),
    eventVersion: 1,
    format: 'event',
    name,
    boardCount: BOARDS,
    date: choices.date || today(),
    leagueId: choices.leagueId || null,
    logoData: choices.logoData ?? '',
    playerIds: [...playerIds],
    seedOrder: [...choices.seedOrder],
    seeding: choices.seeding,
    status: 'active',
    createdAt: now,
    updatedAt: now,
    completedAt: null,
    eventStages: stages.map(newStage),
  });
}
