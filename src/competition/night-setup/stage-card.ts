/** The card of a stage that is being prepared: what it is, and whether it is ready. */
import { listOf } from '../../core/json';
import { html, type Markup } from '../../core/markup';
import type { StagePlan } from '../../data/records';
import { m15dFormatLabel } from '../../domain/games/labels/match';
import { hfFormatForMatch, SINGLE_LEG } from '../../domain/match-format';
import { isTargetGame, isX01 } from '../../domain/sides/sides';
import { v44GolfFormatInfo } from '../../games/golf/rules/courses';
import { badge } from '../../page/kit';
import { counted } from '../../setup/steps/panel';
import { groupsOffer } from '../night/planning/groups-dialog';
import { sheetStageCard } from '../night/planning/scoresheet-dialogs';
import { m15dR3StageStatus, playedInLegs } from './readiness';
import type { StageSlot } from './state';

/**
 * Found by cricketVariant. A variant that is not listed is shown as plain CRICKET.
 */
const CRICKET_NAMES: Record<string, string> = {
  standard: 'STANDARD CRICKET',
  random: 'RANDOM CRICKET',
  tactics: 'TACTICS',
  cutthroat: 'CUT-THROAT',
};
const GAME_NAMES: Record<string, string> = {
  mickey: 'MICKEY MOUSE',
  golf: 'DARTS GOLF',
  'party-half-it': 'HALF-IT CUSTOM',
};

/**
 * X01 is asked first because its type is the starting score itself: "301" becomes "X01 · 301". A
 * type without a name in the tables is shown in capitals.
 */
function m15dR3GameLabel(plan: StagePlan | null): string {
  if (!plan) return 'NOT CONFIGURED';
  if (isX01(plan)) return `X01 · ${plan.type}`;
  if (plan.type === 'cricket') return CRICKET_NAMES[plan.cricketVariant] ?? 'CRICKET';
  return GAME_NAMES[plan.type] ?? String(plan.type ?? '').toUpperCase();
}

function targetOptions({ scoringMode, cricketVariant, tacticsMode, tacticsRange }: StagePlan): string {
  // Only an explicit false means no score; a plan that does not say counts as scoring.
  const scoring = scoringMode === false ? 'NO SCORE' : 'SCORING';
  if (cricketVariant !== 'tactics') return scoring;
  // A tactics plan with the mode "slop" and no range reads "SCORING · SLOP · 20→15".
  return `${scoring} · ${tacticsMode || 'strict'} · 20→${tacticsRange || 15}`.toUpperCase();
}

function m15dR3OptionsLabel(plan: StagePlan | null): string {
  if (!plan) return 'Configure this Stage';
  // What a plan leaves out is shown by its default, so an X01 without either mode reads "STRAIGHT
  // IN · DOUBLE OUT".
  if (isX01(plan)) return `${plan.inMode || 'straight'} IN · ${plan.outMode || 'double'} OUT`.toUpperCase();
  if (isTargetGame(plan)) return targetOptions(plan);
  if (plan.type === 'golf') return v44GolfFormatInfo(plan).label;
  return plan.type === 'party-half-it' ? `${listOf(plan.halfItSequence).length} TARGETS` : '';
}

function m15dR3FormatLabel(plan: StagePlan | null): string {
  if (!plan) return 'NO MATCH FORMAT';
  // Games not played in legs, golf among them, are shown as a single leg, whatever match format
  // the plan may hold.
  const format = playedInLegs(plan) ? hfFormatForMatch(plan) : SINGLE_LEG;
  return `${plan.playMode === 'teams' ? 'TEAMS' : 'INDIVIDUAL'} · ${m15dFormatLabel(format)}`;
}

/** Only the stage to set up next has the page's main button. */
export function m15dR3StageCard(slot: StageSlot, isNext: boolean): Markup {
  const { number, plan, draft } = slot;
  const { ready, label, detail } = m15dR3StageStatus(slot);
  // The detail is empty for a ready stage, so it is joined to the label only for an incomplete
  // one.
  const status = ready ? badge(label, 'good') : badge(`${label} · ${detail}`, 'warning');
  // A plan with vq46Sheet has a card of its own, which is given the status only while something is
  // lacking.
  if (plan?.vq46Sheet) return sheetStageCard(plan, !ready && status);
  // The saved players count before the entered ones. The draft is asked only while there is no
  // plan, so the number may differ from unsaved entries.
  const players = plan?.participantIds ?? draft?.players ?? [];
  return html`
    <article class="card stage-slot ${ready ? 'is-ready' : 'is-incomplete'}" data-m15d-r3-stage-card="${number}">
      <div class="section-head">
        <span class="eyebrow">STAGE ${number}</span>
        ${status}
      </div>
      <div class="stage-slot-game">
        <h3>${m15dR3GameLabel(plan)}</h3>
        <p class="note">${m15dR3OptionsLabel(plan)}</p>
        <p class="note">${m15dR3FormatLabel(plan)}</p>
        <p class="note">${counted(players.length, 'PLAYER')}</p>
      </div>
      <div class="button-row">
        <button type="button" class="${isNext && 'primary'}" data-m15d-r3-edit-stage="${number}">${ready ? 'EDIT' : 'CONFIGURE'}</button>
        ${groupsOffer(plan)}
      </div>
    </article>`;
}
