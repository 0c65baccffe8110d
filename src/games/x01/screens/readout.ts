/** What has been typed or thrown of the turn in progress, and what it comes to. */
import { $ } from '../../../core/dom';
import { flag, html, type Markup, personName } from '../../../core/markup';
import { setText } from '../../../core/neighbours';
import { nameOf } from '../../../data/document';
import type { MatchRecord } from '../../../data/records';
import { t65SideOf, t641SideLabel } from '../../../domain/sides/sides';
import { x01Engine } from '../engine';
import { type Thrower, throwerOf } from '../turn';
import { type VisitPreview, v25EntryMode, v25InputPreview } from './keypad';

/**
 * These words are written to `data-outcome` on the panel, both when it is drawn and by
 * `showTyped`, so a renamed one must change wherever that attribute is matched.
 */
type Outcome = 'empty' | 'invalid' | 'bust' | 'checkout' | 'visit';

interface Readout {
  value: string;
  detail: string;
  outcome: Outcome;
}

/**
 * `raw` being null means nothing was typed, and it is tested before `valid` so that an untouched
 * field is not reported as an error. A bust is tested before zero, so a visit that busts cannot
 * show as a checkout.
 */
function outcomeOf({ raw, valid, bust, after }: VisitPreview): Outcome {
  if (raw === null) return 'empty';
  if (!valid) return 'invalid';
  return bust ? 'bust' : after === 0 ? 'checkout' : 'visit';
}

/**
 * The detail gives the number that was not typed. With 501 left, typing 60 as a thrown score says
 * `Leaves 441`; with 101 left, typing 61 as the remaining score says `Score thrown 40`. The
 * remaining mode returns before the bust text, so that text belongs to the thrown mode.
 */
function typedDetail(match: MatchRecord, preview: VisitPreview, outcome: Outcome): string {
  const remaining = v25EntryMode(match) === 'remaining';
  if (outcome === 'empty') return remaining ? 'Enter the score you have left' : 'Enter the score thrown this visit';
  if (outcome === 'invalid') return preview.error ?? 'Invalid entry';
  if (remaining) return `Score thrown ${preview.score}`;
  return outcome === 'bust' ? `BUST · score stays ${preview.before}` : `Leaves ${preview.after}`;
}

/**
 * The default preview is worked out only when none is passed, which lets `workbench` compute it
 * once and hand it on.
 */
function typedReadout(match: MatchRecord, preview = v25InputPreview(match)): Readout {
  const outcome = outcomeOf(preview);
  return { value: x01Engine(match).input || '—', detail: typedDetail(match, preview, outcome), outcome };
}

/**
 * Adds up the darts thrown so far: a D20 followed by a T20 gives 100 and `D20 · T20`. Its outcome
 * is `empty` or `visit` and nothing else; busts and checkouts are not judged here.
 */
function thrownReadout(match: MatchRecord): Readout {
  const darts = x01Engine(match).currentDarts;
  if (!darts.length) return { value: '—', detail: 'Enter the first dart', outcome: 'empty' };
  return {
    value: String(darts.reduce((sum, dart) => sum + dart.scoringValue, 0)),
    detail: darts.map(dart => dart.label).join(' · '),
    outcome: 'visit',
  };
}

/** In a match of sides the turn is one member's, for the side. */
function sideOfTurn(match: MatchRecord, { playerId, sideId }: Thrower): Markup | null {
  // The text ends in a separator because the caller puts the dart count or the detail straight
  // after it. Without a side it is null, and the caller then draws no wrapper.
  return sideId
    ? html`${personName(t641SideLabel(t65SideOf(match, sideId)))} · ${personName(nameOf(playerId))} · `
    : null;
}

/**
 * Entry by dart ignores `preview` and reads the engine's darts. The side and its member are shown
 * once in either case: before the dart count when darts are entered, before the detail when a
 * score is typed.
 */
export function m12CurrentVisit(match: MatchRecord, preview?: VisitPreview): Markup {
  const byDart = match.inputMode === 'dart';
  const { value, detail, outcome } = byDart ? thrownReadout(match) : typedReadout(match, preview);
  const thrower = throwerOf(match);
  const side = sideOfTurn(match, thrower);
  const who = side && html`<span class="m12-visit-side">${side}</span>`;
  const mode = v25EntryMode(match) === 'remaining' ? 'remaining score mode' : 'score thrown mode';
  return html`
    <section class="m12-current-visit" aria-label="Current visit" data-outcome="${outcome}">
      <h3>CURRENT VISIT</h3>
      <p class="visually-hidden" role="status">${personName(nameOf(thrower.playerId))} <span>TO THROW</span></p>
      <span class="m12-visit-mode">${byDart ? html`${who}${x01Engine(match).currentDarts.length}/3 darts` : mode}</span>
      <output class="m12-visit-value figure">${value}</output>
      <p class="m12-visit-detail figure">${!byDart && who}<span data-x01-detail>${detail}</span></p>
    </section>`;
}

/** The one clear next action; its colour follows the panel's outcome. */
export function enterButton(match: MatchRecord, preview?: VisitPreview): Markup {
  // Only an invalid entry disables the button. An empty field, a bust and a checkout all leave it
  // enabled. `showTyped` applies the same rule to the button already on the page, so the two have
  // to change together.
  const { outcome } = typedReadout(match, preview);
  return html`<button type="button" class="primary m12-enter" data-v25-submit aria-label="ENTER SCORE"${flag('disabled', outcome === 'invalid')}>ENTER SCORE</button>`;
}

/** Shows what is typed now; nothing else on the screen depends on it. */
export function showTyped(match: MatchRecord): void {
  // Both the panel and the button must be on the page, otherwise nothing is touched. While the
  // Bull decides, for instance, the panel is not drawn.
  const panel = $('.m12-current-visit');
  const enter = $<HTMLButtonElement>('[data-v25-submit]');
  if (!panel || !enter) return;
  const { value, detail, outcome } = typedReadout(match);
  // The `!` relies on `m12CurrentVisit` drawing the value and the detail inside the panel. The
  // detail has its own span, so replacing its text leaves the names of the side and thrower beside
  // it in place.
  $('.m12-visit-value', panel)!.textContent = value;
  setText($('[data-x01-detail]', panel)!, detail);
  panel.dataset.outcome = outcome;
  enter.disabled = outcome === 'invalid';
}
