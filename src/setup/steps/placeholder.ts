/** What a step shows for a game that nobody configures here. */
import { html } from '../../core/markup';

/**
 * Each entry is mark, title and text, taken apart by position in m14Placeholder, so the order must
 * stay.
 */
const PLACEHOLDERS = {
  options: [
    '02',
    'Configuration adapter not connected yet.',
    'M1.4B will begin by connecting X01-specific game options into this shared slot.',
  ],
  mode: [
    '03',
    'Match-mode controls will be added in M1.4.',
    'Individual / Teams and authoritative Legs / Sets capabilities will be capability-driven here.',
  ],
} as const;

/**
 * The step is typed by the keys of the table, so a further step needs its entry there before a
 * caller can ask for it.
 */
export function m14Placeholder(step: keyof typeof PLACEHOLDERS): string {
  const [mark, title, text] = PLACEHOLDERS[step];
  return String(html`
    <div class="empty-state m14-placeholder">
      <span class="m14-placeholder-mark">${mark}</span>
      <h3>${title}</h3>
      <p>${text}</p>
      <small>STRUCTURAL SLOT · intentionally available for workflow proof · no game adapter behavior connected</small>
    </div>`);
}
