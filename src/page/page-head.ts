import { html, type Markup, type MarkupPart } from '../core/markup';

/** The heading every page starts with. */
export const pageHeading = (
  kicker: string,
  title: MarkupPart,
  lede: MarkupPart = '',
  actions: MarkupPart = '',
): Markup => html`
  <div class="page-head">
    <div>
      <div class="eyebrow">${kicker}</div>
      <h1>${title}</h1>
      ${lede !== '' && html`<p class="lede">${lede}</p>`}
    </div>
    ${actions}
  </div>`;
