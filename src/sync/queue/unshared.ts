/** A device that is not signed in queues its nights all the same. When its data are cleared, so is that queue. */
import { sharedPlay } from '../../domain/match/result/shared';
import { client, repaint } from '../memory';
import { entityMaps, saveSide } from '../side';

const signedOut = () => Boolean(client.side) && !client.session;

// Or the cleared players would go up at a first sign-in and come back, and until then keep the device from being a board.
sharedPlay.forgetUnshared = () => {
  if (client.recoveryError) return;
  const { side } = client;
  if (side?.ownWork?.boundAccountId === null) {
    side.ownWork.queue = [];
    saveSide();
  }
  if (!signedOut() || side.boundAccountId || side.boundOrganizationId || !side.revision) return;
  Object.assign(side, { queue: [], entities: entityMaps(), adoptedStarterPlayers: {} });
  client.queueGeneration += 1;
  saveSide();
  repaint();
};
