/** Turns of Cricket and Mickey: three darts each, read from the log of the running leg. */
import { clone, type JsonRecord, recordsIn } from '../../../core/json';
import type { MatchRecord } from '../../../data/records';
import { isTeamPlay } from '../../sides/sides';
import { t65SyncActiveIndex } from '../../sides/thrower';
import { throwNext } from '../throwing/current-thrower';
import type { PreviousTurn, TurnRules } from './turns';
import { restoreUndo } from './undo';

const DARTS = 3;

const openDarts = ({ engine }: MatchRecord) => Math.min(DARTS, Math.max(0, Number(engine?.dartsInTurn) || 0));

const sameThrower = (a: JsonRecord, b: JsonRecord) =>
  a.playerId === b.playerId && (a.sideId ?? null) === (b.sideId ?? null);

/** Nothing is taken back while the Bull decides. */
function previous(match: MatchRecord): PreviousTurn | null {
  const events = recordsIn(match.engine?.events);
  const partial = openDarts(match);
  const end = events.length - partial;
  const start = end - DARTS;
  const turn = events.slice(Math.max(0, start), end);
  const [first] = turn;
  if (match.engine?.decider || start < 0 || !first || !turn.every(dart => sameThrower(dart, first))) return null;
  return {
    kind: match.type === 'mickey' ? 'mickey' : 'cricket',
    playerId: String(first.playerId),
    sideId: typeof first.sideId === 'string' ? first.sideId : null,
    team: isTeamPlay(match),
    partial,
    turn,
    start,
    end,
  };
}

/** `rebuild` makes the running leg anew from its darts. */
export const targetTurns = (rebuild: (match: MatchRecord, events: JsonRecord[]) => unknown): TurnRules => ({
  canUndoDart: match => !match.engine!.decider && openDarts(match) > 0 && match.engine!.undoStack.length > 0,
  undo(match) {
    const undone = restoreUndo(match.engine!);
    if (isTeamPlay(match)) t65SyncActiveIndex(match);
    return undone;
  },
  previous,
  rewind(match, turn) {
    rebuild(match, clone(recordsIn(match.engine!.events).slice(0, turn.start)));
    // The log may end in a turn that was left short, by a corrected thrower.
    match.engine!.dartsInTurn = 0;
    throwNext(match, turn.playerId);
  },
});
