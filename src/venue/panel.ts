/** The card at the top of a night's page that says what this device is doing tonight. */
import { html, type Markup } from '../core/markup';
import { activeNight } from '../domain/open-play';
import { isLocalNight } from './record';
import { sharedNightPlaces } from './shared-places';
import { pausedCard, vq55LocalTonight } from './tonight';

export function m22VenuePanel(night = activeNight()): Markup {
  if (night?.vqPaused) return pausedCard(night);
  return isLocalNight(night) ? vq55LocalTonight(night) : html`${sharedNightPlaces.panel()}`;
}
