/** A tournament in a list: on the hubs, and in the log of finished play. */
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { ops } from '../../core/operations';
import { nameOf } from '../../data/document';
import type { TournamentRecord } from '../../data/records';
import { v35TournamentFormatLabel, v47TournamentProgress } from '../../domain/tournaments/outcome';
import { stagesOf } from '../../domain/tournaments/records';
import { badge, lettersOf } from '../../page/kit';
import { tournamentLogo } from '../branding/tournament-logo';
import { associationAlone, associationOf, dateOf, line, titleOf } from './parts';

/**
 * Builds the cards that stand for a tournament in a list. One shared frame sets the logo, badge,
 * title, lines and buttons, and leaves out the paragraph of an empty line. Three variants fill it:
 * unfinished, completed, and an entry in the log of play. The cards handle no clicks themselves;
 * each button carries the tournament's id in a data attribute for a handler elsewhere.
 */
function tournamentCard(
  tournament: TournamentRecord,
  kicker: Markup,
  lines: MarkupPart[],
  buttons: Markup,
  kind = '',
): Markup {
  return html`
    <article class="card tournament-card ${kind}">
      ${tournamentLogo(tournament)}
      <div class="tournament-card-text">
        <div class="button-row">${kicker}</div>
        <h3 style="--letters:${lettersOf(tournament.name || '')}">${titleOf(tournament)}</h3>
        ${lines.map(text => text && html`<p class="note">${text}</p>`)}
      </div>
      <div class="button-row">${buttons}</div>
    </article>`;
}

/**
 * Without a champion this is the empty value itself, not a text, so the card drops the line
 * instead of showing a title with no name.
 */
function championOf(tournament: TournamentRecord, title: string): string | null {
  const champion = ops.v35TournamentChampion(tournament);
  return champion && `${title} ${nameOf(champion)}`;
}

/** Of several, the one that was touched last is the one to go on with. */
export function activeCard(tournament: TournamentRecord, leads: boolean, isNext = leads): Markup {
  const { id, format, eventVersion, status } = tournament;
  // A cancelled tournament still gets this card, but its button offers the results and is not the
  // main one, even when the card is next.
  const cancelled = status === 'cancelled';
  const standing = cancelled ? badge('Cancelled') : badge('ACTIVE / RESUME', 'accent');
  // A total of 0 is shown as a question mark, so nothing recorded yet reads "0/? matches
  // recorded".
  const { done, total } = v47TournamentProgress(tournament);
  // False for a tournament without an event version, which then shows no stage count.
  const stages = Boolean(eventVersion) && `${stagesOf(tournament).length} stages`;
  // The look of the card follows "leads" and the main button follows "isNext". They are separate
  // so that a card can lead its list while the main button of the page is somewhere else.
  return tournamentCard(
    tournament,
    html`${standing} <span class="eyebrow">${v35TournamentFormatLabel(format)}</span>`,
    [line(associationOf(tournament), `${done}/${total || '?'} matches recorded`, stages)],
    html`
      <button type="button" class="${!cancelled && isNext && 'primary'}" data-open-tournament="${id}">${cancelled ? 'View Results' : 'Resume'}</button>
      <button type="button" class="quiet" data-v47-abandon-tournament="${id}">Abandon</button>`,
    leads ? 'leads' : '',
  );
}

/**
 * For a card that stands alone: it leads, and has the main button unless it is cancelled.
 */
export const v47TournamentCard = (tournament: TournamentRecord): Markup => activeCard(tournament, true);

export const v47CompletedTournamentCard = (tournament: TournamentRecord): Markup =>
  tournamentCard(
    tournament,
    badge('COMPLETED', 'good'),
    [associationAlone(tournament), championOf(tournament, 'Champion:')],
    html`<button type="button" data-open-tournament="${tournament.id}">View Results</button>`,
  );

/**
 * Its button has an attribute of its own, so the click does not go through the handler that opens
 * the other two cards.
 */
export const tournamentHistoryCard = (tournament: TournamentRecord): Markup =>
  tournamentCard(
    tournament,
    badge('TOURNAMENT'),
    [line(dateOf(tournament), championOf(tournament, 'Champion'))],
    html`<button type="button" data-rc-history-tournament="${tournament.id}">Tournament Results</button>`,
  );
