/** The OPTIONS drawer: what every game offers, and, one level down, the running scores with the game's own tools. */
import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { html, type MarkupPart } from '../../core/markup';
import { setText } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { styleSheet } from '../../core/styles';
import { ui653ActiveMatch } from '../../domain/open-play';
import { matchToolsSteps, vqSetMatchToolsOpen } from '../../page/match-tools';
import { drawerParts } from '../frame/tools';
import css from './options.css?inline';
import { ui653OptionsMarkup } from './sections';
import { turnSelector } from './thrower';

declare module '../../core/operations' {
  interface Operations {
    /** Shows the running scores, where any earlier entry is chosen to be corrected. */
    openEditScoreLog(): void;
  }
}

styleSheet('ui653-order-options-style', 'scorer', css);

// Starts hidden because the drawer is drawn in its main view; `ui659SetOptionsView` reveals it
// with the running scores.
drawerParts.head = () =>
  html`<button type="button" class="quiet ui659-options-back" data-ui659-options-back hidden>← OPTIONS</button>`;

// Both levels are drawn at once and only their `hidden` changes, so switching needs no redraw.
// Without an open game the options and the turn selector drop out, while the row for running
// scores and the passed-in tools stay.
drawerParts.content = (tools: MarkupPart) => {
  const game = ui653ActiveMatch();
  return html`
    <div class="ui659-options-main" data-ui659-options-main>
      ${game && ui653OptionsMarkup(game)}
      <button type="button" class="ui659-running-row" data-ui659-running-scores>
        <span><strong>RUNNING SCORES</strong> <small>Visits, marks, points and recorded actions</small></span>
        <span aria-hidden="true">›</span>
      </button>
    </div>
    <div class="ui659-running-panel" data-ui659-running-panel hidden>
      ${tools}
      ${game && turnSelector(game)}
    </div>`;
};

type View = 'main' | 'running';
const HEADINGS: Record<View, string> = { main: 'OPTIONS', running: 'RUNNING SCORES' };

/**
 * Keeps the two panels, the back button, the heading and the drawer's data attribute in step.
 * Change the view through here, or they will disagree.
 */
function ui659SetOptionsView(drawer: HTMLElement, view: View = 'main'): void {
  const running = view === 'running';
  // Completes the attribute name, so "options-back" finds `data-ui659-options-back`. A part that
  // the drawer lacks is passed over.
  const show = (part: string, shown: boolean) => {
    const element = $(`[data-ui659-${part}]`, drawer);
    if (element) element.hidden = !shown;
  };
  show('options-main', !running);
  show('running-panel', running);
  show('options-back', running);
  const heading = $('.match-tools-head h2', drawer);
  if (heading) setText(heading, HEADINGS[view]);
  drawer.dataset.ui659OptionsView = view;
}

/**
 * Returns a handler that looks the drawer up when it runs, not when it is registered, so it finds
 * the one on the page at that moment.
 */
const showView = (view: View) => () => {
  const drawer = $('.match-tools');
  if (drawer) ui659SetOptionsView(drawer, view);
};
onClick('data-ui659-running-scores', showView('running'));
onClick('data-ui659-options-back', showView('main'));
// No view is passed, so an opening drawer goes back to the main level even if it was left at the
// running scores.
matchToolsSteps.opening = drawer => ui659SetOptionsView(drawer);

// Opening has to come first: the opening step above selects the main view and would undo a switch
// made before it.
ops.openEditScoreLog = () => {
  vqSetMatchToolsOpen(true);
  showView('running')();
};
