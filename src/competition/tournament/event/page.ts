/** The page of a staged event. */
import { fmtDate } from '../../../core/clock';
import { html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { MatchRecord, TournamentRecord } from '../../../data/records';
import { venuePlaces } from '../../../domain/nights/shared-night';
import { type EventFacts, eventFacts, rcTournamentMatchState } from '../../../domain/tournaments/match-states';
import { v47TournamentProgress } from '../../../domain/tournaments/outcome';
import { type EventStage, stagesOf } from '../../../domain/tournaments/records';
import { stageName, v50StageDefaultName, v50TournamentGameLabel } from '../../../domain/tournaments/stage-types';
import { hasEntrants, v50EventStageComplete } from '../../../domain/tournaments/stages';
import { badge, fold, nextStep } from '../../../page/kit';
import { v50TournamentLogoMarkup } from '../../branding/tournament-logo';
import { associationOf, championNotice, dateOf, fieldSize, line, seedChips, tournamentHead } from '../parts';
import { hintOf, matchAction, showsItsNext } from './match-tile';
import { v50EventStageMarkup } from './stage';

/**
 * Draws the page of a staged event: a notice of the champion or of the next match, a foldable
 * summary of the structure, and then the stages in order. The facts about the event are worked out
 * once in the body and handed to the notice and to every stage, so they agree on which match is
 * next. The notice holds back wherever the tile of that match already does its work.
 */
const SEEDING: Record<string, string> = { ranking: 'Vq ranking', random: 'Random placement' };

function structureStep(stage: EventStage, index: number): Markup {
  // Complete comes before active, because a finished stage still has its entrants. A stage without
  // entrants gets neither mark.
  const reached = v50EventStageComplete(stage) ? 'done' : hasEntrants(stage) && 'active';
  return html`
    <li class="${reached}">
      <strong>Stage ${index + 1}</strong>
      <span>${stageName(stage)} · ${v50StageDefaultName(stage.type)}</span>
    </li>`;
}

/**
 * A seeding that is absent or not in the table is labelled as the order of the player list.
 */
function summary(event: TournamentRecord): Markup {
  const stages = stagesOf(event);
  const { done, total } = v47TournamentProgress(event);
  return fold(
    html`
      <span class="button-row">
        ${badge(`${stages.length} stages`)}
        ${badge(SEEDING[event.seeding ?? ''] ?? 'Player list order')}
        ${badge(`${done}/${total} results`, 'accent')}
      </span>
      <h2>Competition structure</h2>`,
    html`
      <div class="event-summary">
        ${v50TournamentLogoMarkup(event, true)}
        <ol class="structure-steps">${stages.map(structureStep)}</ol>
        <h2>Initial placement</h2>
        <div class="seed-strip" role="region" tabindex="0" aria-label="Initial placement">${seedChips(event)}</div>
      </div>`,
    html`data-fold="structure"`,
  );
}

/** On a phone the lower half of a first round of four is out of sight. */
const isLow = ({ knockout }: EventStage, match: MatchRecord): boolean =>
  (knockout?.rounds?.[0]?.indexOf(match) ?? 0) > 1;

/**
 * Gives the notice for the next match, or null when there is none, when the draw is still being
 * shown, or when the match is better reached another way.
 */
function nextMatch(event: TournamentRecord, facts: EventFacts): MarkupPart {
  if (!facts.next || venuePlaces.isBeingDrawn(event.id)) return null;
  const { stage, match } = facts.next;
  const shown = showsItsNext(stage);
  // A bracket that fits the screen marks the match itself, so the notice is left out unless the
  // match is low in the first round. Of four matches, those at index 2 and 3 are low. A match of a
  // later round is not found there, gives -1 and does not count as low.
  if (shown && (facts.awaitsHost || !isLow(stage, match))) return null;
  // With a hint the match is begun from the venue's card, and the button here would be disabled.
  if (hintOf(event, match)) return null;
  const { key, label } = rcTournamentMatchState(event, stage, match, facts);
  // The length of this whole text, "vs" included, is passed on as the number of letters in the
  // title.
  const names = `${nameOf(match.a)} vs ${nameOf(match.b)}`;
  // When the bracket shows the match as well, the notice is limited to phones. Otherwise it
  // appears on every screen. The button is the same as on the tile, and is the main one unless the
  // host is awaited.
  return nextStep({
    kind: shown ? 'phones-only' : '',
    title: personName(names),
    letters: names.length,
    note: line(facts.labelOf(match), v50TournamentGameLabel(stage.gameChoice, stage.outMode), label),
    action: matchAction(event, stage, match, key, !facts.awaitsHost),
  });
}

export const eventHead = (event: TournamentRecord): Markup =>
  tournamentHead(
    event,
    line(dateOf(event), associationOf(event), `${fieldSize(event)} participants`),
    html`<button type="button" data-v50-edit-tournament="${event.id}">Edit Tournament</button>`,
  );

export function eventBody(event: TournamentRecord): Markup {
  // Built once here: the tiles recognise the next match by comparing records, so notice and stages
  // need the same facts.
  const facts = eventFacts(event);
  return html`
    <div class="leading">
      ${championNotice(event, `Tournament completed ${fmtDate(event.completedAt ?? undefined)}`)}
      ${nextMatch(event, facts)}
    </div>
    ${summary(event)}
    ${stagesOf(event).map((stage, index) => v50EventStageMarkup(event, stage, index, facts))}`;
}
