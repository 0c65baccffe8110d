/** What the buttons do by which a device becomes something else, or its data change hands. */
import { state } from '../../../src/data/document';
import { backupText } from '../../../src/intake/backup';
import { importJSON } from '../../../src/intake/import/install';
import { hideOnDevice } from '../../../src/roster/list/remove-selected';
import { clearAllData } from '../../../src/shell/settings/data';
import { endSession } from '../../../src/sync/backend/sign-in';
import { syncService } from '../../../src/sync/service';
import { telling } from '../../../src/venue/actions';

/** "Leave this board", "Return to your own app" or "Sign Out". */
export async function leavePlace(): Promise<void> {
  if (syncService.isMatchPhone()) syncService.leaveMatchPhone();
  else if (syncService.isBoardDevice()) await syncService.leaveBoard();
  else await endSession();
}

/** "Export All Data". */
export const backup = backupText;

/** "Import JSON". */
export const restore = (text: string) => importJSON({ size: text.length, text: async () => text } as File);

/** "Remove from this tablet". */
export const removeHere = (initial: string) =>
  telling(async () =>
    hideOnDevice(state.players.flatMap(({ id, displayName }) => (displayName[0] === initial ? id : []))),
  );

/** "Delete", for good and everywhere. */
export async function deleteNight(name: string): Promise<void> {
  const { nights } = await syncService.refreshRecovery();
  const { id, revision } = nights.find(night => night.name === name)!;
  await syncService.deleteLeagueNight(id, revision);
}

export { clearAllData };
