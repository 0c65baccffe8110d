/** The statistics counted once more in the plainest way, from visits, darts and holes. It uses nothing of `stats/`. */
import { state } from '../data/document';
import type { GolfGame, MatchRecord, NightRecord, PlayerId } from '../data/records';
import type { TargetEvent } from '../games/cricket/engine';
import type { X01Visit } from '../games/x01/engine';

export const sum = (values: number[]): number => values.reduce((total, value) => total + value, 0);

/**
 * Strictly `league`: a `league-event`, `standalone` or `practice` night is left out.
 */
export const counts = (night: NightRecord): boolean => night.nightType === 'league';

/** The matches that a player has finished on these nights. */
export const matchesOf = (id: PlayerId, nights: NightRecord[]) =>
  nights.flatMap(night =>
    night.matches
      .filter(match => match.status === 'completed' && match.playerIds.includes(id))
      .map(match => ({ match, night })),
  );

/**
 * Wins and legs are kept under the side's id in a match between sides, and under the player's own
 * id otherwise. This picks the right key for both.
 */
const sideOf = (match: MatchRecord, id: PlayerId) => match.sides?.find(side => side.playerIds.includes(id))?.id ?? id;
/**
 * A match without a winner gives undefined here, which equals no id, so nobody has won it.
 */
export const hasWon = (match: MatchRecord, id: PlayerId) =>
  (match.winnerSideId ?? match.winnerId) === sideOf(match, id);
export const legsOf = (match: MatchRecord, id: PlayerId) => match.legWins[sideOf(match, id)] ?? 0;

/** The player's own visits or darts, leg by leg. */
const thrownIn = <Entry extends { playerId: PlayerId }>(match: MatchRecord, log: 'visits' | 'events', id: PlayerId) =>
  match.legs.map(leg => ((leg[log] ?? []) as Entry[]).filter(entry => entry.playerId === id));

/**
 * Scores up to 170 that three darts cannot finish on a double. A visit that starts on one of them
 * is no attempt.
 */
const NO_FINISH = [159, 162, 163, 165, 166, 168, 169];
const pointsOf = (visit: X01Visit) => (visit.bust ? 0 : visit.remainingBefore - visit.remainingAfter);
/**
 * Points for three darts, weighted by darts and not by visits: 60 with three darts and 40 with two
 * give 100 / 5 * 3 = 60. Without visits it is 0 / 0, so not a number.
 */
const averageOf = (visits: X01Visit[]) => (sum(visits.map(pointsOf)) / sum(visits.map(visit => visit.darts))) * 3;

export function recountX01(id: PlayerId, matches: MatchRecord[]) {
  const legs = matches.flatMap(match => thrownIn<X01Visit>(match, 'visits', id));
  const visits = legs.flat();
  // The first three visits of each leg. Legs are cut before they are joined, so a long leg cannot
  // fill in for a short one.
  const opening = legs.flatMap(leg => leg.slice(0, 3));
  return {
    points: sum(visits.map(pointsOf)),
    darts: sum(visits.map(visit => visit.darts)),
    average: averageOf(visits),
    first9: sum(opening.map(visit => visit.darts)) >= 9 ? averageOf(opening) : Number.NaN,
    // Both ends count: `scored(100, 139)` takes in 100 and 139, and `scored(180)` only 180.
    scored: (low: number, high = low) => visits.map(pointsOf).filter(points => points >= low && points <= high).length,
    finishes: visits.filter(visit => !visit.bust && visit.remainingAfter === 0).map(pointsOf),
    attempts: visits.filter(({ remainingBefore: left }) => left <= 170 && !NO_FINISH.includes(left)).length,
  };
}

export function recountCricket(id: PlayerId, matches: MatchRecord[]) {
  const legs = matches.flatMap(match => (match.type === 'cricket' ? thrownIn<TargetEvent>(match, 'events', id) : []));
  const marks = legs.map(leg => leg.map(dart => (dart.miss ? 0 : dart.multiplier!)));
  // Darts are grouped by their place among the player's own darts of one leg, never across legs.
  // Marks of 3 3 3 1 3 3 make groups of 9 and 7, so one nine.
  const nines = marks.flatMap(leg => leg.filter((_, at) => at % 3 === 0 && sum(leg.slice(at, at + 3)) === 9));
  return { marks: sum(marks.flat()), darts: marks.flat().length, nines: nines.length };
}

/**
 * Without nights these are all games of the player, also those that belong to no night.
 */
export const golfOf = (id: PlayerId, nights?: NightRecord[]): GolfGame[] =>
  state.golfGames.filter(
    game => game.participantIds.includes(id) && (!nights || nights.some(night => night.id === game.leagueNightId)),
  );

/** A stretch that the course does not have is not a number. */
export function recountGolf(id: PlayerId, game: GolfGame) {
  const holes = game.holeResults.filter(hole => hole.playerId === id);
  const strokes = (first: number, last: number) => {
    // The playoff hole `19` lies outside each stretch asked for below, so it adds to `total` but
    // not to `all18` or `back`.
    const played = holes.filter(hole => Number(hole.holeKey) >= first && Number(hole.holeKey) <= last);
    // One hole short is enough for no number: a game over `front9` has a `front`, but neither
    // `back` nor `all18`.
    return played.length === last - first + 1 ? sum(played.map(hole => hole.finalHoleScore)) : Number.NaN;
  };
  return {
    total: sum(holes.map(hole => hole.finalHoleScore)),
    all18: strokes(1, 18),
    front: strokes(1, 9),
    back: strokes(10, 18),
    aces: game.darts.filter(dart => dart.playerId === id && dart.resultType === 'double' && dart.dartNumber === 1)
      .length,
    won: game.winnerId === id,
    wonPlayoff: game.winnerId === id && holes.some(hole => hole.holeKey === '19'),
  };
}
