/** A phone that is sent one match at a time has no list to choose from: it opens its match, and leaves it, by itself. */
import { remembered } from '../../core/memory';
import type { MatchRecord } from '../../data/records';
import { change } from '../../data/save';
import { receiptOf, vq27Unconfirmed } from '../../domain/match/result/shared';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { activeGolf, closePlay, openMatch } from '../../domain/open-play';
import { telling } from '../actions';
import { client, sync } from '../client';
import { savedGolfOf, savedMatchOf } from '../local-records';
import { heldMatch, sharedMatch } from '../record';
import { m22OpenRemoteMatch } from './opening';

const pickup = remembered(() => ({ opening: false }));

function leaveWhenOver(current: MatchRecord | undefined): void {
  if (!current?.vqVenueRemote) return;
  if (current.status === 'completed' && receiptOf(current)?.approvalState !== 'accepted') return;
  change(() => closePlay({ page: 'home' }));
}

async function open(match: VenueMatch): Promise<void> {
  if (match.status === 'ready') await client().claimMatch(match.id, match.revision);
  m22OpenRemoteMatch(sharedMatch(match.id) ?? match, { newClaim: !savedMatchOf(match.id)?.engine });
}

export async function vq37OpenPickup(): Promise<void> {
  if (pickup.opening || !sync()?.isPickupDevice?.() || sync()?.pendingResultCount?.()) return;
  const current = openMatch();
  if (current && vq27Unconfirmed(current)) return;
  const match = heldMatch();
  if (!match) return leaveWhenOver(current);
  const isOpen = (current?.engine ? current : activeGolf())?.venueCanonicalId === match.id;
  if (isOpen || savedMatchOf(match.id)?.status === 'completed' || savedGolfOf(match.id)?.status === 'complete') return;
  pickup.opening = true;
  await telling(() => open(match));
  pickup.opening = false;
}
