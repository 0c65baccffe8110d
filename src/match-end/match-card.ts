/** One match in short: who plays, by which rules, how it stands, and the way into it. */

import { nowISO } from '../core/clock';
import { onClick } from '../core/controls';
import { flag, html, type Markup, type MarkupPart, personName } from '../core/markup';
import { ops } from '../core/operations';
import { nameOf } from '../data/document';
import type { Id, MatchRecord } from '../data/records';
import { commit } from '../data/save';
import { matchFormat, matchTitle } from '../domain/games/labels/match';
import { venuePlaces } from '../domain/nights/shared-night';
import { activeNight, matchById, openNight } from '../domain/open-play';
import { getMatchSides, isTeamPlay, isX01, t641SideLabel } from '../domain/sides/sides';
import { askToConfirm } from '../page/ask';
import { hfWinnerName } from './body';

/**
 * A status that is not listed here, such as in-progress or cancelled, falls back to "Resume" in
 * the button.
 */
const OPENERS: Record<string, string> = { 'not-started': 'Start', completed: 'View' };

/**
 * The two ended statuses are answered first, so the reconciliation error shows only on a match
 * that is still open, where it takes the place of "Resume scoring" or "Ready".
 */
function standing(match: MatchRecord): string {
  const { status, notPlayed } = match;
  if (status === 'completed') return `${hfWinnerName(match)} won`;
  if (status === 'cancelled') return notPlayed ? 'Not played' : 'Cancelled';
  if (match.vqResultReconciliationError) return 'Result cannot be taken';
  return status === 'in-progress' ? 'Resume scoring' : 'Ready';
}

function rulesOf(match: MatchRecord): string {
  const team = isTeamPlay(match);
  // For teams the format is named only in X01. Otherwise this is false, and the filter below drops
  // it together with every other empty part, so no separator is left dangling.
  const format = (!team || isX01(match)) && matchFormat(match);
  const parts = [matchTitle(match), format, team && 'Teams / Doubles', venuePlaces.boardLabelOf(match)];
  return parts.filter(Boolean).join(' · ');
}

/** A match of two sides is the whole of its stage. */
export const mayBeCancelled = (match: MatchRecord): boolean => match.status === 'not-started' && !isTeamPlay(match);

function buttons(match: MatchRecord): MarkupPart {
  const { id, status } = match;
  // A team match outside X01 is offered as "Resume" even before it has started, because this flag
  // bypasses the "Start" label.
  const resumes = status === 'not-started' && isTeamPlay(match) && !isX01(match);
  // Both attributes lead to the same handler below; the other one only marks a match that has a
  // shared copy.
  const opener = status === 'not-started' && venuePlaces.sharedCopyOf(id) ? 'data-m22-local-match' : 'data-open-match';
  return html`
    <button type="button" class="${status === 'in-progress' && 'primary'}" ${opener}="${id}"${flag('disabled', status === 'cancelled')}>${(!resumes && OPENERS[status]) || 'Resume'}</button>
    ${mayBeCancelled(match) && html`<button type="button" class="quiet" data-cancel-match="${id}">Cancel</button>`}`;
}

/** A card that is read only may carry something of its screen's in place of the buttons. */
export function matchCard(match: MatchRecord, readOnly = false, instead?: MarkupPart): Markup {
  const competitors = isTeamPlay(match) ? getMatchSides(match).map(t641SideLabel) : match.playerIds.map(nameOf);
  return html`
    <article class="match-card">
      <h3>${competitors.map((name, place) => [place > 0 && ' v ', personName(name)])}</h3>
      <p class="note">${rulesOf(match)}</p>
      <p>${standing(match)}</p>
      <div class="button-row">${readOnly ? instead : buttons(match)}</div>
    </article>`;
}

/**
 * A completed match is only shown. It must not go through startMatch, which would reopen it: in
 * roads.test.ts that takes back the winning visit, and "61 45 40" becomes "61 45".
 */
function open(id: Id): void {
  const night = activeNight();
  const match = matchById(night, id);
  if (!night || !match) return;
  if (match.status !== 'completed') {
    ops.startMatch(night, match);
    return;
  }
  openNight(night, match);
  commit();
}
for (const control of ['data-open-match', 'data-m22-local-match']) onClick(control, open);

/** True when the match was cancelled. */
export function askToCancelMatch(match: MatchRecord | undefined): boolean {
  // The rule is checked again here, as callers may pass any match and its status may have changed
  // since the card was drawn. Nothing is written until the question is accepted.
  if (!match || !mayBeCancelled(match)) return false;
  if (!askToConfirm('Cancel this unplayed match? It will not count as a win or loss.')) return false;
  Object.assign(match, { status: 'cancelled', cancelledAt: nowISO() });
  commit();
  return true;
}

onClick('data-cancel-match', id => askToCancelMatch(matchById(activeNight(), id)));
