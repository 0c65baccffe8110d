/** The row of actions beside the pad. */
import { flag, html, type Markup } from '../../../core/markup';
import type { MatchRecord } from '../../../data/records';
import { canPrevious, canUndoDart } from '../../../domain/match/taking-back/turns';
import { bustButton, type VisitPreview, v25EntryMode } from './keypad';
import { enterButton } from './readout';

/**
 * Shares the id `xundo` with the visit actions. That works because m12Actions draws only one of
 * the two groups, but the button takes back a single dart here and a whole visit there, so each
 * has its own condition.
 */
const dartActions = (match: MatchRecord): Markup => html`
  <div class="m1-actions m12-dart-actions" role="group" aria-label="Dart correction actions">
    <button type="button" data-m13c-prev="x01"${flag('disabled', !canPrevious(match))}>PREVIOUS PLAYER</button>
    <button type="button" id="xundo"${flag('disabled', !canUndoDart(match))}>UNDO DART</button>
  </div>`;

/** Whether the score thrown is typed, or the score that is left. */
function m1X01ModeSwitch(match: MatchRecord): Markup {
  // Pressed means that the score left is typed; a match without an entry mode shows as SCORE
  // THROWN.
  const remaining = v25EntryMode(match) === 'remaining';
  return html`
    <button type="button" class="m1-mode" data-v25-entry-mode aria-pressed="${String(remaining)}">
      <small>ENTRY MODE</small>
      <span>${remaining ? 'REMAINING SCORE' : 'SCORE THROWN'}</span>
      <small>ACTIVE · TAP TO SWITCH</small>
    </button>`;
}

function bust(match: MatchRecord): Markup {
  // Both values come from one call, so the title gives the reason whenever the button is disabled,
  // for example with 181 left.
  const { available, title } = bustButton(match);
  return html`<button type="button" class="m12-bust" data-hf-bust data-v6537-bust-available="${available ? 1 : 0}"
    aria-disabled="${String(!available)}" title="${title}"${flag('disabled', !available)}>BUST</button>`;
}

/**
 * The preview is only passed on to the enter button; nothing else in this group depends on what is
 * typed.
 */
const visitActions = (match: MatchRecord, preview?: VisitPreview): Markup => html`
  <div class="m1-actions m12-visit-actions" role="group" aria-label="Visit actions">
    <button type="button" id="xundo" aria-label="Undo previous visit"${flag('disabled', !canPrevious(match))}>↶ UNDO LAST VISIT</button>
    ${m1X01ModeSwitch(match)}
    ${bust(match)}
    ${enterButton(match, preview)}
  </div>`;

/**
 * An inputMode that is missing or anything other than 'dart' gets the visit buttons.
 */
export const m12Actions = (match: MatchRecord, preview?: VisitPreview): Markup =>
  match.inputMode === 'dart' ? dartActions(match) : visitActions(match, preview);
