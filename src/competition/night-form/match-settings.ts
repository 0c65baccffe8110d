/** The match format of a stage, and whether its Cricket gives points: on its card and in its editor. */
import { flag, html, type Markup } from '../../core/markup';
import { field, type Option, options } from '../../page/kit';
import { draftField } from '../../setup/shared/options';
import { type StageDraft, stageCategory } from './stage-draft';

/**
 * The first word of a pair is the value stored in the draft, so a draft holding "no-score" is
 * shown as NO SCORE.
 */
const SCORING: Option[] = [
  ['scoring', 'SCORING'],
  ['no-score', 'NO SCORE'],
];
/**
 * The rows below are shown by comparing the mode with "legs" and "sets", so a renamed mode also
 * has to be changed there.
 */
const MODES: Option[] = [
  ['off', 'SINGLE LEG'],
  ['legs', 'LEGS'],
  ['sets', 'SETS'],
];
/**
 * A draft that asks for 6 legs still gets its own entry, because the list is then offered as 1, 2,
 * 3, 4, 5, 6, 7, 9.
 */
const LEGS = [1, 2, 3, 4, 5, 7, 9];
const SETS = [1, 2, 3, 4, 5];

/** A count from elsewhere is offered too, so that what is shown is what is played. */
const counts = (usual: number[], chosen: number): Option[] =>
  [...new Set([...usual, chosen])].sort((a, b) => a - b).map(count => [count, `${count}`]);

/**
 * Draws all the rows at once and hides those that do not fit the game or mode, so their selects
 * stay in the page with their values. The prefix begins the name of each control, as in
 * stage-2-m15d-legs-to-win, and a caller that draws the same stage a second time can pass another.
 */
export function m15dSettingsMarkup(number: number, draft: StageDraft, prefix = `stage-${number}-m15d`): Markup {
  const { mode, legsToWin, setsToWin, legsPerSetToWin } = draft.format;
  const category = stageCategory(draft.game);
  const inLegs = category === 'x01' || category === 'cricket';
  const list = (label: string, key: string, choices: Option[], chosen: unknown) =>
    field(label, html`<select ${draftField(`${prefix}-${key}`)}>${options(choices, chosen)}</select>`);
  return html`
    <div class="field-grid" data-m15d-league-settings="${number}"${flag('hidden', !inLegs)}>
      <div data-m15d-scoring-owner${flag('hidden', category !== 'cricket')}>
        ${list('Cricket scoring mode', 'scoring', SCORING, draft.scoring)}
      </div>
      <div data-m15d-format-owner>${list('Match format', 'format-mode', MODES, mode)}</div>
      <div data-m15d-legs-row${flag('hidden', mode !== 'legs')}>
        ${list('First To Legs', 'legs-to-win', counts(LEGS, legsToWin), legsToWin)}
      </div>
      <div data-m15d-sets-row${flag('hidden', mode !== 'sets')}>
        ${list('First To Sets', 'sets-to-win', counts(SETS, setsToWin), setsToWin)}
      </div>
      <div data-m15d-per-set-row${flag('hidden', mode !== 'sets')}>
        ${list('Legs per Set', 'legs-per-set', counts(LEGS, legsPerSetToWin), legsPerSetToWin)}
      </div>
    </div>`;
}
