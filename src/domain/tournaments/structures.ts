/** Round robins, groups and knockout brackets, as both models of a tournament use them. */
import { uid } from '../../core/clock';
import type { PlayerId } from '../../data/records';
import {
  hasBothSides,
  type KnockoutBracket,
  type TournamentGroup,
  type TournamentMatchSlot,
  type TournamentRound,
} from './records';

type Seat = PlayerId | null;

const newSlot = (prefix: string, a: Seat = null, b: Seat = null): TournamentMatchSlot => ({
  id: uid(`${prefix}m`),
  a,
  b,
  winnerId: null,
});

/** Neighbours meet; when seeded, the first meets the last. Who is left over has an empty seat opposite. */
export function v50PairIds(ids: readonly PlayerId[], seeded = false): [PlayerId, Seat][] {
  const left = [...ids];
  const pairs: [PlayerId, Seat][] = [];
  while (left.length) pairs.push([left.shift()!, (seeded ? left.pop() : left.shift()) ?? null]);
  return pairs;
}

/** The circle method: the first seat stays, the others move on by one after each round. */
export function v35RoundRobin(ids: readonly PlayerId[], prefix = 'rr'): TournamentRound[] {
  const seats: Seat[] = ids.length % 2 ? [...ids, null] : [...ids];
  const rounds: TournamentRound[] = [];
  for (let number = 1; number < seats.length; number += 1) {
    const facing = seats.slice(0, seats.length / 2).map((a, place) => newSlot(prefix, a, seats.at(-1 - place)));
    rounds.push({ number, matches: facing.filter(hasBothSides) });
    seats.splice(1, 0, seats.pop()!);
  }
  return rounds;
}

/** Deals the seeds out and back (A, B, C, C, B, A), so that the groups are equally strong. */
export function v35SplitGroups(ids: readonly PlayerId[], groupCount: number): PlayerId[][] {
  const groupOf = (seed: number) => {
    const place = seed % (2 * groupCount);
    return Math.min(place, 2 * groupCount - 1 - place);
  };
  return Array.from({ length: groupCount }, (_, group) => ids.filter((_id, seed) => groupOf(seed) === group));
}

export const groupName = (index: number): string => `Group ${String.fromCharCode(65 + index)}`;

export const buildGroups = (
  ids: readonly PlayerId[],
  groupCount: number | undefined,
  prefixOf: (number: number) => string,
): TournamentGroup[] =>
  v35SplitGroups(ids, Number(groupCount) || 2).map((playerIds, index) => ({
    name: groupName(index),
    playerIds,
    rounds: v35RoundRobin(playerIds, prefixOf(index + 1)),
  }));

/** Neighbours meet in the first round, so the byes stand at the end of the bracket. */
export function v35BuildKnockout(ids: readonly PlayerId[], prefix = 'ko'): KnockoutBracket {
  const roundCount = Math.ceil(Math.log2(Math.max(2, ids.length)));
  const rounds = Array.from({ length: roundCount }, (_, round) =>
    Array.from({ length: 2 ** (roundCount - 1 - round) }, (_slot, place) =>
      round ? newSlot(prefix) : newSlot(prefix, ids[2 * place], ids[2 * place + 1]),
    ),
  );
  return v35ResolveKnockout({ rounds });
}

/** Whether anybody plays, or may still play, in a match or in one that leads to it. */
export function rcEventBranchHasEntrant(knockout: KnockoutBracket, round: number, place: number): boolean {
  const slot = knockout.rounds[round]?.[place];
  if (!slot) return false;
  if (round === 0) return Boolean(slot.a || slot.b);
  return [2 * place, 2 * place + 1].some(feeder => rcEventBranchHasEntrant(knockout, round - 1, feeder));
}

/** Seats every winner in the next round. Who can get no opponent any more walks over, unless the slot was played. */
export function v35ResolveKnockout<Match extends TournamentMatchSlot>(
  knockout: KnockoutBracket<Match>,
  isPlayed = (_match: Match) => false,
): KnockoutBracket<Match> {
  knockout.rounds?.forEach((slots, round) => {
    const feeders = knockout.rounds[round - 1];
    slots.forEach((slot, place) => {
      if (feeders) {
        slot.a = feeders[2 * place]?.winnerId ?? null;
        slot.b = feeders[2 * place + 1]?.winnerId ?? null;
        if (slot.winnerId !== slot.a && slot.winnerId !== slot.b) slot.winnerId = null;
      }
      if (hasBothSides(slot) || isPlayed(slot)) return;
      const waits = rcEventBranchHasEntrant(knockout, round - 1, slot.a ? 2 * place + 1 : 2 * place);
      slot.winnerId = waits ? null : (slot.a ?? slot.b ?? null);
    });
  });
  return knockout;
}

export const knockoutWinner = (knockout: KnockoutBracket | null | undefined): PlayerId | null =>
  knockout?.rounds?.at(-1)?.[0]?.winnerId ?? null;

export const knockoutRoundName = (round: number, roundCount: number): string =>
  ['Final', 'Semi-finals', 'Quarter-finals'][roundCount - 1 - round] ?? `Round ${round + 1}`;

export const matchesInRounds = <Match>(rounds: readonly TournamentRound<Match>[] | undefined): Match[] =>
  (rounds ?? []).flatMap(round => round.matches ?? []);

export interface TableRow {
  id: PlayerId;
  /** Matches with an opponent, decided or not. */
  p: number;
  w: number;
  seed: number;
}

/** By wins; the better seed breaks a tie. */
export function v50RoundStandings(
  ids: readonly PlayerId[],
  matches: readonly TournamentMatchSlot[],
  seedOrder: readonly PlayerId[] = [],
): TableRow[] {
  const rows = new Map<unknown, TableRow>(ids.map(id => [id, { id, p: 0, w: 0, seed: seedOrder.indexOf(id) }]));
  const count = (id: unknown, column: 'p' | 'w') => {
    const row = rows.get(id);
    if (row) row[column] += 1;
  };
  for (const { a, b, winnerId } of matches.filter(hasBothSides)) {
    count(a, 'p');
    count(b, 'p');
    count(winnerId, 'w');
  }
  return [...rows.values()].sort((one, other) => other.w - one.w || one.seed - other.seed);
}

export const v35GroupStanding = (group: TournamentGroup, seedOrder?: readonly PlayerId[]): TableRow[] =>
  v50RoundStandings(group.playerIds ?? [], matchesInRounds(group.rounds), seedOrder);

/** The winners from the first group to the last, the runners-up from the last to the first, and so on. */
export function groupQualifiers(
  groups: readonly TournamentGroup[] | undefined,
  perGroup: number | undefined,
  seedOrder?: readonly PlayerId[],
): PlayerId[] {
  const tables = (groups ?? []).map(group => v35GroupStanding(group, seedOrder));
  return Array.from({ length: Math.max(1, Number(perGroup) || 1) }, (_, place) => {
    const ids = tables.flatMap(table => table[place]?.id ?? []);
    return place % 2 ? ids.reverse() : ids;
  }).flat();
}
