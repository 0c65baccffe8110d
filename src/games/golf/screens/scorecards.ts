/** The scorecards: the course by its nines while it is played, and all of it, with the playoff, afterwards. */
import { flag, html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { nameOf } from '../../../data/document';
import type { GolfGame, PlayerId } from '../../../data/records';
import { enteredResult } from '../../../match-end/body';
import { section, table } from '../../../page/kit';
import { currentGolfPlayer, type GolfHoleResult, golfResult, isGolfInPlay } from '../record';
import { isBullHole, playoffKeys, v44GolfFormatInfo } from '../rules/courses';
import { golfTotals } from '../rules/scoring';

/**
 * Draws one hole for both kinds of card. A hole without a result is a dash. One wall shows by
 * colour alone, and from two on the count is added: wall, wall, outer single is 4 + 2, drawn as "6
 * W×2".
 */
function golfScoreCell(result: GolfHoleResult | undefined): Markup {
  if (!result) return html`<span class="golf-score note">—</span>`;
  const { finalHoleScore, holeInOne, waterHazardPenalties: water } = result;
  const score = html`<span class="golf-score${holeInOne && ' hole-in-one'}${water > 0 && ' water'}">${finalHoleScore}</span>`;
  return html`${score}${water > 1 && html` <small>W×${water}</small>`}`;
}

const bold = (figure: number) => html`<strong>${figure}</strong>`;
const golfersOf = (game: GolfGame) => game.participantIds ?? [];

/**
 * Builds the table of nine holes from firstHole on. The last column takes the front total when
 * firstHole is 1 and the back total for any other value, so it suits only 1 and 10.
 */
function v35GolfNine(game: GolfGame, firstHole: number, title: string, totalTitle: string): Markup {
  // Hole keys are strings, as a playoff hole can be "B1"; starting at 10 this gives "10" to "18".
  const holes = Array.from({ length: 9 }, (_, index) => String(firstHole + index));
  const inPlay = isGolfInPlay(game);
  // Marks the current hole in the heading and in every row. A playoff key matches no column here,
  // so nothing is marked then.
  const inColumn = (hole: string, content: MarkupPart) =>
    hole === String(game.currentHoleKey) ? html`<span class="current-hole">${content}</span>` : content;
  const row = (id: PlayerId) => {
    // A name can be pressed only while the game is in play and its golfer is in the current turn
    // order; otherwise the button is disabled.
    const throws = inPlay && game.currentTurnOrder?.includes(id);
    // Once the round is complete nobody is to throw, so no row is highlighted.
    return {
      kind: inPlay && !game.roundComplete && id === currentGolfPlayer(game) ? 'current-golfer' : '',
      cells: [
        html`<button type="button" data-golf-player="${id}"${flag('disabled', !throws)}>${personName(nameOf(id))}</button>`,
        ...holes.map(hole => inColumn(hole, golfScoreCell(golfResult(game, id, hole)))),
        bold(golfTotals(game, id)[firstHole === 1 ? 'front' : 'back']),
      ],
    };
  };
  const head = [title, ...holes.map(hole => inColumn(hole, hole)), totalTitle];
  return table({ label: title, kind: 'golf-table golf-nine', head, rows: golfersOf(game).map(row) });
}

/**
 * The samples use the same classes as golfScoreCell, so a class renamed there has to be renamed
 * here too.
 */
const legend = html`
  <p class="golf-legend note">
    <span><span class="golf-score hole-in-one">1</span> <span>Hole in one</span></span>
    <span><span class="golf-score water">+1</span> <span>Wall / guard</span></span>
    <span>Score = best dart + dart penalty + hazards</span>
  </p>`;

/**
 * The range of the course decides which nines appear: 1 to 18 passes both tests, 10 to 18 only the
 * second. Playoff holes have no column here; golfScorecard shows them.
 */
export function v35GolfScorecard(game: GolfGame): Markup {
  const { label, start, end } = v44GolfFormatInfo(game);
  return section({ title: `Darts Golf · ${label}`, note: 'Lowest score wins', kind: 'golf-scorecard' }, [
    start <= 9 && v35GolfNine(game, 1, 'Front 9', 'OUT'),
    end >= 10 && v35GolfNine(game, 10, 'Back 9', 'IN'),
    legend,
  ]);
}

/**
 * Heads the column that adds up the regular holes, by course key.
 */
const COURSE_TITLES = { front9: 'F9', back9: 'B9', 18: '18' };

export function golfScorecard(game: GolfGame): Markup {
  const entered = enteredResult(game);
  if (entered) return entered;
  const { key, holes } = v44GolfFormatInfo(game);
  const playoff = playoffKeys(game);
  // Wraps a cell in a list that is empty without a playoff. Row and heading both spread it, so the
  // PO column appears in both or in neither.
  const ofPlayoff = (cell: MarkupPart) => (playoff.length ? [cell] : []);
  const row = (id: PlayerId) => {
    const { front, back, total, hio, hazards, playoff: extra } = golfTotals(game, id);
    const cell = (hole: string | number) => golfScoreCell(golfResult(game, id, hole));
    // The cells must keep the order of the heading below. With 27 on the front nine and playoff
    // holes of 5, 5 and 5, a row reads 27, the three fives, 15, then 42 in total.
    return [
      personName(nameOf(id)),
      ...holes.map(cell),
      bold(front + back),
      ...playoff.map(cell),
      ...ofPlayoff(bold(extra)),
      bold(total),
      hio,
      hazards,
    ];
  };
  // A bull hole is named by its number, "B1" becoming "Bull 1", while a key such as "19" stands as
  // it is.
  const head = [
    'Player',
    ...holes,
    COURSE_TITLES[key],
    ...playoff.map(hole => (isBullHole(hole) ? `Bull ${hole.slice(1)}` : hole)),
    ...ofPlayoff('PO'),
    'Total',
    'HIO',
    'Wall',
  ];
  return table({ label: 'Scorecard', kind: 'golf-table', head, rows: golfersOf(game).map(row) });
}
