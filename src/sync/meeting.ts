/**
 * A device and its league may not have grown up together: at the first sign-in, after an import, when an older copy of the
 * service's data was put back, or when the device was away for weeks. Then they meet before anything but scores is sent:
 * each tells the other what it has. A record is known by its ids, and its higher revision holds. What a person has changed
 * on the device is an edit of that, and goes up afterwards.
 */
import { dayOf } from '../core/clock';
import type { JsonRecord } from '../core/json';
import { path } from '../core/paths';
import { state } from '../data/document';
import type { Id, NightRecord } from '../data/records';
import { change } from '../data/save';
import { isOver, type Played } from '../domain/match/result/shared';
import type { VenueMatch } from '../domain/nights/shared-night';
import type { HostedTournament, OfficialResult, RemoteNight, RemotePlayer } from './backend/answers';
import { factsOf } from './backend/failure';
import { tryTo } from './backend/in-turn';
import { get, send } from './backend/request';
import { serviceTime } from './backend/service-clock';
import { type Guard, hasMet } from './backend/session';
import { client } from './memory';
import { takeDeletions } from './pull/deletions';
import { mergeRemoteIntoLocal } from './pull/merge';
import { fetchLists, storeLists } from './pull/pull';
import { playedIn, type RecognisedMatch, recognise } from './pull/recognition';
import { hideSamples } from './pull/samples';
import { deletedNights, forgetLostTime, laterNight, laterPlayer, restorePlay } from './put-back';
import { captureState } from './queue/capture';
import { unsentRows } from './queue/rows';
import type { SyncEntity } from './records';
import { runtime, withoutCapture } from './runtime';
import { matchEntities, saveSide, sharedNightId, venueRemote } from './side';
import { handOverVenue, linkMatch } from './venue/state';

interface Answer {
  players: RemotePlayer[];
  leagueNights: RemoteNight[];
  /** Those that the device has asked for. */
  matches: RecognisedMatch[];
  /** Of every night, however long ago. */
  results: { id?: Id; matchId: Id; leagueNightId: Id | null; revision: number }[];
  deletions: JsonRecord;
  /** However long they are over. */
  tournaments?: HostedTournament[];
}

/** An older service knows no meetings, but still says who is who. Where that is known, there is nothing to ask it. */
async function askOlderService(localMatchIds: Id[]): Promise<Answer | null> {
  if (!client.side.unrecognised && !client.side.toBringBack) return null;
  const { players = [], leagueNights = [] } = await fetchLists('players', 'leagueNights');
  const known = await tryTo(() => send<Partial<Answer>>('POST', 'sync/recognised-matches', { localMatchIds }));
  const deletions = { players: [], matches: [], nights: [] };
  return { players, leagueNights, matches: known?.matches ?? [], results: [], deletions };
}

async function ask(): Promise<Answer | null> {
  const { unrecognised, heardAt } = client.side;
  const localMatchIds = unrecognised ? state.nights.flatMap(playedIn).map(String) : [];
  const told = { localMatchIds, deletedNights: deletedNights(), heardAt };
  const answer = await send<Answer | undefined>('POST', 'sync/meeting', told).catch(error => {
    if (factsOf(error).status !== 404) throw error;
  });
  return answer?.players ? answer : askOlderService(localMatchIds);
}

/** Tells what the league has in an older revision, or not at all, and notes in the list what it has then. */
async function tell<Row extends { revision: number }>(
  name: 'player' | 'night',
  entities: Record<Id, SyncEntity>,
  [list, idOf]: [Row[], (row: Row) => Id],
  laterThan: (id: Id, row: Row | undefined) => object | undefined,
  current: Guard,
): Promise<void> {
  // One by one: what is refused keeps nothing else back.
  for (const [localId, entity] of Object.entries(entities)) {
    const place = list.findIndex(row => idOf(row) === entity.canonicalId);
    const told = entity.canonicalId && current() && laterThan(localId, list[place]);
    const row = told && (await tryTo(() => send<{ taken: Row }>('POST', `sync/meeting/${name}`, told)))?.taken;
    if (!row) continue;
    entity.canonicalId = idOf(row);
    list.splice(place < 0 ? list.length : place, 1, row);
  }
}

/** What the league has not taken is not its word: what was edited here is an edit of what it has. */
function takeRevisions(entities: Record<Id, SyncEntity>, revisions: Map<Id | null, number>): void {
  for (const [localId, entity] of Object.entries(entities)) {
    const revision = revisions.get(entity.canonicalId) ?? null;
    if ((entity.revision ?? 0) <= (revision ?? 0)) continue;
    entity.revision = revision;
    for (const { payload } of unsentRows().filter(row => row.localId === localId)) {
      if (payload.profileExpectedRevision) payload.profileExpectedRevision = revision;
      if (payload.expectedRevision) payload.expectedRevision = revision;
    }
  }
}

function takeWord({ players, leagueNights }: Answer): void {
  const { entities } = client.side;
  takeRevisions(entities.players, new Map(players.map(row => [row.organizationPlayerId, row.revision])));
  takeRevisions(entities.nights, new Map(leagueNights.map(row => [row.id, row.revision])));
  const refused: NightRecord[] = [];
  for (const { id, configuration, configurationRevision = 0 } of leagueNights) {
    const night = state.nights.find(one => sharedNightId(one.id) === id);
    // It was deleted here, and somebody has played on in it since.
    for (const entity of Object.values(entities.nights)) if (entity.canonicalId === id) delete entity.removedAt;
    if (night && configuration && configurationRevision < (night.vqConfigurationRevision ?? 0)) refused.push(night);
  }
  if (!refused.length) return;
  withoutCapture(() => change(() => refused.map(night => Object.assign(night, { vqConfigurationRevision: 0 }))));
}

interface WholeNight {
  leagueNight: RemoteNight;
  matches: VenueMatch[];
  results: OfficialResult[];
}

/** As if it had been pulled with the others just now. */
async function takeWhole(nightId: Id, current: Guard): Promise<void> {
  const { leagueNight, matches, results } = await get<WholeNight>(path`league-nights/${nightId}/whole`);
  if (!current()) return;
  const { remote } = client.side;
  const venue = { ...venueRemote(), matches: [...venueRemote().matches, ...matches] };
  client.side.remote = { ...remote, leagueNights: [leagueNight], venue };
  mergeRemoteIntoLocal(true);
  matches.forEach(linkMatch);
  handOverVenue();
  withoutCapture(() => runtime().applyRemoteResults?.(results));
  client.side.remote = remote;
}

const playOf = (night: NightRecord) => [
  ...night.matches,
  ...state.golfGames.filter(game => game.leagueNightId === night.id),
];

const sharedIdOf = (record: Played) =>
  matchEntities(!('playerIds' in record))[record.id]?.canonicalId ?? record.venueCanonicalId;

/** The lists go back two weeks. This device may lack more of its time with the league. */
async function takeWhatIsMissing({ leagueNights, results }: Answer, current: Guard): Promise<void> {
  const nights = state.nights.filter(night => !night.vqVenueProxy && sharedNightId(night.id));
  // What was played here alone has no revision, and is the latest.
  const played = nights.flatMap(playOf).filter(isOver);
  const known = new Map(played.map(one => [sharedIdOf(one), one.vqOfficialResultRevision || Number.POSITIVE_INFINITY]));
  const isNews = ({ matchId, revision }: Answer['results'][number]) => revision > (known.get(matchId) ?? 0);
  const lacking = new Set(results.filter(isNews).map(result => result.leagueNightId));
  const dates = nights.filter(night => playOf(night).some(isOver)).map(night => night.date);
  const [oldest = ''] = [...dates, dayOf(client.side.readAt) || '9999'].sort();
  // The results of a night that is listed with its stages are listed, too.
  for (const { id, leagueDate, status } of leagueNights.filter(night => !night.configuration)) {
    const isBegun = nights.some(night => sharedNightId(night.id) === id && playOf(night).length);
    const isOfItsTime = isBegun || leagueDate >= oldest;
    if (lacking.has(id) && isOfItsTime && status !== 'cancelled' && current())
      await tryTo(() => takeWhole(id, current));
  }
}

/** On a new device the league's own players take their place. False when that has to be tried again. */
async function replaceSamples(current: Guard): Promise<boolean> {
  const { players = [] } = await fetchLists('players');
  if (!current()) return false;
  storeLists({ players }, true);
  mergeRemoteIntoLocal(true);
  if (players.length) hideSamples();
  return true;
}

/** False when it has to begin again. */
async function meet(isCurrent: Guard): Promise<boolean> {
  const { side } = client;
  const { documentId, unrecognised } = side;
  const current = () => isCurrent() && side.documentId === documentId;
  const answer = await ask();
  if (!current()) return false;
  if (!answer) return side.met !== undefined || replaceSamples(current);
  const { players, leagueNights, matches, results, deletions, tournaments = [] } = answer;
  const { entities } = side;
  await tell('player', entities.players, [players, row => row.organizationPlayerId], laterPlayer, current);
  if (unrecognised && current()) recognise(players, leagueNights, matches, unrecognised);
  await tell('night', entities.nights, [leagueNights, row => row.id], laterNight, current);
  if (!current()) return false;
  takeWord(answer);
  const held = new Map(results.map(one => [one.matchId, one]));
  if (side.toBringBack) await restorePlay(leagueNights, held, current);
  if (!current()) return false;
  // What a person has changed since the document came is an edit of the league's records now.
  captureState(state);
  client.appliedDeletions = '';
  takeDeletions(deletions);
  storeLists({ players, leagueNights }, true);
  mergeRemoteIntoLocal(true);
  if (players.length && (side.met === undefined || unrecognised)) hideSamples();
  await takeWhatIsMissing(answer, current);
  if (current()) await runtime().takeUpTournaments?.(tournaments);
  return current();
}

export async function meetLeague(current: Guard): Promise<void> {
  const { side } = client;
  if (!hasMet()) {
    if (!(await meet(current))) return;
    Object.assign(side, { met: true, heardAt: serviceTime(), readAt: serviceTime() });
    delete side.unrecognised;
    delete side.toBringBack;
    saveSide();
  }
  if (side.putBack) forgetLostTime();
}
