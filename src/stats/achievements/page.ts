/** One player's achievements, won and still to win. */
import { fmtDate } from '../../core/clock';
import { html, type Markup } from '../../core/markup';
import { styleSheet } from '../../core/styles';
import { state } from '../../data/document';
import type { PlayerRecord } from '../../data/records';
import { badge, cardGrid, emptyState } from '../../page/kit';
import { v27Avatar } from '../../page/pictures/avatar';
import '../../page/pictures/medal';
import { pageHeading, pageOf } from '../../page/page-head';
import { playerOf } from '../../setup/draft/players';
import { chooser, playerOptions, wireChoosers } from '../parts';
import css from './achievements.css?inline';
import { type AchievementDef, v48AchievementDefs } from './definitions';
import { medal } from './medal';

// Draws the achievements of one player: a toolbar with the chooser and the count, and below it a
// card for each goal. The definitions are worked out once in a render and handed to both, so the
// count and the cards agree. Loading the module registers the style sheet and wires the chooser,
// whose choice carries the same name that the render reads from the ui state.
styleSheet('vq-achievements-style', 'screens', css);

/** Always stands beside the words that say the same. */
function progressBar(done: number, of: number): Markup {
  // Kept between 0 and 100 so that it is a usable width: 130 of 150 gives 87. A total of 0, as in
  // the toolbar when there is no player, gives 0 instead of dividing by it.
  const percent = of ? Math.min(100, Math.max(0, Math.round((done / of) * 100))) : 0;
  return html`<div class="achievement-bar" aria-hidden="true"><span style="width:${percent}%"></span></div>`;
}

/**
 * An unlocked card hands its target to the bar as the progress, so the bar is full whatever the
 * current figure is.
 */
function v48AchievementCard(definition: AchievementDef): Markup {
  const [key, title, description, tier, current, target, unlockedOn, note] = definition;
  // The day of unlocking comes first, then the note, and the count only when there is neither. A
  // locked goal with a note therefore never shows its 0 / 1.
  const line = unlockedOn ? `Unlocked ${fmtDate(unlockedOn)}` : (note ?? `${Math.min(current, target)} / ${target}`);
  return html`
    <article class="achievement${Boolean(unlockedOn) && ' achieved'}" data-achievement="${key}" data-metal="${tier.toLowerCase()}">
      ${medal(key)}
      <div class="achievement-text">
        <div class="achievement-status">
          ${unlockedOn ? badge('ACHIEVED', 'good') : badge('LOCKED')}
          <span class="eyebrow">${tier}</span>
        </div>
        <h2>${title}</h2>
        <p class="note">${description}</p>
        <p class="achievement-date figure">${line}</p>
        ${progressBar(unlockedOn ? target : current, target)}
      </div>
    </article>`;
}

function toolbar(player: PlayerRecord | undefined, definitions: AchievementDef[]): Markup {
  // The date is found by its place, the seventh in the tuple. A change to the order of
  // AchievementDef has to be made here and in the card as well.
  const achieved = definitions.filter(([, , , , , , unlockedOn]) => unlockedOn).length;
  return html`
    <div class="card achievements-toolbar" data-metal="gold">
      <div class="achievements-player">
        ${v27Avatar(player, 'large')}
        ${chooser('achievement-player', 'Player', playerOptions(player?.id))}
      </div>
      <div class="achievements-count">
        <p class="big-figure figure">${achieved} / ${definitions.length}<small> achieved</small></p>
        ${progressBar(achieved, definitions.length)}
      </div>
      <p class="note small-print">Current build derives unlocks from saved completed history. Durable unlock dates/provenance are specified for 02.</p>
    </div>`;
}

export function renderAchievements(): Markup {
  const { players, ui } = state;
  // The chosen player, or else the first active one, or else the first of all. With no players the
  // definitions are empty, the toolbar reads 0 / 0 and the empty state takes the place of the
  // cards.
  const player = playerOf(ui.achievementPlayer) ?? players.find(({ active }) => active) ?? players[0];
  const definitions = player ? v48AchievementDefs(player.id) : [];
  return pageOf(
    pageHeading(
      'Lifetime Vq',
      'Achievements',
      'Unlockable career accomplishments across Casual Play, leagues, tournaments, Golf and Cricket. Records remain a separate factual record book.',
    ),
    html`
      ${toolbar(player, definitions)}
      ${player ? cardGrid(definitions.map(v48AchievementCard)) : emptyState('Add a player to begin tracking Achievements.')}`,
  );
}

// The key must be the id that the toolbar gives its chooser.
wireChoosers({ 'achievement-player': achievementPlayer => ({ achievementPlayer }) });
