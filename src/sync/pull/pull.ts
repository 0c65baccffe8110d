/** Fetching the league's shared data: everything now and then, and in between only what tells of a change. */
import { clock } from '../../core/clock';
import { listOf } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { Id } from '../../data/records';
import type { OfficialResult, RemoteCopies } from '../backend/answers';
import { inTurn } from '../backend/in-turn';
import { get } from '../backend/request';
import { serviceTime } from '../backend/service-clock';
import { apiReady, type Guard, guard, hasMet, isHostSession, m31BoardSession, sessionIs } from '../backend/session';
import { client } from '../memory';
import { isResult, queueRows } from '../queue/rows';
import { vqRefreshSubmissionStates } from '../results/receipts';
import { assignChanged, localPlayerIdForCanonical, saveSide, saveSideIf, venueRemote } from '../side';
import { syncVenue } from '../venue/publish';
import { pullVenueState } from '../venue/state';
import { mergeRemoteIntoLocal } from './merge';
import { mergeRoster, outrunPlayers } from './outrun';

const FULL_PULL_EVERY = 300_000;

const ROUTES = {
  players: 'sync/players',
  leagueNights: 'league-nights',
  matches: 'matches',
  results: 'results',
  statistics: 'statistics/players',
};
type ListName = keyof typeof ROUTES;

/** Reads the lists at the same time. */
export async function fetchLists(...names: ListName[]): Promise<Partial<RemoteCopies>> {
  const lists = names.map(async name => [name, listOf((await get(ROUTES[name]))[name])]);
  return Object.fromEntries(await Promise.all(lists));
}

/** Until they have met, this device may hold the only copy of a later word than the league's. */
export function storeLists(lists: Partial<RemoteCopies>, isOpen = hasMet()): void {
  if (!isOpen || !assignChanged(client.side.remote, lists)) return;
  saveSide();
  if (lists.statistics && state.ui.page === 'stats') ops.m22RefreshRemoteView();
}

/** False when the pull is over. */
async function replaceLists(current: Guard, ...names: ListName[]): Promise<boolean> {
  const lists = await fetchLists(...names);
  if (current()) storeLists(lists);
  return current();
}

const nameStrangers = (rows: { participantIds?: Id[] }[] = []) =>
  [...new Set(rows.flatMap(row => row.participantIds ?? []))].some(id => !localPlayerIdForCanonical(id));

/** Somebody has another name now than when the players were read. The names come in the order of the matches. */
const isRenamed = () => {
  const { matches, playerNames } = venueRemote();
  const ids = [...new Set(matches.flatMap(match => match.participantIds ?? []))];
  const known = new Map(client.side.remote.players.map(player => [player.organizationPlayerId, player.displayName]));
  return listOf<string>(playerNames).some((name, at) => known.get(ids[at]!) !== name);
};

/** A phone sees only its night, its match or its event. The roster with its photos is read seldom. */
const phonePull = (current: Guard): Promise<void> =>
  inTurn(
    current,
    async () => {
      await pullVenueState();
      const isDue = () => !client.m34FullPullAt || nameStrangers(venueRemote().matches) || isRenamed();
      if (current() && isDue() && (await replaceLists(current, 'players'))) {
        client.m34FullPullAt = clock.steady();
        mergeRemoteIntoLocal();
        await pullVenueState();
      }
    },
    () => vqRefreshSubmissionStates(current),
  );

const signatureOf = (results: OfficialResult[]) =>
  results
    .map(({ id, revision }) => `${id}:${revision ?? 1}`)
    .sort()
    .join('|');

async function pullNights(current: Guard): Promise<void> {
  const nights = await fetchLists('leagueNights');
  if (!current() || (nameStrangers(nights.leagueNights) && !(await replaceLists(current, 'players')))) return;
  storeLists(nights);
  mergeRemoteIntoLocal();
}

/** Answers whether there are new ones. */
async function pullResults(current: Guard): Promise<boolean> {
  const answer = await get('results?summary=1');
  if (!current()) return false;
  const results = listOf<OfficialResult>(answer.results);
  if (answer.summary !== true) storeLists({ results });
  else if (signatureOf(results) !== signatureOf(client.side.remote.results)) return replaceLists(current, 'results');
  return false;
}

/** What the boards wait for goes first: a new result may bring the next stage. */
async function summaryPull(current: Guard): Promise<void> {
  let news = false;
  const results = async () => {
    news = await pullResults(current);
  };
  const statistics = async () => {
    if (news && !m31BoardSession()) await replaceLists(current, 'statistics');
  };
  const players = async () => {
    if ((outrunPlayers().length || isRenamed()) && (await replaceLists(current, 'players'))) mergeRoster();
  };
  await inTurn(
    current,
    results,
    () => pullNights(current),
    syncVenue,
    players,
    () => vqRefreshSubmissionStates(current),
    statistics,
  );
}

async function fullPull(current: Guard): Promise<void> {
  const pulledAt = clock.steady();
  const needed = async () => {
    if (await replaceLists(current, 'players', 'leagueNights', 'results')) mergeRoster();
  };
  const rest = () => replaceLists(current, 'matches', 'statistics');
  await inTurn(current, needed, syncVenue, () => vqRefreshSubmissionStates(current), rest);
  if (current()) client.m34FullPullAt = pulledAt;
}

const pendingResultVersions = () =>
  queueRows()
    .filter(row => isResult(row) && row.state === 'PENDING')
    .map(row => `${row.id}:${row.generation ?? 0}`);

/** Only the newest pull writes. A result that is captured meanwhile ends it, so that the result leaves first. */
export async function pullShared(): Promise<void> {
  if (client.rosterRefreshPending || !apiReady() || !hasMet()) return;
  const generation = ++client.sharedPullGeneration;
  const noted = new Set(pendingResultVersions());
  const current = guard(
    () =>
      generation === client.sharedPullGeneration &&
      hasMet() &&
      pendingResultVersions().every(version => noted.has(version)),
  );
  if (sessionIs('night_player') || sessionIs('pickup_player') || sessionIs('event_player')) return phonePull(current);
  const fresh = client.m34FullPullAt && clock.steady() - client.m34FullPullAt < FULL_PULL_EVERY;
  await (fresh ? summaryPull(current) : fullPull(current));
  if (!current() || !isHostSession()) return;
  client.side.readAt = serviceTime();
  saveSideIf(false);
}

/** After a change at the service: a pull that is under way has perhaps read what was before it. */
export function endPull(): void {
  client.sharedPullGeneration += 1;
}

export function pullEverything(): Promise<void> {
  client.m34FullPullAt = 0;
  return pullShared();
}
