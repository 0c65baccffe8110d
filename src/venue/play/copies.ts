/** This device's own copy of a shared match, in a night of its own, from which the ordinary scorer plays it. */
import { nowISO, seasonFor, today } from '../../core/clock';
import type { JsonRecord } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { Id, MatchRecord, NightRecord, PlayerId } from '../../data/records';
import { save } from '../../data/save';
import { newEngine } from '../../domain/match/families';
import { initializeEngine } from '../../domain/match/start/engine-owners';
import { setFirstThrower } from '../../domain/match/start/start';
import { unstartMatch } from '../../domain/match/taking-back/restart';
import { laterOptions } from '../../domain/nights/options';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { golfById, openGolf, openNight } from '../../domain/open-play';
import { byPosition, playersIn, withPlayerIds } from '../../domain/players/player-ids';
import { startGolf } from '../../games/golf/start';
import { settleShared } from '../../intake/defaults/play';
import { m22CanonicalPlayerToLocal, nightOf, proxyNightOf, savedGolfOf, savedMatchOf } from '../local-records';
import { actsAsHost } from '../record';

/** In the published order; null until every one of them is known here. */
export function localPlayersOf({ participantIds = [] }: VenueMatch): PlayerId[] | null {
  // An id with no local player adds nothing here, so a gap shows up as a shorter list: three
  // published ids with one unknown give two.
  const ids = participantIds.flatMap(id => m22CanonicalPlayerToLocal(id) ?? []);
  // A partial list is refused because attemptFields later pairs these ids with participantIds by
  // index, and one gap would shift everyone after it. A match without participants gives null too.
  return ids.length && ids.length === participantIds.length ? ids : null;
}

/** The match as it was published, under this device's ids, with nothing played. */
export function unplayedCopy({ matchConfig }: VenueMatch, playerIds: PlayerId[]): MatchRecord {
  const template = matchConfig?.template ?? {};
  // The template's players and this device's ids are matched by place, so playerIds has to stay in
  // the published order.
  const ofThisDevice = withPlayerIds(template, byPosition(playersIn(template), playerIds));
  // An older version may have published it.
  const match = settleShared({ ...ofThisDevice, playerIds } as MatchRecord);
  if (match.legs?.length) unstartMatch(match);
  const unplayed = { status: 'not-started', startedAt: null, completedAt: null, winnerId: null, winnerSideId: null };
  // The engine stays empty because beginMatchCopy builds one once the attempt fields are on, while
  // a discarded match is handed back without one.
  return Object.assign(match, unplayed, { engine: null, legs: [] });
}

/**
 * Derived from the shared id alone, so a second attempt at match a1 gets venue_night_a1 again and
 * putProxy replaces the first night instead of adding another.
 */
const proxyIdOf = (sharedId: Id) => `venue_night_${sharedId}`;
const dateOf = ({ matchConfig }: VenueMatch) => matchConfig?.date || today();

/**
 * Both revisions start out equal, but keepAttempt moves only venueAttemptRevision, which is the
 * one compared when a saved score is to be resumed. The index into participantIds relies on
 * playerIds having the same length and order, as localPlayersOf ensures.
 */
const attemptFields = (shared: VenueMatch, playerIds: PlayerId[]) => ({
  id: shared.matchConfig?.localMatchId || `venue_${shared.id}`,
  vqParticipantMap: playerIds.map((localPlayerId, place) => ({
    localPlayerId,
    canonicalPlayerId: shared.participantIds![place]!,
  })),
  vqVenueRemote: true,
  venueCanonicalId: shared.id,
  venueRevision: shared.revision,
  venueAttemptRevision: shared.revision,
  venueBoardId: shared.boardId ?? null,
  venueStatus: 'in_progress',
  venueScoringOwnerDeviceId: shared.scoringOwnerDeviceId,
});

/** Takes the place of an earlier one of the same match, whose other fields stay. */
function putProxy(shared: VenueMatch, playerIds: PlayerId[], plan: JsonRecord, own: Partial<NightRecord>): NightRecord {
  // The order of the spreads decides who wins. Fields of an earlier night override the defaults
  // above them, so its createdAt survives, but the stage plan and the caller's own fields come
  // last and are always those of the new attempt. Only a host's device gets hostParentNightId,
  // since spreading false adds nothing.
  const night = {
    id: proxyIdOf(shared.id),
    mode: 'venue-board',
    vqVenueProxy: true,
    venueCanonicalMatchId: shared.id,
    date: dateOf(shared),
    season: seasonFor(dateOf(shared)),
    participantIds: [...playerIds],
    status: 'active',
    stage: 1,
    results: null,
    tieGroups: [],
    createdAt: nowISO(),
    ...laterOptions(shared.matchConfig ?? {}),
    ...(actsAsHost() && { hostParentNightId: nightOf(shared)?.id ?? shared.matchConfig?.localNightId }),
    ...proxyNightOf(shared.id),
    stagePlans: [{ ...plan, number: 1, participantIds: [...playerIds], status: 'in-progress' }],
    ...own,
  } as NightRecord;
  // Filtering before appending keeps one night per id, and moves a replaced night to the end of
  // the list.
  state.nights = [...state.nights.filter(({ id }) => id !== night.id), night];
  return night;
}

export function beginMatchCopy(shared: VenueMatch, playerIds: PlayerId[]): void {
  // The attempt fields overwrite the template's id, and the last object undoes the not-started
  // state that unplayedCopy has just set. Each player begins with zero legs, so p1 and p2 give {
  // p1: 0, p2: 0 }.
  const match = Object.assign(unplayedCopy(shared, [...playerIds]), attemptFields(shared, playerIds), {
    legWins: Object.fromEntries(playerIds.map(id => [id, 0])),
    status: 'in-progress',
    startedAt: shared.startedAt || nowISO(),
  });
  // newEngine steps in only where initializeEngine returns null or undefined.
  match.engine = initializeEngine(match) ?? newEngine(match);
  setFirstThrower(match);
  ops.hfInitLifecycle(match);
  // Seat ids count from 0 and seat numbers from 1: the first player has venue-seat-0 and
  // seatNumber 1.
  const seat = (playerId: PlayerId, place: number) => ({
    id: `venue-seat-${place}`,
    playerId,
    seatNumber: place + 1,
    boardNumber: 1,
  });
  const night = putProxy(
    shared,
    playerIds,
    { id: `venue-stage-${shared.id}`, type: match.type },
    {
      participants: playerIds.map(seat),
      matches: [match],
      completedAt: null,
      currentMatchId: match.id,
    },
  );
  openNight(night, match);
}

/** After an older copy of the service's data was put back, the device has claimed the match anew. */
export function keepAttempt({ id, revision, scoringOwnerDeviceId }: VenueMatch): boolean {
  const saved = savedMatchOf(id) ?? savedGolfOf(id);
  if (!saved) return false;
  // Resuming compares the saved owner with the current device, and the attempt revision tells
  // whether the score belongs to the present claim. Updating both lets the saved score carry on;
  // venueRevision is left as it was.
  Object.assign(saved, { venueAttemptRevision: revision, venueScoringOwnerDeviceId: scoringOwnerDeviceId });
  save();
  return true;
}

export function beginGolfCopy(shared: VenueMatch, playerIds: PlayerId[]): void {
  const golfFormat = shared.matchConfig?.template?.golfFormat || '18';
  // The game is created under the night's id before putProxy stores that night.
  const game = startGolf(dateOf(shared), playerIds, false, proxyIdOf(shared.id), 1, golfFormat);
  // Checked before the attempt fields and the night are written, so a failed start leaves no night
  // pointing to a missing scorecard.
  if (!golfById(game.id)) throw new Error('Golf scorecard could not be created.');
  Object.assign(game, attemptFields(shared, playerIds), { type: 'golf', playerIds: [...playerIds] });
  // The night holds no matches for golf; golfGameId in its stage plan leads to the scorecard.
  putProxy(shared, playerIds, { type: 'golf', golfFormat, golfGameId: game.id }, { matches: [] });
  openGolf(game);
}
