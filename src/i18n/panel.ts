/** The controls that choose the language: the panel of the settings, and the switch of the local admin screen. */
import { $$ } from '../core/dom';
import { html } from '../core/markup';
import { styleSheet } from '../core/styles';
import { choice } from '../page/kit';
import { current, EN, type Language, ZH } from './language';
import css from './panel.css?inline';

// Runs once, when the module is first loaded, so importing either of the exports also hands over
// the style sheet.
styleSheet('vq-language-style', 'screens', css);

/**
 * The attribute carries the language value itself, which `CONTROLS` and `showOnButton` later read
 * back from the drawn button.
 */
const languageButton = (language: Language, label: string) =>
  choice(label, current() === language, html`data-vq-language-choice="${language}"`);

/**
 * The selected button is settled at the moment of drawing. A string already on the page does not
 * follow a later change of language, so `wireToggle` has to run after one.
 */
export const settingsPanel = (): string =>
  String(html`
    <div class="vq-language-theme" id="vq-language-settings">
      <div class="vq-language-theme-copy">
        <strong>Language / 语言</strong>
        <small class="note">Defaults to your device until you choose.</small>
      </div>
      <div class="vq-preference-choices choices" role="group" aria-label="Language / 语言">
        ${languageButton(EN, 'English')}
        ${languageButton(ZH, '中文')}
      </div>
    </div>`);

const CONTROLS = '[data-vq-language-choice], [data-vq-language-toggle], #vq-language-toggle';

/**
 * Compares the value `languageButton` wrote with the language in force, so of the two buttons one
 * ends up pressed.
 */
function showOnButton(button: HTMLElement, language: Language): void {
  const chosen = button.dataset.vqLanguageChoice === language;
  // ARIA wants the words "true" and "false", and a removed attribute would no longer mark a toggle
  // button, so the false state is written out too.
  button.setAttribute('aria-pressed', String(chosen));
  button.classList.toggle('is-selected', chosen);
}

/**
 * A checked box means Chinese. The caption is optional: a toggle outside a `.vq-language-switch`,
 * or in one without a `small`, just has its box set.
 */
function showOnToggle(toggle: HTMLInputElement, language: Language): void {
  toggle.checked = language === ZH;
  const caption = toggle.closest('.vq-language-switch')?.querySelector('small');
  const name = toggle.checked ? '简体中文' : 'English';
  // Setting `textContent` replaces the text node even when the words are the same, so an unchanged
  // caption is left alone and repeated calls do not disturb the page.
  if (caption && caption.textContent !== name) caption.textContent = name;
}

/** Every control on the page shows the language in force. */
export function wireToggle(): void {
  for (const control of $$(CONTROLS)) {
    // The element's type decides, not the selector it matched: an input holds its state in
    // `checked`, a button in an attribute and a class.
    if (control instanceof HTMLInputElement) showOnToggle(control, current());
    else showOnButton(control, current());
  }
}
