/** The host's device runs a tournament and sends it here whole, whenever a result or its structure changes. */
import { wordsOf } from '../../src/domain/tournaments/view/words';
import { type LeagueCall, lookUp } from '../http/call';
import { Fields, invalid } from '../http/fields';
import { refuse } from '../http/refusal';
import { playerOf } from '../league/players';
import type { Db } from '../store/database';
import { keptId } from '../store/put-back';
import type { EventStatus, HostedEvent, RosterEntry } from '../store/records';
import { edit, expectOwnRevision, expectRevision, revise } from '../store/revisions';
import { cancel, isOver } from '../venue/matches';
import { isDrawn } from './draw';
import { eventView, liveView, matchesOfEvent } from './view';

export const eventOf = (call: LeagueCall): HostedEvent =>
  lookUp(call, call.db.events, call.params.event, 'event_not_found');

/** By name: in the order in which they were sent they might be the draw. */
const rosterIn = (call: LeagueCall): RosterEntry[] =>
  call.body
    .records('roster')
    .map(entry => new Fields(entry))
    .map(entry => ({
      id: entry.text('id'),
      displayName: entry.text('displayName'),
      organizationPlayerId: playerOf(call, entry.uuid('organizationPlayerId')).id,
    }))
    .sort((a, b) => a.displayName.localeCompare(b.displayName) || a.id.localeCompare(b.id));

type Told = Pick<HostedEvent, 'tournament' | 'roster'>;

/** What could not be shown once the draw is complete is refused now, not found out by every viewer. */
function expectShowable(told: Told): void {
  try {
    eventView({ ...told, status: 'open', revealed: Number.MAX_SAFE_INTEGER } as HostedEvent);
  } catch {
    invalid('tournament');
  }
}

function answer(db: Db, event: HostedEvent) {
  if (event.status === 'cancelled') {
    for (const match of matchesOfEvent(db, event)) if (!isOver(match)) cancel(db, match);
  }
  return { event: eventView(event) };
}

const saysTheSame = (known: Told, told: Told): boolean =>
  wordsOf(known.tournament, known.roster) === wordsOf(told.tournament, told.roster);

/** Whoever has told of it last leads it on, also with what was known. */
function takeNews(call: LeagueCall, event: HostedEvent, news: Partial<HostedEvent>): void {
  const { db, deviceId } = call;
  const isKnown = edit(call, db.events, event, 'snapshot', news) === 'unchanged';
  if (isKnown && deviceId && deviceId !== event.authorId) {
    db.events.update(event, { authorId: deviceId, authorSince: event.revision });
  }
}

export function publishTournament(call: LeagueCall) {
  const { db, body, organizationId, account, deviceId } = call;
  const tournament = body.record('tournament');
  const told = new Fields(tournament);
  const localId = told.text('id');
  told.text('name');
  if (!Array.isArray(tournament.seedOrder)) invalid('seedOrder');
  const known = db.events.find({ organizationId, localId });
  const toldStatus = (['completed', 'cancelled'] as const).find(status => status === tournament.status) ?? 'open';
  const status: EventStatus = known?.status === 'cancelled' ? 'cancelled' : toldStatus;
  // What an older copy of the data lacks comes back with all that its host has revealed.
  const revealed = Math.max(known?.revealed ?? 0, body.has('revealed') ? body.revision('revealed') : 0);
  const details = { tournament, roster: rosterIn(call) };
  expectShowable(details);
  if (known) takeNews(call, known, { ...(!saysTheSame(known, details) && details), status, revealed });
  const event =
    known ??
    db.events.insert({
      ...keptId(call, db.events, 'eventId'),
      organizationId,
      localId,
      creatorId: account.id,
      authorId: deviceId,
      ...details,
      status,
      revealed,
    });
  return answer(db, event);
}

/** Like the cancelling, it may come from another of the host's devices. The one that runs the tournament stays its author. */
export function revealPlace(call: LeagueCall) {
  const event = eventOf(call);
  const revealedFrom = call.body.revision();
  if (revealedFrom !== event.revealedFrom && !isDrawn(event)) {
    if (event.status === 'cancelled') refuse('event_closed');
    // Unlike a snapshot, a reveal is a step: an old one must not be taken a second time.
    expectRevision(call, event);
    revise(call.db.events, event, { revealed: event.revealed + 1, revealedFrom });
  }
  return answer(call.db, event);
}

export function cancelTournament(call: LeagueCall) {
  const event = eventOf(call);
  if (event.status === 'completed') refuse('event_closed');
  if (event.status !== 'cancelled') {
    expectOwnRevision(call, event);
    revise(call.db.events, event, { status: 'cancelled' });
  }
  return answer(call.db, event);
}

export const readTournament = (call: LeagueCall) => liveView(call.db, eventOf(call), true);

/** For another device of the host that is to lead it on. */
export function readRecord(call: LeagueCall) {
  const event = eventOf(call);
  return { event: eventView(event), tournament: event.tournament };
}

export const listTournaments = ({ db, organizationId }: LeagueCall) => ({
  events: db.events
    .all({ organizationId })
    .reverse()
    .map(({ id, localId, status, tournament }) => ({ eventId: id, localId, name: tournament.name, status })),
});
