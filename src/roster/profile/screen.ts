/** The page of one player. A guest's is shorter, and offers the promotion. */

import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { state } from '../../data/document';
import type { PlayerRecord } from '../../data/records';
import { p2LevelLabel } from '../../domain/players/labels';
import { deriveMatchCountsByPlayer } from '../../domain/players/match-counts';
import { v27ApplyDisplayName } from '../../domain/players/names';
import { resolvePlayerById } from '../../domain/players/record';
import { playerDependencyInfo } from '../../domain/players/roster';
import { badge, buttonRow, card, fact, figures, longestWord, pressed, rowList, waysOn } from '../../page/kit';
import { pageHeading, pageOf } from '../../page/page-head';
import { PICTURES } from '../../page/pictures/pictures';
import { countryLabel, p2Avatar } from '../countries';
import { activeLabel, p2EnsureUi } from '../list/choices';
import { ACTIVITIES, p2AchievementCount, p2ProfileActivityDetail } from './activity';
import { manageTitle } from './manage';
import { promoteButton } from './promote';

/**
 * Any other type, a missing one included, counts as a full player throughout this page.
 */
const isGuest = (player: PlayerRecord) => player.playerType === 'guest';

/**
 * Each country stands on its own: a player with just one of them gets that one row.
 */
const p2CountryProfileRows = ({ countryFrom, countryLivesIn }: PlayerRecord): Markup => html`
  ${countryFrom && fact('From', countryLabel(countryFrom))}
  ${countryLivesIn && fact('Lives In', countryLabel(countryLivesIn))}`;

/**
 * A guest gets the match count and nothing else. For a full player the figures are gathered as
 * pairs first, so that those without a value can be left out before they are drawn.
 */
function metrics(player: PlayerRecord): Markup {
  // The count is derived from the whole document at each drawing and not stored with the player.
  // Somebody missing from the result has 0 matches.
  const matches = deriveMatchCountsByPlayer(state).get(player.id) ?? 0;
  if (isGuest(player)) return figures([['Matches', matches]]);
  const level = html`<span class="p2-level">${p2LevelLabel(player.manualLevel)}</span> <small>Organiser assigned</small>`;
  const all: [string, MarkupPart][] = [
    ['Level', level],
    ['Matches', matches],
    ['Born', player.yearBorn ?? null],
    ['Achievements', p2AchievementCount(player.id)],
  ];
  // Null alone drops a figure, so a count of 0 still shows. This is why a missing birth year is
  // turned into null above: undefined would pass this test.
  return figures(all.filter(([, value]) => value !== null));
}

/**
 * A level that is missing or 0 still gets its label, but without the words about the organiser.
 */
const levelLine = ({ manualLevel }: PlayerRecord) =>
  html`<p class="note">${p2LevelLabel(manualLevel)}${manualLevel ? ' · Organiser assigned' : ''}</p>`;

/**
 * The archived badge needs `active` to be exactly false. A record without the field is shown as
 * active. The level line is left out for guests, as the level is in `metrics`.
 */
const identity = (player: PlayerRecord) => html`
  <section class="card p2-identity">
    <div class="p2-identity-head">
      ${p2Avatar(player, 'large')}
      <div class="stack">
        <h2 style="--word:${longestWord(player.displayName)}">${personName(player.displayName)}</h2>
        <p>
          ${badge(isGuest(player) ? 'Guest' : 'Full Player', 'accent')}
          ${player.active === false ? badge('Archived', 'warning') : badge(activeLabel(), 'good')}
        </p>
        ${!isGuest(player) && levelLine(player)}
      </div>
    </div>
    ${p2CountryProfileRows(player)}
    ${metrics(player)}
  </section>`;

/** Until another detail is opened, the figures of the career stand there. */
const openActivity = (player: PlayerRecord) => state.ui.p2ProfileActivity || (isGuest(player) ? '' : 'career');

/**
 * `marks` carries the data attributes by which a click on the row is recognised, so a row without
 * the right ones leads nowhere. `open` changes the look alone; the pressed state has to come in
 * through `marks`.
 */
const wayOn = (title: string, marks: Markup, open = false) =>
  buttonRow({
    title,
    marks,
    kind: open ? 'is-selected' : '',
    trail: html`<span class="p2-card-sign" aria-hidden="true">›</span>`,
  });

/**
 * Guests leave early with either the way to their history or a note. Full players get the activity
 * details, then achievements, then history.
 */
function activity(player: PlayerRecord): Markup {
  const history = wayOn('History', html`data-p2-profile-history="${player.id}"`);
  if (isGuest(player)) {
    // A guest's history row depends on recorded play that refers to them, while a full player's is
    // there even when the history is empty.
    const played = playerDependencyInfo(player.id).hasHistoricalDependency;
    return card({ title: 'Activity' }, played ? history : html`<p class="note">No recorded history yet.</p>`);
  }
  const details = ACTIVITIES.map(({ kind, title }) => {
    // With nothing chosen in the ui state, `openActivity` answers 'career', so the row of that
    // kind is the selected one. The detail below the card is drawn from the same answer, which
    // keeps row and detail in step.
    const open = kind === openActivity(player);
    return wayOn(title, html`data-p2-profile-activity="${kind}" ${pressed(open)}`, open);
  });
  const achievements = wayOn('Achievements', html`data-p2-profile-achievements="${player.id}"`);
  return card({ title: 'Player Activity', kind: 'p2-activity' }, rowList([details, achievements, history]));
}

const toPlayers = (label: string) => html`<button type="button" data-page="players">${label}</button>`;

/**
 * Draws from the shared state and takes no arguments: the player is whoever
 * `state.ui.playerProfileId` names. `p2EnsureUi` comes first because the ui state is read from the
 * next line on.
 */
export function v48RenderPlayerProfile(): Markup {
  p2EnsureUi();
  const player = resolvePlayerById(state, state.ui.playerProfileId);
  // No player chosen, or an id that no longer resolves, ends here with a page that leads back to
  // the list.
  if (!player) {
    const heading = pageHeading('Players', 'Player Profile', 'Choose a player from the Players page.');
    return pageOf(heading, waysOn(PICTURES.player, toPlayers('Back to Players')));
  }
  // Called for its effect on the record, as its result is not used. It has to come before
  // `identity`, which reads `displayName` for both the heading and the width of its longest word.
  v27ApplyDisplayName(player);
  const title = isGuest(player) ? 'Guest Profile' : 'Player Profile';
  return pageOf(
    pageHeading('Players', title, 'Stable Vq player identity and recorded activity.', toPlayers('All Players')),
    html`
      <div class="p2-profile">
        ${identity(player)}
        ${isGuest(player) && html`<section class="card">${promoteButton(player.id, 'primary')}</section>`}
        ${activity(player)}
        ${p2ProfileActivityDetail(player.id, openActivity(player))}
        <section class="stack p2-manage-section">
          <button type="button" data-p2-manage="${player.id}">${manageTitle(player)}</button>
        </section>
      </div>`,
  );
}
