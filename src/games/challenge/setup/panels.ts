/** What each practice and party game asks before it starts. */
import { flag, html, type Markup } from '../../../core/markup';
import { styleSheet } from '../../../core/styles';
import { type ChallengeId, challengeTitle } from '../../../domain/games/challenge-games';
import { vqGameSummary } from '../../../domain/games/labels/summaries';
import { fact, field, options, tickBox } from '../../../page/kit';
import { PICTURES } from '../../../page/pictures/pictures';
import {
  BOARD_NUMBERS,
  backingControl,
  draftField,
  optionGroup,
  segmentedButtons,
  v29TargetNumberGrid,
  vqGoalWidget,
} from '../../../setup/shared/options';
import { allowsNegative, NEGATIVE_SWITCH, OPTION_IDS, OPTIONS, type OptionId, optionValue } from './options';
import css from './panels.css?inline';

// Registered once when the module is loaded. The inline import delivers the style sheet as text.
styleSheet('vq-challenge-options', 'screens', css);

interface Panel {
  /** Its rows, grids and goals in their order, each with its label. */
  options: Partial<Record<OptionId, string>>;
  /** What stands under them. */
  more?(): Markup;
  /**
   * Drawn last, under the controls and whatever more adds.
   */
  note?: string;
}

/**
 * A function, so that the tick is read anew at each drawing and not once at loading.
 */
const negativeSwitch = () => tickBox('Allow negative score', allowsNegative(), draftField(NEGATIVE_SWITCH));

const pair = (fields: Markup[]) => html`<div class="m14-pair">${fields}</div>`;

/**
 * The bounds 2 and 170 are only attributes of the inputs. Neither option has choices, so
 * optionValue returns the typed text unchanged and an entry outside the range can be shown here.
 */
function checkoutRange(): Markup {
  const limit = (label: string, id: OptionId) =>
    field(
      label,
      html`<input type="number" inputmode="numeric" min="2" max="170" ${draftField(id)} value="${optionValue(id)}">`,
    );
  return optionGroup(
    'Checkout range',
    pair([limit('Minimum', 'random-checkout-min'), limit('Maximum', 'random-checkout-max')]),
  );
}

/**
 * Both lists are drawn in either mode and merely hidden unless the mode is "custom". Their
 * controls therefore exist when the player switches over, and they keep what was chosen.
 */
function wildNumbers(): Markup {
  // The index comes from map and starts at 0, so the labels read "Wild number 1" and "Wild number
  // 2".
  const list = (id: OptionId, index: number) => html`
    <select ${draftField(id)} aria-label="Wild number ${index + 1}">${options(BOARD_NUMBERS, optionValue(id))}</select>`;
  return html`
    <div data-casual-special="hammer-custom"${flag('hidden', optionValue('hammer-wild-mode') !== 'custom')}>
      ${optionGroup('Choose two wild numbers', pair((['hammer-wild-1', 'hammer-wild-2'] as const).map(list)))}
    </div>`;
}

/**
 * Fixed text that is not derived from the rules of the game, so a change of the sequence has to be
 * repeated here. The two lines agree in length: the default has 9 numbers with D, T, Bull and DB,
 * which makes 13, and so does the random one.
 */
const bermudaPreview = () => html`
  <div class="card">
    ${fact('Default', '12, 13, 14, D, 15, 16, 17, T, 18, 19, 20, Bull, DB')}
    ${fact('Random', 'D, T, Bull, DB plus 9 random numbers')}
  </div>`;

/** Half It is set up step by step. */
export type OnOneForm = Exclude<ChallengeId, 'party-half-it'>;

/**
 * The Record type demands a panel for each id of OnOneForm, so a new game does not compile without
 * one. Within options the order of the keys is the order on the screen. A game with nothing to
 * choose still needs an empty object, which optionPanel recognises and draws as a fixed panel.
 */
export const PANELS: Record<OnOneForm, Panel> = {
  'practice-around-clock': {
    options: { 'atc-order': 'Direction', 'atc-mode': 'Required section', 'atc-hits': 'Hits of each target' },
    note: 'With Continue off, the first player to complete the sequence wins. With it on, everyone finishes and the result keeps the finishing order.',
  },
  'practice-nine-dart-out': {
    options: { 'practice-start': 'First base number', 'nine-fallback': 'If a checkout is missed' },
    note: 'You have nine darts at each checkout. Success moves the target up by one.',
  },
  'practice-99-at': {
    options: { 'practice-section': 'Target section', 'practice-target': 'Number to practise' },
    note: 'Every player throws exactly 99 darts at the selected target.',
  },
  'practice-bobs-27': {
    options: { 'bobs-sequence': 'Target sequence' },
    more: negativeSwitch,
    note: 'Three darts at each double. Hits add the double value; a blank turn subtracts it.',
  },
  'practice-random-checkout': {
    options: { 'practice-out': 'Finishing rule' },
    more: checkoutRange,
    note: 'Ten targets are generated once when the game starts and stay saved with the game.',
  },
  'practice-cricket-countup': {
    options: { 'practice-cricket-low': 'Targets', 'challenge-rounds': 'Rounds' },
  },
  'practice-countup': {
    options: { 'challenge-rounds': 'Rounds' },
    note: 'Every dart scores its normal board value. Highest total wins.',
  },
  'practice-170': {
    options: { 'challenge-rounds': 'Attempts' },
    note: 'Repeated three-dart attempts at 170.',
  },
  'practice-bulls': {
    options: { 'practice-bulls-goal-input': 'Goal points' },
    note: 'Single Bull = 1 · Double Bull = 2. Reach the goal exactly; one short + DB resets the score to 1.',
  },
  'practice-20s': {
    options: { 'number-accuracy-target-input': 'Number to practise', 'number-accuracy-goal-input': 'Goal points' },
    note: 'Score each complete three-dart visit by its Single/Treble combination. Doubles count exactly as Singles; three Trebles score 5.',
  },
  'practice-41-60': {
    options: {},
    note: 'The 41–60 target sequence and three-dart attempts are loaded automatically.',
  },
  'practice-catch-40': {
    options: {},
    note: 'Targets 61–100 and the six-dart attempt rules are loaded automatically.',
  },
  'practice-jdc': {
    options: {},
    note: 'The official 57-dart JDC target sequence is loaded automatically.',
  },
  'practice-round-world': {
    options: {},
    note: 'One dart at Single, Double and Treble for each number from 1 through 20.',
  },
  'party-hammer-cricket': {
    options: { 'hammer-section': 'Required section', 'hammer-wild-mode': 'Wild numbers' },
    more: wildNumbers,
    note: 'Targets are 20, 19, 18, 17, 16, 15, Bull and two wild numbers. Dart 1 scores ×1, Dart 2 ×2, Dart 3 ×3. A blank visit brings the hammer down.',
  },
  'party-killer': {
    options: {
      'killer-lives': 'Starting lives',
      'killer-segment': 'Target section',
      'killer-self-rule': 'Hit your own number',
    },
    note: 'Become a Killer by qualifying on your own number, then attack opponents on their assigned number.',
  },
  'party-shanghai': {
    options: { 'shanghai-mode': 'Target run' },
    note: 'Score on the current number. Single + Double + Treble in one visit is an instant Shanghai win.',
  },
  'party-bermuda': {
    options: { 'bermuda-mode': 'Target sequence' },
    more: bermudaPreview,
    note: 'A blank visit halves your running score before moving to the next target.',
  },
  'party-gotcha': {
    options: { 'gotcha-out': 'Finishing rule', 'party-rounds': 'Round limit' },
    note: 'Race upward to exactly 301. Land on another player’s current total and that player is knocked back to zero.',
  },
};

/**
 * Handles rows, grids and goals. Options of the kind "field" have no branch of their own and would
 * end up as segmented buttons, so a panel has to draw them through more, as checkoutRange and
 * wildNumbers do.
 */
function control(id: OptionId, label: string): Markup {
  const { kind, choices = [] } = OPTIONS[id];
  const value = optionValue(id);
  // Returns before the label is used: the goal widget is given only the id and the value.
  if (kind === 'goal') return vqGoalWidget(id, value);
  // True for the grid of 99 Darts, whose choices have the Bull as an extra entry, and false for
  // the number to practise in the 20s game, which offers just the board numbers.
  const withBull = choices.length > BOARD_NUMBERS.length;
  return optionGroup(
    label,
    kind === 'grid' ? v29TargetNumberGrid(id, value, withBull) : segmentedButtons(id, choices, value),
  );
}

export function optionPanel(gameId: OnOneForm): Markup {
  // options is renamed to labels because the name is already taken by the imported helper for
  // lists.
  const { options: labels, more, note } = PANELS[gameId];
  // Object.entries widens the keys to string, hence the cast. It keeps the order in which the
  // panel lists them.
  const controls = Object.entries(labels).map(([id, label]) => control(id as OptionId, label));
  // A panel without controls is marked as fixed and, for a practice game, gets the picture of the
  // board in its place. Only ids that begin with "practice-" show the summary; party games rely on
  // their note. The title is there for those who hear the page.
  return html`
    <div class="challenge-options${!controls.length && ' is-fixed'}">
      ${gameId.startsWith('practice-') && html`<p class="vq-practice-rule-box">${!controls.length && PICTURES.board}${vqGameSummary(gameId)}</p>`}
      <h3 class="visually-hidden">${challengeTitle(gameId)}</h3>
      ${controls}
      ${more?.()}
      ${note && html`<p class="m14-panel-summary">${note}</p>`}
    </div>`;
}

/** A field is its own control, and so is every grid but that of 99 Darts. */
const needsBacking = (id: OptionId) => id === 'practice-target' || ['row', 'goal'].includes(OPTIONS[id].kind);

/**
 * Adds backing controls for the options of all games at once, whichever panel is open. "atc-order"
 * is a row and gets one; "random-checkout-min" is a field and "number-accuracy-target-input" a
 * grid with its own control, so a second one under the same id is avoided. Each starts from
 * optionValue, the same source as the visible control.
 */
export const casualControls = (): Markup =>
  html`${OPTION_IDS.filter(needsBacking).map(id => backingControl(id, optionValue(id)))}`;
