/** A phone that is sent one match at a time has no list to choose from: it opens its match, and leaves it, by itself. */
import { remembered } from '../../core/memory';
import { change } from '../../data/save';
import { isOver, type Played, receiptOf, vq27Unconfirmed } from '../../domain/match/result/shared';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { closePlay, openPlay } from '../../domain/open-play';
import { telling } from '../actions';
import { claimMatch, sync } from '../client';
import { savedGolfOf, savedMatchOf } from '../local-records';
import { heldMatch, sharedMatch } from '../record';
import { m22OpenRemoteMatch } from './opening';

/**
 * The flag stays up while a claim is awaited, so a second call in that time returns at once and
 * the same match is not claimed twice.
 */
const pickup = remembered(() => ({ opening: false }));

function leaveWhenOver(current: Played | undefined, golf: boolean): void {
  if (!current?.vqVenueRemote) return;
  // A match that is over stays open until its receipt is accepted. One that is not over gets past
  // this line, because the device no longer holds it, and is closed straight away.
  if (isOver(current) && receiptOf(current, golf)?.approvalState !== 'accepted') return;
  change(() => closePlay({ page: 'home' }));
}

async function take(match: VenueMatch): Promise<void> {
  if (match.status === 'ready') await claimMatch(match);
  // The shared copy is looked up again after the claim, and the earlier one serves only as a
  // fallback. A saved copy with an engine means play resumes, so it is no new claim.
  m22OpenRemoteMatch(sharedMatch(match.id) ?? match, { newClaim: !savedMatchOf(match.id)?.engine });
}

export async function vq37OpenPickup(): Promise<void> {
  if (pickup.opening || !sync()?.isPickupDevice?.() || sync()?.pendingResultCount?.()) return;
  const { match: open, golf } = openPlay();
  const current = open ?? golf;
  // An unconfirmed result blocks both ways out: the open match is neither closed nor replaced by
  // the next one.
  if (current && vq27Unconfirmed(current, Boolean(golf))) return;
  const match = heldMatch();
  if (!match) return leaveWhenOver(current, Boolean(golf));
  const saved = savedMatchOf(match.id) ?? savedGolfOf(match.id);
  const isOpen = (open?.engine ? open : golf)?.venueCanonicalId === match.id;
  // The snapshot may still list a match as held although the local copy is over, and such a match
  // is not opened again.
  if (isOpen || (saved && isOver(saved))) return;
  pickup.opening = true;
  await telling(() => take(match));
  pickup.opening = false;
}
