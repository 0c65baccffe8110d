/** The Play hub, and the secondary pages behind More. */

import {
  resumeGolfCard,
  resumeNightCard,
  v47ActivityGolfCard,
  v47ActivityNightCard,
} from '../../competition/session-cards';
import { html, type Markup } from '../../core/markup';
import type { NightRecord } from '../../data/records';
import { venuePlaces } from '../../domain/nights/shared-night';
import { activeSessions, standaloneGolfGames } from '../../domain/open-play';
import { badge, cardGrid, section, waysOn } from '../../page/kit';
import { pageCard } from '../../page/page-card';
import { pageHeading, pageOf } from '../../page/page-head';
import { PICTURES } from '../../page/pictures/pictures';
import { ui6522AdminEntryMarkup } from '../settings/admin-hub';

/** League nights that count for a season are found with their league. */
const isOrdinary = (night: NightRecord) =>
  night.mode === 'casual' || (night.countsForSeason === false && night.nightType !== 'league-event');
/**
 * This and the running nights split the active sessions by the same test, so a session appears in
 * exactly one of the two lists. A league night that lacks countsForSeason is not ordinary, since
 * only an explicit false makes it so.
 */
const v47OrdinaryNights = (): NightRecord[] => activeSessions().filter(isOrdinary);

const RESUME_GRID = 'v47-resume-grid level-actions';
/** Whoever taps Play while a league night runs is looking for it, and last for what others have decided. */
const runningNights = (): NightRecord[] =>
  activeSessions()
    .filter(night => !isOrdinary(night))
    .toSorted((one, other) => Number(venuePlaces.isAwaited(other)) - Number(venuePlaces.isAwaited(one)));

/**
 * The argument is the number of cards already drawn above, and the places go on from there. With 2
 * running nights and 3 ordinary ones, the nights get places 2 to 4 and the first golf game gets 5.
 * Starting again at 0 would let a second button call as primary.
 */
function activities(above: number): Markup | null {
  const [nights, golf] = [v47OrdinaryNights(), standaloneGolfGames()];
  const count = nights.length + golf.length;
  // With nothing to list, the whole section is left out, its heading and badge too.
  if (!count) return null;
  const cards = [
    nights.map((night, place) => v47ActivityNightCard(night, above + place)),
    golf.map((game, place) => v47ActivityGolfCard(game, above + nights.length + place)),
  ];
  // The badge counts only the cards of this section. A running league night above it is not
  // included.
  return section({ title: 'Active', aside: badge(`${count} RESUMABLE`) }, cardGrid(cards, `${RESUME_GRID} hub-cards`));
}

/**
 * These buttons have no handlers here. The navigation module listens for their data attributes;
 * the league button goes through the section navigation, which also clears the chosen league, so
 * it opens the list of leagues.
 */
const startNew = (): Markup =>
  section(
    { title: 'Start something new', kind: 'v47-start' },
    html`
    <div class="v47-start-grid">
      <button type="button" class="card v47-start-card" data-page="games">
        ${PICTURES.board}
        <span class="eyebrow">Casual Play</span><strong>+ Game</strong><span class="note">Choose a game and players</span>
      </button>
      <button type="button" class="card v47-start-card" data-v47-go-leagues>
        ${PICTURES.table}
        <span class="eyebrow">League</span><strong>+ League Night</strong><span class="note">Start or continue organised league play</span>
      </button>
      <button type="button" class="card v47-start-card" data-page="tournaments">
        ${PICTURES.bracket}
        <span class="eyebrow">Tournament</span><strong>+ Tournament</strong><span class="note">Create or resume tournament play</span>
      </button>
    </div>`,
  );

export function v44PlayHub(): Markup {
  // Read once, so that the cards drawn and the number passed on to the activities below agree. The
  // first running night then has the primary button, and the ordinary cards follow it in place.
  const running = runningNights();
  return pageOf(
    pageHeading(
      'Play',
      'Casual Play',
      'Casual games, practice, party games, standalone play and resumable non-league games live here.',
    ),
    html`
      ${running.length > 0 && html`<div class="stack hub-running">${running.map(resumeNightCard)}</div>`}
      ${activities(running.length)}
      ${startNew()}`,
  );
}

/** What Play shows when its game is gone but a match was still named. */
export function noActiveGame(): Markup {
  // Here sessions are not split into running and ordinary: every active one is offered, with the
  // golf games after them.
  const open = [...activeSessions().map(resumeNightCard), ...standaloneGolfGames().map(resumeGolfCard)];
  const start = waysOn(
    PICTURES.board,
    html`
      <button type="button" class="primary" data-page="new-night">Start Match Night</button>
      <button type="button" data-page="games">Select Games</button>`,
  );
  // The buttons for a new start appear only when nothing is open; a single open session or golf
  // game replaces them with the grid of cards.
  return pageOf(
    pageHeading(
      'Current',
      'No game is active',
      'Resume a saved game below, or start a new Match Night or standalone game.',
    ),
    open.length ? cardGrid(open, RESUME_GRID) : start,
  );
}

/**
 * Each row holds the page, title, description and picture, in that order. The const assertion
 * keeps the rows as fixed tuples, so each position has its own type when a row is handed to the
 * card.
 */
const MORE = [
  ['history', 'History', 'Completed games, League Nights, Golf and saved results.', PICTURES.clock],
  ['records', 'Records', 'Best performances, record holders and statistical leaders.', PICTURES.podium],
  ['settings', 'Settings', 'Application, league, display and data configuration only.', PICTURES.sliders],
] as const;

export const renderMore = (): Markup =>
  pageOf(
    pageHeading(
      'More',
      'History, records & configuration',
      'Secondary content stays accessible without crowding the primary navigation.',
    ),
    html`
      <div class="v48-more-grid">
        ${MORE.map(pageCard)}
      </div>
      ${ui6522AdminEntryMarkup()}`,
  );
