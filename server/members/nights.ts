/** The nights of an account's leagues: their list, their statistics, and entering an open one. */
import { newSecret } from '../accounts/secrets';
import { letIntoNight } from '../codes/joining';
import type { Call } from '../http/call';
import { refuse } from '../http/refusal';
import { dashboardOf, resultsOf } from '../league/tables';
import type { Db } from '../store/database';
import type { Match, Night } from '../store/records';
import { opponentsIn } from '../venue/matches';

/** Newest first. */
export function listOwnNights({ db, account }: Call) {
  // Goes by membership and not by player, so a host without a player of their own sees the
  // league's nights as well.
  const leagues = db.memberships
    .all({ accountId: account.id })
    .map(({ organizationId }) => db.organizations.find({ id: organizationId })!);
  // Nights are sorted within their league, and the leagues follow one another. Of two nights on
  // one date, the one added last comes first.
  return {
    leagues: leagues.map(({ id, name }) => ({ id, name })),
    leagueNights: leagues
      .flatMap(({ id }) => db.nights.select('organizationId = ? ORDER BY leagueDate DESC, rowid DESC', id))
      .map(({ id, organizationId, name, leagueDate, status }) => ({ id, organizationId, name, leagueDate, status })),
  };
}

/** A night of another league is as good as unknown. */
function ownNight({ db, account, params }: Call): Night {
  // A night that does not exist and one of a foreign league end in the same refusal, so the answer
  // does not tell which ids are in use.
  const night = db.nights.find({ id: params.night });
  const belongs = night && db.memberships.find({ accountId: account.id, organizationId: night.organizationId });
  return belongs ? night : refuse('league_night_not_found');
}

/** The game, and each opponent as one name. */
const fixtureOf = (db: Db, match: Match) => ({
  gameType: match.gameType,
  players: opponentsIn(db, match).map(name => ({ name })),
});

/**
 * Each result must still have its match and its submission, or this throws. `players` holds the
 * opponents' names, with a team as one, while `participantIds` lists every single player.
 */
const historyOf = (db: Db, night: Night) =>
  resultsOf(db, night).map(({ matchId, submissionId, players }) => ({
    date: night.leagueDate,
    ...fixtureOf(db, db.matches.find({ id: matchId })!),
    participantIds: players.map(player => player.playerId),
    winnerId: db.submissions.find({ id: submissionId })!.winnerId,
    // A team match has no one winner.
    winnerIds: players.filter(player => player.won).map(player => player.playerId),
  }));

export function nightStatistics(call: Call) {
  const { db } = call;
  const night = ownNight(call);
  const nameOf = (id: string) => db.players.find({ id })!.displayName;
  const history = historyOf(db, night);
  // Whoever has a result stays in the list even when no longer among the participants. The set
  // keeps each player once, participants first.
  const everybody = new Set([...night.participantIds, ...history.flatMap(match => match.participantIds)]);
  // Matches of equal stage keep the order in which they were stored. Finished and cancelled ones
  // have another status and drop out.
  const toPlay = "nightId = ? AND status IN ('ready', 'in_progress') ORDER BY stageNumber, rowid";
  return {
    league: { name: db.organizations.find({ id: night.organizationId })!.name },
    night: { name: night.name, date: night.leagueDate, status: night.status },
    ...dashboardOf(db, night),
    upcoming: db.matches.select(toPlay, night.id).map(match => ({
      stageNumber: match.stageNumber,
      ...fixtureOf(db, match),
    })),
    history,
    participants: [...everybody].map(id => ({ id, displayName: nameOf(id) })),
  };
}

/** Entering again gives a new credential, and ends the device's earlier one. */
export function enterNight(call: Call) {
  const { db, account } = call;
  const night = ownNight(call);
  const { id, organizationId } = night;
  // An archived player is not found, so the account is refused like one without a player.
  const player = db.players.find({ organizationId, accountId: account.id, status: 'active' });
  // Belonging to the league is not enough: the account's player must take part in this night. A
  // host without a player is turned away too.
  if (!player || !night.participantIds.includes(player.id)) refuse('participant_required');
  // Made here and handed on to `letIntoNight`. The answer has to carry it, since the device needs
  // it for its later requests.
  const credential = newSecret();
  return { ...letIntoNight(call, { id, organizationId, accountId: account.id, credential }, night), credential };
}
