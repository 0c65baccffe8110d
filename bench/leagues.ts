/** Leagues in the middle of a great night, as the service stores them, with the devices that call it. */
import type Driver from 'better-sqlite3';
import { addHostedLeague, setPassword } from '../server/accounts/accounts';
import { deviceFor, SESSION_KINDS } from '../server/accounts/callers';
import { hashOf, newSecret } from '../server/accounts/secrets';
import { issueTokens } from '../server/accounts/tokens';
import { figuresOf } from '../server/results/score';
import { type Db, openDatabase } from '../server/store/database';
import type { Night } from '../server/store/records';
import { DAY, fromNow, MINUTE } from '../server/store/times';
import { clock, nowISO, uuid } from '../src/core/clock';
import { hfFormat } from '../src/domain/match-format';
import { nightConfiguration } from '../src/sync/night-configuration';
import { matchLegProgressPayload } from '../src/sync/results/progress';
import { aLeagueNight, aStage } from '../src/testing/nights';
import { withoutPage } from '../src/testing/no-page';
import { aVenueDevice, offered, official, take } from '../src/testing/venue';
import { NIGHTS, throwVisit } from './season';

/**
 * Each board brings two players, so a league has 64. The load section writes out 32 boards and 60
 * phones in its printed heading, so a change to either number is needed there too.
 */
const BOARDS = 32;
const PHONES = 60;
/** Compressed, a few that follow each other are as long as if all differed. */
const DIFFERENT_MATCHES = 8;
/** The two players at a board meet again and again. */
const ROUNDS = ['completed', 'in_progress', 'ready'] as const;

/** A best of three between `a` and `b`, thrown on a board, and all that is stored of it. */
function playMatch() {
  aVenueDevice('host');
  const matchFormat = hfFormat({ mode: 'legs', legsToWin: 2 });
  // `bestOf: 3` has to agree with the two legs to win in the format above.
  const night = aLeagueNight([aStage('501:1', 'ab', { matchFormat, bestOf: 3 })]);
  const offer = offered()[0]!;
  // The prefix turns the players into `shared-a` and `shared-b`, the very strings that `anew`
  // looks for.
  const configuration = nightConfiguration.capture(night, id => `shared-${id}`)!;
  aVenueDevice('board');
  // The visits are thrown on the board's own copy, so the offer and the configuration stay as they
  // were before play.
  const { night: copy, match } = take('board', offer);
  withoutPage(() => {
    // One visit a pass. `throwVisit` draws from one seeded sequence that runs on between calls, so
    // the matches played one after another differ.
    while (match.status !== 'completed') throwVisit(copy, match);
  });
  const confirmation = { contract: 'vq-confirmed-v1', confirmed: true };
  return { offer, configuration, match, resultPayload: { ...official(match).resultPayload!, confirmation } };
}

type Played = ReturnType<typeof playMatch>;

/** The same under other ids, for two other players. */
function anew(played: Played, players: string[]): Played {
  // Replacing in the text renames an id wherever it occurs, so offer, configuration, match and
  // payload still agree. The new match id is made once, before the replacing. Parsing then gives a
  // separate copy, and the played match can be used again.
  const text = JSON.stringify(played)
    .replaceAll(played.match.id, `match_${uuid()}`)
    .replaceAll('shared-a', players[0]!)
    .replaceAll('shared-b', players[1]!);
  return JSON.parse(text);
}

interface Device {
  id: string;
  installationId: string;
  token: string;
}

/**
 * Starts without `playing` and `next`. `fillNight` sets them on this same object when it fills the
 * open night, and the timetable of the load section reads them from there.
 */
interface BoardDevice extends Device {
  boardId: string;
  players: string[];
  /** The match in play with the body of its result, and the one to claim after it. */
  playing?: { id: string; result: string };
  next?: string;
}

/** Of a night that is long over devices get only its row, so it is stored with fewer matches, and without their darts. */
function fillNight(db: Db, whole: Played[], night: Night, boards: BoardDevice[]): void {
  const { organizationId, id: nightId, updatedAt } = night;
  // Nights lie a week apart, each a minute further back than whole weeks. Those of ages 0 and 1
  // are recent; age 2 is 14 days and a minute old, and just misses.
  const isRecent = updatedAt > fromNow(-14 * DAY);
  // The ids and the winner stay, because the rows below are still made from them.
  const inShort = ({ match, ...rest }: Played) =>
    ({ ...rest, match: { ...match, legs: [], engine: null }, resultPayload: {} }) as unknown as Played;
  const played = isRecent ? whole : whole.map(inShort);
  const matches: object[] = [];
  for (const board of boards) {
    const { id: deviceId, boardId, players } = board;
    // A recent night gets three matches a board, 96 in all, and an older one only the first, 32 in
    // all.
    for (const round of isRecent ? ROUNDS : ROUNDS.slice(0, 1)) {
      // The rounds differ in status only on the open night; on a closed one all three are
      // completed.
      const status = night.status === 'open' ? round : 'completed';
      // The count of matches so far picks the template, so it has to be read before the push below
      // adds to it.
      const { offer, configuration, match, resultPayload } = anew(played[matches.length % DIFFERENT_MATCHES]!, players);
      matches.push(...configuration.matches);
      // The result body below expects revision 2 as well. A ready match gets none of these fields,
      // and the timetable claims it with revision 1.
      const begun = { ownerId: deviceId, boardId, attemptRevision: 2, revision: 2, startedAt: updatedAt };
      // Only the first leg counts as thrown so far, though the template holds the whole match.
      const progress = { progressPayload: matchLegProgressPayload({ ...match, legs: match.legs.slice(0, 1) }) };
      const stored = db.matches.insert({
        organizationId,
        clientId: uuid(),
        published: true,
        nightId,
        eventType: 'league',
        eventKey: `league:${night.clientId}`,
        stageNumber: 1,
        gameType: offer.gameType!,
        participantIds: players,
        localMatchId: match.id,
        matchConfig: { ...offer.matchConfig! },
        status,
        updatedAt,
        ...(status !== 'ready' && begun),
        ...(status === 'in_progress' && progress),
      });
      const { id: matchId } = stored;
      // The played match names its winner by the board's own id, which `anew` leaves alone, so it
      // is translated here: `board-a` is the first player, anything else the second.
      const winnerId = players[match.winnerId === 'board-a' ? 0 : 1]!;
      if (status === 'ready') board.next = matchId;
      else db.attempts.insert({ matchId, deviceId });
      if (status === 'in_progress') {
        // The service holds this match as unfinished, while the body already carries the full
        // result for the board to post during the run.
        const score = { winnerOrganizationPlayerId: winnerId, resultPayload, completedAt: nowISO() };
        board.playing = {
          id: matchId,
          result: JSON.stringify({ expectedRevision: 2, clientResultId: uuid(), ...score }),
        };
      }
      if (status !== 'completed') continue;
      const origin = { organizationId, matchId, updatedAt };
      const submission = db.submissions.insert({
        ...origin,
        deviceId,
        clientResultId: uuid(),
        winnerId,
        completedAt: updatedAt,
        approvalState: 'accepted',
      });
      // The payload shares the id of its submission, so the submission has to be inserted first.
      db.payloads.insert({ id: submission.id, payload: resultPayload });
      const counted = { stageNumber: 1, players: figuresOf(stored, { winnerId, payload: resultPayload }) };
      db.results.insert({ ...origin, nightId, submissionId: submission.id, ...counted });
    }
  }
  // Comes after the loop, since the matches of all boards replace the single template's own.
  db.configurations.insert({ id: nightId, configuration: { ...played[0]!.configuration, matches } });
}

function fillLeague(db: Db, played: Played[], name: string) {
  const account = setPassword(db, `${name}@example.com`, 'no password');
  const { id: organizationId } = addHostedLeague(db, account, name);
  const aDevice = (label: string) => {
    const installationId = uuid();
    const { id } = db.devices.update(deviceFor(db, account.id, installationId), { label, lastSeenAt: nowISO() });
    return { id, installationId };
  };
  // Only the hash of the credential is stored. The plain one exists just in the returned token,
  // such as `vqboard_` followed by the secret, so it must be kept from here.
  const enter = (kind: 'board' | 'night', scope: { boardId: string } | { nightId: string }): Device => {
    const [device, credential] = [aDevice(`My ${kind}`), newSecret()];
    const origin = { organizationId, accountId: account.id, deviceId: device.id, credentialHash: hashOf(credential) };
    db.deviceSessions.insert({ kind, ...origin, ...scope, expiresAt: fromNow(SESSION_KINDS[kind].lasts) });
    return { ...device, token: `vq${kind}_${credential}` };
  };

  // The host calls with the account's access token, not with a device session as boards and phones
  // do.
  const host: Device = { ...aDevice('Host'), token: issueTokens(db, account).access_token };
  db.assignments.insert({ organizationId, deviceId: host.id, mode: 'host' });
  const boards = Array.from({ length: BOARDS }, (_, place): BoardDevice => {
    const label = `Board ${place + 1}`;
    const { id: boardId } = db.boards.insert({ organizationId, label, status: 'active', sortOrder: place });
    const device = enter('board', { boardId });
    db.assignments.insert({ organizationId, deviceId: device.id, mode: 'board', boardId });
    const players = ['Ann', 'Bob'].map(given => {
      const displayName = `${given} ${place + 1}`;
      return db.players.insert({ organizationId, clientId: uuid(), displayName, profile: { realName: given } }).id;
    });
    return { ...device, boardId, players };
  });
  const participantIds = boards.flatMap(board => board.players);
  const nights = Array.from({ length: NIGHTS }, (_, place) => {
    // With 40 nights the first has age 39, which is 273 days back, and the last has age 0, which
    // makes it the open one.
    const age = NIGHTS - 1 - place;
    const updatedAt = fromNow(-7 * age * DAY - MINUTE);
    const night = db.nights.insert({
      organizationId,
      clientId: uuid(),
      name: `Night ${place + 1}`,
      leagueDate: updatedAt.slice(0, 10),
      practiceNight: false,
      status: age ? 'completed' : 'open',
      resultPolicy: 'scorer_confirmed',
      participantIds,
      updatedAt,
    });
    fillNight(db, played, night, boards);
    return night.id;
  });
  // Phones are admitted to one night, the open one, so the nights must exist first.
  const phones = Array.from({ length: PHONES }, () => enter('night', { nightId: nights.at(-1)! }));
  return { organizationId, host, boards, phones };
}

export function fillLeagues(driver: typeof Driver, file: string, count: number) {
  // Comes before anything is played or stored: `makeDocument` in the season file leaves this
  // shared clock on a counted time.
  clock.now = () => Date.now();
  // Played once, and shared by all leagues as templates.
  const played = Array.from({ length: DIFFERENT_MATCHES }, playMatch);
  const db = openDatabase(driver, file);
  const leagues = db.write(() =>
    Array.from({ length: count }, (_, place) => fillLeague(db, played, `League ${place}`)),
  );
  // Closed before the caller starts the service on the folder that holds this file.
  db.close();
  return leagues;
}
