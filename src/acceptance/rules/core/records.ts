/** Games side by side, their deletion, their way through a backup, and the awards made of them. */
import { resumeGolfCard, resumeNightCard } from '../../../competition/session-cards';
import { state } from '../../../data/document';
import { archiveCasualRecord } from '../../../domain/match/result/casual';
import { playerDependencyInfo } from '../../../domain/players/roster';
import { x01Engine } from '../../../games/x01/engine';
import { deleteNightOrGame } from '../../../match-end/leaving/deletion';
import { bestPerformance, leaderResult } from '../../../stats/records/best';
import { enterVisits, nightOf, startGame, startGolf } from '../../fixtures/games';
import { parsed, valuesOf } from '../../fixtures/hands';
import { exportAndImport, same, withoutDrawing } from '../../fixtures/records';
import { group } from '../../runner';
import { startNightOf } from './league';

/**
 * The league night is begun first and the casual game second, so the game's night is the current
 * one and the league waits in the background. The visit of 60 leaves player a at 241 of 301, a
 * figure that comesBackWhole looks for after the backup.
 */
function gameBesideNight() {
  const league = startNightOf(['501:1']);
  const match = enterVisits(startGame('x01-301', 'a b'), 60);
  return { league, match, casual: nightOf(match)! };
}

/**
 * Pairs of id and status in document order; the order counts in the comparisons, so the league,
 * begun first, has to come first.
 */
const nightsOfDocument = () => state.nights.map(({ id, status }) => [id, status]);

export const SESSIONS = group('Sessions', {
  'League and standalone games can coexist as active records': () => {
    const { league, casual } = gameBesideNight();
    const bothActive = same(nightsOfDocument(), [
      [league.id, 'active'],
      [casual.id, 'active'],
    ]);
    // Both nights are active, but only one can be current; the other has to be remembered as the
    // background league, or there would be no way back to it.
    return bothActive && state.currentNightId === casual.id && state.ui.backgroundLeagueId === league.id;
  },
});

export const DELETION = group('Delete', {
  'Removing one session leaves other active sessions intact': () => {
    const { league, casual } = gameBesideNight();
    // A casual game is gone before the promise is made; a failure shows in the document.
    withoutDrawing(() => deleteNightOrGame(casual, true)).catch(() => {});
    // The whole list is compared, so the casual night must be gone, not merely marked, and the
    // league must still be active.
    return same(nightsOfDocument(), [[league.id, 'active']]);
  },
  'Player deletion impact finds linked nights and Golf games': () => {
    // Player a has to take part in both, since the impact is asked for that one id.
    const [night, golf] = [startNightOf(['501:1']), startGolf('a')];
    const { nightIds, golfIds } = playerDependencyInfo('a');
    return nightIds.has(night.id) && golfIds.has(golf.id);
  },
});

function comesBackWhole(): boolean {
  gameBesideNight();
  startGolf('a b');
  // The default is read at each call, so idsOf() lists the live document and idsOf(copy) an
  // imported one.
  const idsOf = ({ players, nights, golfGames } = state) =>
    [players, nights, golfGames].map(list => list.map(({ id }) => id));
  // Taken ahead of the round trip, so that the imported ids are not compared with themselves.
  const before = idsOf();
  // Index 1 is the casual night, because the league was begun first; 301 - 60 = 241 shows that
  // scores return along with the ids.
  return same(idsOf(exportAndImport()), before) && x01Engine(state.nights[1]!.matches[0]!).remaining.a === 241;
}

function keepsWhatIsOpen(): boolean {
  // Two round trips are needed: the first with a night current, the second after a Golf game has
  // taken the screen.
  const { league, casual } = gameBesideNight();
  const { currentNightId, ui } = exportAndImport();
  const nightsKept = currentNightId === casual.id && ui.backgroundLeagueId === league.id;
  const golf = startGolf('a b');
  return nightsKept && exportAndImport().currentGolfId === golf.id;
}

function keepsWhatIsOver(): boolean {
  // 180 + 121 = 301 finishes this game before it is archived; the next one stops at 121 left and
  // so stays open.
  archiveCasualRecord(nightOf(enterVisits(startGame('x01-301', 'a'), 180, 121)));
  enterVisits(startGame('x01-301', 'a'), 180);
  // A night that is over says 'complete' while its match says 'completed', so the two words are
  // not interchangeable.
  const statuses = exportAndImport().nights.map(({ status, matches }) => [status, matches[0]?.status]);
  return same(statuses, [
    ['complete', 'completed'],
    ['active', 'in-progress'],
  ]);
}

export const PERSISTENCE = group('Persistence', {
  'Exported data parses as importable structured JSON': () => withoutDrawing(comesBackWhole),
  'Current game identity survives serialization': () => withoutDrawing(keepsWhatIsOpen),
  'Completed games remain distinguishable for History': () => withoutDrawing(keepsWhatIsOver),
});

/**
 * Ids come from the place in 'abc', so three values are the limit; a fourth row would have no
 * player id.
 */
const rowsOf = (...values: number[]) => values.map((value, place) => ({ playerId: 'abc'[place]!, value }));

export const AWARDS = group('Records', {
  'Equal leaders share the same award': () => {
    const award = leaderResult(rowsOf(4, 4, 2), 'value');
    return award?.value === 4 && same(award.playerIds, ['a', 'b']);
  },
  'Golf records correctly treat the lowest score as best': () => {
    // With 'min' the 59 in second place wins, hence player b alone.
    const record = bestPerformance(rowsOf(63, 59, 61), 'min');
    return record?.value === 59 && same(record.playerIds, ['b']);
  },
});

export const RESUME_CARDS = group('Delete', {
  'League resume close control carries the exact night ID': () => {
    // The made-up id sits on a copy, so the night in the document keeps its own and the card can
    // only have taken this one from its argument.
    const night = { ...startNightOf(['501:1']), id: 'night-delete-check' };
    return same(valuesOf('data-remove-night', parsed(resumeNightCard(night))), [night.id]);
  },
  'Golf resume close control carries the exact game ID': () => {
    const game = { ...startGolf('a'), id: 'golf-delete-check' };
    return same(valuesOf('data-remove-golf', parsed(resumeGolfCard(game))), [game.id]);
  },
});
