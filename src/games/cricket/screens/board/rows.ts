/** What every board shows alike: the marks of a competitor, and how far a row is closed. */
import { html, type Markup } from '../../../../core/markup';
import type { MatchRecord } from '../../../../data/records';
import { competitorIds } from '../../../../domain/sides/sides';
import { hasClosed, MARKS_TO_CLOSE, type Target, targetEngine } from '../../engine';

const GLYPHS = ['—', '╱', '✕', '⊗'];
const shown = (count: number) => Math.min(MARKS_TO_CLOSE, Math.max(0, Number(count) || 0));

const marksGlyph = (count: number): string => GLYPHS[shown(count)]!;

/** The sheet draws the strokes, which few typefaces have in one weight. */
export const glyph = (count: number): Markup =>
  html`<span class="target-marks ${count >= MARKS_TO_CLOSE && 'closed'}" data-marks="${shown(count)}">${marksGlyph(count)}</span>`;

const ROW_CLASSES = {
  full: 'vq-target-fully-closed',
  partial: 'vq-target-partially-closed',
  open: 'vq-target-open',
};

export function vqTargetRowState(match: MatchRecord, target: Target): keyof typeof ROW_CLASSES {
  const ids = competitorIds(match);
  const closed = ids.filter(id => hasClosed(targetEngine(match), id, target)).length;
  if (!closed) return 'open';
  return closed === ids.length ? 'full' : 'partial';
}

export const vqTargetRowClass = (match: MatchRecord, target: Target): string =>
  ROW_CLASSES[vqTargetRowState(match, target)];

/** For the controls of a row that everyone has closed. */
export const vqTargetDisabledAttrs = (match: MatchRecord, target: Target): Markup =>
  vqTargetRowState(match, target) === 'full' ? html` disabled aria-disabled="true"` : html``;
