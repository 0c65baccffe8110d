/** Who has played last, and who has waited longest. */
import type { MatchRecord } from '../../data/records';
import { isOver, type Played } from '../match/result/shared';

const endOf = (match: Played): string => match.completedAt ?? '';

const byEnd = (one: Played, other: Played): number => endOf(one).localeCompare(endOf(other));

export const lastFinished = <One extends Played>(matches: readonly One[]): One | undefined =>
  matches.filter(isOver).toSorted(byEnd).at(-1);

/** Sorts matches that could begin: first the one whose players have both been idle for longest. */
export function longestWaitFirst(matches: readonly MatchRecord[], night: readonly MatchRecord[]): MatchRecord[] {
  const played = new Map<string, string>();
  for (const match of night.filter(({ status }) => status === 'completed').toSorted(byEnd)) {
    for (const id of match.playerIds) played.set(id, endOf(match));
  }
  const idleSince = ({ playerIds }: MatchRecord) =>
    playerIds
      .map(id => played.get(id) ?? '')
      .sort()
      .at(-1) ?? '';
  return matches.toSorted((one, other) => idleSince(one).localeCompare(idleSince(other)));
}
