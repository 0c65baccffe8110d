/** The drawer that a scorer's OPTIONS button opens; `page/match-tools` opens and closes it. */
import { html, type Markup, type MarkupPart } from '../../core/markup';

/** Filled by the options of the open game: what stands beside the heading, and what lies around the scorer's own tools. */
export const drawerParts = {
  head: (): MarkupPart => null,
  content: (tools: MarkupPart): MarkupPart => tools,
};

export const v25Tools = (tools: MarkupPart): Markup => html`
  <aside class="card match-tools v46-score-log ui6511-options-drawer ui653-options-drawer ui659-options-shell"
    aria-label="Game options" data-ui659-options="1" data-ui659-options-view="main" hidden>
    <div class="match-tools-head">
      <h2>OPTIONS</h2>
      ${drawerParts.head()}
      <button type="button" class="btn small ghost match-tools-close" data-toggle-match-tools
        aria-label="Back to scoring">Back to scoring</button>
    </div>
    ${drawerParts.content(tools)}
  </aside>`;
