/** The page of a tournament of the older model, whose winners are tapped. */
import { html, type Markup, type MarkupPart } from '../../../core/markup';
import type { PlayerId, TournamentRecord } from '../../../data/records';
import { leagueById } from '../../../domain/leagues';
import { v35GroupComplete } from '../../../domain/tournaments/older';
import { v35TournamentFormatLabel } from '../../../domain/tournaments/outcome';
import {
  hasBothSides,
  type KnockoutBracket,
  type TournamentGroup,
  type TournamentMatchSlot,
  type TournamentRound,
  type TournamentStage,
} from '../../../domain/tournaments/records';
import { v35GroupStanding } from '../../../domain/tournaments/structures';
import { badge, card, pressed, section } from '../../../page/kit';
import { bracketViewer } from '../event/bracket-viewer';
import {
  bracket,
  championNotice,
  dateOf,
  fieldSize,
  line,
  playerName,
  roundColumn,
  seat,
  seedChips,
  standingsTable,
  tournamentHead,
  VERSUS,
} from '../parts';

/**
 * Keyed by the record's stored `seeding`. Any other value, or none, reads "Player list order" in
 * `placement`.
 */
const SEEDING: Record<string, string> = { ranking: 'Phone ranking', random: 'Random placement' };

/**
 * No league id gives "Casual". An id whose league cannot be found gives "League", so the line
 * never shows a bare id.
 */
const v35TournamentLeagueName = ({ leagueId }: TournamentRecord): string =>
  leagueId ? (leagueById(leagueId)?.name ?? 'League') : 'Casual';

/**
 * Draws one side in one of three ways: "TBD" without a player, "BYE" for a player whose match
 * lacks the other side, and otherwise a button to record the win. With `a` set to p1 and `b`
 * empty, the tile reads p1 BYE against TBD, and neither side can be tapped.
 */
function olderSeat(match: TournamentMatchSlot, id: PlayerId | null | undefined): Markup {
  if (!id) return seat(html`<span class="note">TBD</span>`, false);
  if (!hasBothSides(match)) return seat(html`${playerName(id)} ${badge('BYE')}`, false);
  // `id` is known to be set here. Compared any earlier, an empty side would equal an empty
  // `winnerId` and count as the winner.
  const won = match.winnerId === id;
  // The winner keeps the button, so a second tap on it reaches `toggleWinner` again with the same
  // ids.
  const win = html`<button type="button" data-tourney-win="${match.id}" data-player-id="${id}" ${pressed(won)}>${won ? 'Winner ✓' : 'Win'}</button>`;
  return seat(html`${playerName(id)} ${win}`, won);
}

const v35MatchMarkup = (match: TournamentMatchSlot): Markup =>
  html`<article class="match-tile">${olderSeat(match, match.a)}${VERSUS}${olderSeat(match, match.b)}</article>`;

/**
 * A round without matches still gets its column, with one note as its tile, so the numbered rounds
 * have no gap.
 */
const roundOfList = ({ number, matches }: TournamentRound): Markup =>
  roundColumn(`Round ${number}`, matches?.length ? matches.map(v35MatchMarkup) : [html`<p class="note">Bye round</p>`]);

const v35RoundRobinMarkup = (rounds: readonly TournamentRound[] = []): Markup =>
  bracketViewer(html`<div class="tourney-rounds">${rounds.map(roundOfList)}</div>`);

/**
 * Without a knockout the empty value itself is returned, which the templates draw as nothing.
 */
const v35KnockoutMarkup = (knockout: KnockoutBracket | null | undefined, title = 'Knockout'): MarkupPart =>
  knockout && section({ title, aside: badge('BRACKET') }, bracket(knockout, v35MatchMarkup, 'tourney-rounds'));

/**
 * Standings are worked out from the groups at each draw, with the tournament's `seedOrder` passed
 * along, so a newly tapped winner shows at once. The finals are a stored bracket and change only
 * when they are built or tapped. The build button appears once `v35GroupComplete` agrees.
 */
function v35GroupMarkup(tournament: TournamentRecord): Markup {
  const { groups = [], knockout, seedOrder } = tournament;
  const groupCard = (group: TournamentGroup) =>
    card({ title: group.name }, [
      standingsTable(group.name, v35GroupStanding(group, seedOrder)),
      v35RoundRobinMarkup(group.rounds),
    ]);
  // Only the first build is the main button. Once a knockout exists, the class is left empty and
  // the label turns to "Rebuild".
  const build = html`<button type="button" class="${!knockout && 'primary'}" data-tourney-build-knockout>${knockout ? 'Rebuild' : 'Build'} Knockout from Group Standings</button>`;
  return html`
    ${groups.map(groupCard)}
    ${v35GroupComplete(tournament) && build}
    ${v35KnockoutMarkup(knockout, 'Finals')}`;
}

/**
 * Any format other than "knockout" is drawn as a round robin, also a missing one.
 */
const stageCard = ({ name, format, knockout, rounds }: TournamentStage): Markup =>
  format === 'knockout'
    ? card({ title: `${name} · Knockout` }, v35KnockoutMarkup(knockout, name))
    : card({ title: `${name} · Round Robin` }, v35RoundRobinMarkup(rounds));

/**
 * A format that is none of the three named ones falls through to `stages`. A record without stages
 * yields undefined, and the page simply has no structure part.
 */
function structure(tournament: TournamentRecord): MarkupPart {
  const { format, rounds, knockout, stages } = tournament;
  if (format === 'round-robin') return v35RoundRobinMarkup(rounds);
  if (format === 'knockout') return v35KnockoutMarkup(knockout);
  return format === 'groups' ? v35GroupMarkup(tournament) : stages?.map(stageCard);
}

function placement(tournament: TournamentRecord): Markup {
  const { format, seeding = '' } = tournament;
  const aside = html`<div class="button-row">${badge(v35TournamentFormatLabel(format))} ${badge(SEEDING[seeding] ?? 'Player list order')}</div>`;
  return card(
    { title: 'Placement', aside },
    html`
      ${seedChips(tournament)}
      <div class="button-row placement-tools">
        <button type="button" data-tourney-draw-name>Random Name Draw</button>
        <button type="button" data-tourney-reroll>Randomise Placement</button>
      </div>
      <p class="note">Tournament winners are recorded locally in this generator.</p>`,
  );
}

export const olderHead = (tournament: TournamentRecord): Markup =>
  tournamentHead(
    tournament,
    line(dateOf(tournament), v35TournamentLeagueName(tournament), `${fieldSize(tournament)} players`),
  );

/**
 * Nothing here sets `data-tournament`. The caller has to put this markup inside an element that
 * carries it, or the buttons find no tournament to act on.
 */
export const olderBody = (tournament: TournamentRecord): Markup =>
  html`${championNotice(tournament)}${placement(tournament)}${structure(tournament)}`;
