/** One match of a staged event, with the one thing that can be done with it. */
import { flag, html, type Markup, type MarkupPart } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { MatchRecord, TournamentRecord } from '../../../data/records';
import { venuePlaces } from '../../../domain/nights/shared-night';
import {
  eventFacts,
  type MatchStateKey,
  rcTournamentMatchState,
  rcTournamentSlotText,
  type Side,
} from '../../../domain/tournaments/match-states';
import { type EventStage, isBegunElsewhere } from '../../../domain/tournaments/records';
import { v50TournamentGameLabel } from '../../../domain/tournaments/stage-types';
import { fitsScreen, playerName, seat, VERSUS } from '../parts';

/**
 * Draws a match as a tile with its title, its two sides, the winner, a note and at most one
 * button. The state key worked out for the match decides nearly all of it: which label the button
 * has, whether a note explains the wait, and whether the tile is a bye. The button is built by a
 * function of its own, so that the notice about the next match can show the same one outside the
 * tile.
 */
const REVIEW = 'REVIEW / SCORE LOG';
/**
 * A state that is not listed here gets no button, unless the match can be offered again.
 */
const ACTIONS: Partial<Record<MatchStateKey, string>> = {
  ready: 'PLAY MATCH',
  'in-progress': 'CONTINUE MATCH',
  completed: REVIEW,
  champion: REVIEW,
};

/** Where play begins from the venue's card above, it says what there is to do there. */
export const hintOf = ({ leagueId }: TournamentRecord, match: MatchRecord): string =>
  leagueId ? venuePlaces.tournamentHint(match) : '';

const OFFER_AGAIN = 'OFFER MATCH AGAIN';

/** What can be done with the match. The page's next one has its one main button. */
export function matchAction(
  tournament: TournamentRecord,
  stage: EventStage,
  match: MatchRecord,
  key: MatchStateKey,
  main: boolean,
): MarkupPart {
  // The click handler for offering again splits this text at the bars, so the order tournament,
  // stage, match has to stay.
  const ids = [tournament.id, stage.id, match.id].join('|');
  // Comes before the lookup, so a match begun elsewhere is offered again here even if its state
  // has a label of its own.
  if (key === 'called-off' || isBegunElsewhere(match))
    return html`<button type="button" class="${main && 'primary'}" data-offer-again="${ids}">${OFFER_AGAIN}</button>`;
  const label = ACTIONS[key];
  // A finished match without an engine has no score log to open. Its tile shows the note on manual
  // results instead.
  if (!label || (label === REVIEW && !match.engine)) return null;
  const hint = hintOf(tournament, match);
  // A hint takes the place of the label, disables the button and keeps it from being the main one.
  return html`<button type="button" class="${label === REVIEW ? 'quiet' : main && !hint && 'primary'}" data-rc-tournament-match="${ids}"${flag('disabled', hint)}>${hint || label}</button>`;
}

/**
 * Awaited holds the texts of the empty sides. With both players known but the match still waiting
 * it is empty, and the general sentence is used.
 */
function noteOf(match: MatchRecord, key: MatchStateKey, awaited: string[]): string {
  if (key === 'waiting' || key === 'tbd') {
    return awaited.length ? `Waiting for ${awaited.join(' · ')}` : 'Participants are not resolved yet.';
  }
  return match.status === 'completed' && !match.engine ? 'Historical manual result · no fabricated scorer log.' : '';
}

const SIDES: Side[] = ['a', 'b'];
/**
 * Names of up to 15 characters keep full size. One of 20 gives 15 / 20 = 0.75, and one of 30 would
 * give 0.5 but stops at 0.6.
 */
const [WHOLE, SMALLEST] = [15, 0.6];

/** A long name is smaller, or its tile would push the button out of sight. */
function nameSizes(match: MatchRecord): string {
  const names = SIDES.map(side => nameOf(match[side]));
  const longest = (parts: string[]) => Math.max(...parts.map(part => part.length));
  const size = Math.min(1, Math.max(SMALLEST, WHOLE / longest(names)));
  // The longest unbroken piece of either name, split at spaces and hyphens: "Anna-Maria Lee"
  // counts 5.
  return `--name-size:${size.toFixed(2)};--word:${longest(names.flatMap(name => name.split(/[\s-]+/)))}`;
}

/** In a larger bracket, and among groups, the next match would be out of sight. */
export const showsItsNext = ({ knockout }: EventStage): boolean => Boolean(knockout && fitsScreen(knockout));

/**
 * The facts cover the whole event, so a caller that draws many tiles passes them in, and they are
 * not worked out again for every match.
 */
export function rcTournamentMatchMarkup(
  tournament: TournamentRecord,
  stage: EventStage,
  match: MatchRecord,
  facts = eventFacts(tournament),
): Markup {
  const { key, label } = rcTournamentMatchState(tournament, stage, match, facts);
  const { winnerId } = match;
  // Compared as objects, so the match has to be the very record that the facts were made from.
  const isNext = facts.next?.match === match;
  // A tile leads if its match is next, its bracket fits the screen and no hint sends the player
  // elsewhere. Otherwise it is marked as next at most.
  const leads = isNext && showsItsNext(stage) && !hintOf(tournament, match);
  const game = v50TournamentGameLabel(stage.gameChoice, stage.outMode);
  const title = html`<strong>${facts.labelOf(match)}</strong><span class="tile-dot"> · </span><span class="tile-game">${game}</span>`;
  const state = html`<span class="tile-state">${label}</span>`;
  // A bye is advancement without play, so it returns here and has no button, no opponent and no
  // name sizing.
  if (key === 'bye') {
    return html`
      <article class="match-tile bye">
        <p class="tile-head">${title}</p>
        <div class="tile-side">${playerName(winnerId)} ${state}</div>
        <p class="note">Bracket advancement only · no darts, visits, score log, checkout or playing statistics created.</p>
      </article>`;
  }
  const textOf = (side: Side) => rcTournamentSlotText(tournament, stage, match, side, facts);
  const [first, second] = SIDES.map(side =>
    match[side]
      ? seat(playerName(match[side]), match[side] === winnerId)
      : seat(html`<span class="note">${textOf(side)}</span>`, false),
  );
  const note = noteOf(match, key, SIDES.filter(side => !match[side]).map(textOf));
  // The button is the main one on a leading tile, but not while the event awaits its host.
  return html`
    <article class="match-tile ${key} ${isNext && 'next'} ${leads && 'leads'}" style="${nameSizes(match)}">
      <p class="tile-head">${title}<span class="tile-dot"> · </span>${state}</p>
      ${first}${VERSUS}${second}
      ${winnerId && html`<p class="tile-winner">${key === 'champion' ? 'Champion' : 'Winner'}: ${nameOf(winnerId)}</p>`}
      ${matchAction(tournament, stage, match, key, leads && !facts.awaitsHost)}
      ${note && html`<p class="note">${note}</p>`}
    </article>`;
}
