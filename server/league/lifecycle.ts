/** Pausing a night, and the three ways to end it. */
import type { LeagueCall } from '../http/call';
import { refuse } from '../http/refusal';
import type { Db } from '../store/database';
import type { Match, Night } from '../store/records';
import { differs, edit } from '../store/revisions';
import { isReserved } from '../venue/availability';
import { revokeSessions } from '../venue/devices';
import { cancel, changeMatch, isOver, marked, matchViews } from '../venue/matches';
import { nightAnswer, nightOf } from './nights';

const unfinished = (db: Db, night: Night): Match[] =>
  db.matches.all({ nightId: night.id, published: true }).filter(match => !isOver(match));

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

function expectNobodyPlaying(db: Db, matches: Match[]): void {
  const awaitsHost = ({ id, status }: Match) =>
    status === 'awaiting_approval' ||
    (status === 'in_progress' && db.submissions.find({ matchId: id, approvalState: 'rejected' }));
  if (matches.some(awaitsHost)) refuse('resolve_pending_results_first');
  if (matches.some(isReserved)) refuse('finish_or_release_active_matches_first');
}

export const readLifecycle = (call: LeagueCall) => nightAnswer(nightOf(call));

export function changeLifecycle(call: LeagueCall) {
  const { db, body } = call;
  const night = nightOf(call);
  const name = body.oneOf('action', ['pause', 'resume', 'conclude']);
  const action = ACTIONS[name];
  if (!differs<Night>(night, action.night)) return nightAnswer(night);
  const isClosed = name === 'pause' ? night.status !== 'open' : night.concluded || night.status === 'cancelled';
  if (isClosed) refuse('night_closed');
  const outcome = edit(call, db.nights, night, 'lifecycle', action.night);
  if (outcome === 'unchanged') return nightAnswer(night);
  const matches = unfinished(db, night);
  expectNobodyPlaying(db, matches);
  for (const match of matches) action.match(db, match);
  return nightAnswer(night, outcome);
}

/** Accepted results stay. */
function close(call: LeagueCall, night: Night) {
  if (night.status === 'completed') refuse('night_closed');
  const outcome = edit(call, call.db.nights, night, 'lifecycle', { status: 'cancelled', paused: false });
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
  return { ...answer, matches: matchViews(db, db.matches.all({ nightId: night.id, published: true })) };
}
