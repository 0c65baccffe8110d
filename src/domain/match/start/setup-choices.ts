/** What the setup has chosen for the next casual match: its format, and that the first of the order starts. */
import { isRecord, listOf } from '../../../core/json';
import { state } from '../../../data/document';
import type { MatchRecord, PlayerId, UiState } from '../../../data/records';
import { bestOfFormat, hfFormat, SINGLE_LEG } from '../../match-format';
import { hfOrder } from '../../sides/order';
import { isTeamPlay, isX01 } from '../../sides/sides';
import { playersOf } from '../../sides/thrower';

declare module '../../../data/records' {
  interface MatchRecord {
    /** An attempt was discarded. The setup has moved on to other games since, so the match keeps its own format. */
    startedBefore?: boolean;
  }
  interface UiState {
    hfFormat?: MatchFormat;
    hfStarterMode?: 'default' | 'random' | 'chosen';
    hfStarterPlayerId?: PlayerId;
    /** The members chosen for two sides. */
    hfTeamRosters?: PlayerId[][];
    /** The older form of the rosters: two for each side, empty where nobody is chosen. */
    t641TeamSlots?: PlayerId[];
  }
}

const isText = (value: unknown): value is string => typeof value === 'string';

function rosters({ hfTeamRosters, t641TeamSlots }: UiState): PlayerId[][] {
  const slots = listOf<PlayerId>(t641TeamSlots);
  const kept = listOf(hfTeamRosters).length === 2;
  const sides = kept ? hfTeamRosters! : [slots.slice(0, 2).filter(Boolean), slots.slice(2, 4).filter(Boolean)];
  return sides.map(side => listOf(side).filter(isText));
}

/** Settles the choices in place. */
export function hfEnsure(): UiState {
  const { ui, settings } = state;
  if (!isRecord(ui.hfFormat)) ui.hfFormat = { ...SINGLE_LEG };
  if (!['random', 'chosen'].includes(ui.hfStarterMode ?? '')) ui.hfStarterMode = 'default';
  if (!isText(ui.hfStarterPlayerId)) ui.hfStarterPlayerId = '';
  ui.hfTeamRosters = rosters(ui);
  if (typeof settings.soundEnabled !== 'boolean') settings.soundEnabled = true;
  return ui;
}

/** Only these take their format from the setup; other games are given theirs by their launcher. */
const takesFormat = (match: MatchRecord) =>
  isX01(match) || (match.type === 'cricket' && (match.cricketVariant ?? 'standard') === 'standard');

export function hfApplySetup(match: MatchRecord): MatchRecord {
  if (takesFormat(match) && !match.startedBefore) {
    match.matchFormat = hfFormat(hfEnsure().hfFormat);
    match.bestOf = bestOfFormat(match.matchFormat, match.bestOf || 1);
  }
  match.throwOrder = isTeamPlay(match) ? playersOf(hfOrder(match)) : [...match.playerIds];
  match.startPolicy = 'ordered';
  match.startingPlayerId = match.throwOrder[0] ?? null;
  return match;
}
