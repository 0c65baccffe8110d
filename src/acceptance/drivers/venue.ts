/** A known league night and tournament in the place of the live document, and a venue that exists nowhere else. */
import { nowISO, today, uid } from '../../core/clock';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { replaceState, state } from '../../data/document';
import type { PlayerId, TournamentRecord } from '../../data/records';
import { attempt, save } from '../../data/save';
import { stageConfig } from '../../domain/nights/stages/config';
import { v50EventStageMatches } from '../../domain/tournaments/matches';
import { type EventStage, stagesOf } from '../../domain/tournaments/records';
import { v50GameSpec } from '../../domain/tournaments/stage-types';
import { v50AdvanceEvent, v50BuildEventStage } from '../../domain/tournaments/stages';
import { completeDocument } from '../../intake/defaults/complete';
import { DEFAULT_LEAGUE_ID, initialState } from '../../intake/defaults/initial';
import { t64NormalizeRuntimeState } from '../../intake/defaults/normalize';
import { m22Publishables } from '../../venue/publishables';
import { m22ApplyRemoteVenueState } from '../../venue/remote-state';
import { aPlayer } from '../fixtures/records';

/**
 * The roster is larger than the field: 24 players exist, and the first 6 of them play in both the
 * night and the tournament.
 */
const [ROSTER, PLAYING] = [24, 6];

/**
 * The numbers fit together: with the two groups set in `qaTournament`, two advancing from each
 * make the four of `advanceCount`. A change to one needs a change to the others.
 */
const STAGES = [
  { name: 'Round Robin', type: 'round-robin', gameChoice: '301:1', advancePerGroup: 2, advanceCount: 4 },
  { name: 'Final', type: 'knockout', gameChoice: '501:1', advancePerGroup: 1, advanceCount: 1 },
];

/**
 * Every stage starts locked and without entrants. The first is then built from the players, and
 * the event is advanced before it is handed back.
 */
function qaTournament(playerIds: PlayerId[]): TournamentRecord {
  const eventStages = STAGES.map(
    (stage, place): EventStage => ({
      ...stage,
      id: uid('tstage'),
      number: place + 1,
      outMode: 'double',
      groupCount: 2,
      status: 'locked',
      entrants: [],
      matchSpec: v50GameSpec(stage.gameChoice, 'double', place + 1),
    }),
  );
  // The players and the seeding each get an array of their own, so reordering one leaves the other
  // and the caller's list alone.
  const event: TournamentRecord = {
    id: uid('tourney'),
    eventVersion: 1,
    format: 'event',
    name: 'QA Tournament',
    date: today(),
    leagueId: null,
    logoData: '',
    playerIds: [...playerIds],
    seedOrder: [...playerIds],
    seeding: 'list',
    status: 'active',
    createdAt: nowISO(),
    updatedAt: nowISO(),
    completedAt: null,
    eventStages,
  };
  // Stage 0 must have its entrants before the event is advanced.
  v50BuildEventStage(event, 0, playerIds);
  return v50AdvanceEvent(event);
}

/**
 * The order matters: the new document is put in place and completed first, since the night and the
 * league lookup work on the live state. The ids are collected at the end, when both events exist.
 */
function seed() {
  const players = Array.from({ length: ROSTER }, (_, place) =>
    aPlayer(`qa_p${place + 1}`, `QA Player ${place + 1}`, { createdAt: nowISO() }),
  );
  replaceState(t64NormalizeRuntimeState({ ...initialState(), players, tournaments: [] }));
  completeDocument();
  const playerIds = players.slice(0, PLAYING).map(player => player.id);
  // Gives two stages, numbered from 1: 301 first, then cricket.
  const plans = ['301:1', 'cricket:1'].map((choice, place) => stageConfig(choice, playerIds, place + 1));
  // `state` is a live import, so this reads the leagues of the document just put in place.
  const leagueId = state.leagues[0]?.id ?? DEFAULT_LEAGUE_ID;
  const night = ops.startNight(today(), plans, { nightType: 'league', leagueId, name: 'QA League Night' });
  const tournament = qaTournament(playerIds);
  state.tournaments = [tournament];
  return {
    nightId: night.id,
    tournamentId: tournament.id,
    playerIds,
    leagueMatchIds: night.matches.map(match => match.id),
    tournamentMatchIds: v50EventStageMatches(stagesOf(tournament)[0]!).map(match => match.id),
  };
}

/** Whole or not at all: a device that may not start a night keeps its document. */
export function m22QaSeedFixture(): ReturnType<typeof seed> {
  // Kept before the seeding starts, because `state` names another document once `seed` has
  // replaced it.
  const before = state;
  return attempt(seed, () => replaceState(before));
}

const organizationId = 'aaaaaaaa-aaaa-4aaa-8aaa-aaaaaaaaaaaa';
/**
 * Fills the first eight digits of an id with a padded number: 1 gives '00000001-' and then the
 * rest. The ids are the same at each run, so results can be compared.
 */
const numbered = (number: number, rest: string) => `${String(number).padStart(8, '0')}-${rest}`;
const MATCH_REST = '0000-4000-8000-000000000000';

/**
 * Each n becomes the place of the board, so Board A gets '11111111-1111-4111-8111-111111111111'.
 * This keeps the length of the id as long as the place has one digit.
 */
const BOARDS = ['Board A', 'Board B', 'Board C'].map((label, place) => ({
  id: 'nnnnnnnn-nnnn-4nnn-8nnn-nnnnnnnnnnnn'.replaceAll('n', String(place + 1)),
  organizationId,
  label,
  status: 'active',
  sortOrder: place + 1,
  revision: 1,
}));

const DEVICES = ['Venue Host', 'Board A Tablet', 'Board B Phone'].map((deviceLabel, place) => ({
  id: `aaaaaaaa-0000-4000-8000-00000000000${place + 1}`,
  deviceLabel,
  platform: 'android',
}));
/**
 * The first device is the host here and in the assignments below, so the order of the list carries
 * meaning.
 */
const HOST_ID = DEVICES[0]!.id;

/** The host has no board; the others stand at the first two. */
const ASSIGNMENTS = DEVICES.map(({ id }, place) => ({
  organizationId,
  deviceId: id,
  mode: place ? ('board' as const) : ('host' as const),
  boardId: BOARDS[place - 1]?.id ?? null,
  revision: 1,
}));

/**
 * Seeds the night and tournament, gives the players shared ids, and then applies a venue whose
 * matches are made from what this device could publish. The answer is that of the seeding.
 */
export function m22QaApplyVenue(): ReturnType<typeof seed> {
  const seeded = m22QaSeedFixture();
  const sharedIds = new Map(
    seeded.playerIds.map((id, place) => [id, numbered(place + 1, '1111-4111-8111-111111111111')]),
  );
  // Relies on the players still standing in the order they were seeded, so that the first six are
  // those in the map.
  for (const player of state.players.slice(0, PLAYING)) player.vqOrganizationPlayerId = sharedIds.get(player.id);
  save();
  // Read after the shared ids are saved. The first three matches get a board each and later ones
  // null. Client ids start at 101, which keeps them apart from the match ids for up to a hundred
  // matches. A local player without a shared id is left out of the participants.
  const matches = m22Publishables().map(
    ({ gameType, eventType, eventKey, stageNumber, matchConfig, localPlayerIds }, place) => ({
      id: numbered(place + 1, MATCH_REST),
      clientMatchId: numbered(place + 101, MATCH_REST),
      organizationId,
      leagueNightId: null,
      sourceDeviceId: HOST_ID,
      gameType,
      eventType,
      eventKey,
      stageNumber,
      matchConfig,
      status: 'ready',
      scoringOwnerDeviceId: null,
      boardId: BOARDS[place]?.id ?? null,
      revision: 1,
      participantIds: localPlayerIds.flatMap(id => sharedIds.get(id) ?? []),
    }),
  );
  const venue = { boards: BOARDS, devices: DEVICES, assignments: ASSIGNMENTS, matches, currentDeviceId: HOST_ID };
  // A clone is handed over, so the receiver cannot change the boards, devices and assignments that
  // a later call uses again.
  m22ApplyRemoteVenueState(clone(venue));
  return seeded;
}
