import { html, type Markup, type MarkupPart } from '../core/markup';

/** The heading every page starts with. */
export const pageHeading = (
  kicker: MarkupPart,
  title: MarkupPart,
  lede: MarkupPart = '',
  actions: MarkupPart = '',
): Markup => html`
  <div class="page-title">
    <div>
      <div class="eyebrow">${kicker}</div>
      <h1>${title}</h1>
      ${lede !== '' && html`<p class="lede">${lede}</p>`}
    </div>
    ${actions}
  </div>`;

/** A page: its heading, then everything else in the one region that scrolls. */
export const pageOf = (heading: Markup, content: MarkupPart): Markup =>
  html`${heading}<section class="ui657-generic-stage">${content}</section>`;
