/** Half It in the setup: its panel of the OPTIONS step, on which the sequence is built. */

import { onChange, onClick, onInput, onKeyDown } from '../../../core/controls';
import { flag, html, type Markup } from '../../../core/markup';
import { remembered } from '../../../core/memory';
import { MOST_TARGETS } from '../../../domain/games/half-it';
import { numbersUpTo } from '../../../domain/games/tables';
import { askToConfirm } from '../../../page/ask';
import { emptyState, field, options } from '../../../page/kit';
import { m14EnsureSetupDraft, type SetupDraft } from '../../../setup/draft/draft';
import { setupSurface } from '../../../setup/leaving';
import { counted, panelHead, validationLine } from '../../../setup/steps/panel';
import { V45_BOARD_ORDER } from '../dartboard';
import { ROUND_TYPES } from '../half-it/rule-types';
import { followRow, ROW_ACTIONS, requiredScore, sequenceRows, showLastRow } from '../half-it/sequence';
import { kindOf, v45HalfLabel } from '../half-it/tokens';
import { m15cHalfEdit, m15cHalfValidation, m15dR6HalfRawSequence } from './half-it-options';

/** What has been chosen or typed for a rule that is not added yet. */
const halfItParameters = remembered(() => ({ wedge: '20', score: '' }));

/**
 * Prefix of the row attributes. sequenceRows draws with it and the loop at the end listens for it
 * followed by "-" and the action, so both have to use this one constant.
 */
const ROWS = 'data-m15c-half';

/**
 * Draws whatever list it is given, without validating. An empty list disables CLEAR ALL and puts
 * one placeholder row in the list.
 */
function sequenceSection(sequence: readonly string[]): Markup {
  const empty = emptyState('0 RULES CREATED', 'Add rules below in the exact order you want to play them.');
  return html`
    <section class="half-built">
      <div class="half-heading">
        <h3>CUSTOM RULES</h3>
        <span class="badge accent">${counted(sequence.length, 'RULE')} CREATED</span>
      </div>
      <div class="half-presets">
        <button type="button" data-m15c-half-default>LOAD DEFAULT</button>
        <button type="button" data-m15c-half-random>RANDOM CLASSIC</button>
        <button type="button" data-m15d-r6-half-clear${flag('disabled', !sequence.length)}>CLEAR ALL</button>
      </div>
      <ol class="half-sequence" data-m15d-r6-half-sequence data-m14-scroll="half-sequence">
        ${sequence.length ? sequenceRows(sequence, ROWS) : html`<li class="half-empty">${empty}</li>`}
      </ol>
    </section>`;
}

/**
 * The attribute carries the token itself, which the click handler passes to add. A button for 7
 * therefore adds "7".
 */
const numberButton = (number: string) =>
  html`<button type="button" data-m15c-half-add="${number}"><small>NUMBER</small> <strong>${number}</strong></button>`;

function addSection(): Markup {
  // Only round types whose pick is recognised by kindOf become buttons, since the pick goes into
  // the attribute and is added as a token just as it stands.
  const rules = ROUND_TYPES.filter(({ pick }) => kindOf(pick)).map(
    ({ pick, label }) => html`<button type="button" data-m15c-half-add="${pick}">${label.toUpperCase()}</button>`,
  );
  // Pairs of value and label for the list. The value is the bare number; the ADD button puts
  // "Wedge:" before it again, so a choice of 20 is added as "Wedge:20".
  const wedges = V45_BOARD_ORDER.map(centre => [centre, v45HalfLabel(`Wedge:${centre}`)] as const);
  return html`
    <section class="half-adding">
      <div class="half-heading">
        <h3>ADD RULE</h3>
        <p class="note">Tap a rule to append it. Repeated rules are allowed.</p>
      </div>
      <div class="half-keys">${numbersUpTo(20).map(numberButton)}</div>
      <div class="half-keys words">${rules}</div>
      <div class="half-parameters">
        <div class="half-parameter">
          ${field('PIE WEDGE', html`<select data-m15d-r6-half-wedge>${options(wedges, halfItParameters.wedge)}</select>`)}
          <button type="button" data-m15d-r6-half-add-wedge>ADD</button>
        </div>
        <div class="half-parameter">
          ${field(
            'REQUIRED SCORE',
            html`<input type="number" inputmode="numeric" min="1" max="180" placeholder="1–180" value="${halfItParameters.score}" data-m15c-half-exact>`,
          )}
          <button type="button" data-m15c-half-add-exact>ADD</button>
        </div>
      </div>
    </section>`;
}

/**
 * The rows come from the raw sequence but the verdict from the validation of the same options. An
 * entry that is no token can thus be seen and removed while the line below reports it.
 */
export function m15cHalfOptionsRenderer({ gameOptions }: Pick<SetupDraft, 'gameOptions'>): string {
  const sequence = m15dR6HalfRawSequence(gameOptions);
  const ready = `${counted(sequence.length, 'Half-It rule', 'Half-It rules')} ready in the displayed order.`;
  return String(html`
    <div class="m14-panel half-options" data-m15c-half-options>
      ${panelHead('PARTY FAMILY', 'HALF-IT CUSTOM OPTIONS', 'Build the established Half-It sequence in the exact order it will be played.')}
      <div class="half-editor">
        ${sequenceSection(sequence)}
        ${addSection()}
      </div>
      ${validationLine(m15cHalfValidation(gameOptions), html``, ready)}
    </div>`);
}

/**
 * Takes null as well, in which case nothing happens. The list is scrolled to its end only after an
 * edit that changed it, so a full sequence does not move.
 */
function add(token: string | null): void {
  if (token && m15cHalfEdit('add', -1, token)) showLastRow(setupSurface());
}

/** The field is emptied for the next score; what is no score stays in it, to be mended. */
function addScore(): void {
  // The score is read from halfItParameters, which the input handler keeps current, and not from
  // the element. The length is checked before emptying, so a valid score typed while the sequence
  // is full is not lost.
  const token = requiredScore(halfItParameters.score);
  if (token && m15dR6HalfRawSequence(m14EnsureSetupDraft().gameOptions).length < MOST_TARGETS) {
    // Emptied before add, because the panel draws the field from this value: a redraw that follows
    // the edit would otherwise show the old score again.
    halfItParameters.score = '';
    add(token);
  }
}

onClick('data-m15c-half-default', () => m15cHalfEdit('default'));
onClick('data-m15c-half-random', () => m15cHalfEdit('random'));
// Clearing removes every row at once, so it is the one edit here that asks first.
onClick('data-m15d-r6-half-clear', () => {
  if (askToConfirm('Clear the entire Half-It custom sequence?')) m15cHalfEdit('clear');
});
// The handler receives the value of the attribute as its first argument, which is the token, so
// add can be passed directly.
onClick('data-m15c-half-add', add);
onClick('data-m15d-r6-half-add-wedge', () => add(`Wedge:${halfItParameters.wedge}`));
onClick('data-m15c-half-add-exact', addScore);
// Enter in the field does the same as its ADD button; other keys are left alone.
onKeyDown('data-m15c-half-exact', (_mark, _input, event) => event.key === 'Enter' && addScore());
// Remembers the choice outside the page, so that a redraw of the panel selects the same wedge
// again.
onChange('data-m15d-r6-half-wedge', (_mark, list) => {
  halfItParameters.wedge = (list as HTMLSelectElement).value;
});
// Runs at each change of the text, so both ways of adding find what is in the field at that
// moment, even if it is not a valid score yet.
onInput('data-m15c-half-exact', (_mark, input) => {
  halfItParameters.score = (input as HTMLInputElement).value;
});

// One handler for each row action. The attribute holds the index of the row as text, hence the
// Number. followRow gets the index from before the edit together with the action, and runs only if
// something changed: moving the first row up does nothing.
for (const action of ROW_ACTIONS) {
  onClick(`${ROWS}-${action}`, row => {
    if (m15cHalfEdit(action, Number(row))) followRow(setupSurface(), ROWS, action, Number(row));
  });
}
