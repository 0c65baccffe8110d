/** The frame that scorers are drawn in: a header, the body of the game, its tools drawer and a dock for its actions. */
import { html, type Markup, trusted } from '../../core/markup';
import { styleSheet } from '../../core/styles';
import { vqScorerHomeButton } from './home-button';
import { rosterMark } from './roster';
import css from './shell.css?inline';

styleSheet('vq-modernization-m13b-shared-scorer-shell', 'scorer', css);

export interface ScorerShellData {
  gameName?: string;
  contextLabel?: string;
  progressLabel?: string;
  formatLabel?: string;
  secondaryText?: string;
  /** The button that leads back to the night; there is none without it. */
  navLabel?: string;
}

type Part = Markup | string;

/** Texts are markup that is escaped already. */
export interface ScorerShellConfig {
  classes?: string;
  competitors?: number;
  attrs?: Part;
  data?: ScorerShellData;
  body?: Part;
  tools?: Part;
  dock?: Part;
  /** The name of the renderer that drew the body. */
  bodyOwner?: string;
}

const place = (part: Part = '') => trusted(String(part));

/** The buttons that every scorer has, whichever frame it stands in. */
export const headerActions = (navLabel = ''): Markup => html`
  <span class="m13b-shell-music-slot" data-shared-scorer-music-slot></span>
  <button type="button" class="btn ghost ui6512-options-button ui6511-options-launch" data-toggle-match-tools
    aria-label="Open game options" aria-expanded="false">OPTIONS</button>
  ${navLabel && html`<button type="button" class="btn ghost m13b-shell-nav" id="back-to-night">${navLabel}</button>`}
  <button type="button" class="btn danger ui6512-exit-game m13b-shell-exit" data-ui6511-exit-game>EXIT GAME</button>`;

export function m13bSharedScorerHeader(data: ScorerShellData = {}): Markup {
  const { gameName, contextLabel, progressLabel, formatLabel, secondaryText, navLabel } = data;
  const meta = [progressLabel, formatLabel, secondaryText].filter(Boolean).join(' · ');
  return html`
    <div class="v25-topbar m13b-shared-scorer-header" data-m13b-shared-header>
      ${vqScorerHomeButton()}
      <div class="m13b-shell-copy">
        <div class="v25-topbar-main m13b-shell-main">
          <strong>${gameName || 'GAME'}</strong>
          ${contextLabel && html`<span class="m13b-shell-context">${contextLabel}</span>`}
        </div>
        ${meta && html`<div class="v25-topbar-sub m13b-shell-meta">${meta}</div>`}
      </div>
      <div class="v25-topbar-actions m13b-shell-actions">
        ${headerActions(navLabel)}
      </div>
    </div>`;
}

export function m13bSharedScorerShell(config: ScorerShellConfig = {}): Markup {
  const { classes = '', competitors = 0, attrs, data, body, tools, dock, bodyOwner = 'game-scorer' } = config;
  return html`
    <div class="v25-scorer m1-scorer-shell m13b-shared-scorer-shell ${classes} ${rosterMark(competitors)}" data-m13b-shared-scorer-shell ${place(attrs)}>
      ${m13bSharedScorerHeader(data)}
      <div class="m13b-scorer-body" data-m13b-scorer-body data-body-owner="${bodyOwner}">${place(body)}</div>
      ${place(tools)}
      ${place(dock)}
    </div>`;
}
