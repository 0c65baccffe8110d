/** The fields of a tournament's identity, in the wizard and in its editor. */
import { html, type Markup } from '../../core/markup';
import { field } from '../../page/kit';
import { v50TournamentLogoPicker } from '../branding/tournament-logo';

/**
 * The caller picks the id, and its own code must look for the same one: the wizard listens to it,
 * the editor reads it when saving.
 */
export const nameField = (label: string, id: string, name: string): Markup =>
  field(label, html`<input id="${id}" maxlength="70" autocomplete="off" value="${name}">`);

export const dateField = (id: string, date: string): Markup =>
  field('Date', html`<input type="date" id="${id}" value="${date}">`);

/**
 * The scope tells the two pickers apart, and reading the picked logo needs the same scope.
 */
export const logoField = (label: string, scope: string, source: unknown): Markup => html`
  <section class="choice-group" aria-label="Vq tournament identity">
    <h3>${label}</h3>
    ${v50TournamentLogoPicker(scope, source)}
  </section>`;
