/** Every change of the two sides. */
import { state } from '../../../data/document';
import type { PlayerId } from '../../../data/records';
import { ui653Move, ui653MoveBy } from '../../../domain/sides/move';
import { wizardGame } from '../games';
import { choiceMade, clamped } from '../state';
import {
  cleanPlaces,
  hfRosters,
  type Rosters,
  SIDES,
  storeRosters,
  t641EnsureUi,
  ui654EnsureSizes,
  ui6520TeamMax,
  ui6521TeamTouched,
} from './rosters';

/** After a change of the order its first player starts again. */
function showReordered(rosters: Rosters): void {
  storeRosters(rosters);
  Object.assign(state.ui, { hfStarterMode: 'default', hfStarterPlayerId: '' });
  choiceMade();
}

export interface ResizeDecision {
  next: number;
  removed: PlayerId[];
  needsConfirmation: boolean;
  applied?: true;
}

export function ui654ResizeDecision(roster: readonly PlayerId[], size: unknown): ResizeDecision {
  const next = clamped(size, 1, ui6520TeamMax());
  const removed = roster.slice(next);
  return { next, removed, needsConfirmation: removed.length > 0 };
}

/** Changes nothing while a player would leave and that is not confirmed. */
export function ui654ApplySize(side: number, size: unknown, confirmed = false): ResizeDecision {
  const rosters = hfRosters();
  const decision = ui654ResizeDecision(rosters[side] ?? [], size);
  if (!SIDES.includes(side) || (decision.needsConfirmation && !confirmed)) return decision;
  ui654EnsureSizes()[side] = decision.next;
  ui6521TeamTouched()[side] = true;
  rosters[side]!.splice(decision.next);
  showReordered(rosters);
  return { ...decision, applied: true };
}

/** Puts a player, or with an empty id nobody, into a slot; those behind a gap move up. */
export function fillSlot(side: number, slot: number, playerId: PlayerId): void {
  const rosters = hfRosters().map(roster => roster.map(id => (id === playerId ? '' : id)));
  if (!rosters[side]) return;
  ui654EnsureSizes();
  rosters[side][slot] = playerId;
  storeRosters(rosters);
  choiceMade();
}

/** Both lists of players offer the same people. */
export function includeGuests(on: boolean): void {
  const ui = t641EnsureUi();
  Object.assign(ui, {
    t641IncludeGuests: on,
    p2GameIncludeGuests: on,
    t641TeamSlots: cleanPlaces([ui.t641TeamSlots!])[0],
  });
}

/** Into the first empty slot; when there is none, into the very last. The caller saves and draws. */
export function seatGuest(playerId: PlayerId): void {
  includeGuests(true);
  const [rosters, sizes] = [hfRosters(), ui654EnsureSizes()];
  const free = rosters.find((roster, side) => roster.length < sizes[side]!);
  if (free) free.push(playerId);
  else rosters[1]![sizes[1]! - 1] = playerId;
  storeRosters(rosters);
}

/** A side takes all that is its own along. */
export function ui653SwapSetupSides(one: number, other: number): void {
  if (one === other || !SIDES.includes(one) || !SIDES.includes(other)) return;
  const [rosters, sizes] = [hfRosters(), ui654EnsureSizes()];
  const { t641TeamNames, ui6521TeamSizeTouched, ui6521TeamSizeMigrated } = state.ui;
  for (const pair of [rosters, sizes, t641TeamNames, ui6521TeamSizeTouched, ui6521TeamSizeMigrated]) pair!.reverse();
  wizardGame().beforeStart?.sidesSwapped();
  showReordered(rosters);
}

function reorder(side: number, playerId: PlayerId, moved: (roster: PlayerId[]) => PlayerId[]): void {
  const rosters = hfRosters();
  if (!rosters[side]?.includes(playerId)) return;
  rosters[side] = moved(rosters[side]);
  showReordered(rosters);
}

export const ui653MoveSetupMember = (side: number, playerId: PlayerId, by: number): void =>
  reorder(side, playerId, roster => ui653MoveBy(roster, playerId, by));

export function moveMemberTo(side: number, playerId: PlayerId, targetId: PlayerId): void {
  const place = hfRosters()[side]?.indexOf(targetId) ?? -1;
  if (place >= 0) reorder(side, playerId, roster => ui653Move(roster, playerId, place));
}
