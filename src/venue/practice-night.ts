/** A practice night may be deleted from the server for good. */
import { onClick } from '../core/controls';
import { messageOf } from '../core/errors';
import type { NightRecord } from '../data/records';
import { isSharedNight } from '../domain/nights/shared-night';
import { nightById } from '../domain/open-play';
import { toast } from '../page/toast';
import { sharedNightPlaces } from './shared-places';

/** False when the host declines. An error says why the night stays. */
export async function vq42DeletePracticeNight(night: NightRecord | undefined): Promise<boolean> {
  if (night?.nightType !== 'practice') throw new Error('Only nights created as Practice can be permanently deleted.');
  if (!isSharedNight(night)) throw new Error('Sync this Practice Night before deleting it from the server.');
  return sharedNightPlaces.deletePractice(night);
}

onClick('data-vq42-delete-practice', (id, button) => {
  button.toggleAttribute('disabled', true);
  vq42DeletePracticeNight(nightById(id))
    .catch(error => toast(messageOf(error) || 'Could not delete Practice Night', 'bust'))
    .finally(() => button.toggleAttribute('disabled', false));
});
