/** A device that is not signed in queues its nights all the same. That must not stand in the way of its user. */
import { sharedPlay } from '../../domain/match/result/shared';
import { client, repaint } from '../memory';
import { isEvidence } from '../results/delivery';
import { entityMaps, matchEntities, saveSide } from '../side';
import { resultType, unsentRow } from './rows';

const signedOut = () => Boolean(client.side) && !client.session;

sharedPlay.waitsForSignIn = ({ id }, golf) => {
  if (!signedOut() || matchEntities(golf)[id]?.canonicalId) return false;
  const row = unsentRow(resultType(golf), id);
  return row !== undefined && !isEvidence(undefined, row);
};

// Or the cleared players would go up at a first sign-in and come back, and until then keep the device from being a board.
sharedPlay.forgetUnshared = () => {
  if (!signedOut() || client.recoveryError) return;
  const { side } = client;
  if (side.boundAccountId || side.boundOrganizationId || !side.revision) return;
  Object.assign(side, { queue: [], entities: entityMaps(), adoptedStarterPlayers: {} });
  client.queueGeneration += 1;
  saveSide();
  repaint();
};
