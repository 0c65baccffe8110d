/** A refreshed roster goes into both documents under a journal, and is taken back when a write fails. */
import { clone, stableText } from '../../core/json';
import { state } from '../../data/document';
import { STORAGE_KEY, SYNC_KEY } from '../../data/keys';
import type { Id, PlayerRecord } from '../../data/records';
import {
  checkedJournal,
  closeJournal,
  comparableSide,
  isRoster,
  isRosterChoice,
  JOURNAL_SCHEMA,
  type Journal,
  keepsEveryone,
  noteJournal,
  positionsOf,
  type RosterChoice,
  resolveJournal,
  rosterFailure,
  rosterJournalPending,
  storedText,
  storeText,
  writePair,
} from '../../data/roster-refresh/journal';

export interface RosterCommit {
  players: PlayerRecord[];
  /** The two documents as they were when the roster was planned. */
  expectedState: string;
  /**
   * Null means that nothing was stored under SYNC_KEY when the plan was made.
   */
  expectedSideRaw: string | null;
  nextSideRaw: string;
  requestId: Id;
  organizationId: Id;
}

const UNVERIFIED = 'The roster storage state could not be verified. Existing data is kept.';
const changedMeanwhile = () =>
  rosterFailure(
    'Local saved data changed. Keep pending work and refresh again after it is saved.',
    'roster_local_state_changed',
  );

/** A player who has not changed stays the record that the open screens know. */
function withLivePlayers(players: PlayerRecord[]): PlayerRecord[] {
  // Players are matched by their whole JSON text. One changed field is enough to miss, and the
  // player is then cloned, which also keeps the plan's objects out of the live state.
  const live = new Map(state.players.map(player => [JSON.stringify(player), player]));
  return players.map(player => live.get(JSON.stringify(player)) ?? clone(player));
}

/**
 * Runs only while the live state is still the expected one and each stored document is recognised
 * as one of the journal's copies. Otherwise writing the old text back could destroy newer data, so
 * it throws.
 */
function rollBack(journal: Journal, expectedState: string): void {
  const [app, sync] = positionsOf(journal);
  if (JSON.stringify(state) !== expectedState || !app || !sync) {
    throw rosterFailure(
      'Local data changed after the failed refresh. Keep the recovery copy for review.',
      'roster_recovery_state_changed',
    );
  }
  // Only a document that is not already the earlier copy is written, which spares needless writes
  // to a storage that has just failed. The journal is closed last, as it holds the texts needed
  // until then.
  if (sync !== 'before') storeText(SYNC_KEY, journal.beforeSync);
  if (app !== 'before') storeText(STORAGE_KEY, journal.beforeApp);
  closeJournal(journal, 'before', 'roster_storage_rollback_failed');
}

/**
 * The journal is noted before either document is touched. If that fails there is nothing to undo;
 * if the pair fails later, the journal holds what rollBack needs.
 */
function writeJournalled(journal: Journal, expectedState: string): void {
  try {
    noteJournal(journal);
  } catch (cause) {
    throw rosterFailure(
      'Could not save the roster recovery record. Existing players are kept.',
      'roster_storage_failed',
      cause,
    );
  }
  try {
    writePair(journal, 'candidate');
  } catch (cause) {
    try {
      rollBack(journal, expectedState);
    } catch (rollback) {
      const message = 'Roster storage needs recovery. Keep saved data intact.';
      // Both errors are passed on, the failed write and the failed rollback, because the first
      // alone would not explain why recovery is needed.
      throw rosterFailure(message, 'roster_storage_recovery_required', { cause, rollback });
    }
    throw rosterFailure(
      'Could not save the roster. Existing players and pending work are kept.',
      'roster_storage_failed',
      cause,
    );
  }
}

/** Writes the new pair or nothing. Drawing is left to the caller. */
export function commitRosterRefresh(commit: RosterCommit): { committed: true } {
  const { expectedState, expectedSideRaw, nextSideRaw, requestId, organizationId } = commit;
  // All checks come before the first write, and nothing here waits, so no other code of this page
  // can change the live state between a check and the write.
  if (JSON.stringify(state) !== expectedState) throw changedMeanwhile();
  if (!isRoster(commit.players) || !keepsEveryone(state.players, commit.players)) {
    throw rosterFailure(UNVERIFIED, 'invalid_roster_commit');
  }
  if (storedText(SYNC_KEY) !== expectedSideRaw) throw changedMeanwhile();
  // A new journal must not be started while an earlier one still waits for a choice, since that
  // one holds the copies to choose from.
  if (rosterJournalPending()) throw rosterFailure(UNVERIFIED, 'roster_storage_recovery_required');
  const beforeApp = storedText(STORAGE_KEY);
  // The stored text is parsed and written out again, so spacing does not matter, but values and
  // key order must equal the planned state. A missing document counts as changed.
  if (beforeApp === null || JSON.stringify(JSON.parse(beforeApp)) !== expectedState) throw changedMeanwhile();
  // What cannot be read back is never written.
  JSON.parse(nextSideRaw);

  const players = withLivePlayers(commit.players);
  const head = { schema: JOURNAL_SCHEMA, committed: false, phase: 'prepared', requestId, organizationId };
  const before = { appKey: STORAGE_KEY, syncKey: SYNC_KEY, beforeApp, beforeSync: expectedSideRaw };
  // The next document is the live state with only its players exchanged.
  writeJournalled(
    { ...head, ...before, nextApp: JSON.stringify({ ...state, players }), nextSync: nextSideRaw },
    expectedState,
  );
  // The live roster changes only after both documents are written; an error above leaves the open
  // screens with the old players.
  state.players = players;
  return { committed: true };
}

/**
 * With no journal pending, only pending is set. The counts and ids are present only when the
 * journal could be read.
 */
export interface RosterInspection {
  pending: boolean;
  canChoose?: boolean;
  phase?: RosterChoice | 'mixed' | 'diverged' | 'invalid';
  previousPlayers?: number;
  candidatePlayers?: number;
  organizationId?: Id;
  requestId?: Id;
}

/** A choice is open only while all that is stored and all that is live is one of the journal's copies. */
export function inspectRosterRecovery(side: object): RosterInspection {
  if (!rosterJournalPending()) return { pending: false };
  const checked = checkedJournal();
  if (!checked) return { pending: true, canChoose: false, phase: 'invalid' };
  const { journal, apps, sides, sizes, positions } = checked;
  const sideText = (copy: object) => stableText(comparableSide(copy, sides.candidate));
  // Three things must hold: both stored documents are known copies, the live state equals one of
  // the app copies, and the given side equals one of the side copies.
  const canChoose =
    positions.every(Boolean) &&
    Object.values(apps).map(stableText).includes(stableText(state)) &&
    Object.values(sides).map(sideText).includes(sideText(side));
  // If the app document is the candidate and the sync document still the earlier copy, the phase
  // is mixed. That can still be resolved, as both are known; diverged means that no choice is
  // open.
  const stored = positions[0] === positions[1] ? positions[0] : 'mixed';
  const { organizationId, requestId } = journal;
  return { pending: true, canChoose, phase: canChoose ? stored : 'diverged', ...sizes, organizationId, requestId };
}

export function resolveRosterRecovery(choice: RosterChoice, side: object) {
  if (!isRosterChoice(choice)) throw rosterFailure('Choose a saved roster copy.', 'invalid_roster_recovery_choice');
  // Inspected again at the moment of choice, because data may have changed since the choice was
  // offered.
  const { canChoose, phase } = inspectRosterRecovery(side);
  if (!canChoose) {
    const message =
      phase === 'invalid'
        ? 'The saved roster recovery data needs review. Both copies are kept.'
        : 'Saved data changed or recovery data is incomplete. Keep both copies for review.';
    throw rosterFailure(message, 'roster_recovery_ambiguous');
  }
  // An open choice implies a readable journal, so the second reading is not null here.
  const { journal, apps } = checkedJournal()!;
  resolveJournal(journal, choice, 'Roster recovery could not finish. Both copies are kept and sync remains paused.');
  const { players } = apps[choice];
  // Live players are replaced only if the chosen roster differs, and unchanged players keep their
  // objects even then.
  if (JSON.stringify(players) !== JSON.stringify(state.players)) state.players = withLivePlayers(players);
  return { committed: true as const, resolution: choice };
}
