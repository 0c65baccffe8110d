/** What each game asks on the card of a stage. Every panel is there; that of the chosen game is shown. */
import { flag, html, type Markup, type MarkupPart } from '../../core/markup';
import { challengeTitle, type PartyId, type PracticeId } from '../../domain/games/challenge-games';
import { stageGameCatalog } from '../../domain/games/stage-choices';
import { v50HalfItStagePanel } from '../../games/challenge/half-it/builder';
import { v44GolfFormatChooser } from '../../games/golf/setup/options';
import { field, type Option, options, tickBox } from '../../page/kit';
import {
  BOARD_NUMBERS,
  backingControl,
  draftField,
  optionGroup,
  segmentedButtons,
  vqGoalWidget,
} from '../../setup/shared/options';
import { stageDraft } from './draft';
import { choiceKeyOf, stageCategory } from './stage-draft';
import { entryOf, textOf } from './stage-options';

/** A piece of a panel, for the stage of this number. */
type Piece = (number: number) => MarkupPart;
/**
 * A plain object suits words only: JavaScript puts whole-number keys in rising order, so round
 * limits written that way would begin with 0. Lists keep the order they are written in.
 */
type Choices = Record<string, string> | readonly Option[];

/**
 * Gives names such as stage-3-bestof, which keep the same option of two stages apart.
 */
const idOf = (number: number, name: string) => `stage-${number}-${name}`;
const held = (number: number, name: string) => textOf(stageDraft(number), name);
const listed = (choices: Choices): readonly Option[] => (Array.isArray(choices) ? choices : Object.entries(choices));

/** The options that are chosen by buttons or a slider, and so have no field of their own. */
const backed = new Set(['game']);

const heading =
  (text: string): Piece =>
  () =>
    html`<h3 class="panel-title">${text}</h3>`;
const note =
  (text: string): Piece =>
  () =>
    html`<p class="note">${text}</p>`;

/**
 * Registers the name when the row is built, which for the tables below is while the module loads,
 * and not when it is drawn. A name used by several rows is held once, because the register is a
 * set. The optional piece is drawn below the buttons, for a note or for fields that depend on the
 * choice.
 */
function row(label: string, name: string, choices: Choices, more?: Piece): Piece {
  backed.add(name);
  return number =>
    optionGroup(label, [segmentedButtons(idOf(number, name), listed(choices), held(number, name)), more?.(number)]);
}

/**
 * Registers its name as a row does, since a slider needs a hidden control as well.
 */
function goal(name: string): Piece {
  backed.add(name);
  return number => vqGoalWidget(idOf(number, name), held(number, name));
}

/**
 * A tick box is a real field and is not registered. Only the value true ticks it, so a text in the
 * draft leaves it empty. The marks are further attributes for the input, as the overkill box has.
 */
const box =
  (label: string, name: string, marks?: Piece): Piece =>
  number =>
    tickBox(
      label,
      entryOf(stageDraft(number), name) === true,
      html`${draftField(idOf(number, name))} ${marks?.(number)}`,
    );

const select = (number: number, name: string, choices: readonly Option[], label: string) =>
  html`<select ${draftField(idOf(number, name))} aria-label="${label}">${options(choices, held(number, name))}</select>`;

const list =
  (label: string, name: string, choices: readonly Option[]): Piece =>
  number =>
    field(label, select(number, name, choices, label));

/**
 * Hides the piece instead of leaving it out, so its fields stay in the page and keep what was
 * typed when the choice moves away and back.
 */
const onlyWith =
  (name: string, value: string, piece: Piece): Piece =>
  number =>
    html`<div${flag('hidden', held(number, name) !== value)}>${piece(number)}</div>`;

const pair = (controls: Markup[]) => html`<div class="field-grid">${controls}</div>`;

/**
 * The two selects are stored as hammer-wild-1 and hammer-wild-2, each an entry of its own.
 */
const wildNumbers: Piece = number =>
  pair([1, 2].map(wild => select(number, `hammer-wild-${wild}`, BOARD_NUMBERS, `Wild number ${wild}`)));

/**
 * One text holds the numbers of all players, matched by place: for players a, b and c, "20, 7, 14"
 * gives a the 20, b the 7 and c the 14.
 */
const killerNumbers: Piece = number =>
  html`<input ${draftField(idOf(number, 'killer-numbers'))} data-stage-killer-input="${number}" aria-label="Manual numbers in player order" placeholder="20, 7, 14" autocomplete="off" value="${held(number, 'killer-numbers')}">`;

/**
 * Both limits are typed into fields of their own, so neither needs a hidden control.
 */
function checkoutRange(number: number): Markup {
  const limit = (label: string, name: string) =>
    html`<input type="number" inputmode="numeric" min="2" max="170" ${draftField(idOf(number, name))} aria-label="${label}" value="${held(number, name)}">`;
  return optionGroup(
    'Checkout range',
    pair([limit('Minimum', 'practice-checkout-min'), limit('Maximum', 'practice-checkout-max')]),
  );
}

const course: Piece = number =>
  optionGroup(
    'Course length',
    html`<div data-stage-course="${number}">${v44GolfFormatChooser(idOf(number, 'golf-format'), held(number, 'golf-format'))}</div>`,
  );

/**
 * Zero stands for no limit and never reaches the label function: 50 and 0 become "50" and
 * "Unlimited". The order given is kept, which is why the lists below can end with 0.
 */
export const numbered = (values: readonly number[], label = (value: number) => `${value}`): Option[] =>
  values.map(value => [value, value ? label(value) : 'Unlimited']);

export const IN_RULES = { straight: 'Straight in', double: 'Double in', master: 'Master in' };
export const TACTICS_MODES = { strict: 'Strict', slop: 'Slop' };
export const NUMBER_MODES = { automatic: 'Automatic', manual: 'Manual' };
export const OWN_NUMBER_RULES = { 'lose-life': 'Lose 1 life', 'lose-status': 'Lose Killer status' };
const OUT_RULES = { straight: 'Straight out', double: 'Double out', master: 'Master out' };
const SECTIONS = { entire: 'Entire', double: 'Double', treble: 'Treble' };
const ROUND_LIMITS = numbered([15, 20, 50, 80, 0]);
const DRILL_ROUNDS = numbered([5, 10, 15, 20, 50, 0]);
const FINISH_ALL = 'Continue until all players finish';

/**
 * The stored value is the best-of count while the label tells the legs needed: best of 9 reads
 * "First to 5", (9 + 1) / 2. The counts have to be odd for that to be a whole number.
 */
const v27SimpleX01Panel: Piece[] = [
  heading('X01 rules'),
  row('Start', 'in', IN_RULES),
  row('Finish', 'out', OUT_RULES),
  row(
    'Legs to win',
    'bestof',
    numbered([1, 3, 5, 7, 9], bestOf => `First to ${(bestOf + 1) / 2}`),
  ),
  row(
    'Round limit',
    'x01-rounds',
    ROUND_LIMITS,
    note('After the final round, if nobody checks out, throw for Bull — nearest wins the leg.'),
  ),
  row('Score entry', 'input', { dart: 'Input each dart', round: 'Input each round' }),
  note('Double In or Master In automatically switches to dart-by-dart entry so the opening dart can be verified.'),
];

/**
 * The values match the end of the two game keys, mickey:1 and mickey:0.
 */
const MICKEY_SCORING: Option[] = [
  ['1', 'Scoring'],
  ['0', 'No scoring'],
];
/**
 * Builds its buttons without a row, so "mickey" is not registered and gets no hidden control from
 * this module. Its buttons also carry a name with v28- in front, unlike those of a row.
 */
const mickeyPanel: Piece[] = [
  number =>
    optionGroup(
      'Mickey Mouse scoring',
      segmentedButtons(`v28-${idOf(number, 'mickey')}`, MICKEY_SCORING, held(number, 'mickey')),
    ),
  note('20–15, Double, Treble and Bull. Each dart is allocated to one eligible target.'),
];

/**
 * The record type makes the compiler ask for a panel when a party game is added. A nested piece
 * has to test the same name as the row it hangs on, or it would follow another choice.
 */
const PARTY_PANELS: Record<PartyId, Piece[]> = {
  'party-hammer-cricket': [
    row('Required section', 'hammer-section', SECTIONS),
    row(
      'Wild numbers',
      'hammer-wild-mode',
      { random: 'Random', custom: 'Custom' },
      onlyWith('hammer-wild-mode', 'custom', wildNumbers),
    ),
  ],
  'party-half-it': [heading('Half It options'), v50HalfItStagePanel],
  'party-killer': [
    row('Starting lives', 'lives', numbered([3, 4, 5, 6])),
    row('Target section', 'killer-segment', SECTIONS),
    row('Player numbers', 'killer-number-mode', NUMBER_MODES, onlyWith('killer-number-mode', 'manual', killerNumbers)),
    row('Hit own number', 'killer-self', OWN_NUMBER_RULES),
  ],
  'party-shanghai': [row('Target run', 'shanghai-mode', { seven: '1 → 7', twenty: '1 → 20', random: 'Random 20' })],
  'party-bermuda': [row('Target sequence', 'bermuda-mode', { default: 'Default', random: 'Random' })],
  'party-gotcha': [
    row('Finishing rule', 'gotcha-out', { straight: 'Straight', double: 'Double', master: 'Master' }),
    row('Round limit', 'rounds', ROUND_LIMITS),
  ],
};

/**
 * The keys must be those that shownPanel returns: one for all X01 games, and the full game key for
 * the rest. Mickey stands here twice with the same pieces, so its panel is shown with scoring on
 * or off. Keys are plain text, so the compiler does not notice a missing one, and that game would
 * simply show no options.
 */
const GAME_PANELS: Record<string, Piece[]> = {
  x01: v27SimpleX01Panel,
  'cricket:1': [
    row('Scoring mode', 'cricket-score-mode', { scoring: 'Scoring', 'no-score': 'No scoring' }),
    note(
      'Both modes use 20–15 and Bull. Scoring adds overflow points while an opponent remains open; No scoring is first to close every target.',
    ),
  ],
  'cricket:tactics': [
    row(
      'Targets',
      'tactics-range',
      numbered([15, 13, 12], lowest => `20 → ${lowest}`),
    ),
    row('D / T rule', 'tactics-mode', TACTICS_MODES),
    row('Round limit', 'tactics-rounds', numbered([20, 50, 80, 0])),
    box('Overkill mode · 200-point lead', 'tactics-overkill', number => html`data-stage-overkill="${number}"`),
  ],
  'cricket:random': [note('Random Cricket · six random numbers plus Bull are generated and saved for this stage.')],
  'cricket:cutthroat': [note('Cut-Throat · overflow points go to open opponents; lowest score wins.')],
  'mickey:1': mickeyPanel,
  'mickey:0': mickeyPanel,
  ...PARTY_PANELS,
  golf: [heading('Darts Golf'), course, note('Front 9 = 1–9 · Back 9 = 10–18 · 18 Holes = 1–18.')],
};

/**
 * Shared by the drills that have nothing to choose, so their panels still say something.
 */
const FIXED_DRILL = [note('The standard drill sequence is loaded automatically.')];

/**
 * Three drills use the same name for their rounds or attempts, so a count chosen for one is still
 * chosen after a change to another. The two boxes for continuing in Bulls and 20s have names of
 * their own.
 */
const DRILL_PANELS: Record<PracticeId, Piece[]> = {
  'practice-jdc': FIXED_DRILL,
  'practice-41-60': FIXED_DRILL,
  'practice-catch-40': FIXED_DRILL,
  'practice-round-world': FIXED_DRILL,
  'practice-around-clock': [
    row('Direction', 'practice-atc-order', { up: '1 → 20 + Bull', down: '20 → 1 + Bull', random: 'Random + Bull' }),
    row('Required section', 'practice-atc-mode', SECTIONS),
    row('Hits per target', 'practice-atc-hits', numbered([1, 2, 3])),
    box(FINISH_ALL, 'practice-atc-continue-ui'),
  ],
  'practice-nine-dart-out': [
    row('First base number', 'practice-start', numbered([121, 81])),
    row('If checkout is missed', 'practice-fallback', { base: 'Back to base', previous: 'Back one number' }),
  ],
  'practice-99-at': [
    row('Target section', 'practice-section', SECTIONS),
    list('Number', 'practice-target', [...BOARD_NUMBERS, ['Bull', 'Bull']]),
  ],
  'practice-bobs-27': [
    row('Sequence', 'practice-bobs', { 20: 'D1 → D20', 21: 'D1 → D20 + Bull' }),
    box('Allow negative score', 'practice-bobs-negative-ui'),
  ],
  'practice-random-checkout': [row('Finishing rule', 'practice-out', OUT_RULES), checkoutRange],
  'practice-cricket-countup': [
    row(
      'Targets',
      'practice-cricket-low',
      numbered([15, 13, 12], lowest => `20 → ${lowest} + Bull`),
    ),
    row('Rounds', 'practice-rounds', DRILL_ROUNDS),
  ],
  'practice-countup': [row('Rounds', 'practice-rounds', DRILL_ROUNDS)],
  'practice-170': [row('Attempts', 'practice-rounds', DRILL_ROUNDS)],
  'practice-bulls': [
    goal('practice-bull-goal'),
    note('Single Bull = 1; Double Bull = 2; reach the goal exactly.'),
    box(FINISH_ALL, 'vq-bulls-continue'),
  ],
  'practice-20s': [
    list('Target number', 'practice-accuracy-target', BOARD_NUMBERS),
    goal('practice-accuracy-goal'),
    box('Hard mode · blank visit loses 1 point', 'practice-accuracy-penalty-ui'),
    box(FINISH_ALL, 'vq-20s-continue'),
  ],
};

/**
 * A draft of 501 gives "x01". Mickey is offered as mickey:1 only, so with scoring turned off its
 * key is worked out from the draft and becomes mickey:0.
 */
function shownPanel(number: number): string {
  const draft = stageDraft(number);
  if (stageCategory(draft.game) === 'x01') return 'x01';
  return draft.game === 'mickey:1' ? choiceKeyOf(draft) : draft.game;
}

/**
 * The mark joins stage and key, as in "3:golf", so a panel can be found by both. Just the panel
 * whose key matches the draft is left visible.
 */
const panel = (number: number, key: string, pieces: readonly Piece[]) => html`
  <div class="stage-options" data-stage-option="${number}:${key}"${flag('hidden', key !== shownPanel(number))}>
    ${pieces.map(piece => piece(number))}
  </div>`;

/**
 * Follows the order of the catalogue and puts the title of each drill above its pieces. The cast
 * relies on the practice catalogue holding nothing but drills of the table; a game without an
 * entry would fail when its pieces are spread.
 */
function v31PracticeStagePanels(number: number): Markup {
  const drills = stageGameCatalog('practice').map(([game]) => game as PracticeId);
  const panels = drills.map(game => panel(number, game, [heading(challengeTitle(game)), ...DRILL_PANELS[game]]));
  return html`${panels}`;
}

/**
 * Draws the panels of all games for one stage, so changing the game only has to change which one
 * is hidden.
 */
export const renderStageOptionPanels = (number: number): Markup => html`
  ${Object.entries(GAME_PANELS).map(([key, pieces]) => panel(number, key, pieces))}
  ${v31PracticeStagePanels(number)}`;

/**
 * Belongs on the page together with the panels, whose buttons and sliders rely on these controls.
 * There is one for each registered name, "game" first, filled from the draft as it is now.
 */
export const stageHiddenControls = (number: number): Markup =>
  html`${[...backed].map(name => backingControl(idOf(number, name), held(number, name)))}`;
