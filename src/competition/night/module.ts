/** `Vq.Shell.LeagueNight`: a night as callers outside the screens read it, in copies. */

import { clone } from '../../core/json';
import { STATE_VERSION, Vq } from '../../core/root';
import type { NightRecord } from '../../data/records';
import { activeNight } from '../../domain/open-play';
import { Players } from '../../domain/players/module';
import { Modernization } from '../../seams/modernization';
import { fromPlayer } from '../../seams/player-identity';

/**
 * In the functions below, null or nothing at all means the active night.
 */
type Asked = NightRecord | null;

/**
 * Gives the night record itself, with null in place of undefined when none is active. A caller who
 * wants to alter what it gets should take `snapshot`.
 */
const current = (): Asked => activeNight() ?? null;

/**
 * The player list is copied and both objects are frozen, so a reader can't change the night
 * through them. The figures are those of the moment and do not follow later changes.
 */
function summary(asked?: Asked) {
  const night = asked ?? current();
  if (!night) return null;
  const matches = night.matches ?? [];
  // Takes several statuses because some states have two spellings. Matches that are not-started,
  // ready, in_progress and completed count as 2 ready, 1 in progress and 1 completed, with a total
  // of 4. A status that no count names shows up in the total alone.
  const count = (...statuses: string[]) => matches.filter(match => statuses.includes(match.status)).length;
  return Object.freeze({
    id: night.id || null,
    date: night.date || null,
    stage: Number(night.stage) || 1,
    stageCount: night.stagePlans?.length ?? 0,
    playerIds: [...(night.participantIds ?? [])],
    matchCounts: Object.freeze({
      ready: count('not-started', 'ready'),
      inProgress: count('in-progress', 'in_progress'),
      completed: count('completed'),
      cancelled: count('cancelled'),
      total: matches.length,
    }),
  });
}

/**
 * With no night at all the empty object lets both defaults apply, and the answer is an empty list.
 */
function stages(asked?: Asked) {
  const { stagePlans = [], matches = [] } = asked ?? current() ?? {};
  // Matches belong to a stage by number, not by id. Both sides go through Number, so a stage
  // stored as "2" still finds plan 2.
  return stagePlans.map(plan =>
    Object.freeze({
      id: plan.id || null,
      number: Number(plan.number) || 0,
      type: plan.type || null,
      status: plan.status || 'not-started',
      playerIds: [...(plan.participantIds ?? [])],
      winnerId: plan.winnerId || null,
      matchIds: matches.filter(match => Number(match.stage) === Number(plan.number)).map(match => match.id),
    }),
  );
}

const roster = (asked?: Asked) => Players.resolve((asked ?? current())?.participantIds).map(fromPlayer);

const LeagueNight = Object.freeze({
  apiVersion: 1,
  stateVersion: STATE_VERSION,
  authoritative: true,
  owner: 'modernization-ready-league-night-shell',
  current,
  summary,
  stages,
  roster,
  // A full copy, which the caller may change without touching the stored night.
  snapshot: (asked?: Asked) => clone(asked ?? current()),
});

// Adds to the existing Shell object, so its other members stay in place.
Object.assign(Vq.Shell as object, { LeagueNight });
// Registers the same functions a second time under another name, without `current` and `snapshot`.
Modernization.use('leagueNight', {
  provider: 'state11-league-night-shell',
  contractVersion: 1,
  summary,
  stages,
  roster,
});
