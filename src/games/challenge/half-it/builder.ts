/**
 * The rounds of a Half It stage, built by tapping: on the form of a new night, and in the editor of a stage. Each builder
 * is drawn from a draft in `ui` under its own prefix, and redraws only itself.
 */
import { onChange, onClick, onInput, onKeyDown } from '../../../core/controls';
import { $ } from '../../../core/dom';
import { oneOf, type Unchecked } from '../../../core/json';
import { flag, html, type Markup, type MarkupPart } from '../../../core/markup';
import { state } from '../../../data/document';
import type { StagePlan } from '../../../data/records';
import { saveSoon } from '../../../data/save';
import { halfItSequenceFor, MOST_TARGETS } from '../../../domain/games/half-it';
import { HALF_IT_DEFAULT, numbersUpTo } from '../../../domain/games/tables';
import { vqDialogReplacement } from '../../../page/focus';
import { choice, choiceGroup, field, options } from '../../../page/kit';
import { toast } from '../../../page/toast';
import { V45_BOARD_ORDER, v47WedgeNumbers } from '../dartboard';
import { ROUND_TYPES, type RoundType, V47_HALF_RULES } from './rule-types';
import { followRow, m15dR6HalfMutate, ROW_ACTIONS, requiredScore, sequenceRows, showLastRow } from './sequence';

/**
 * The keys are what drafts and stages store; the values are the labels shown.
 */
const MODES = { default: 'Default', random: 'Random', custom: 'Custom' };
type Mode = keyof typeof MODES;
/**
 * Whatever is neither "random" nor "custom", an absent value included, becomes "default".
 */
const modeOf = (value: unknown) => oneOf<Mode>(value, ['random', 'custom'], 'default');

declare module '../../../data/records' {
  interface StagePlan {
    /** The sequence as older plans have it, joined by commas. */
    halfItCustom?: string;
  }
}

/**
 * The state of one builder between two drawings. The markup is made from it alone, so a change
 * that is not put here is lost at the next redraw.
 */
interface BuilderDraft {
  mode: Mode;
  /**
   * One token for each round, in playing order, such as "15", "D" or "Wedge:20". It is kept while
   * another mode is chosen, so going back to Custom finds the same rounds.
   */
  sequence: string[];
  /** The round type whose parameter is being chosen. */
  chooser: string;
  /**
   * The text as it stands in the input, unchecked until the round is added.
   */
  typedScore: string;
}

declare module '../../../data/records' {
  interface UiState {
    /**
     * Keyed by the prefix of the builder, so several stages on one form keep separate drafts.
     */
    halfItDrafts?: Record<string, BuilderDraft> | null;
  }
}

/** The prefix of the stage editor; that of a stage on the form is "stage-" and its number. */
export const STAGE_EDITOR = 'edit-stage';

/**
 * The editor's prefix is shortened: "edit-stage" gives "edit-half-mode", while "stage-2" gives
 * "stage-2-half-mode".
 */
const fieldId = (prefix: string, name: 'mode' | 'custom') =>
  `${prefix === STAGE_EDITOR ? 'edit' : prefix}-half-${name}`;

/**
 * The nine rounds that a builder shows before anything has been loaded or changed.
 */
const STAGE_SEQUENCE = ['15', '16', 'D', '17', '18', 'T', '19', '20', 'Bull'];

/**
 * Reading stores nothing: a builder without a draft gets a fresh one each time, with its own copy
 * of the sequence so that the constant stays whole.
 */
const draftOf = (prefix: string): BuilderDraft =>
  state.ui.halfItDrafts?.[prefix] ?? { mode: 'default', sequence: [...STAGE_SEQUENCE], chooser: '', typedScore: '' };

/**
 * Puts new objects in place of the old ones and leaves the drafts of other prefixes as they are.
 * The first change under a prefix also stores the defaults of the fields not named. It neither
 * redraws nor saves; `update` does both.
 */
function keep(prefix: string, changed: Partial<BuilderDraft>): void {
  state.ui.halfItDrafts = { ...state.ui.halfItDrafts, [prefix]: { ...draftOf(prefix), ...changed } };
}

/** What a builder hands to the stage that is made from it, as the options of a party game. */
export function halfItChoice(prefix: string): { halfItMode: Mode; halfItCustom: string } {
  // The sequence goes along in every mode, so whoever takes it has to look at `halfItMode` first.
  const { mode, sequence } = draftOf(prefix);
  return { halfItMode: mode, halfItCustom: sequence.join(',') };
}

/** Lets a builder begin with what a stage has saved. */
export function loadHalfItDraft(
  prefix: string,
  { halfItMode, halfItSequence, halfItCustom }: Unchecked<StagePlan>,
): void {
  // A list turns into text joined by commas, so the newer field and the older one can be split
  // alike: ["20", "D"] becomes "20,D". An empty list gives empty text and falls through to the
  // older field.
  const text = String(halfItSequence ?? '') || String(halfItCustom ?? '');
  // Empty pieces are dropped: "15,,D" gives two rounds, and empty text gives none, in which case
  // the default sequence is loaded below.
  const sequence = text.split(',').filter(Boolean);
  keep(prefix, {
    mode: modeOf(halfItMode),
    sequence: sequence.length ? sequence : [...HALF_IT_DEFAULT],
    chooser: '',
    typedScore: '',
  });
}

/** For when the form is begun anew. */
export function forgetHalfItDrafts(): void {
  if (state.ui.halfItDrafts) state.ui.halfItDrafts = null;
}

const RULE_TITLES: [title: string, rule: keyof typeof V47_HALF_RULES][] = [
  ['Any Score', 'ANY'],
  ['Odd', 'ODD'],
  ['Even', 'EVEN'],
  ['Three Colours', '3C'],
  ['BWB', 'BWB'],
  ['WBW', 'WBW'],
  ['Pie Wedge', 'WEDGE'],
  ['Bowtie', 'BOW'],
  ['Required Score', 'SCORE'],
];

const explained = (title: string, text: string) => html`<p><strong>${title}</strong> <span>${text}</span></p>`;

const v47HalfRuleMarkup = (): Markup => html`
  <details class="half-rules">
    <summary>Vq Half It rule definitions</summary>
    ${RULE_TITLES.map(([title, rule]) => explained(`${title}.`, V47_HALF_RULES[rule]))}
    ${explained('Half penalty.', 'Vq preserves the existing scorer behaviour: the running score becomes Math.floor(score / 2).')}
  </details>`;

/**
 * Shows the centre between its neighbours: for 20 the small text reads 5 · 20 · 1.
 */
const wedgeButton = (centre: number) => html`
  <button type="button" data-half-wedge="${centre}">
    <strong>${centre}</strong> <small>${v47WedgeNumbers(centre).join(' · ')}</small>
  </button>`;

/**
 * Round types that need a parameter, keyed by their `pick`. Whether a type has an entry here
 * decides both how its button is marked and whether a tap opens a chooser or adds the round at
 * once.
 */
const CHOOSERS: Record<string, { title: string; controls(draft: BuilderDraft): MarkupPart }> = {
  number: {
    title: 'Choose board number',
    controls: () =>
      html`<div class="half-keys">${numbersUpTo(20).map(number => html`<button type="button" data-half-number="${number}">${number}</button>`)}</div>`,
  },
  wedge: {
    title: 'Choose centre wedge',
    controls: () => html`<div class="half-keys wide">${V45_BOARD_ORDER.map(wedgeButton)}</div>`,
  },
  required: {
    title: 'Required Score',
    // The input is filled from the draft, so a redraw keeps what was typed. The limits on it are
    // not what guards the sequence; `requiredScore` decides when the round is added.
    controls: ({ typedScore }) => html`
      <div class="half-parameter">
        ${field(
          'Exact three-dart visit total',
          html`<input type="number" inputmode="numeric" min="1" max="180" placeholder="65" value="${typedScore}" data-half-exact>`,
        )}
        <button type="button" class="primary" data-half-add-exact>Add Required Score</button>
      </div>`,
  },
};

/**
 * With no chooser open the key is empty, no entry is found, and nothing is drawn in its place.
 */
function chooserOf(draft: BuilderDraft): MarkupPart {
  const chooser = CHOOSERS[draft.chooser];
  return (
    chooser &&
    html`
      <div class="half-heading">
        <h4>${chooser.title}</h4>
        <button type="button" class="quiet" data-half-close>Close</button>
      </div>
      ${chooser.controls(draft)}`
  );
}

function typeButton({ pick, label, help }: RoundType, open: string): Markup {
  // Types with a chooser carry `aria-expanded`, which `update` also uses to find the button that
  // opened the current chooser.
  const marks = CHOOSERS[pick]
    ? html`data-half-type="${pick}" aria-expanded="${String(pick === open)}"`
    : html`data-half-type="simple:${pick}"`;
  return html`
    <button type="button" data-half-pick="${pick}" ${marks}>
      <strong>${label}</strong>
      ${help && html`<small>${help}</small>`}
    </button>`;
}

const presets = html`
  <div class="button-row">
    <button type="button" data-half-load="default">Load default</button>
    <button type="button" data-half-load="random">Random classic</button>
  </div>`;

/**
 * The hidden field repeats the sequence as text joined by commas, so it changes with every redraw.
 * The two preset buttons are drawn in the stage editor alone.
 */
function v47HalfBuilder(prefix = STAGE_EDITOR): Markup {
  const draft = draftOf(prefix);
  return html`
    <div class="half-builder" data-half-builder="${prefix}">
      <input type="hidden" id="${fieldId(prefix, 'custom')}" value="${draft.sequence.join(',')}">
      ${prefix === STAGE_EDITOR && presets}
      <div class="half-workspace">
        <div class="half-types stack">
          <h4>Add a round</h4>
          <div class="v48-half-types">${ROUND_TYPES.map(type => typeButton(type, draft.chooser))}</div>
          <div class="half-chooser" data-half-config>${chooserOf(draft)}</div>
          <div class="half-help note">
            ${explained('BWB / WBW', 'Colour sequence across three numbered single fields.')}
            ${explained('Three Colours', 'All three darts must use different board colours.')}
            ${explained('Pie Wedge', 'Select one centre number; Vq supplies its two physical neighbours.')}
            <p>Tap a visible round type to add it. Number and Pie Wedge then open a board selector. Required Score is the only typed value. Reorder or remove rounds below; repeats are allowed.</p>
          </div>
        </div>
        <ol class="half-sequence">${sequenceRows(draft.sequence, 'data-half')}</ol>
      </div>
      ${v47HalfRuleMarkup()}
    </div>`;
}

function modeChoices(prefix: string): Markup {
  const { mode } = draftOf(prefix);
  const choices = Object.entries(MODES).map(([value, label]) =>
    choice(label, value === mode, html`data-half-mode="${value}"`),
  );
  // The mode buttons are no form fields, so the hidden input carries the chosen mode.
  return html`<input type="hidden" id="${fieldId(prefix, 'mode')}" value="${mode}">${choiceGroup('Target sequence', choices)}`;
}

/**
 * The section is hidden and not left out: its hidden field has to stay in the form, and `update`
 * expects to find the list of rounds in every mode.
 */
const hiddenUnlessCustom = (prefix: string) => flag('hidden', draftOf(prefix).mode !== 'custom');

/** The options of stage `number` on the form of a new night. It holds the stage's two hidden fields. */
export function v50HalfItStagePanel(number: number | string): Markup {
  // `update` gets the number back by taking "stage-" off this prefix, so the two must change
  // together.
  const prefix = `stage-${number}`;
  return html`
    <div class="v49-half-it-live" data-half-panel="${prefix}">
      ${modeChoices(prefix)}
      <p class="note">Standard modes need no custom sequence controls.</p>
      <section data-stage-half-custom="${number}"${hiddenUnlessCustom(prefix)}>
        <h3>Custom sequence builder</h3>
        <p class="note">13 visible round types · no target syntax required</p>
        ${v47HalfBuilder(prefix)}
      </section>
    </div>`;
}

/** The two fields of the stage editor; `loadHalfItDraft(STAGE_EDITOR, stage)` comes first when it opens. */
export const halfItEditorFields = (): Markup => html`
  <div class="v49-half-it-live" data-half-panel="${STAGE_EDITOR}">
    ${field('Half-It mode', html`<select id="edit-half-mode">${options(Object.entries(MODES), draftOf(STAGE_EDITOR).mode)}</select>`)}
    <section data-half-custom${hiddenUnlessCustom(STAGE_EDITOR)}>
      <h3>Half It sequence</h3>
      ${v47HalfBuilder(STAGE_EDITOR)}
    </section>
  </div>`;

/**
 * Each control of a builder must stand inside a panel; the lookups here rely on it and do not
 * check.
 */
const panelOf = (control: Element) => control.closest<HTMLElement>('[data-half-panel]')!;
const prefixOf = (control: Element) => panelOf(control).dataset.halfPanel!;

/** Changes the draft of the control's panel and draws that anew, with the focus and the list where they were. */
function update(control: HTMLElement, changed: Partial<BuilderDraft>): HTMLElement {
  // Panel and prefix are read first, because the redraw takes the pressed control out of the
  // document and it could no longer find its panel.
  const [panel, prefix] = [panelOf(control), prefixOf(control)];
  // Remembered for the focus. A number key vanishes with its chooser once the round is added, and
  // then the button that opened the chooser is the next best place.
  const opener = $('[data-half-type][aria-expanded="true"]', panel);
  // Read before the list is replaced, since a newly drawn list starts at the top.
  const { scrollTop } = $('.half-sequence', panel)!;
  // Comes before the drawing, which reads the draft and would otherwise show the old one.
  keep(prefix, changed);
  saveSoon();
  const drawn = document.createElement('template');
  // Parsing in a template keeps the new nodes out of the page until they are put into the panel
  // together.
  drawn.innerHTML = String(
    prefix === STAGE_EDITOR ? halfItEditorFields() : v50HalfItStagePanel(prefix.replace('stage-', '')),
  );
  // The new markup includes a panel of its own, so its children are moved and the old panel
  // element stays. That avoids nesting panels and lets callers go on using the element returned.
  panel.replaceChildren(...drawn.content.firstElementChild!.childNodes);
  $('.half-sequence', panel)!.scrollTop = scrollTop;
  // The counterpart of the pressed control is tried first, then that of the opener. Scrolling is
  // held back so that the focus does not undo the position just restored.
  (vqDialogReplacement(control, panel) ?? vqDialogReplacement(opener, panel))?.focus({ preventScroll: true });
  return panel;
}

function add(token: string, control: HTMLElement): void {
  const { sequence } = draftOf(prefixOf(control));
  // A full sequence is left alone and its chooser stays open. Otherwise the round is added, the
  // chooser closes, and the list is scrolled by way of the redrawn panel.
  if (sequence.length >= MOST_TARGETS) toast('Half It supports up to 20 targets', 'bust');
  else showLastRow(update(control, { sequence: m15dR6HalfMutate(sequence, 'add', -1, token), chooser: '' }));
}

function openChooser(chooser: string, control: HTMLElement): void {
  // The area has to be looked up in the panel that `update` returns, as the earlier one has been
  // replaced. The typed score is emptied, so the chooser opens blank.
  const area = $('[data-half-config]', update(control, { chooser, typedScore: '' }))!;
  area.scrollIntoView({ behavior: 'smooth', block: 'center' });
  // Moves the focus on from the type button, where `update` may have put it, to the first key or
  // the input of the chooser.
  $('[data-half-number], [data-half-wedge], [data-half-exact]', area)?.focus({ preventScroll: true });
}

function addTypedScore(control: HTMLElement): void {
  // Taken from the draft, which follows the input at every keystroke, so the button and Enter
  // share this path. Without a token nothing is added and the typed text stays for correction.
  const token = requiredScore(draftOf(prefixOf(control)).typedScore);
  if (token) add(token, control);
  else toast('Required Score must be 1–180', 'bust');
}

onClick('data-half-mode', (mode, control) => update(control, { mode: modeOf(mode) }));
onChange('#edit-half-mode', (_mark, list) => update(list, { mode: modeOf((list as HTMLSelectElement).value) }));
// Replaces all rounds of the draft but leaves its mode as it is.
onClick('data-half-load', (mode, control) => update(control, { sequence: halfItSequenceFor(mode), chooser: '' }));
// A type with a chooser opens it; for the others the `pick` is itself the token that is added.
onClick('data-half-pick', (pick, control) => (CHOOSERS[pick] ? openChooser : add)(pick, control));
onClick('data-half-close', (_mark, control) => update(control, { chooser: '' }));
// The number on the key is the token, so `add` can take the click as it comes.
onClick('data-half-number', add);
onClick('data-half-wedge', (centre, control) => add(`Wedge:${centre}`, control));
onClick('data-half-add-exact', (_mark, control) => addTypedScore(control));
// Stores without redrawing, since a redraw would replace the input while someone types in it.
onInput('data-half-exact', (_mark, input) => keep(prefixOf(input), { typedScore: (input as HTMLInputElement).value }));
// Enter adds the round; it must not send the form that the builder stands in.
onKeyDown('data-half-exact', (_mark, input, event) => {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  addTypedScore(input);
});

for (const action of ROW_ACTIONS) {
  onClick(`data-half-${action}`, (row, control) => {
    // An empty result means that the last round was to be removed. The draft is then left
    // untouched, because the result is stored by `update` alone.
    const sequence = m15dR6HalfMutate(draftOf(prefixOf(control)).sequence, action, Number(row));
    // Runs on the redrawn panel, since the row that was tapped no longer exists there.
    if (sequence.length) followRow(update(control, { sequence }), 'data-half', action, Number(row));
    else toast('Half It needs at least one target', 'bust');
  });
}
