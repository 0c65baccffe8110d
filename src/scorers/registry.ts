/** Which scorer draws a match. Each family of games registers an adapter; scorers of other rooms may join them. */

import type { JsonRecord } from '../core/json';
import { html, type Markup } from '../core/markup';
import { neighbour } from '../core/neighbours';
import { ops } from '../core/operations';
import { Vq } from '../core/root';
import type { MatchRecord, NightRecord } from '../data/records';
import { matchTitle } from '../domain/games/labels/match';
import { contextOf, type MatchContext } from '../domain/match/facts';
import { isPaused } from '../domain/match/lifecycle';
import { type EngineOwnerName, ownerNameOf } from '../domain/match/start/engine-owners';
import type { Contested } from '../domain/sides/sides';
import { screensOf } from './family-screens';
import { classicScorer, v25Topbar } from './frame/classic';
import { pauseScreen } from './frame/pause';
import type { ScorerShellConfig } from './frame/shell';
import { v25Tools } from './frame/tools';

declare module '../core/operations' {
  interface Operations {
    renderMatchScorer(night: NightRecord, match: MatchRecord): string;
  }
}
declare module '../core/neighbours' {
  interface Neighbours {
    VqM13BSharedScorerShell: { shell?(config: ScorerShellConfig): string };
  }
}

export interface ScorerContext {
  /** What holds the match. */
  night?: NightRecord | null;
  context?: MatchContext;
}

export interface ScorerAdapter extends JsonRecord {
  owner: string;
  /** Draws the whole scorer; nothing when the record is not one of its own. */
  render(record: Contested, context?: ScorerContext): string | null | undefined;
}
type RegisteredAdapter = Readonly<ScorerAdapter & { id: string }>;

const KEYS: Record<EngineOwnerName, string> = { X01: 'x01', Target: 'target', HalfIt: 'half-it', Golf: 'golf' };

/** The key that the adapter for a match or a game is registered by. */
function bodyOwner(record: Contested | null | undefined): string | null {
  const owner = ownerNameOf(record);
  return owner && KEYS[owner];
}

/** The families have their places in this order, whichever of them is loaded first. */
const adapters: Record<string, RegisteredAdapter | null> = Object.create(null);
for (const id of ['x01', 'target', 'golf', 'half-it']) adapters[id] = null;

export function registerScorer(id: string, adapter: ScorerAdapter): RegisteredAdapter {
  if (!id || typeof adapter?.render !== 'function') {
    throw new Error('Scorer adapter requires an id and render function.');
  }
  const registered = Object.freeze({ id, ...adapter });
  adapters[id] = registered;
  return registered;
}

const adapterFor = (record: Contested | null | undefined): RegisteredAdapter | null =>
  adapters[bodyOwner(record) ?? ''] ?? null;

function render(record: Contested, context: ScorerContext = {}): string {
  const adapter = adapterFor(record);
  if (!adapter) throw new Error('No shared scorer adapter for this game.');
  return adapter.render(record, context) ?? '';
}

function shell(config: ScorerShellConfig): string {
  const owner = neighbour('VqM13BSharedScorerShell');
  if (typeof owner?.shell !== 'function') throw new Error('Shared scorer shell is unavailable.');
  return owner.shell(config);
}

Object.assign(Vq.Shell as object, {
  Scorer: Object.freeze({
    apiVersion: 1,
    stateVersion: 11,
    authoritative: true,
    owner: 'shared-scorer-shell',
    render: shell,
    bodyOwner,
  }),
});
Vq.define('Scorer', {
  owner: 'shared-scorer-entry',
  adapters,
  shell,
  register: registerScorer,
  adapterFor,
  render,
});

const plainScreen = (night: NightRecord, match: MatchRecord, body: Markup): Markup =>
  classicScorer({ game: 'other', topbar: v25Topbar(matchTitle(match), '', '', night), body, tools: v25Tools(null) });

/** For a game that this version does not know. */
const noScorer = (night: NightRecord, match: MatchRecord): Markup =>
  plainScreen(night, match, html`<p class="notice">${matchTitle(match)} cannot be scored here yet.</p>`);

export const UNAVAILABLE = 'Match is unavailable. Return to the saved match.';

/** A running match that has lost its engine can still be left, or begun again. */
const NO_ENGINE = html`
  <p class="notice warning">${UNAVAILABLE}</p>
  <button type="button" class="danger" id="reset-match">Reset Match</button>`;

function liveScreen(night: NightRecord, match: MatchRecord): Markup | string {
  if (!match.engine && screensOf(match)) return plainScreen(night, match, NO_ENGINE);
  const shared = adapterFor(match) && render(match, { night, context: contextOf(match, { night }) });
  return shared || (screensOf(match)?.scorer ?? noScorer)(night, match);
}

/** What is shown of a match, by how it stands. The end of a match fills its place. */
export const matchScreens = {
  completed: noScorer,
  paused: (night: NightRecord, match: MatchRecord) => (screensOf(match)?.paused ?? pauseScreen)(night, match),
  live: liveScreen,
};

ops.renderMatchScorer = (night, match) => {
  const stand = match.status === 'completed' ? 'completed' : isPaused(match) ? 'paused' : 'live';
  return String(matchScreens[stand](night, match));
};
