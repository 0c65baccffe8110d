/** A small note of the match in progress, written with every save, by which the next start offers to go on with it. */

import { nowISO } from '../core/clock';
import { isRecord, stableText } from '../core/json';
import { onSetAside } from '../core/memory';
import { store } from '../core/storage';
import { nameOf, state } from '../data/document';
import type { Id, IsoTime, MatchRecord, NightRecord } from '../data/records';
import { matchTitle } from '../domain/games/labels/match';
import { scoringTimes } from '../domain/match/scoring-times';
import { venuePlaces } from '../domain/nights/shared-night';
import { openPlay } from '../domain/open-play';
import { competitorIds, isTeamPlay, isX01, t65SideOf, t641SideLabel } from '../domain/sides/sides';

const KEY = 'vq.recovery-checkpoint.v1';

export interface Checkpoint {
  schema: 'vq-recovery-checkpoint-v1';
  savedAt: IsoTime;
  nightId: Id;
  matchId: Id;
  mode: string;
  game: string;
  players: string[];
  leg: number;
  score: string;
}

export interface Active {
  night: NightRecord;
  match: MatchRecord;
}

/** The match that is open, else the one started last that somebody waits for. */
export function activeInProgress(): Active | undefined {
  const isOpen = ({ match }: Active) => match.id === state.ui.nightMatchId;
  const running = state.nights
    .filter(night => !night.handedIn)
    .flatMap(night => night.matches.filter(match => match.status === 'in-progress').map(match => ({ night, match })))
    .filter(active => isOpen(active) || venuePlaces.isAwaited(active.night));
  const startOf = ({ match }: Active) => match.startedAt ?? '';
  const latest = (best: Active, other: Active) => (startOf(other) > startOf(best) ? other : best);
  return running.find(isOpen) ?? running.slice(1).reduce(latest, running[0]!);
}

/** Whether another game, another night or a tournament is on screen. To offer this match would lead away from it. */
export function playsAnother(match: MatchRecord): boolean {
  const { page } = state.ui;
  if (page !== 'current') return page === 'tournament-detail';
  const { night, match: open, golf } = openPlay();
  if (open) return open.id !== match.id;
  return golf !== undefined || night?.matches.includes(match) === false;
}

/** What each player, or each side, has left; in games other than X01 the legs won. */
function scoreOf(match: MatchRecord): string {
  const { engine, legWins } = match;
  const remaining = isRecord(engine?.remaining) ? engine.remaining : {};
  const label = (id: Id) => (isTeamPlay(match) ? t641SideLabel(t65SideOf(match, id)) : nameOf(id));
  const score = (id: Id) => (isX01(match) ? remaining[id] : (legWins?.[id] ?? 0));
  return competitorIds(match)
    .map(id => `${label(id)} ${score(id) ?? ''}`)
    .join(' · ');
}

/** Most saves are about something else. Empty where nothing is known of it. */
export const lastScoredAt = (match: MatchRecord): IsoTime =>
  [match.startedAt ?? '', ...scoringTimes(match)].sort().at(-1) ?? '';

export function checkpointSummary({ night, match }: Partial<Active> = {}): Checkpoint | null {
  if (!night || !match) return null;
  return {
    schema: 'vq-recovery-checkpoint-v1',
    savedAt: nowISO(),
    nightId: night.id,
    matchId: match.id,
    mode: night.mode || 'league',
    game: matchTitle(match),
    players: match.playerIds.map(nameOf),
    leg: Number(match.engine?.legNumber) || 1,
    score: scoreOf(match),
  };
}

/** When the latest note was written, if there is one. */
export let lastCheckpointAt: IsoTime | null = null;
onSetAside(() => {
  const own = lastCheckpointAt;
  lastCheckpointAt = null;
  return () => {
    lastCheckpointAt = own;
  };
});

/** A note that cannot be made or written never fails a save. */
export function persistCheckpoint(): void {
  try {
    const checkpoint = checkpointSummary(activeInProgress());
    if (checkpoint) store.setItem(KEY, JSON.stringify(checkpoint));
    else store.removeItem(KEY);
    lastCheckpointAt = checkpoint?.savedAt ?? null;
  } catch {
    lastCheckpointAt = null;
  }
}

export function removeCheckpoint(): void {
  store.removeItem(KEY);
  lastCheckpointAt = null;
}

/** What the run before this one has left; to be read before the first save. */
export function readCheckpoint(): Partial<Checkpoint> | null {
  try {
    const stored: unknown = JSON.parse(store.getItem(KEY) ?? 'null');
    return isRecord(stored) ? stored : null;
  } catch {
    return null;
  }
}

const withoutTime = (checkpoint: Partial<Checkpoint> | null) => stableText({ ...checkpoint, savedAt: null });

function isStillTrue(checkpoint: Partial<Checkpoint>): boolean {
  try {
    return withoutTime(checkpoint) === withoutTime(checkpointSummary(activeInProgress()));
  } catch {
    return false;
  }
}

/** A note that is still true keeps its time. */
export function takeOverCheckpoint(previous: Partial<Checkpoint> | null): void {
  if (previous?.savedAt && isStillTrue(previous)) lastCheckpointAt = previous.savedAt;
  else persistCheckpoint();
}
