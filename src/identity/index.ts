/** Player accounts, for the application and the gallery alike. Nobody needs one to score. */
import { neighbour } from '../core/neighbours';
import { configure, keepLinkedProfiles, linkInfo, read, sessionInfo, tournamentRequest } from './account';
import { isOpen, watchKeys } from './dialog';
import { followSignOut, forgot, open } from './open';
import { ACCOUNT_CHANGE, startSession, VqWebsiteSession } from './session';
import { manage } from './views/host-link';

declare module '../core/neighbours' {
  interface Neighbours {
    VqRosterBoot: { pending: boolean };
    VqWebsiteSession: typeof VqWebsiteSession;
    VqPlayerAccounts: typeof VqPlayerAccounts;
  }
}

export { ACCOUNT_CHANGE, VqWebsiteSession };

export const VqPlayerAccounts = Object.freeze({
  sessionInfo,
  linkInfo,
  isSignedIn: VqWebsiteSession.isSignedIn,
  read,
  tournamentRequest,
  configure,
  open,
  forgot,
  manage,
});

/** The page must have started its controls and mounted its styles. */
export function startAccounts(): void {
  if (neighbour('VqRosterBoot')?.pending) return;
  startSession();
  watchKeys();
  window.addEventListener(ACCOUNT_CHANGE, () => {
    keepLinkedProfiles(null);
    if (isOpen() && !VqWebsiteSession.isSignedIn()) followSignOut();
  });
}
