/**
 * Devices store whatever is listed for them, with whole matches inside. So only those events are listed that are open
 * or were changed in the last 14 days.
 */
import type { Db } from '../store/database';
import type { DeviceSession, HostedEvent, Match, Night } from '../store/records';
import { DAY, fromNow } from '../store/times';

/** A match that keeps its players and its device busy. It stays in sight, so that the host can free it. */
export const HELD = `(published AND status NOT IN ('completed', 'cancelled')
  AND (status != 'ready' OR ownerId IS NOT NULL OR boardId IS NOT NULL))`;

const since = () => fromNow(-14 * DAY);

export const currentNights = (db: Db, organizationId: string): Night[] =>
  db.nights.select(
    `organizationId = ? AND (status = 'open' OR updatedAt > ?
      OR id IN (SELECT nightId FROM matches WHERE organizationId = ? AND (updatedAt > ? OR ${HELD}))) ORDER BY rowid`,
    organizationId,
    since(),
    organizationId,
    since(),
  );

export const currentTournaments = (db: Db, organizationId: string): HostedEvent[] =>
  db.events.select(`organizationId = ? AND (status = 'open' OR updatedAt > ?) ORDER BY rowid`, organizationId, since());

/** An event that is no night is open while it has a match to finish, or while it is hosted and not over. */
function currentEventKeys(db: Db, organizationId: string): Set<string | null> {
  const stirring = db.matches.select(
    `organizationId = ? AND nightId IS NULL AND (updatedAt > ? OR status NOT IN ('completed', 'cancelled')
      OR eventKey IN (SELECT 'tournament:' || localId FROM events
        WHERE organizationId = ? AND (status = 'open' OR updatedAt > ?))) ORDER BY rowid`,
    organizationId,
    since(),
    organizationId,
    since(),
  );
  return new Set(stirring.map(match => match.eventKey));
}

export const currentMatches = (db: Db, organizationId: string): Match[] =>
  db.kept(organizationId, 'current matches', () => [
    ...currentNights(db, organizationId).flatMap(night => db.matches.all({ nightId: night.id })),
    ...[...currentEventKeys(db, organizationId)].flatMap(eventKey =>
      db.matches.all({ organizationId, eventKey, nightId: null }),
    ),
  ]);

/** A phone that was removed sees no more than what it may still have to deliver. */
export const matchesOwedBy = (db: Db, { organizationId, deviceId }: DeviceSession): Match[] =>
  db.matches.select(
    `organizationId = ? AND published AND id IN (SELECT matchId FROM attempts WHERE deviceId = ? AND NOT givenUp)
      AND id NOT IN (SELECT matchId FROM submissions WHERE deviceId = ? AND approvalState IS NOT 'rejected')`,
    organizationId,
    deviceId,
    deviceId,
  );
