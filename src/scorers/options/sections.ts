/** What every game offers in its drawer. */
import { flag, html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import { cricketVariantLabel, matchTitle } from '../../domain/games/labels/match';
import { isPracticeMatch } from '../../domain/players/match-counts';
import { ui653BoundaryLabel, ui653CurrentTurnHasEvidence } from '../../domain/sides/pending-order';
import { isTeamPlay, isX01, t641SideLabel } from '../../domain/sides/sides';
import { type Game, ui653IsGolf, ui653Order } from '../../domain/sides/thrower';
import { ui653RestartLabel } from './restart-label';
import { averageChoice, settingSwitch } from './settings';

/** What rooms above the scorer add to every drawer. */
export const optionSections = { music: (): MarkupPart => null };

/**
 * The content is a rest parameter, so a section takes any number of parts. A part may also be null
 * or false, which lets pendingOrder sit in the list without a condition around it.
 */
export const optionSection = (title: string, ...content: MarkupPart[]): Markup => html`
  <section class="ui653-option-section">
    <h3>${title}</h3>
    ${content}
  </section>`;

/**
 * Teams outside Golf get one line for each side, with its members joined by arrows in the order of
 * playerIds. Everything else, team Golf included, gets one numbered list in the order that
 * ui653Order returns.
 */
function ui653OrderSummary(game: Game): Markup {
  if (isTeamPlay(game) && !ui653IsGolf(game)) {
    return html`${(game.sides ?? []).map(
      side => html`
        <p class="option-side">
          <strong>${personName(t641SideLabel(side))}</strong>
          <span data-vq-no-translate>${side.playerIds.map(nameOf).join(' → ')}</span>
        </p>`,
    )}`;
  }
  // Places count from zero in the code and from one on the screen: the entry at place 0 is marked
  // as the starter and reads "1 · name".
  return html`
    <ol class="option-order">
      ${ui653Order(game).map(
        (id, place) =>
          html`<li class="${place === 0 && 'starter'}" data-vq-no-translate>${place + 1} · ${nameOf(id)}</li>`,
      )}
    </ol>`;
}

/**
 * Gives false when no order waits. The "in" test is there because not every kind of game declares
 * pendingTeamOrder, and Boolean keeps a stray undefined or empty value from becoming the result.
 */
const pendingOrder = (game: Game): MarkupPart =>
  Boolean(game.pendingThrowOrder || ('pendingTeamOrder' in game && game.pendingTeamOrder)) &&
  html`
    <div class="notice warning">
      <strong>${ui653BoundaryLabel(game)} ORDER SAVED</strong>
      <p>The existing visit chronology is unchanged.</p>
    </div>`;

/**
 * Disabled by the same check that ui653OpenThrowerCorrection makes again when the dialog is built,
 * so both places follow one rule. The note below appears only while the button is disabled, and
 * tells the player how to release it.
 */
function throwerButton(game: Game): Markup {
  const fixed = ui653CurrentTurnHasEvidence(game);
  return html`
    <button type="button" data-ui653-current-thrower${flag('disabled', fixed)}>CHANGE CURRENT THROWER</button>
    ${fixed && html`<p class="note">Undo the current dart/visit evidence before correcting the current thrower.</p>`}`;
}

const fact = (label: string, value: string): Markup =>
  html`<p class="option-row"><span>${label}</span> <strong>${value}</strong></p>`;

/**
 * The order of the tests matters: Golf is taken out first, so that the later branches can read
 * fields of a match. X01 returns a list of three controls, the others a single row, and whatever
 * is left over is named as practice or party game by matchTitle.
 */
function gameSpecific(game: Game): MarkupPart {
  if (ui653IsGolf(game)) return fact('Scorecard remains available in this drawer', 'GOLF');
  if (isX01(game)) {
    return [
      averageChoice(),
      settingSwitch('checkout', 'Checkout guide'),
      settingSwitch('shortcuts', 'Shortcut scores'),
    ];
  }
  if (game.type === 'cricket') return fact('Cricket board', cricketVariantLabel(game));
  if (game.type === 'mickey') return fact('Mickey display', game.scoringMode ? 'SCORING' : 'NO SCORE');
  return fact(isPracticeMatch(game) ? 'Practice routine' : 'Party game', matchTitle(game));
}

/**
 * Everything is built anew from the game on each call. The music part is looked up on
 * optionSections at that moment, so a function put there later shows up at the next drawing. Both
 * order buttons carry the same data attribute and therefore reach the same click handler.
 */
export const ui653OptionsMarkup = (game: Game): Markup => html`
  <div class="ui653-options-common">
    ${optionSection(
      'GAME',
      html`<button type="button" data-ui653-restart>${ui653RestartLabel(game)}</button>`,
      html`<button type="button" data-vq-game-rules>RULES</button>`,
    )}
    ${optionSection(
      'PLAYERS / TURN ORDER',
      ui653OrderSummary(game),
      pendingOrder(game),
      html`<button type="button" data-ui653-live-order>CHANGE PLAYER ORDER</button>`,
      html`<button type="button" data-ui653-live-order>CHANGE STARTING PLAYER / SIDE</button>`,
      throwerButton(game),
    )}
    ${optionSection('DISPLAY', settingSwitch('stats', 'Show stats below name'))}
    ${optionSection('SOUND', settingSwitch('sound', 'Sound Effects'))}
    ${optionSections.music()}
    ${optionSection('GAME-SPECIFIC', gameSpecific(game))}
  </div>`;
