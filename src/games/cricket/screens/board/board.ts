/** The board of the shared scorer: a row for each target, with everyone's marks and the controls for its darts. */
import { html, type Markup, nameMark, trusted } from '../../../../core/markup';
import { styleSheet } from '../../../../core/styles';
import type { MatchRecord } from '../../../../data/records';
import { MARKS_TO_CLOSE, marksOn, type Target, targetEngine } from '../../engine';
import { isBand } from '../../rules';
import { type Competitor, type CurrentThrower, m13aCompetitors, m13aCurrent, toneOf } from '../competitors';
import type { TargetVariantSpec } from '../specs';
import css from './board.css?inline';
import { BAND_WORDS, type ControlRenderer } from './hits';
import { glyph, vqTargetRowClass } from './rows';

// Runs once, when the module is loaded, and not with each drawing.
styleSheet('vq-target-board', 'scorer', css);

/**
 * One competitor's marks on one row. The wrapper's label speaks for the whole cell, so the name
 * inside is hidden from screen readers. Two marks read as `2 of 3 marks` and show `2/3`; from
 * three on the cell reads `Closed` and shows a tick.
 */
function markCell(count: number, competitor: string, row: string, active: boolean): Markup {
  const closed = count >= MARKS_TO_CLOSE;
  return html`
    <div class="m13-mark ${active && 'active'}" role="img" aria-label="${competitor}, ${row}: ${closed ? 'Closed' : `${count} of 3 marks`}">
      <span aria-hidden="true"${nameMark(competitor)}>${competitor}</span>
      ${glyph(count)}
      <small>${closed ? '✓' : `${count}/3`}</small>
    </div>`;
}

/**
 * Asks for just the fields it reads, so a row can be drawn without a full competitor or thrower.
 * The id of a competitor is also the key of the marks. What `controlRenderer` answers is put in as
 * finished markup, so it must be complete.
 */
export function m13dTargetRow(
  match: MatchRecord,
  target: Target,
  competitors: readonly Pick<Competitor, 'id' | 'label'>[],
  current: Pick<CurrentThrower, 'scoreId'>,
  controlRenderer: ControlRenderer,
): Markup {
  // A band shows its word, while the data attribute below keeps the bare `D` or `T`.
  const row = isBand(target) ? BAND_WORDS[target] : target;
  const engine = targetEngine(match);
  return html`
    <div class="m13-target-row ${vqTargetRowClass(match, target)}" data-m13-target="${target}">
      <strong class="m13-target-label ${isBand(target) && 'band'}">${row}</strong>
      ${competitors.map(({ id, label }) => markCell(marksOn(engine, id, target), label, row, id === current.scoreId))}
      <div class="m13-target-controls">${trusted(String(controlRenderer(match, target)))}</div>
    </div>`;
}

const columnHead = (competitor: Competitor, active: boolean): Markup => html`
  <span class="m13-column ${toneOf(competitor)} ${active && 'active'}" title="${competitor.label}"${nameMark(competitor.label)}>${competitor.label}</span>`;

/**
 * Head and rows take their columns from one list of competitors, read once, so names stay above
 * their own marks. The empty last cell of the head stands over the controls.
 */
export function m13dTargetBoard(match: MatchRecord, spec: TargetVariantSpec): Markup {
  // The default texts apply when a spec leaves the field undefined; an empty string is kept.
  const { boardTitle = 'TARGET BOARD', columnLabel = 'TARGET', boardHint, targets, controlRenderer } = spec;
  const [competitors, current] = [m13aCompetitors(match), m13aCurrent(match)];
  return html`
    <section class="m13-target-board" style="--vq39-target-rows: ${targets.length}">
      <header>
        <h2>${boardTitle}</h2>
        <p class="note">${boardHint}</p>
      </header>
      <div class="m13-board-scroll">
        <div class="m13-board-head">
          <span class="m13-target-label">${columnLabel}</span>
          ${competitors.map(competitor => columnHead(competitor, competitor.id === current.scoreId))}
          <span class="m13-target-controls"></span>
        </div>
        ${targets.map(target => m13dTargetRow(match, target, competitors, current, controlRenderer))}
      </div>
    </section>`;
}
