/** Home: go on with what is open, or choose a game. */

import { resumeGolfCard, resumeNightCard } from '../../competition/session-cards';
import { onClick } from '../../core/controls';
import type { Unchecked } from '../../core/json';
import { html, type Markup, trusted } from '../../core/markup';
import { state } from '../../data/document';
import type { NightRecord } from '../../data/records';
import { type GameFamilyId, vqGameFamilies, vqGameFamilyAccentStyle } from '../../domain/games/families';
import { venuePlaces } from '../../domain/nights/shared-night';
import { activeSessions, standaloneGolfGames } from '../../domain/open-play';
import { pageHeading } from '../../page/page-head';
import { boardPicture, type LitBeds, PICTURES } from '../../page/pictures/pictures';
import { setPage } from '../navigation/navigation';
import { galleryTile } from './gallery-tile';

/** The next action, unless something is open that can be gone on with. */
const readyCard = (nothingOpen: boolean): Markup => html`
  <div class="card ui657-home-empty">
    ${nothingOpen && PICTURES.board}
    <div>
      <h2>READY AT THE OCHE</h2>
      <p class="note">Choose a Quick Play family or open League / Tournament tools.</p>
    </div>
    <button type="button" class="${nothingOpen && 'primary'}" data-page="games">SELECT A GAME</button>
  </div>`;

/** The latest night comes first: an older one was forgotten, and a casual game can wait. An import may lack the date. */
const urgency = ({ mode, date }: Unchecked<NightRecord>) => (mode === 'casual' ? '' : String(date ?? ''));
const nightsFirst = (sessions: NightRecord[]) =>
  sessions.toSorted((one, other) => urgency(other).localeCompare(urgency(one)));

/** A shared match that has been decided without this device is found in Play by whoever looks for it. */
function currentActivity(): Markup | null {
  const awaited = activeSessions().filter(venuePlaces.isAwaited);
  const [sessions, golf] = [nightsFirst(awaited), standaloneGolfGames()];
  const more = sessions.length + golf.length - 1;
  if (more < 0) return null;
  return html`
    <div class="home-resume">
      <div class="eyebrow">CONTINUE CURRENT ACTIVITY</div>
      ${sessions[0] ? resumeNightCard(sessions[0]) : resumeGolfCard(golf[0]!)}
      ${more > 0 && html`<button type="button" class="quiet" data-v47-go-play>${more} more active ${more === 1 ? 'activity' : 'activities'} available from PLAY</button>`}
    </div>`;
}

/** Each family is shown by the beds that it is played on. */
const FAMILY_BEDS: Record<GameFamilyId, LitBeds> = {
  x01: (number, ring) => ring === 'double' || (ring === 'treble' && number === 20),
  cricket: number => number >= 15,
  practice: number => number === 20,
  party: (_number, ring, place) => ring === ['outer', 'treble', 'inner', 'double'][place % 4],
};

export const ui657HomeQuickPlay = (): Markup => html`
  <div class="ui657-quick-grid">
    ${vqGameFamilies().map(
      ({ id, label, description }) => html`
        <button type="button" class="home-game-tile" data-open-category="${id}" data-vq-family="${id}" style="${trusted(vqGameFamilyAccentStyle(id))}">
          ${boardPicture(FAMILY_BEDS[id])}
          <strong>${label}</strong>
          <span>${description}</span>
        </button>`,
    )}
  </div>`;

/** `calls`: something waits for the host in an event, and comes first. */
const ui657HomeStatus = (activity: Markup | null, calls: boolean): Markup =>
  html`${readyCard(!activity && !calls)}${activity}`;

export function renderHome(): Markup {
  const activity = currentActivity();
  const calls = venuePlaces.hostCalls(!activity);
  return html`
    ${calls}
    ${pageHeading('Vq Vantor Lab', 'HOME', 'Ready for Casual Play')}
    <div class="ui657-home-shell ui658-home-shell" data-vq-visual-system="m14g">
      ${galleryTile()}
      <div class="ui658-home-primary">
        <section class="ui658-home-status" aria-label="Current activity">${ui657HomeStatus(activity, Boolean(calls))}</section>
        <section class="ui658-home-quick" aria-label="Quick Play families">
          <div class="eyebrow">Quick Play · Casual Play</div>
          ${ui657HomeQuickPlay()}
        </section>
      </div>
    </div>`;
}

onClick('data-open-category', family => {
  state.ui.gameCategory = family;
  setPage('games');
});
