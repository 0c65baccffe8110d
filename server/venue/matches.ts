/** A match's record: how it is found, shown and changed, and which device may see it. */
import { isRecord, type JsonRecord } from '../../src/core/json';
import { opposing } from '../../src/domain/sides/sides';
import { outOfScope } from '../accounts/callers';
import { type LeagueCall, lookUp } from '../http/call';
import { configurationOf, nightScheduling } from '../league/configuration';
import { HELD } from '../league/current';
import type { Db } from '../store/database';
import type { DeviceSession, HostedEvent, Match } from '../store/records';
import { revise } from '../store/revisions';

const TOURNAMENT_KEY = 'tournament:';

export const eventKeyOf = (event: HostedEvent): string => TOURNAMENT_KEY + event.localId;

/**
 * Undoes eventKeyOf: 'tournament:abc' is looked up as localId 'abc' within the organization. A
 * null key, or one without the prefix, gives undefined and no query.
 */
export function hostedEventOf(db: Db, { organizationId, eventKey }: Pick<Match, 'organizationId' | 'eventKey'>) {
  if (!eventKey?.startsWith(TOURNAMENT_KEY)) return undefined;
  return db.events.find({ organizationId, localId: eventKey.slice(TOURNAMENT_KEY.length) });
}

/**
 * A match awaiting approval is not over; expectUnfinished refuses that status separately.
 */
export const isOver = ({ status }: Match): boolean => status === 'completed' || status === 'cancelled';

export const heldMatches = (db: Db, organizationId: string): Match[] =>
  db.matches.select(`organizationId = ? AND ${HELD}`, organizationId);

/** The published matches of the same night or tournament, this one among them. */
export const matchesOfSameEvent = (db: Db, { organizationId, nightId, eventKey }: Match): Match[] =>
  db.matches.all(nightId ? { nightId, published: true } : { organizationId, eventKey, published: true });

/**
 * Callers can read fields off the result without a check, as a missing or malformed template
 * becomes an empty object.
 */
export const templateOf = ({ matchConfig }: Match): JsonRecord =>
  isRecord(matchConfig?.template) ? matchConfig.template : {};

/** By name, with those who play together in one: "A & B". */
export const opponentsIn = (db: Db, match: Match): string[] =>
  opposing(match.participantIds, templateOf(match)).map(ids =>
    ids.map(id => db.players.find({ id })!.displayName).join(' & '),
  );

export const matchOf = (call: LeagueCall, id = call.params.match): Match =>
  lookUp(call, call.db.matches, id, 'match_not_found');

/** The matches of a phone's night or event; of a pickup phone its own, the newest first. */
export function matchesInSight(db: Db, { kind, organizationId, deviceId, nightId, eventId }: DeviceSession): Match[] {
  if (kind === 'night') return db.matches.all({ organizationId, nightId, published: true });
  if (kind === 'pickup') {
    // Unlike the other two kinds, this does not ask whether a match is published; ownership alone
    // counts.
    const own = db.matches.select(
      'organizationId = ? AND ownerId = ? ORDER BY updatedAt DESC',
      organizationId,
      deviceId,
    );
    // The sort is stable, so it only moves finished matches behind the others, and each group
    // stays newest first. Finished, ready, finished becomes ready, finished, finished.
    return own.sort((a, b) => Number(isOver(a)) - Number(isOver(b)));
  }
  return db.matches.all({ organizationId, eventKey: eventKeyOf(db.events.find({ id: eventId! })!), published: true });
}

export function matchInSight(call: LeagueCall): Match {
  const { db, session } = call;
  const match = matchOf(call);
  // A call without a session, and a board's tablet, may reach whatever matchOf finds; phones are
  // held to what they can see.
  if (!session || session.kind === 'board') return match;
  return matchesInSight(db, session).some(({ id }) => id === match.id) ? match : outOfScope(session);
}

/**
 * Attempts that were given up count as well, since givenUp is not looked at. A scorer who releases
 * a match twice is still known.
 */
export const hasAttempted = (db: Db, matchId: string, deviceId: string | null): boolean =>
  Boolean(db.attempts.find({ matchId, deviceId: deviceId ?? '' }));

export const matchSummary = (match: Match) => ({
  id: match.id,
  matchId: match.id,
  clientMatchId: match.clientId,
  revision: match.revision,
  status: match.status,
  leagueNightId: match.nightId,
  eventType: match.eventType,
  eventKey: match.eventKey,
  stageNumber: match.stageNumber,
  gameType: match.gameType,
  participantIds: match.participantIds,
  boardId: match.boardId,
  scoringOwnerDeviceId: match.ownerId,
  startedAt: match.startedAt,
  completedAt: match.completedAt,
  updatedAt: match.updatedAt,
});

export function matchViews(db: Db, matches: Match[]) {
  // Each night's configuration is read once, however many matches share it: thirty matches of two
  // nights need two lookups.
  const nightIds = [...new Set(matches.map(match => match.nightId))];
  const rules = new Map(nightIds.map(id => [id, nightScheduling(configurationOf(db, id))]));
  return matches.map(match => {
    const scheduling = rules.get(match.nightId);
    // The night's scheduling is laid over a copy of the configuration, so it reaches the device
    // without being stored in the match.
    return {
      ...matchSummary(match),
      matchConfig: scheduling ? { ...match.matchConfig, nightScheduling: scheduling } : match.matchConfig,
      progressPayload: match.progressPayload,
      progressRevision: match.progressRevision,
    };
  });
}

/** For a device that sees one event alone, with the players that matches of the host's other events keep busy. */
export function viewsOfOneEvent(db: Db, matches: Match[]) {
  // The matches must all belong to one organization, because the first one decides where to
  // search. With players A and B in a seen match, and A also in a held match outside the list, the
  // view gets busyElsewhere with A alone. An empty list needs no search.
  const seen = new Set(matches.map(({ id }) => id));
  const elsewhere = matches[0] ? heldMatches(db, matches[0].organizationId).filter(({ id }) => !seen.has(id)) : [];
  const busy = new Set(elsewhere.flatMap(match => match.participantIds));
  return matchViews(db, matches).map(view => {
    const busyElsewhere = view.participantIds.filter(id => busy.has(id));
    // The field is left out when nobody is busy, not sent as an empty list.
    return busyElsewhere.length ? { ...view, busyElsewhere } : view;
  });
}

export const matchAnswer = (db: Db, match: Match, syncOutcome = 'updated') => ({
  match: { ...matchViews(db, [match])[0]!, syncOutcome },
});

/** Nobody's, and without a trace of the last attempt. */
export const FREE = {
  status: 'ready',
  ownerId: null,
  boardId: null,
  attemptRevision: null,
  resultPolicy: null,
  progressPayload: null,
  startedAt: null,
} as const;

/**
 * The null comes first so that a stamp among the changes can replace it. A change without a stamp
 * wipes the old one, and a request from before it no longer passes for a repeat.
 */
export const changeMatch = (db: Db, match: Match, changes: Partial<Match>): Match =>
  revise(db.matches, match, { lastChange: null, ...changes });

/** Its configuration with the marks of its night as given, and no others. */
export function marked({ matchConfig }: Match, marks: { nightPaused?: true; notPlayed?: true } = {}): JsonRecord {
  // The stored configuration is copied, not altered; if there is none, the result is just the
  // marks.
  const { nightPaused: _paused, ...rest } = matchConfig ?? {};
  return { ...rest, ...marks };
}

/** A score that waited for the host is kept as evidence. */
export function supersedeWaiting(db: Db, match: Match): void {
  // Clearing approvalState takes the submission out of those that wait for the host, while its
  // record stays.
  for (const waiting of db.submissions.all({ matchId: match.id, approvalState: 'awaiting_approval' })) {
    revise(db.submissions, waiting, { approvalState: null, deliveryState: 'superseded' });
  }
}

export function cancel(db: Db, match: Match, changes: Partial<Match> = {}): Match {
  supersedeWaiting(db, match);
  // FREE brings status 'ready', so 'cancelled' has to follow it. The caller's changes come last,
  // which lets the stamp of cancelMatch replace the null that changeMatch starts with.
  return changeMatch(db, match, { ...FREE, status: 'cancelled', matchConfig: marked(match), ...changes });
}
