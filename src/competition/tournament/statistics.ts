/** The panel at the foot of every tournament's page. */
import { html, type Markup, type MarkupPart } from '../../core/markup';
import { ops } from '../../core/operations';
import type { TournamentRecord } from '../../data/records';
import { tournamentTable, v35TournamentFormatLabel, v47TournamentProgress } from '../../domain/tournaments/outcome';
import type { TableRow } from '../../domain/tournaments/structures';
import { card, figures, table } from '../../page/kit';
import { associationAlone, fieldSize, playerName, titleOf } from './parts';

const withNote = (value: MarkupPart, note: MarkupPart) => html`${value}<small class="note">${note}</small>`;

/**
 * A player without matches gets 0%, since dividing by zero would print NaN. Otherwise the share is
 * rounded to a whole number: 1 win in 3 gives 33%.
 */
const playerRow = ({ id, p, w }: TableRow) => [playerName(id), p, w, `${p ? Math.round((100 * w) / p) : 0}%`];

/**
 * Works out every figure anew from the record at each draw and stores none, so the panel follows
 * any corrected result.
 */
export function v48TournamentStats(tournament: TournamentRecord): Markup {
  const champion = ops.v35TournamentChampion(tournament);
  const { done, total } = v47TournamentProgress(tournament);
  const rows = tournamentTable(tournament);
  // Takes the first row as the win leader, so it depends on `tournamentTable` putting the most
  // wins first. With no rows `leader` is undefined: the figure shows a dash and 0 wins, and the
  // table is left out.
  const [leader] = rows;
  // Shown only while there is no champion. Any status but "cancelled" reads "In progress", also a
  // missing one.
  const undecided = tournament.status === 'cancelled' ? 'Cancelled' : 'In progress';
  return card(
    { title: 'Tournament Statistics', note: titleOf(tournament), kind: 'tournament-statistics' },
    html`
      ${figures([
        [
          'Champion',
          withNote(champion ? playerName(champion) : undecided, v35TournamentFormatLabel(tournament.format)),
        ],
        ['Matches', withNote(`${done}/${total}`, 'recorded')],
        ['Players', withNote(fieldSize(tournament), associationAlone(tournament))],
        ['Win leader', withNote(leader ? playerName(leader.id) : '—', `${leader?.w ?? 0} wins`)],
      ])}
      ${leader && table({ label: 'Tournament Statistics', head: ['Player', 'Played', 'Won', 'Win %'], rows: rows.map(playerRow) })}
      <p class="note">Tournament-scoped averages, high scores and checkout metrics need a durable link from each generated tournament match to its scored match/event stream. That is handed to 02 rather than inferred.</p>`,
  );
}
