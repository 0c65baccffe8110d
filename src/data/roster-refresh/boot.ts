/**
 * The start-up gate. When the page finds an unfinished journal, nothing starts until the user has chosen which complete
 * roster to keep.
 */
import {
  checkedJournal,
  findsUnfinishedJournal,
  isRosterChoice,
  type RosterChoice,
  resolveJournal,
  rosterFailure,
} from './journal';

/** The journal, when it is complete and fits what is stored. */
function fittingJournal() {
  const checked = checkedJournal();
  return checked?.positions.every(Boolean) ? checked : null;
}

export function openRosterGate() {
  const pending = findsUnfinishedJournal();
  return {
    pending,

    inspect() {
      const sizes = fittingJournal()?.sizes;
      return sizes ? { pending, canChoose: true as const, ...sizes } : { pending, canChoose: false as const };
    },

    /** Writes the chosen pair of documents. The page stays paused until it is loaded again. */
    resolve(choice: RosterChoice) {
      const journal = pending && isRosterChoice(choice) && fittingJournal()?.journal;
      if (!journal) {
        throw rosterFailure(
          'Recovery data is incomplete or changed. Keep both saved copies.',
          'roster_recovery_ambiguous',
        );
      }
      resolveJournal(journal, choice, 'Recovery did not finish. Both copies remain; app startup stays paused.');
      return { committed: true as const, resolution: choice, reloadRequired: true as const };
    },
  };
}
export type RosterGate = ReturnType<typeof openRosterGate>;
