/** The page of a staged event. */
import { fmtDate } from '../../../core/clock';
import { html, type Markup } from '../../../core/markup';
import type { TournamentRecord } from '../../../data/records';
import { eventFacts } from '../../../domain/tournaments/match-states';
import { v47TournamentProgress } from '../../../domain/tournaments/outcome';
import { type EventStage, stagesOf } from '../../../domain/tournaments/records';
import { stageName, v50StageDefaultName } from '../../../domain/tournaments/stage-types';
import { hasEntrants, v50EventStageComplete } from '../../../domain/tournaments/stages';
import { badge } from '../../../page/kit';
import { v50TournamentLogoMarkup } from '../../branding/tournament-logo';
import { associationOf, championNotice, dateOf, fieldSize, line, seedChips, tournamentHead } from '../parts';
import { v50EventStageMarkup } from './stage';

const SEEDING: Record<string, string> = { ranking: 'Vq ranking', random: 'Random placement' };

function structureStep(stage: EventStage, index: number): Markup {
  const reached = v50EventStageComplete(stage) ? 'done' : hasEntrants(stage) && 'active';
  return html`
    <li class="${reached}">
      <strong>Stage ${index + 1}</strong>
      <span>${stageName(stage)} · ${v50StageDefaultName(stage.type)}</span>
    </li>`;
}

function summary(event: TournamentRecord): Markup {
  const stages = stagesOf(event);
  const { done, total } = v47TournamentProgress(event);
  return html`
    <section class="card event-summary">
      <div class="button-row">
        ${badge(`${stages.length} stages`)}
        ${badge(SEEDING[event.seeding ?? ''] ?? 'Player list order')}
        ${badge(`${done}/${total} results`, 'accent')}
      </div>
      <h2>Competition structure</h2>
      <ol class="structure-steps">${stages.map(structureStep)}</ol>
      <h2>Initial placement</h2>
      <div class="seed-strip" role="region" tabindex="0" aria-label="Initial placement">${seedChips(event)}</div>
    </section>`;
}

export const eventHead = (event: TournamentRecord): Markup =>
  tournamentHead(
    event,
    line(dateOf(event), associationOf(event), `${fieldSize(event)} participants`),
    html`<button type="button" data-v50-edit-tournament="${event.id}">Edit Tournament</button>`,
  );

export function eventBody(event: TournamentRecord): Markup {
  const facts = eventFacts(event);
  const day = event.completedAt?.slice(0, 10);
  return html`
    ${v50TournamentLogoMarkup(event, true)}
    ${championNotice(event, `Tournament completed ${fmtDate(day)}`)}
    ${summary(event)}
    ${stagesOf(event).map((stage, index) => v50EventStageMarkup(event, stage, index, facts))}`;
}
