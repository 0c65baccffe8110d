import { html, type Markup } from '../core/markup';

export type PageLink = readonly [page: string, title: string, text: string, picture: Markup];

/** A large card that leads to a page. */
export const pageCard = ([page, title, text, picture]: PageLink): Markup =>
  html`<button type="button" class="card v48-more-card" data-page="${page}">${picture}<strong>${title}</strong><span class="note">${text}</span></button>`;
