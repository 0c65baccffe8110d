/** Tournaments of the older model: one structure, decided by tapping winners. No new ones are made. */
import { nowISO, shuffled } from '../../core/clock';
import type { Id, PlayerId, TournamentRecord } from '../../data/records';
import { v47TournamentMatches } from './matches';
import { seatedIds, type TournamentMatchSlot, type TournamentStage } from './records';
import {
  buildGroups,
  groupQualifiers,
  knockoutWinner,
  matchesInRounds,
  v35BuildKnockout,
  v35ResolveKnockout,
  v35RoundRobin,
} from './structures';

/**
 * True for an empty list too, so a caller for whom no matches means unfinished has to check the
 * length itself.
 */
const allDecided = (matches: readonly TournamentMatchSlot[]) => matches.every(match => match.winnerId);
const groupMatches = ({ groups }: TournamentRecord) => (groups ?? []).flatMap(group => matchesInRounds(group.rounds));

export const v35GroupComplete = (tournament: TournamentRecord): boolean => allDecided(groupMatches(tournament));

/** False while a match of the groups is undecided. */
export function v35BuildGroupKnockout(tournament: TournamentRecord): boolean {
  // The tables are final only when each group match has a winner, so until then `knockout` is left
  // as it was.
  if (!v35GroupComplete(tournament)) return false;
  const { groups, qualifiers, seedOrder } = tournament;
  tournament.knockout = v35BuildKnockout(groupQualifiers(groups, qualifiers, seedOrder), 'gko');
  return true;
}

/**
 * Any format but `knockout` becomes a round robin and is recorded as one, which `stageFinished`
 * relies on. The prefix keeps stages apart: index 1 gives `s2ko` or `s2rr`.
 */
function v35StageStructure(format: string, ids: readonly PlayerId[], index: number): TournamentStage {
  const number = index + 1;
  const name = `Stage ${number}`;
  return format === 'knockout'
    ? { name, format, knockout: v35BuildKnockout(ids, `s${number}ko`) }
    : { name, format: 'round-robin', rounds: v35RoundRobin(ids, `s${number}rr`) };
}

/**
 * `structure` returns only the fields to be merged into the record. It changes nothing itself.
 */
interface Format {
  structure(ids: readonly PlayerId[], tournament: TournamentRecord): Partial<TournamentRecord>;
  isFinished(tournament: TournamentRecord): boolean;
}

const hasChampion = ({ knockout }: TournamentRecord | TournamentStage) => knockoutWinner(knockout) !== null;
const stageFinished = (stage: TournamentStage) =>
  stage.format === 'knockout' ? hasChampion(stage) : allDecided(matchesInRounds(stage.rounds));

const FORMATS: Record<string, Format> = {
  'round-robin': {
    structure: ids => ({ rounds: v35RoundRobin(ids, 'trr') }),
    isFinished: ({ rounds }) => matchesInRounds(rounds).length > 0 && allDecided(matchesInRounds(rounds)),
  },
  knockout: { structure: ids => ({ knockout: v35BuildKnockout(ids, 'tko') }), isFinished: hasChampion },
  groups: {
    // The finals start as null and are drawn by `v35BuildGroupKnockout`. Deciding the groups does
    // not finish this format: it takes a winner of the finals.
    structure: (ids, { groupCount }) => ({
      groups: buildGroups(ids, groupCount, number => `g${number}rr`),
      knockout: null,
    }),
    isFinished: hasChampion,
  },
  stages: {
    structure: (ids, { stageFormats }) => ({
      stages: (stageFormats ?? ['round-robin', 'knockout']).map((format, at) => v35StageStructure(format, ids, at)),
    }),
    // An empty `stageFormats` gives no stages, and `every` would call that finished without the
    // check of the length.
    isFinished: ({ stages }) => Boolean(stages?.length && stages.every(stageFinished)),
  },
};
/**
 * An own key is required, so a format named `toString` finds nothing on the prototype. For an
 * unknown format no structure is added and the tournament never counts as finished.
 */
const formatOf = ({ format = '' }: TournamentRecord) => (Object.hasOwn(FORMATS, format) ? FORMATS[format] : undefined);

/**
 * Changes the given record and returns it. Fields of another format stay, so a redraw has to
 * delete them first.
 */
export const v35GenerateTournamentStructure = (tournament: TournamentRecord): TournamentRecord =>
  Object.assign(tournament, formatOf(tournament)?.structure(tournament.seedOrder ?? [], tournament));

export const olderIsFinished = (tournament: TournamentRecord): boolean =>
  formatOf(tournament)?.isFinished(tournament) ?? false;

/**
 * A finished round robin or set of stages still gives null here, as only these two formats end in
 * one deciding bracket.
 */
export const olderChampion = ({ format, knockout }: TournamentRecord): PlayerId | null =>
  format === 'knockout' || format === 'groups' ? knockoutWinner(knockout) : null;

export function v35ResolveTournamentKnockouts(tournament: TournamentRecord): void {
  for (const { knockout } of [tournament, ...(tournament.stages ?? [])]) if (knockout) v35ResolveKnockout(knockout);
}

/** Makes a seat the winner, or takes its win back. False when there is no such seat. */
export function toggleWinner(tournament: TournamentRecord, matchId: Id, playerId: PlayerId): boolean {
  const match = v47TournamentMatches(tournament).find(({ id }) => id === matchId);
  // Staged events are refused, since their matches are not decided by a tap.
  if (tournament.eventVersion || !match || !seatedIds(match).includes(playerId)) return false;
  // Tapping the other seat moves the win over at once: with p1 as winner, a tap on p2 makes it p2.
  match.winnerId = match.winnerId === playerId ? null : playerId;
  // The tables that the finals were drawn from may have changed.
  if (tournament.format === 'groups' && groupMatches(tournament).includes(match)) tournament.knockout = null;
  // Comes after the winner is set, so that later rounds take the new winner or lose the one taken
  // back.
  v35ResolveTournamentKnockouts(tournament);
  return true;
}

/** A new random draw, without any result. */
export function drawAnew(tournament: TournamentRecord): void {
  // The results lie inside these structures and go with them.
  for (const part of ['rounds', 'knockout', 'groups', 'stages'] as const) delete tournament[part];
  const seedOrder = shuffled(tournament.playerIds ?? []);
  // The new `seedOrder` must be on the record before the structure is generated from it.
  v35GenerateTournamentStructure(Object.assign(tournament, { seeding: 'random', seedOrder, updatedAt: nowISO() }));
}
