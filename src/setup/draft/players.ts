/** Who takes part, as ids in the order in which they were picked. Who may be picked, the roster's own rules say. */
import { state } from '../../data/document';
import type { PlayerId, PlayerRecord } from '../../data/records';
import { distinctPlayerIds } from '../../domain/players/participants';
import { isPlayerEligibleForNewEvent, resolvePlayerById } from '../../domain/players/record';
import { eligiblePlayers } from '../../domain/players/roster';
import { m14PreviewAdapter, type ParticipantCapabilities, type Validation } from '../adapters';
import { setupPolicy } from '../policy';
import { counted } from '../steps/panel';
import {
  m14ChangeSetupDraft,
  m14EnsureSetupDraft,
  m14ReadSetupDraft,
  m14SetupUi,
  m14UpdateSetupDraft,
  redraw,
  type SetupDraft,
} from './draft';

export const vqPlayers = (): PlayerRecord[] => state.players ?? [];
export const vqSelectablePlayers = ({ includeGuests = false } = {}): PlayerRecord[] => eligiblePlayers(includeGuests);
export const playerOf = (id: unknown): PlayerRecord | null => resolvePlayerById(state, id);

/**
 * Only an explicit true admits guests; missing options count as a no.
 */
export const m14PlayerOptions = (draft: SetupDraft) => ({ includeGuests: draft.playerOptions?.includeGuests === true });

/**
 * Two filters apply: the roster's eligibility, which depends on the guest option, and then the
 * current setup policy.
 */
export const m14ParticipantSource = (draft: SetupDraft = m14EnsureSetupDraft()): PlayerRecord[] =>
  vqSelectablePlayers(m14PlayerOptions(draft)).filter(setupPolicy().mayTakePart);

export const m14PlayerCapabilities = (draft: SetupDraft): ParticipantCapabilities | null =>
  m14PreviewAdapter(draft.game)?.capabilities?.participant ?? null;

/**
 * Readers take the ids from here, so a duplicate in the draft does not raise the count.
 * `m14PlayerValidation` compares with the raw list to report it.
 */
export const selectedIds = (draft: SetupDraft): PlayerId[] => distinctPlayerIds(draft.players);
export const m14SelectedPlayerCount = (draft: SetupDraft): number => selectedIds(draft).length;

export interface PlayerValidation extends Validation {
  ids: PlayerId[];
  min: number;
  max: number | null;
  mode: SetupDraft['mode'];
}

/**
 * Returns null for a player who may take part. An id that resolves to nobody is reported by the id
 * itself, since there is no name to show.
 */
function refusalOf(id: PlayerId, draft: SetupDraft): string | null {
  const player = playerOf(id);
  if (!player) return `Unknown Player ${id}.`;
  if (isPlayerEligibleForNewEvent(player, m14PlayerOptions(draft))) return null;
  return `${player.displayName || 'Player'} is not eligible for this match.`;
}

const tooFew = (least: number, teams: boolean) =>
  teams
    ? `Select at least ${least} Players so two Teams can be built next.`
    : `Select at least ${counted(least, 'Player', 'Players')}.`;

export function m14PlayerValidation(
  draft: SetupDraft,
  can: ParticipantCapabilities | null = m14PlayerCapabilities(draft),
): PlayerValidation {
  const ids = selectedIds(draft);
  const { mode } = draft;
  // Without capabilities there are no limits to test, so this one error stands alone and both
  // limits are 0.
  if (!can) {
    const errors = ['Player capability is not connected for this game.'];
    return { valid: false, errors, ids, min: 0, max: 0, mode };
  }
  const teams = mode === 'teams';
  // A minimum that is missing, zero or not a number falls back to 2 for teams and 1 for individual
  // play.
  const min = teams ? Number(can.teamsMin) || 2 : Number(can.individualMin) || 1;
  const most = teams ? can.teamsMax : can.individualMax;
  // Null means no upper limit, which also covers a maximum that is missing or infinite.
  const max = typeof most === 'number' && Number.isFinite(most) ? most : null;
  // Rules that hold leave false or null in the list, and the filter drops them. For teams with a
  // minimum of 2, the players `a` and `a` give one distinct id, so both the duplicate and the
  // shortage are reported.
  const errors = [
    ids.length < draft.players.length && 'A Player can only be selected once.',
    ...ids.map(id => refusalOf(id, draft)),
    ids.length < min && tooFew(min, teams),
    max !== null && ids.length > max && `Select no more than ${max} Players.`,
  ].filter(error => typeof error === 'string');
  return { valid: !errors.length, errors, ids, min, max, mode };
}

/** Adds a player at the end of the selection, or takes him out; false for one who may not take part. */
function select(id: PlayerId, selected: boolean): boolean {
  const draft = m14EnsureSetupDraft();
  if (!isPlayerEligibleForNewEvent(playerOf(id), m14PlayerOptions(draft))) return false;
  // Leaving the id out first serves both cases: from `c`, `a`, adding `b` gives `c`, `a`, `b`, and
  // dropping `c` gives `a`.
  const others = selectedIds(draft).filter(one => one !== id);
  const picked = draft.players.includes(id);
  // Writes only on a real change, because any write of the players empties teams and turn order.
  // Selecting someone already picked still returns true.
  if (selected !== picked) m14ChangeSetupDraft('players', selected ? [...others, id] : others);
  return true;
}

const isPicked = (id: PlayerId) => m14EnsureSetupDraft().players.includes(id);

/** Picks or drops a player without drawing. */
export const pick = (id: PlayerId): boolean => select(id, !isPicked(id));

/**
 * Anything but false selects. The dialog is redrawn for every eligible player, even if the
 * selection stayed the same, and the caller gets a copy of the draft.
 */
export function m14SetPlayerSelected(id: PlayerId, selected: boolean): SetupDraft {
  if (select(id, selected !== false)) redraw();
  return m14ReadSetupDraft();
}

export const m14TogglePlayer = (id: PlayerId): SetupDraft => m14SetPlayerSelected(id, !isPicked(id));

/**
 * Null is not a full player, so ids that no longer resolve leave the selection together with the
 * guests.
 */
const isFullPlayer = (player: PlayerRecord | null) => player !== null && player.playerType !== 'guest';

/** Without guests, those who were picked leave the selection. */
export function m14SetIncludeGuests(include: boolean): SetupDraft {
  const ids = selectedIds(m14EnsureSetupDraft());
  const staying = include ? ids : ids.filter(id => isFullPlayer(playerOf(id)));
  // Only when someone really leaves are the players rewritten, so switching guests on or off
  // otherwise keeps the teams already built.
  if (staying.length < ids.length) m14ChangeSetupDraft('players', staying);
  // Stored as a plain update, since no other section is cleared by this option.
  m14UpdateSetupDraft('playerOptions', { includeGuests: Boolean(include) });
  redraw();
  return m14ReadSetupDraft();
}

export function m14PlayersSummary(draft: SetupDraft): string {
  const selected = `${counted(m14SelectedPlayerCount(draft), 'PLAYER')} SELECTED`;
  return draft.mode === 'teams'
    ? `TEAMS / DOUBLES · ${selected} · TEAMS WILL BE BUILT NEXT`
    : `INDIVIDUAL · ${selected}`;
}

type Searched = Partial<Record<(typeof SEARCH_FIELDS)[number], unknown>>;
export const SEARCH_FIELDS = ['firstName', 'lastName', 'realName', 'displayName', 'nickname'] as const;

/** Text as the search compares it. */
export const plain = (text: string) => text.trim().toLocaleLowerCase();

/**
 * Blank fields are dropped before joining, so they leave no double spaces in the search text.
 */
const m14PlayerSearchFields = (player: Searched): string[] =>
  SEARCH_FIELDS.map(field => String(player[field] ?? '').trim()).filter(Boolean);

/**
 * The fields are joined in the order of `SEARCH_FIELDS`, so a query can run across two of them:
 * first name Ann and last name Lee are found by `ann lee`.
 */
export const searchText = (player: Searched): string => plain(m14PlayerSearchFields(player).join(' '));

/**
 * An empty or blank query matches everyone, because every text includes the empty string.
 */
export const m14PlayerMatchesSearch = (player: Searched, query: string = m14SetupUi.playerSearch): boolean =>
  searchText(player).includes(plain(query));

/**
 * Stores the query as typed and draws nothing; trimming and lower case are applied when it is
 * compared.
 */
export function m14SetPlayerSearch(query: string): string {
  m14SetupUi.playerSearch = query;
  return query;
}
