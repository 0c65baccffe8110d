/** Pausing a night, the three ways to end it, and taking up again one that was concluded. */
import { uuid } from '../../src/core/clock';
import { listOf, recordsIn } from '../../src/core/json';
import { matchTitle } from '../../src/domain/games/labels/match';
import type { LeagueCall } from '../http/call';
import { refuse } from '../http/refusal';
import type { Db } from '../store/database';
import type { Match, Night } from '../store/records';
import { differs, edit } from '../store/revisions';
import { isReserved } from '../venue/availability';
import { revokeSessions } from '../venue/devices';
import { cancel, changeMatch, isOver, marked, matchViews } from '../venue/matches';
import { configurationOf } from './configuration';
import { nightAnswer, nightOf } from './nights';
import { asOnDevice } from './recognition';

/**
 * The filter runs afresh on each call and returns a new array, so a caller may cancel or change
 * matches while walking the result. Unpublished matches are left out, so no action touches them.
 */
const unfinished = (db: Db, night: Night): Match[] =>
  db.matches.all({ nightId: night.id, published: true }).filter(match => !isOver(match));

/** The boards of a paused night know it by its matches. */
export function markPaused(db: Db, night: Night): void {
  for (const match of unfinished(db, night)) {
    const matchConfig = marked(match, night.paused ? { nightPaused: true } : {});
    if (differs<Match>(match, { matchConfig })) changeMatch(db, match, { matchConfig });
  }
}

/**
 * Each action pairs the fields laid on the night with what is done to each unfinished match. The
 * night part also tells changeLifecycle whether there is anything to do: a night that already has
 * these values is answered as unchanged.
 */
const ACTIONS = {
  pause: {
    night: { paused: true },
    match: (db, match) => changeMatch(db, match, { matchConfig: marked(match, { nightPaused: true }) }),
  },
  resume: {
    night: { paused: false, concluded: false },
    match: (db, match) => changeMatch(db, match, { matchConfig: marked(match) }),
  },
  conclude: {
    night: { paused: false, concluded: true, status: 'completed' },
    match: (db, match) => cancel(db, match, { matchConfig: marked(match, { notPlayed: true }) }),
  },
} satisfies Record<string, { night: Partial<Night>; match(db: Db, match: Match): void }>;

/**
 * Two refusals in order: one for results the host must still decide, then one for reserved
 * matches. A match in progress counts for the first only when one of its submissions was rejected;
 * otherwise it is left to the isReserved test.
 */
function expectNobodyPlaying(db: Db, matches: Match[]): void {
  const awaitsHost = ({ id, status }: Match) =>
    status === 'awaiting_approval' ||
    (status === 'in_progress' && db.submissions.find({ matchId: id, approvalState: 'rejected' }));
  if (matches.some(awaitsHost)) refuse('resolve_pending_results_first');
  if (matches.some(isReserved)) refuse('finish_or_release_active_matches_first');
}

/**
 * What was not played stays so when the night is taken up again. A device may have slept through its end, and would offer
 * the matches that nobody was offered before.
 */
function cancelUnoffered({ db, organizationId }: LeagueCall, night: Night): void {
  // Unpublished matches are read too, so a match that was never published still counts as known
  // and is not added a second time.
  const held = db.matches.all({ nightId: night.id });
  const known = new Set(held.map(match => asOnDevice(db, match).localMatchId));
  const { matches, stagePlans, eventKey } = configurationOf(db, night.id) ?? {};
  // A Golf stage is offered as one match.
  const golf = recordsIn(stagePlans)
    .filter(({ type, number }) => type === 'golf' && !held.some(match => match.stageNumber === number))
    .map(({ number, participantIds }) => ({
      ...{ id: `${eventKey}:golf:${number}`, type: 'golf', stage: number },
      playerIds: participantIds,
    }));
  // With the event key E, golf stage 3 becomes the template E:golf:3, and only if the night holds
  // no match of stage 3.
  for (const template of [...recordsIn(matches), ...golf]) {
    const participantIds = listOf<string>(template.playerIds);
    // One player who is not of this league rules out the whole template; an empty list passes,
    // since every is true for it.
    const isOurs = participantIds.every(id => db.players.find({ id, organizationId }));
    if (typeof template.id !== 'string' || known.has(template.id) || !isOurs) continue;
    db.matches.insert({
      organizationId,
      clientId: uuid(),
      published: true,
      nightId: night.id,
      eventType: 'league',
      eventKey: String(eventKey),
      stageNumber: Number(template.stage),
      localMatchId: template.id,
      gameType: template.type === 'golf' ? 'golf' : matchTitle(template),
      participantIds,
      matchConfig: { localMatchId: template.id, template, notPlayed: true },
      status: 'cancelled',
    });
  }
}

export const readLifecycle = (call: LeagueCall) => nightAnswer(nightOf(call));

export function changeLifecycle(call: LeagueCall) {
  const { db, body } = call;
  const night = nightOf(call);
  const name = body.oneOf('action', ['pause', 'resume', 'conclude']);
  const action = ACTIONS[name];
  // Tested before the refusal below, so concluding a concluded night a second time is answered as
  // unchanged, not refused.
  if (!differs<Night>(night, action.night)) return nightAnswer(night);
  if (night.status === 'cancelled' || (name === 'pause' && night.status !== 'open')) refuse('night_closed');
  // Nothing else opens a concluded night: a tablet that has slept through its end still takes it for open.
  const reopens = name === 'resume' && night.concluded;
  // Spreading false adds nothing, so resuming a night that was merely paused leaves its status
  // alone; a concluded one goes from completed back to open.
  const outcome = edit(call, db.nights, night, 'lifecycle', { ...action.night, ...(reopens && { status: 'open' }) });
  if (outcome === 'unchanged') return nightAnswer(night);
  if (reopens) cancelUnoffered(call, night);
  const matches = unfinished(db, night);
  // Holds for pausing and resuming as well as concluding, and comes before the loop, so no action
  // is applied to a match while another is still in play.
  expectNobodyPlaying(db, matches);
  for (const match of matches) action.match(db, match);
  return nightAnswer(night, outcome);
}

/** Accepted results stay. */
function close(call: LeagueCall, night: Night) {
  if (night.status === 'completed') refuse('night_closed');
  const outcome = edit(call, call.db.nights, night, 'lifecycle', { status: 'cancelled', paused: false });
  // Goes by the night and not by the outcome: a night cancelled earlier passes the test above too,
  // and whatever is still unfinished in it is cancelled then.
  if (night.status === 'cancelled') for (const match of unfinished(call.db, night)) cancel(call.db, match);
  return nightAnswer(night, outcome);
}

export function cancelNight(call: LeagueCall) {
  const night = nightOf(call);
  if (unfinished(call.db, night).some(match => match.status !== 'ready')) refuse('league_night_has_live_match');
  return close(call, night);
}

/** Ends the night whoever is playing, and its phones' sessions with it. */
export function clearNight(call: LeagueCall) {
  const { db, body, organizationId } = call;
  const night = nightOf(call);
  body.confirmation('confirmClear');
  const answer = close(call, night);
  if (night.status === 'cancelled') revokeSessions(db, { organizationId, nightId: night.id });
  // Read after close, so the matches just cancelled are listed as they are now.
  return { ...answer, matches: matchViews(db, db.matches.all({ nightId: night.id, published: true })) };
}
