import type { MatchRecord } from '../../data/records';
import { x01Engine } from './engine';

const VISITS_AHEAD = 6;

/** The team 1001 of a scoresheet: once a side has scored in six visits of the leg, the other needs no double to open. */
export function vq46AutoOpen(match: MatchRecord): void {
  if (!match.vq46Sheet || match.type !== '1001' || !match.engine?.teamMode) return;
  const { opened, visits, legNumber } = x01Engine(match);
  const scored = visits.filter(visit => visit.legNumber === legNumber && visit.pointsScored > 0 && !visit.bust);
  const sides = Object.keys(opened);
  const isAhead = (side: string) =>
    opened[side] && scored.filter(visit => visit.sideId === side).length >= VISITS_AHEAD;
  if (sides.some(isAhead)) for (const side of sides) opened[side] = true;
}
