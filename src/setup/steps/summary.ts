/** What is about to start, in two lines, and why it cannot. */
import { html, type MarkupPart, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { MatchFormat } from '../../data/records';
import { gameSetupOf } from '../adapters';
import { setupGame } from '../catalogue';
import { m14EnsureSetupDraft, m14SetupUi, type SetupDraft } from '../draft/draft';
import { m14SelectedPlayerCount } from '../draft/players';
import { startingKeyOf, teamName } from '../draft/teams';
import { listedOrder } from '../draft/turn-order';
import { m14FinalValidation } from '../launch/launch';
import { counted } from './panel';

/**
 * Turns the draft into one markup string: a primary line with game, options and a readiness badge,
 * and a secondary line with mode, format, player count and order. The badge follows the final
 * validation. A validation error and a stored launch error each add a box of their own below, so
 * both can stand at once.
 */
const gameLabel = (draft: SetupDraft) =>
  (gameSetupOf(draft.game)?.summaryName ?? setupGame(draft.game)?.label ?? 'GAME').toUpperCase();

/**
 * A null format falls through to SINGLE LEG, as does a mode other than legs or sets. Three sets of
 * two legs read FIRST TO 3 SETS · 2 LEGS / SET.
 */
function formatSummary(format: MatchFormat | null): string {
  if (format?.mode === 'legs') return `FIRST TO ${format.legsToWin} LEGS`;
  if (format?.mode === 'sets') return `FIRST TO ${format.setsToWin} SETS · ${format.legsPerSetToWin} LEGS / SET`;
  return 'SINGLE LEG';
}

function orderSummary(draft: SetupDraft): MarkupPart {
  if (draft.mode === 'teams') {
    const starting = startingKeyOf(draft);
    // Sides keep their draft order, and the starting one is marked, not moved to the front: with
    // the second side starting, the mark stands on the second name.
    const sides = draft.teams.map((team, index) =>
      team.key === starting ? html`<span>${teamName(team, index)} STARTS</span>` : personName(teamName(team, index)),
    );
    return sides.length ? sides.map((side, index) => [index > 0 && ' · ', side]) : 'Order not set';
  }
  // An empty order joins to an empty string, which selects the fallback text below.
  const order = listedOrder(draft).map(nameOf).join(' → ');
  return order ? personName(order) : 'Order not set';
}

const problem = (title: string, message: string) => html`
  <div class="m14-option-validation is-error"><strong>${title}</strong> <span>${message}</span></div>`;

export function m14SummarySlot(draft: SetupDraft = m14EnsureSetupDraft()): string {
  // Of several errors only the first is shown; the general sentence covers an invalid result that
  // brings no error.
  const { valid, errors } = m14FinalValidation(draft);
  const { launchError } = m14SetupUi;
  return String(html`
    <section class="m14-final-summary" aria-label="Summary">
      <p class="m15r2-summary-primary">
        <strong>${gameLabel(draft)}</strong>
        <span>${gameSetupOf(draft.game)?.optionsSummary(draft.gameOptions)}</span>
        <b class="badge">${valid ? 'READY' : 'CHECK SETUP'}</b>
      </p>
      <p class="m15r2-summary-secondary">
        <span>${draft.mode === 'teams' ? 'TEAMS' : 'INDIVIDUAL'} · ${formatSummary(draft.matchFormat)}</span>
        <span>${counted(m14SelectedPlayerCount(draft), 'PLAYER')}</span>
        <span>${orderSummary(draft)}</span>
      </p>
      ${!valid && problem('START BLOCKED', errors[0] ?? 'Complete the setup.')}
      ${launchError && problem('START FAILED', launchError)}
    </section>`);
}
