/** X01 between two sides: one score for each side, and every visit kept under who threw it. */

import type { JsonRecord } from '../../../core/json';
import { clone } from '../../../core/json';
import { ops } from '../../../core/operations';
import { state } from '../../../data/document';
import type { MatchRecord, PlayerId } from '../../../data/records';
import { isInPlay, isPaused } from '../../../domain/match/lifecycle';
import type { BullDart } from '../../../domain/match/throwing/bull-decider';
import { deriveMatchCountsByPlayer } from '../../../domain/players/match-counts';
import { t641ValidateTeamX01EngineRecord } from '../../../domain/sides/engine-records';
import { competitorIds, getParticipantResult, isTeamPlay, t641SideLabel } from '../../../domain/sides/sides';
import { validateMatchSides } from '../../../domain/sides/validation';
import { x01Engine } from '../../../games/x01/engine';
import { rebuildX01FromVisits } from '../../../games/x01/history/replay';
import { x01Average, x01StatsForMatch } from '../../../games/x01/history/stats';
import { undoX01Action } from '../../../games/x01/history/undo';
import { t641SideVisitCount } from '../../../games/x01/history/visits';
import { t641BullEvent } from '../../../games/x01/play';
import { v25RoundInfo } from '../../../games/x01/screens/keypad';
import { matchCard } from '../../../match-end/match-card';
import { firstToLegs } from '../../fixtures/formats';
import { enterVisits, startGame } from '../../fixtures/games';
import { parsed, tap } from '../../fixtures/hands';
import type { X01Wishes } from '../../fixtures/play';
import { keep, playGame, playX01, reloaded, scoresLeft, throwX01, whoThrows } from '../../fixtures/play';
import { addPlayers, each, exportAndImport, refuses, same } from '../../fixtures/records';
import { FOUR, importRefuses, sideIdOf, TWO_PAIRS, t64Backup, t64Players, turnOrderOf } from '../../fixtures/sides';
import { offering } from '../../layout/promises';
import { group } from '../../runner';
import { foundByAllFour, listedOnce } from './records';
import {
  clearsAndMovesPlayer,
  individualByDefault,
  needsEveryPlace,
  neverOffersArchived,
  offersGuestsOnRequest,
  playersHaveNoTeamSetup,
  refusesOnePlayerTwice,
  refusesStartWithGap,
  reordersTeammates,
  showsBothTeams,
  showsPlayMode,
  startsAsPreviewed,
  teamsCanBeChosen,
  teamsForAllButGolf,
} from './setup';

/**
 * Gives each caller a new match of A1 and A2 against C1 and C2, so a check may play on or undo
 * without touching another. Without wishes it starts at 501 with both sides already open.
 */
const t641Fixture = (wishes?: X01Wishes) => playX01(TWO_PAIRS, wishes);
const t641DoVisits = (...totals: number[]) => enterVisits(t641Fixture(), ...totals);
const BY_DARTS = { inputMode: 'dart' };
/**
 * One visit for each player in throwing order. From 501 the first side goes to 441 and then 400,
 * the second to 456 and then 430.
 */
const ROUND = [60, 45, 41, 26];

const visitsOf = (match: MatchRecord) => x01Engine(match).visits;
/**
 * The engine keeps openings by competitor, which in team play means the side. A missing entry
 * counts as not opened.
 */
const openedSides = (match: MatchRecord) => competitorIds(match).map(id => Boolean(x01Engine(match).opened[id]));
/**
 * Scores come in the order of the sides, and the thrower is the one who is up next. Both have to
 * match, so a right score with a wrong turn fails.
 */
const stands = (match: MatchRecord, scores: number[], thrower: PlayerId) =>
  same(scoresLeft(match), scores) && whoThrows(match) === thrower;
const leaves = (visits: number, scores: number[], thrower: PlayerId) => () =>
  stands(t641DoVisits(...ROUND.slice(0, visits)), scores, thrower);
const resumes = (visits: number, scores: number[], thrower: PlayerId) => () =>
  stands(reloaded(t641DoVisits(...ROUND.slice(0, visits))), scores, thrower);

/** Of these darts, only the last opens a side. */
const opensBy = (inMode: string, idle: string, opening: string) => () => {
  // The idle darts and the opening dart go to the same match one after the other. Neither side may
  // be open after the first group, which proves that it is the last dart that opens.
  const match = throwX01(t641Fixture({ inMode, ...BY_DARTS }), idle);
  return same(openedSides(match), [false, false]) && same(openedSides(throwX01(match, opening)), [true, false]);
};

/**
 * The darts passed in add up to 101, as 60 + 21 + 20, 60 + 1 + 40 or 40 + 1 + 60. The total fits
 * each time, so the last dart decides whether the out mode accepts it.
 */
const checksOut = (outMode: string, darts: string) =>
  throwX01(t641Fixture({ start: 101, outMode, ...BY_DARTS }), darts).status === 'completed';

/**
 * Leaves 1 of 101. Double out cannot finish from there, so the visit is bust and the score returns
 * to 101; straight out can, so the 1 stands.
 */
const hundredOf101 = (outMode: string) => enterVisits(t641Fixture({ start: 101, outMode }), 100);

/** A1 checks out with the first visit. */
const checkedOut = (legsToWin = 1) =>
  enterVisits(t641Fixture({ start: 101, matchFormat: legsToWin > 1 ? firstToLegs(legsToWin) : undefined }), 101);
/**
 * The match is played when the check runs, and anew for each one, because one of the conditions
 * undoes the checkout.
 */
const afterCheckout = (holds: (match: MatchRecord) => unknown) => () => holds(checkedOut());
const checkoutsOf = (match: MatchRecord) => ['A1', 'A2'].map(id => x01StatsForMatch(match, id).highestCheckout);
const checkoutIsOwn = afterCheckout(match => same(checkoutsOf(match), [101, 0]));
const outcomes = (ids: PlayerId[], outcome: string) =>
  afterCheckout(match => each(ids, id => getParticipantResult(match, id).outcome === outcome));

/** The sides take the legs in turn, each with its starter's first visit. */
function inLeg(leg: number): MatchRecord {
  // Each earlier leg is won by its starter with one visit of 101. First to three allows five legs
  // to begin: after four it stands 2 to 2, and the fifth decides. A leg above 5 cannot be reached
  // this way.
  const match = t641Fixture({ start: 101, matchFormat: firstToLegs(3) });
  for (let played = 1; played < leg; played += 1) ops.hfAdvanceLeg(enterVisits(match, 101));
  return match;
}
/**
 * The order moves on by one place per leg, so leg 2 begins with C1 and leg 5 is back at A1.
 */
const legOrder = (leg: number, order: string) => () => turnOrderOf(inLeg(leg)) === order;

const roundAfter = (visits: number, round: number) => () => {
  const match = t641DoVisits(...ROUND.slice(0, visits));
  // Holds for even numbers of visits, where both sides have thrown equally often: 4 visits are 2
  // per side, so round 3 is about to begin.
  return (
    v25RoundInfo(match).round === round && each(competitorIds(match), id => t641SideVisitCount(match, id) === round - 1)
  );
};

const undoes = (match: MatchRecord, scores: number[], thrower: PlayerId) =>
  undoX01Action(match) && stands(match, scores, thrower);
const undoesVisit = () => undoes(t641DoVisits(60), [501, 501], 'A1');

/** The only round is played, and then these darts at the Bull. */
function atTheBull(darts: BullDart[] = [], legsToWin = 1): MatchRecord {
  // A round limit of 1 and one visit of 1 from each side leave 500 to 500, so the Bull has to
  // decide. A1 and C1 have thrown, which makes A2 and C2 the ones to throw at it.
  const match = enterVisits(
    t641Fixture({ roundLimit: 1, matchFormat: legsToWin > 1 ? firstToLegs(legsToWin) : undefined }),
    1,
    1,
  );
  // Darts are taken in order and alternate between the two sides: DB and SB mean DB from A2 and SB
  // from C2.
  for (const dart of darts) t641BullEvent(match, dart);
  return match;
}
/**
 * Valid while the current leg has a decider. Once the next leg begins the engine has none, and the
 * darts are to be found in the finished leg.
 */
const deciderOf = (match: MatchRecord) => x01Engine(match).decider!;

function deciderLeavesFigures(): boolean {
  const match = atTheBull();
  const figures = () => FOUR.map(id => [x01Average(match, id), x01StatsForMatch(match, id)]);
  // Copied, so the figures from before cannot change along with the match. The Bull dart below
  // must be accepted, otherwise unchanged figures would prove nothing.
  const before = clone(figures());
  return Boolean(t641BullEvent(match, 'DB')) && same(figures(), before);
}

function secondLegAfterBull(): MatchRecord {
  const match = atTheBull(['DB', 'SB'], 2);
  // DB beats SB and wins the first of two legs, so the match should pause here. The error makes a
  // wrong start visible instead of letting later comparisons run on it.
  if (!isPaused(match)) throw new Error('The match does not pause after the leg.');
  ops.hfAdvanceLeg(match);
  return match;
}
const bullDartsOfFirstLeg = ({ legs }: MatchRecord) => legs[0]?.decider?.events.length ?? 0;

function rebuilt(match: MatchRecord): MatchRecord {
  // The engine is remembered to catch a rebuild that did nothing, since the old position would
  // otherwise pass as a restored one. The visits are copied because they belong to the engine
  // about to be replaced.
  const played = match.engine;
  rebuildX01FromVisits(match, clone(visitsOf(match)));
  if (match.engine === played) throw new Error('The match was not played anew.');
  return match;
}

/**
 * The match has to be kept before the counts are derived from the state. Players with a count of 0
 * are left out, and the pairs are sorted so that the map's own order does not matter; FOUR is in
 * sorted order already.
 */
const countsEachOnce = afterCheckout(
  match =>
    keep(match) &&
    same(
      [...deriveMatchCountsByPlayer(state)].filter(([, count]) => count).sort(),
      FOUR.map(id => [id, 1]),
    ),
);

function withUnknownSide(): MatchRecord {
  const match = t641Fixture();
  // Just the first turn is changed. The sides themselves stay right, so the turn order alone
  // points to a side that does not exist.
  match.engine!.turnOrder![0]!.sideId = 'BAD';
  return match;
}

const refusedWith = (change: JsonRecord, message: string) => () => {
  // The change is laid over a match that is valid otherwise, so the refusal must be about that one
  // field. For sides, winnerId has to be null and playerIds has to run A1 A2 C1 C2, not in
  // throwing order.
  const match = { ...t641Fixture(), ...change };
  return refuses(() => validateMatchSides(match), message);
};

export function createsNoPlayer(choice: string, who = TWO_PAIRS): boolean {
  // A run of blanks and bars counts as one separator, so two pairs give four ids and no empty one
  // between the sides.
  const members = who.split(/[ |]+/);
  addPlayers(...members);
  // The roster is copied after the members are added and before the game begins, so any difference
  // comes from starting the game.
  const roster = clone(state.players);
  return same(playGame(choice, who).playerIds, members) && same(state.players, roster);
}

/**
 * Two orders are kept at once: playerIds lists one side's members after the other's, while the
 * turn order alternates. Copying either onto the other during a reload would break one of these
 * comparisons.
 */
export function orderIsNoProjection(choice: string): boolean {
  const match = reloaded(playGame(choice, TWO_PAIRS));
  return same(match.playerIds, FOUR) && turnOrderOf(match) === 'A1 C1 A2 C2';
}
const keepsMembers = () => orderIsNoProjection('x01-501');

export const teamX01 = group('v6.0 Universal Teams P2 X01', {
  '01 X01 visibly displays Play Mode': showsPlayMode,
  '02 Individual selected by default for existing behavior': individualByDefault,
  '03 Teams/Doubles selectable': () => teamsCanBeChosen(),
  '04 Individual UI remains existing Player workflow': playersHaveNoTeamSetup,
  '05 Team mode displays Team 1 / Team 2 assignment': showsBothTeams,
  '06 Exactly four unique Players required': needsEveryPlace,
  '07 Duplicate human cannot occupy two slots': refusesOnePlayerTwice,
  '08 Guest can be selected when Include Guests enabled': offersGuestsOnRequest,
  '09 Archived Player excluded for new match': neverOffersArchived,
  '10 Removing/moving Player updates slots correctly': clearsAndMovesPlayer,
  '11 Teammate reorder works': reordersTeammates,
  '12 throw-order preview matches engine start order': startsAsPreviewed,
  '13 optional Side displayName does not create Player': () => {
    state.players = t64Players();
    const sides = [{ playerIds: ['A1', 'A2'], displayName: 'Vantor Crew' }, { playerIds: ['C1', 'C2'] }];
    const match = startGame('x01-501', TWO_PAIRS, { sides });
    return t641SideLabel(match.sides![0]) === 'Vantor Crew' && state.players.length === t64Players().length;
  },
  '14 Start disabled/rejected before valid 2v2': refusesStartWithGap,
  '15 valid setup creates P1-canonical MatchSides': () => {
    const match = t641Fixture();
    return isTeamPlay(match) && validateMatchSides(match);
  },
  '16 flattened playerIds projection exact': keepsMembers,
  '17 no synthetic Player created': () => createsNoPlayer('x01-501'),
  '18 Team X01 initializes two Side scores': () => same(Object.values(x01Engine(t641Fixture()).remaining), [501, 501]),
  '19 A1 score mutates Side A only': leaves(1, [441, 501], 'C1'),
  '20 C1 score mutates Side B only': leaves(2, [441, 456], 'A2'),
  '21 A2 continues Side A shared remaining': leaves(3, [400, 456], 'C2'),
  '22 C2 continues Side B shared remaining': leaves(4, [400, 430], 'A1'),
  '23 actual visits retain actual playerId': () =>
    same(
      visitsOf(t641DoVisits(...ROUND)).map(visit => visit.playerId),
      ['A1', 'C1', 'A2', 'C2'],
    ),
  '24 Side IDs do not replace human playerId in evidence': () => {
    const match = t641DoVisits(60);
    return each(visitsOf(match), visit => visit.playerId === 'A1' && visit.sideId === sideIdOf(match, 0));
  },
  '25 Straight In correct': () => same(openedSides(t641Fixture()), [true, true]),
  '26 Double In correct': opensBy('double', 'S20 T20', 'D20'),
  '27 Master In correct': opensBy('master', 'S20 S20', 'T20'),
  '28 Straight Out correct': () => checksOut('straight', 'T20 T7 S20'),
  '29 Double Out correct': () => checksOut('double', 'T20 S1 D20') && !checksOut('double', 'D20 S1 T20'),
  '30 Master Out correct': () => checksOut('master', 'D20 S1 T20') && !checksOut('master', 'T20 T7 S20'),
  '31 bust restores correct Side start-of-visit state': () => {
    const match = hundredOf101('double');
    return stands(match, [101, 101], 'C1') && visitsOf(match)[0]!.bust;
  },
  '31b straight out preserves a valid remaining one': () => {
    const match = hundredOf101('straight');
    return stands(match, [1, 101], 'C1') && !visitsOf(match)[0]!.bust;
  },
  '32 bust belongs to actual Player visit': () =>
    each(visitsOf(hundredOf101('double')), visit => visit.bust && visit.playerId === 'A1'),
  '33 opening rollback works when applicable': () => {
    const match = throwX01(
      t641Fixture({ start: 101, inMode: 'double', outMode: 'double', ...BY_DARTS }),
      'D20 T20 S20',
    );
    // D20 opens the side and leaves 61, T20 leaves 1, which double out cannot finish. The bust
    // takes back the opening along with the score, so the side has to open again.
    return stands(match, [101, 101], 'C1') && same(openedSides(match), [false, false]);
  },
  '34 checkout sets leg winnerSideId': afterCheckout(match => match.legs[0]?.winnerSideId === sideIdOf(match, 0)),
  '35 checkout Player gets performance evidence': afterCheckout(match =>
    each(visitsOf(match), visit => visit.checkout === 101 && visit.playerId === 'A1'),
  ),
  '36 teammate does not inherit checkout': checkoutIsOwn,
  '37 sideLegWins correct': () => {
    const match = checkedOut(2);
    return same(
      competitorIds(match).map(id => x01Engine(match).sideLegWins?.[id]),
      [1, 0],
    );
  },
  '38 match completion winnerSideId correct': afterCheckout(
    match => match.status === 'completed' && match.winnerSideId === sideIdOf(match, 0),
  ),
  '39 match winnerId remains null': afterCheckout(match => match.status === 'completed' && match.winnerId === null),
  '40 selected zero-dart teammate remains participant without fake evidence': afterCheckout(
    match => getParticipantResult(match, 'A2').participated && !x01StatsForMatch(match, 'A2').darts,
  ),
  '41 Leg 1 A1 C1 A2 C2': legOrder(1, 'A1 C1 A2 C2'),
  '42 rotation repeats correctly': () => stands(t641DoVisits(...ROUND, 1), [399, 430], 'C1'),
  '43 Leg 2 C1 A2 C2 A1': legOrder(2, 'C1 A2 C2 A1'),
  '44 Leg 3 A2 C2 A1 C1': legOrder(3, 'A2 C2 A1 C1'),
  '45 Leg 4 C2 A1 C1 A2': legOrder(4, 'C2 A1 C1 A2'),
  '46 cycle continues correctly': legOrder(5, 'A1 C1 A2 C2'),
  '47 Team round count treats A1/C1 as one Team round': roundAfter(2, 2),
  '48 A2/C2 as next Team round': roundAfter(4, 3),
  '49 flattened playerIds is not used as reconstructed throw order': keepsMembers,
  '50 reload preserves exact cursor': resumes(3, [400, 456], 'C2'),
  '51 Undo normal score': undoesVisit,
  '52 Undo bust': () => {
    const match = hundredOf101('double');
    // The scores are 101 both before and after undoing a bust, so the proof is in the turn going
    // back to A1 and in the empty list of visits.
    return undoes(match, [101, 101], 'A1') && !visitsOf(match).length;
  },
  '53 Undo opening': () => {
    const match = throwX01(t641Fixture({ inMode: 'double', ...BY_DARTS }), 'D20');
    // The opening is read once before the undo and once after. The order of the conditions matters
    // because the undo changes the same match.
    return openedSides(match)[0] && undoes(match, [501, 501], 'A1') && !openedSides(match)[0];
  },
  '54 Undo checkout/leg completion': afterCheckout(
    match => undoes(match, [101, 101], 'A1') && match.status === 'in-progress' && !match.legs.length,
  ),
  '55 Undo restores Side': undoesVisit,
  '56 Undo restores human': undoesVisit,
  '57 Undo restores rotation': () => undoes(t641DoVisits(60, 45), [441, 501], 'C1'),
  '58 reload before first dart': () => {
    const match = reloaded(t641Fixture(BY_DARTS));
    return stands(match, [501, 501], 'A1') && !x01Engine(match).currentDarts.length;
  },
  '59 reload mid-visit': () => {
    const match = reloaded(throwX01(t641Fixture(BY_DARTS), 'S20'));
    // The 20 is already taken from the score while the visit is still open, so A1 stays up with
    // one dart thrown.
    return stands(match, [481, 501], 'A1') && x01Engine(match).currentDarts.length === 1;
  },
  '60 reload after visit': resumes(1, [441, 501], 'C1'),
  '61 reload after A1→C1 transition': () => stands(enterVisits(reloaded(t641DoVisits(60)), 45), [441, 456], 'A2'),
  '62 reload after C1→A2 transition': resumes(2, [441, 456], 'A2'),
  // The match pauses after a leg, until the next one is asked for.
  '63 reload after leg change': () => {
    const paused = reloaded(checkedOut(2));
    // Reloaded twice, once in the pause and once after the next leg has begun, so both states must
    // survive.
    const match = isPaused(paused) && ops.hfAdvanceLeg(paused) && reloaded(paused);
    return match && match.engine!.legNumber === 2 && whoThrows(match) === 'C1';
  },
  '64 reload later-leg rotated starter': () => whoThrows(reloaded(inLeg(4))) === 'C2',
  '65 Team round-limit path reaches Bull decider correctly': () => deciderOf(atTheBull()).status === 'active',
  '66 representative is next scheduled human for Side': () =>
    same(
      deciderOf(atTheBull()).representatives.map(({ playerId }) => playerId),
      ['A2', 'C2'],
    ),
  '67 decider event stores actual playerId': () => deciderOf(atTheBull(['SB'])).events[0]!.playerId === 'A2',
  '68 decider winner stores winnerSideId': () => {
    const match = atTheBull(['DB', 'SB']);
    return match.winnerSideId === sideIdOf(match, 0);
  },
  '69 decider survives reload': () => {
    const { events, repIndex } = deciderOf(reloaded(atTheBull(['SB'])));
    return events.length === 1 && repIndex === 1;
  },
  '70 decider Undo works': () => {
    const match = atTheBull(['SB']);
    return undoX01Action(match) && !deciderOf(match).events.length;
  },
  '71 decider does not affect X01 3DA': deciderLeavesFigures,
  '72 decider does not create 180': deciderLeavesFigures,
  '73 decider does not create checkout': deciderLeavesFigures,
  '74 repeated tied Bull can continue safely': () => {
    const { tieRound, repIndex, status } = deciderOf(atTheBull(['SB', 'SB']));
    // Two equal darts end a round of the decider without a winner: the next one is number 2, and
    // the first side throws again.
    return same([tieRound, repIndex, status], [2, 0, 'active']);
  },
  '75 one Team X01 = one History Match': listedOnce,
  '76 Team labels render without exposing raw Side IDs': () => {
    const match = t641Fixture();
    const card = String(matchCard(match));
    // The id is searched for in the whole markup, so one hidden in an attribute would fail too.
    return parsed(card).textContent!.includes('A1 & A2') && !card.includes(sideIdOf(match, 0));
  },
  '77 all four Players resolve same Match': foundByAllFour,
  '78 each participating Player gets +1 Match once': countsEachOnce,
  '79 no duplicate Team Match counts': countsEachOnce,
  '80 winning Side participants receive result outcome': outcomes(['A1', 'A2'], 'win'),
  '81 losing Side participants receive result outcome': outcomes(['C1', 'C2'], 'loss'),
  '82 zero-dart participant has zero performance': () => {
    const match = t641DoVisits(60);
    return same(
      ['A1', 'A2'].map(id => x01StatsForMatch(match, id).darts),
      [3, 0],
    );
  },
  '83 actual human 180 belongs only to throwing Player': () => {
    const match = t641DoVisits(180);
    return same(
      ['A1', 'A2'].map(id => x01StatsForMatch(match, id).scores180),
      [1, 0],
    );
  },
  '84 actual checkout belongs only to finishing Player': checkoutIsOwn,
  '85 existing Individual Stats semantics unchanged': () => {
    const match = enterVisits(playX01('A1'), 60);
    return same(x01Engine(match).remaining, { A1: 441 }) && !match.engine!.teamMode && x01Average(match, 'A1') === 60;
  },
  '86 Team X01 v11 roundtrip': () => {
    t641DoVisits(60);
    const match = exportAndImport().nights[0]!.matches[0]!;
    return match.engine!.teamMode && stands(match, [441, 501], 'C1');
  },
  '87 reload preserves Side IDs': () => {
    const match = t641Fixture();
    return same(reloaded(match).sides, match.sides);
  },
  '88 reload preserves human participant IDs': keepsMembers,
  '89 invalid Team engine side reference rejects where deterministically validated': () => {
    const match = withUnknownSide();
    return refuses(() => t641ValidateTeamX01EngineRecord(match), /turn/i);
  },
  '90 invalid Team winnerId non-null still rejects': refusedWith({ winnerId: 'A1' }, 'winnerId must be null'),
  '91 projection mismatch still rejects': refusedWith({ playerIds: ['A1', 'C1', 'A2', 'C2'] }, 'projection'),
  '92 malformed import zero mutation': () => importRefuses(t64Backup(11, clone(withUnknownSide())), /turn/i),
  '93 Bull decider UI exposes isolated Undo': () => {
    const { renderApp } = ops;
    const match = atTheBull(['SB']);
    renderApp();
    // Looked for before the tap, because the tap takes back the Bull dart. The two scoring visits
    // must remain afterwards.
    const offered = offering('[data-t641-bull-undo]')(document);
    tap('[data-t641-bull-undo]');
    return offered && !deciderOf(match).events.length && visitsOf(match).length === 2;
  },
  '94 completed Bull leg retains isolated decider evidence': () => {
    const match = secondLegAfterBull();
    const { legNumber, decider } = x01Engine(match);
    // A2 and C2 have thrown at the Bull and nowhere else, so 0 darts in their figures shows that
    // the decider is kept apart.
    const isolated = each(['A2', 'C2'], id => !x01StatsForMatch(match, id).darts);
    return (
      legNumber === 2 &&
      !decider &&
      bullDartsOfFirstLeg(match) === 2 &&
      isolated &&
      match.legs[0]!.winnerSideId === sideIdOf(match, 0)
    );
  },
  '95 Team rebuild restores shared scores and cursor': () =>
    stands(rebuilt(t641DoVisits(60, 45, 41)), [400, 456], 'C2'),
  '96 Team rebuild restores checkout winnerSideId': () => {
    // A1 takes 51 and A2 the remaining 50, so the side finishes its 101 through A2. The winner is
    // recorded as a side in both leg and match, and winnerId stays null.
    const match = rebuilt(enterVisits(t641Fixture({ start: 101 }), 51, 1, 50));
    const { status, winnerId, winnerSideId, legs } = match;
    const side = sideIdOf(match, 0);
    return same(
      [status, winnerId, winnerSideId, legs[0]?.winnerSideId, visitsOf(match).at(-1)?.playerId],
      ['completed', null, side, side, 'A2'],
    );
  },
  '97 Team rebuild preserves Bull leg and rotated next starter': () => {
    // The rebuild must keep the finished Bull leg and go on in leg 2 with C1, not fall back to the
    // pause or start again with A1.
    const match = rebuilt(secondLegAfterBull());
    return (
      isInPlay(match) && match.engine!.legNumber === 2 && whoThrows(match) === 'C1' && bullDartsOfFirstLeg(match) === 2
    );
  },
  // Sides play every game but Golf.
  '98 Non-X01 setup remains safely Individual-only': teamsForAllButGolf,
});
