/** A device that is not signed in queues all the same. When its data are replaced or cleared, that goes with them. */
import { deviceTexts } from '../../data/gateway';
import { forgetRetainedPlayers } from '../../data/roster-refresh/retained';
import { keyPrefix } from '../../data/workspace';
import { sharedPlay } from '../../domain/match/result/shared';
import { m31BoardSession } from '../backend/session';
import { client, repaint, SOON, schedule } from '../memory';
import { mergeRemoteIntoLocal } from '../pull/merge';
import { runtime } from '../runtime';
import { defaultSide, entityMaps, saveSide } from '../side';
import { handOverVenue } from '../venue/state';
import { pendingResultCount } from './rows';

// Or the players of before would go up at a first sign-in and come back, and until then keep the device from being a board.
sharedPlay.forgetUnshared = () => {
  const { side } = client;
  if (side.ownWork?.boundAccountId === null) Object.assign(side.ownWork, { queue: [], players: {}, nights: {} });
  if (client.session || side.boundAccountId || !side.revision) return;
  Object.assign(side, { queue: [], entities: entityMaps(), adoptedStarterPlayers: {} });
  client.queueGeneration += 1;
};

sharedPlay.wouldBeLost = () => {
  if (!client.side) return false;
  const { boundAccountId, leftResults = [] } = client.side;
  return leftResults.length > 0 || (!client.session && boundAccountId !== null && pendingResultCount() > 0);
};

/** Whoever is signed in stays in the league or the night, and the next pull brings back what belongs to it. */
sharedPlay.startOver = () => {
  if (!client.side || client.recoveryError) return;
  // Or the next start would put the players of each league that was ever served or visited back.
  if (!keyPrefix()) forgetRetainedPlayers(deviceTexts);
  const { revision, documentId } = client.side;
  if (client.session) {
    delete client.side.leftResults;
    saveSide();
    // A night goes on at once, also without a network.
    if (m31BoardSession()) mergeRemoteIntoLocal();
    handOverVenue();
    // The cleared document was drawn as if the night had ended.
    runtime().render();
    schedule(SOON);
  } else if (revision) {
    client.side = { ...defaultSide(), revision, documentId };
    saveSide();
    repaint();
  }
};
