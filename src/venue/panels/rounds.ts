/** Which shared matches may be played now, and why another has to wait. Host, boards and phones go by the same rules. */
import { nameOf } from '../../data/document';
import type { Id } from '../../data/records';
import { type SchedulingRow, type SchedulingVerdict, VqNightScheduling } from '../../domain/nights/scheduling';
import { isUnplayedOrRunning, type VenueMatch, venuePlaces } from '../../domain/nights/shared-night';
import { m22CanonicalPlayerToLocal } from '../local-records';
import { isClosedNight } from '../nights/overdue';
import { m22Remote, m22RemoteByLocal, m22Terminal, matchesOfEvent, type VenueView } from '../record';

/**
 * A missing stage and stage 0 both count as stage 1.
 */
const stageOf = (match: VenueMatch) => match.stageNumber || 1;

const rowOf = (match: VenueMatch): SchedulingRow => ({
  id: match.id,
  stage: stageOf(match),
  status: match.status,
  players: match.participantIds,
  owner: match.scoringOwnerDeviceId,
  board: match.boardId,
  reserved: match.matchConfig?.dispatchDeviceId,
});

/**
 * Matches without an event key are grouped together, since undefined equals undefined.
 */
const sameEvent = (view: VenueView, { eventKey }: VenueMatch) => view.matches.filter(one => one.eventKey === eventKey);

/**
 * One match whose rules allow overlap is enough to set them for the whole event; the first such
 * rules win.
 */
const overlapRules = (matches: VenueMatch[]) =>
  matches.map(match => match.matchConfig?.nightScheduling).find(rules => rules?.allowStageOverlap);

/**
 * Without overlap rules the verdict is ok, and the stage order is then kept by `isInRound` alone.
 * The rules are spread first, so that `matches` and `match` from here take precedence.
 */
function vq120RemoteEligibility(view: VenueView, match: VenueMatch): SchedulingVerdict {
  const matches = sameEvent(view, match);
  const rules = overlapRules(matches);
  return rules
    ? VqNightScheduling.evaluate({ ...rules, matches: matches.map(rowOf), match: rowOf(match) })
    : { ok: true };
}

/** The other matches, of any event, that hold their players. */
const holding = (matches: VenueMatch[], match: VenueMatch) =>
  matches.filter(other => other.id !== match.id && VqNightScheduling.held({ ...rowOf(other), reserved: null }));

const plays = (sharedId: string) => (match: VenueMatch) => match.participantIds?.includes(sharedId);

/** Those whom the match has to wait for. */
export function busyPlayers(matches: VenueMatch[], match: VenueMatch): Id[] {
  const others = holding(matches, match);
  // Players of A vs B come out as [A] if another held match has A, or if `busyElsewhere` names A
  // though no listed match does. The set drops duplicates, and missing participants give an empty
  // list.
  return [...new Set(match.participantIds)].filter(id => match.busyElsewhere?.includes(id) || others.some(plays(id)));
}

// The hook gets a local match. One without a shared counterpart is not held up.
venuePlaces.isHeldUp = ({ id }) => {
  const shared = m22RemoteByLocal(id);
  return shared !== null && busyPlayers(m22Remote().matches, shared).length > 0;
};

/**
 * A match without participants is never in conflict, whatever the scheduling verdict.
 */
export const vq51PlayerConflict = (view: VenueView, match: VenueMatch): boolean =>
  Boolean(match.participantIds?.length) &&
  (!vq120RemoteEligibility(view, match).ok || busyPlayers(view.matches, match).length > 0);

const WAITS: Record<string, string> = {
  boards_busy: 'All boards are busy. Waiting for a match result.',
  earlier_match_ready: 'An earlier-stage match is ready. Play it first.',
};

/**
 * A scheduling reason with its own sentence goes before the busy players; any other reason gives
 * way to their names. A player with no local counterpart is called "A player".
 */
export function vq51BusyPlayerMessage(view: VenueView, match: VenueMatch): string {
  const verdict = vq120RemoteEligibility(view, match);
  const busy = busyPlayers(view.matches, match).map(m22CanonicalPlayerToLocal);
  return (
    (!verdict.ok && WAITS[verdict.reason]) ||
    busy.map(id => `${id ? nameOf(id) : 'A player'} is currently in a match.`).join(' ')
  );
}

/**
 * The lowest stage that still has an open match. With stage 1 finished and stages 2 and 3 open it
 * is 2; with all finished it is 3, the highest; with no matches it is 1.
 */
function currentStage(matches: VenueMatch[]): number {
  const open = matches.filter(match => !m22Terminal(match.status));
  return open.length ? Math.min(...open.map(stageOf)) : Math.max(1, ...matches.map(stageOf));
}

/** Its groups have been corrected, and nobody can say yet who plays it. */
const awaitsPlayers = ({ status, matchConfig }: VenueMatch) => status === 'ready' && matchConfig?.awaitsFinalists;

/** Whether players still have to come to a board for it. What else is open is the host's. */
export const isLeftToPlay = (match: VenueMatch): boolean => isUnplayedOrRunning(match) && !awaitsPlayers(match);

export function isInRound(view: VenueView, match: VenueMatch): boolean {
  if (awaitsPlayers(match)) return false;
  if (match.status === 'in_progress' || match.status === 'awaiting_approval') return true;
  const event = sameEvent(view, match);
  const ahead = stageOf(match) - currentStage(event);
  // With stage 2 current, a stage 3 match is in the round only if overlap is allowed and its
  // verdict is ok, and a stage 4 match is not. Finished matches of the current stage are let
  // through as well, so callers that want playable ones must filter.
  return ahead === 0 || (ahead === 1 && Boolean(overlapRules(event)) && vq120RemoteEligibility(view, match).ok);
}

const roundOf = (match: VenueMatch) => Number(match.matchConfig?.template?.round) || 0;

/**
 * With `allNights` the event key is ignored and only ready matches of nights not closed are taken.
 * The id settles ties, so the order stays the same between draws. `filter` makes a new array, so
 * sorting leaves the view's own list alone.
 */
export function vq37RoundMatches(view: VenueView, eventKey?: string | null, allNights = false): VenueMatch[] {
  const source = allNights
    ? view.matches.filter(match => match.status === 'ready' && !isClosedNight(match.leagueNightId))
    : matchesOfEvent(view, eventKey);
  return source
    .filter(match => isInRound(view, match))
    .sort((a, b) => stageOf(a) - stageOf(b) || roundOf(a) - roundOf(b) || a.id.localeCompare(b.id));
}

/**
 * The stage is judged over the whole event of the night's first match, and only then is the list
 * narrowed to the night. A night without matches gives an empty list.
 */
export function roundOfNight(view: VenueView, nightId: unknown): VenueMatch[] {
  const isOfNight = (match: VenueMatch) => match.leagueNightId === nightId;
  const first = view.matches.find(isOfNight);
  return first ? vq37RoundMatches(view, first.eventKey).filter(isOfNight) : [];
}

/**
 * One paused match is enough to count the whole list as paused.
 */
export const isPausedIn = (matches: VenueMatch[]): boolean => matches.some(match => match.matchConfig?.nightPaused);
