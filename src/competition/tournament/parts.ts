/** What the pages of both models of a tournament are made of. */
import { fmtDate } from '../../core/clock';
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { ops } from '../../core/operations';
import { nameOf } from '../../data/document';
import type { PlayerId, TournamentRecord } from '../../data/records';
import { leagueNameOf } from '../../domain/leagues';
import type { KnockoutBracket, TournamentMatchSlot } from '../../domain/tournaments/records';
import { knockoutRoundName, rcEventBranchHasEntrant, type TableRow } from '../../domain/tournaments/structures';
import { table } from '../../page/kit';
import { pageHeading } from '../../page/page-head';
import { bracketViewer } from './event/bracket-viewer';

export const playerName = (id: unknown): Markup => personName(nameOf(id));
/**
 * An empty name counts as missing.
 */
export const titleOf = ({ name }: TournamentRecord): MarkupPart => (name ? personName(name) : 'Tournament');
export const associationOf = ({ leagueId }: Partial<TournamentRecord>): string =>
  leagueId ? leagueNameOf(leagueId) : 'Standalone';
/** For a place where it stands alone. */
export const associationAlone = (tournament: Partial<TournamentRecord>): MarkupPart =>
  tournament.leagueId ? personName(associationOf(tournament)) : associationOf(tournament);
/**
 * A record without a player list counts as a field of 0.
 */
export const fieldSize = ({ playerIds }: TournamentRecord): number => playerIds?.length ?? 0;

/** The parts of a line that are known. */
export const line = (...parts: (string | false | null | undefined)[]): string => parts.filter(Boolean).join(' · ');
/**
 * Empty for a record without a date, and `line` then drops it together with its separator: an
 * empty date, "Casual" and "4 players" give "Casual · 4 players".
 */
export const dateOf = ({ date }: TournamentRecord): string => fmtDate(date);

export const hubButton = html`<button type="button" data-page="tournaments">Tournament Hub</button>`;

/**
 * A completed tournament gets no button to abandon it. The condition is then false, which the
 * template leaves out, as it does a missing `ownActions`.
 */
export function tournamentHead(tournament: TournamentRecord, lede: string, ownActions?: Markup): Markup {
  const abandon = html`<button type="button" class="quiet" data-v47-abandon-tournament="${tournament.id}">Abandon Tournament</button>`;
  const actions = html`
    <div class="button-row tournament-actions">
      ${hubButton}
      ${ownActions}
      ${!ops.v47TournamentComplete(tournament) && abandon}
    </div>`;
  return pageHeading('Tournament', titleOf(tournament), lede, actions);
}

/**
 * The length of the name goes to the styles as `--letters`, so "Anna" gives 4. It counts UTF-16
 * units, and some characters take two.
 */
export const championLine = (name: string, note?: string): Markup => html`
  <div class="notice good champion-notice">
    <strong style="--letters:${name.length}"><small>Champion:</small> ${personName(name)}</strong>
    ${note && html`<p>${note}</p>`}
  </div>`;

/**
 * Before there is a champion the empty value is returned and no notice is drawn.
 */
export function championNotice(tournament: TournamentRecord, note?: string): MarkupPart {
  const champion = ops.v35TournamentChampion(tournament);
  return champion && championLine(nameOf(champion), note);
}

/**
 * `index` counts from 0 and is shown from 1.
 */
const placed = (id: PlayerId, index: number) => html`<span class="note">${index + 1}.</span> ${playerName(id)}`;

export const seedChips = ({ seedOrder = [] }: TournamentRecord): Markup =>
  html`<ol class="seed-chips">${seedOrder.map((id, seed) => html`<li>${placed(id, seed)}</li>`)}</ol>`;

/**
 * The rows must arrive in their final order: the place is just the position in the list, so two
 * players with equal wins still get different numbers.
 */
export const standingsTable = (label: string, rows: readonly TableRow[]): Markup =>
  table({ label, head: ['Player', 'P', 'W'], rows: rows.map(({ id, p, w }, place) => [placed(id, place), p, w]) });

/**
 * The space within " winner" keeps the two class names apart.
 */
export const seat = (content: MarkupPart, won: boolean): Markup =>
  html`<div class="tile-side${won && ' winner'}">${content}</div>`;
export const VERSUS = html`<div class="tile-versus">VS</div>`;

/**
 * Slots are numbered from 0 from the top of the column, and `kindOf` gets that number. Without it,
 * as in a list of rounds, the slots have no extra class.
 */
export const roundColumn = (
  title: string,
  tiles: readonly Markup[],
  kindOf?: (place: number) => string,
): Markup => html`
  <section class="bracket-round">
    <h3>${title}</h3>
    <div class="bracket-slots">${tiles.map((tile, place) => html`<div class="bracket-slot ${kindOf?.(place)}">${tile}</div>`)}</div>
  </section>`;

/** A bracket of eight fits a screen: it shows its next match where it stands, and seldom needs its tools. */
export const fitsScreen = ({ rounds = [] }: KnockoutBracket<unknown>): boolean => (rounds[0]?.length ?? 0) <= 4;

/** One column a round; every tile stands level between its two feeders. Where nobody will ever play, the place is bare. */
export function bracket<Match extends TournamentMatchSlot>(
  knockout: KnockoutBracket<Match>,
  tile: (match: Match) => Markup,
  kind: string,
): Markup {
  const { rounds = [] } = knockout;
  // The place `p` of a round is fed by places `2p` and `2p + 1` of the round before. With five
  // entrants, place 1 of the second round is fed by places 2 and 3; nobody is in 3, so it is
  // "one-feeder". Asking for "bare" first matters: once the branch is known to hold someone, an
  // empty second feeder means that they come through the first. Round 0 has no feeders and stops
  // at `round &&`.
  const kindOf = (round: number, place: number) => {
    if (!rcEventBranchHasEntrant(knockout, round, place)) return 'bare';
    return round && !rcEventBranchHasEntrant(knockout, round - 1, 2 * place + 1) ? 'one-feeder' : '';
  };
  // `--rc-rounds` tells the styles how many columns there are; it is 0 for a knockout without
  // rounds.
  return bracketViewer(html`
    <div class="${kind} rc-aligned ${fitsScreen(knockout) && 'fits-screen'}" style="--rc-rounds:${rounds.length}">
      ${rounds.map((matches, round) =>
        roundColumn(knockoutRoundName(round, rounds.length), matches.map(tile), place => kindOf(round, place)),
      )}
    </div>`);
}
