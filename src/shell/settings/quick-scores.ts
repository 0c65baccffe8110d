/** The visit totals that the X01 keypad offers as buttons. */
import { onClick, onInput } from '../../core/controls';
import { $ } from '../../core/dom';
import { listOf } from '../../core/json';
import { html, type Markup } from '../../core/markup';
import { inCurrentLanguage, setText } from '../../core/neighbours';
import { state } from '../../data/document';
import { commit } from '../../data/save';
import { validateVisit } from '../../games/x01/rules';
import { card, errorLine } from '../../page/kit';
import { toast } from '../../page/toast';
import { settingsDraft } from './draft';

const MOST_SCORES = 24;

/** The box has two lines, so a line break between two totals parts them like a comma. */
const PARTING = /,|(?<=\d)\s*\n\s*(?=\d)/;

/** Null when a total cannot be thrown, or there is none. An empty item is 0; what is no whole number is dropped. */
export function readQuickScores(text: string): number[] | null {
  const totals = text.split(PARTING).map(Number).filter(Number.isInteger);
  return totals.length && totals.every(validateVisit) ? [...new Set(totals)].slice(0, MOST_SCORES) : null;
}

export const quickScoresCard = (): Markup =>
  card(
    { title: 'Quick scores', note: 'Comma-separated visit buttons used by the X01 keypad.' },
    html`
      <textarea id="quick-setting" rows="2" autocomplete="off" aria-label="${inCurrentLanguage('Quick scores')}" aria-describedby="quick-error">${settingsDraft.quickScores ?? listOf(state.settings.quickScores).join(', ')}</textarea>
      <div class="button-row"><button type="button" class="primary" id="save-quick">Save Quick Scores</button></div>
      ${errorLine(settingsDraft.quickError, 'quick-error')}`,
  );

onInput('#quick-setting', (_id, field) => {
  settingsDraft.quickScores = (field as HTMLTextAreaElement).value;
});

onClick('#save-quick', () => {
  const totals = readQuickScores($<HTMLTextAreaElement>('#quick-setting')!.value);
  if (!totals) {
    settingsDraft.quickError = 'Use valid visit scores from 0 to 180.';
    setText($('#quick-error')!, settingsDraft.quickError);
    return;
  }
  state.settings.quickScores = totals;
  Object.assign(settingsDraft, { quickScores: null, quickError: '' });
  commit();
  toast('Quick scores saved', 'good');
});
