/** One stage of a staged event: its groups, its rounds, its bracket or its pairings. */
import { html, type Markup, type MarkupPart } from '../../../core/markup';
import type { MatchRecord, TournamentRecord } from '../../../data/records';
import { eventFacts } from '../../../domain/tournaments/match-states';
import { type EventStage, stagesOf, type TournamentGroup } from '../../../domain/tournaments/records';
import { stageName, v50StageDefaultName, v50TournamentGameLabel } from '../../../domain/tournaments/stage-types';
import { hasEntrants, isLastStage, v50EventStageComplete } from '../../../domain/tournaments/stages';
import { v35GroupStanding } from '../../../domain/tournaments/structures';
import { badge, card, cardGrid } from '../../../page/kit';
import { bracket, line, standingsTable } from '../parts';
import { rcTournamentMatchMarkup } from './match-tile';

/**
 * Draws one stage of an event as a card, whatever its form. The card works out its state and its
 * line of details, then either says that entrants are still to come or lays out the matches. The
 * layout follows from which parts the stage holds, and each form receives the same tile function,
 * which already knows the event, the stage and the facts. Groups and round robins share one block
 * of standings and rounds.
 */
type Tile = (match: MatchRecord) => Markup;

/**
 * The standings are worked out from the group on every drawing, with the seed order passed along.
 * A group without rounds shows its table alone, and a round without matches an empty grid.
 */
const tableAndRounds = (event: TournamentRecord, group: TournamentGroup<MatchRecord>, tile: Tile): Markup => html`
  ${standingsTable(group.name, v35GroupStanding(group, event.seedOrder))}
  <div class="stage-rounds">
    ${(group.rounds ?? []).map(
      ({ number, matches = [] }) => html`
        <section class="stack" style="--tiles:${matches.length}">
          <h4>Round ${number}</h4>
          ${cardGrid(matches.map(tile), 'tile-grid')}
        </section>`,
    )}
  </div>`;

function structure(event: TournamentRecord, stage: EventStage, tile: Tile): MarkupPart {
  // The first part found decides: a bracket, then rounds, then groups. A stage with none of them
  // shows its plain list of matches as pairings.
  const { knockout, groups, rounds, matches = [], entrants = [] } = stage;
  if (knockout) return bracket(knockout, tile, 'v50-event-bracket');
  // A round robin is handled as a single group whose players are all the entrants, so it needs no
  // table of its own.
  if (rounds) return tableAndRounds(event, { name: stageName(stage), playerIds: entrants, rounds }, tile);
  if (!groups) return cardGrid(matches.map(tile), 'pairings');
  const groupBlock = (group: TournamentGroup<MatchRecord>) =>
    html`<section class="stack"><h3>${group.name}</h3>${tableAndRounds(event, group, tile)}</section>`;
  return cardGrid(groups.map(groupBlock), 'stage-groups');
}

/**
 * The index counts from 0 and the stages shown from 1, so the bare index is the number of the
 * stage before: at index 1, Stage 2 progresses from Stage 1. A last round robin names no advancing
 * places, since nothing follows it.
 */
const subLine = (event: TournamentRecord, stage: EventStage, index: number): string =>
  line(
    hasEntrants(stage) ? `${stage.entrants!.length} entrants` : `Progresses from Stage ${index}`,
    stage.type === 'groups' && `${stage.advancePerGroup ?? 1} advance per group`,
    stage.type === 'round-robin' && !isLastStage(event, index) && `top ${stage.advanceCount ?? 1} advance`,
    stage.knockout && hasEntrants(stage) && 'Match letters identify feeder dependencies.',
  );

/**
 * The order matters: a stage that was finished stays COMPLETE after its event is cancelled, and a
 * cancelled event no longer calls its other stages active or locked.
 */
function status(event: TournamentRecord, stage: EventStage): Markup {
  if (v50EventStageComplete(stage)) return badge('COMPLETE', 'good');
  if (event.status === 'cancelled') return badge('Cancelled');
  return hasEntrants(stage) ? badge('ACTIVE / READY', 'accent') : badge('LOCKED');
}

/**
 * The card of a locked stage stops at a sentence, and its structure is not built until there are
 * entrants.
 */
export function v50EventStageMarkup(
  event: TournamentRecord,
  stage: EventStage,
  index: number,
  facts = eventFacts(event),
): Markup {
  const game = line(v50StageDefaultName(stage.type), v50TournamentGameLabel(stage.gameChoice, stage.outMode));
  const locked = !hasEntrants(stage);
  // False for a stage that is open but not over.
  const state = locked ? 'locked' : v50EventStageComplete(stage) && 'over';
  // This and the state may be false. Both go into a plain template string, which would print the
  // word, so they are turned into empty text there.
  const alone = stagesOf(event).length === 1 && 'alone';
  return card(
    {
      kind: `event-stage ${state || ''} ${alone || ''}`,
      marks: html`style="--stage:${index}"`,
      eyebrow: html`${status(event, stage)} <span>${game}</span>`,
      title: `Stage ${index + 1} · ${stageName(stage)}`,
      note: subLine(event, stage, index),
    },
    locked
      ? html`<p class="note">Entrants will be supplied by Stage ${index} progression.</p>`
      : structure(event, stage, match => rcTournamentMatchMarkup(event, stage, match, facts)),
  );
}
