/** Legs and sets: every family of games plays them by one lifecycle. */
import { ops } from '../../core/operations';
import type { GolfGame, MatchFormat, MatchRecord } from '../../data/records';
import { t65Complete } from '../../domain/match/result/completion';
import { openMatch } from '../../domain/open-play';
import { hfOrder, t641LegTurnOrder } from '../../domain/sides/order';
import { challengeEngine } from '../../games/challenge/engine';
import { applyChallengeDart, endChallengeTurnAction } from '../../games/challenge/play';
import { applyCricketDart } from '../../games/cricket/play';
import { completeGolf } from '../../games/golf/completion';
import { enterGolfDart } from '../../games/golf/play';
import { hfFinishX01Leg } from '../../games/x01/leg';
import { firstToLegs, firstToSets } from '../fixtures/formats';
import { enterVisits, nightOf, startGame, startGolf } from '../fixtures/games';
import { tap } from '../fixtures/hands';
import { openDraft, START, x01Draft } from '../fixtures/open-draft';
import { published } from '../fixtures/published';
import { same, versionIsCurrent, withoutDrawing } from '../fixtures/records';
import { allOf, allPass, group } from '../runner';
import { visualSystemHolds } from '../setup/family-looks';

/**
 * Takes games of every family through their legs and sets, and checks what a new leg clears and
 * what it keeps. A leg is won through the finishing function of its family, without playing it
 * out, and the game then waits until `hfAdvanceLeg` opens the next one. The phase of the engine
 * tells the outcomes apart: 'leg-complete', 'set-complete' or 'match-complete'. The exported
 * checks change the game handed to them, so each needs a fresh one in the format that it names.
 */
type Game = MatchRecord | GolfGame;
/**
 * Golf names its players in `participantIds` and a match in `playerIds`, so the two must be told
 * apart before either is read.
 */
const isGolf = (game: Game): game is GolfGame => 'holeResults' in game;

/** The first player or side wins the leg; answers the phase after it. */
export function winLeg(game: Game): string | undefined {
  // The order of the cases matters. Golf leaves first, since the rest reads fields of a match. A
  // type made of digits only, such as '501', is X01 and takes a side or a player as its winner.
  // Any other game goes to one function for sides and to another for single players.
  withoutDrawing(() => {
    if (isGolf(game)) return completeGolf(game, game.participantIds[0]!);
    const side = game.sides?.[0]?.id;
    if (/^\d+$/.test(game.type)) return hfFinishX01Leg(nightOf(game), game, side ?? game.playerIds[0]!);
    return side ? t65Complete(game, side) : ops.completeMatch(nightOf(game), game, game.playerIds[0]!);
  });
  // Read after the win, so it is the new phase; a game without an engine answers undefined.
  return game.engine?.phase;
}

export function winLegAndGoOn(game: Game): string | undefined {
  // Kept before the advance, which sets the phase back to 'active' when a new leg begins. After
  // the end of a match the advance opens nothing, so calling this for the last leg does no harm.
  const phase = winLeg(game);
  withoutDrawing(() => ops.hfAdvanceLeg(game));
  return phase;
}

/** For a game of two sets, each of two legs. */
export const playsTwoSets = (game: Game): boolean =>
  same(
    [1, 2, 3, 4].map(() => winLegAndGoOn(game)),
    ['leg-complete', 'set-complete', 'leg-complete', 'match-complete'],
  ) && game.setWins?.A1 === 2;

/** For a game of two legs, one of which is won: the next ends it, and one more win counts for nothing. */
export const endsWithSecondLeg = (game: Game): boolean =>
  same([winLeg(game), winLeg(game), game.legs?.length, game.legWins?.A1], ['match-complete', 'match-complete', 2, 2]);

/** For a Half It of two legs that begins with the 20. */
export function halfItLegResets(match: MatchRecord): boolean {
  // A copy, so that a sequence changed in place during the leg would still differ from it.
  const sequence = [...match.halfItSequence!];
  // The dart must come before the end of the turn. A treble 20 in the round of the 20 gives 3 × 20
  // = 60, a score that the next leg has to bring back to 0.
  withoutDrawing(() => [applyChallengeDart(nightOf(match), match, 'T', 20), endChallengeTurnAction(match)]);
  const scored = challengeEngine(match).player.A1?.score === 60;
  const phase = winLegAndGoOn(match);
  const { events, player } = challengeEngine(match);
  return (
    scored &&
    same([phase, match.legWins.A1, player.A1?.score, events], ['leg-complete', 1, 0, []]) &&
    same([match.halfItSequence, match.matchFormat], [sequence, firstToLegs(2)])
  );
}

/** For the front nine, of two legs. */
export function golfLegResets(game: GolfGame): boolean {
  // One dart is entered so that there is something to keep and something to clear: the stored leg
  // must hold 1 dart while the list of the game is empty again. Without it both would be empty
  // from the start.
  withoutDrawing(() => enterGolfDart(game, 'double', { completionConfirmed: true, dartsUsed: 1 }));
  const phase = winLegAndGoOn(game);
  return (
    same(
      game.legs?.map(leg => (leg.darts as unknown[]).length),
      [1],
    ) &&
    same(
      [phase, game.golfFormat, game.currentHoleKey, game.darts, game.legWins?.A1],
      ['leg-complete', 'front9', '1', [], 1],
    )
  );
}

/**
 * `matchFormat` is spread in last, so it wins over a format inside `options`.
 */
const start = (game: string, who = 'A1 C1', matchFormat: MatchFormat = firstToLegs(2), options = {}) =>
  startGame(game, who, { options: { ...options, matchFormat } });
/**
 * Two players against one, with the bar between the sides.
 */
const UNEVEN = 'A1 A2 | C1';

function x01Rotates(): boolean {
  openDraft(x01Draft({ matchFormat: firstToLegs(2) }), 5, true);
  tap(START);
  // The visits alternate, so A1 takes 180 + 180 + 141 = 501 and wins on the fifth, while C1 has
  // 120. Both must be back at 501 in leg 2, with C1, at index 1, to begin.
  const match = enterVisits(openMatch()!, 180, 60, 180, 60, 141);
  ops.hfAdvanceLeg(match);
  const { legNumber, starterIndex, activeIndex, remaining } = match.engine!;
  return same([legNumber, starterIndex, activeIndex, remaining, match.legWins.A1], [2, 1, 1, { A1: 501, C1: 501 }, 1]);
}

/** Wins the first leg for the larger side; the smaller one begins the next. */
function sidesRotate(match: MatchRecord): boolean {
  // Asked for before leg 1 ends, so the order announced for leg 2 can be held against the one that
  // the engine really uses. In `hfOrder` the lone C1 comes up twice in four turns, once after each
  // opponent.
  const secondOrder = t641LegTurnOrder(match, 2);
  winLegAndGoOn(match);
  return (
    match.legWins[match.sides![0]!.id] === 1 &&
    secondOrder[0]?.playerId === 'C1' &&
    same(match.engine?.turnOrder, secondOrder) &&
    same(
      hfOrder(match).map(slot => slot.playerId),
      ['A1', 'C1', 'A2', 'C1'],
    )
  );
}

function x01SidesRotate(): boolean {
  // Both sides score first, because totals still at 501 would prove no reset. Three players leave
  // only two totals, since the partners share one.
  const match = enterVisits(start('x01-501', UNEVEN), 100, 60);
  return sidesRotate(match) && same(Object.values(match.engine!.remaining as object), [501, 501]);
}

function cricketLegResets(): boolean {
  const match = start('cricket-standard');
  // Puts an event into the first leg, so that the empty list in the second shows a real reset.
  withoutDrawing(() => applyCricketDart(nightOf(match), match, '20', 3));
  const paused = winLegAndGoOn(match) === 'leg-complete';
  const { phase, legNumber, events, activeIndex } = match.engine!;
  return (
    paused &&
    same([match.status, match.legs?.length, match.legWins.A1], ['in-progress', 1, 1]) &&
    same([phase, legNumber, events, activeIndex], ['active', 2, [], 1])
  );
}

function mickeyPlaysLegs(): boolean {
  const match = start('mickey-1');
  // `endsWithSecondLeg` expects one leg to be won already and the next to be open.
  winLegAndGoOn(match);
  return endsWithSecondLeg(match) && match.status === 'completed';
}

function mickeySidesPlaySets(): boolean {
  // One leg makes a set here, so two legs end the match. The wins are counted under the id of the
  // side and not of a player.
  const match = start('mickey-0', UNEVEN, firstToSets(2));
  const first = [winLegAndGoOn(match), match.status];
  winLeg(match);
  return same(
    [first, match.status, match.setWins?.[match.sides![0]!.id], match.legs?.length],
    [['set-complete', 'in-progress'], 'completed', 2, 2],
  );
}

function endsWithoutFormat(): boolean {
  // Without a format there is no leg to go on to: the first win must complete the match and leave
  // no list of legs behind.
  const match = Object.assign(startGame('mickey-1'), { matchFormat: undefined });
  winLeg(match);
  return match.status === 'completed' && !match.legs?.length;
}

export const storageAndLooksHold = allOf(versionIsCurrent, visualSystemHolds);

/**
 * The custom Half It has to open with the 20, since its check throws a treble 20 at the first
 * round. `firstToSets(2, 2)` means two sets of two legs, which gives the four wins that
 * `playsTwoSets` counts.
 */
export const lifecycle = group('Legs and sets', {
  'adapter registry has exactly the five audited owners': () =>
    same(published.VqM15ALifecycle.adapterIds(), ['x01', 'standard-cricket', 'mickey', 'half-it-custom', 'golf']),
  'shared lifecycle initializes Leg and Set numbers': () => {
    const { legNumber, setNumber } = start('cricket-standard').engine!;
    return legNumber === 1 && setNumber === 1;
  },
  'X01 Individual keeps the reference reset and starter rotation': x01Rotates,
  'X01 Team preserves unequal Side rotation and shared totals': x01SidesRotate,
  'Standard Cricket Individual preserves match state across a Leg reset': cricketLegResets,
  'Standard Cricket Team keeps unequal real-human rotation': () => sidesRotate(start('cricket-standard', UNEVEN)),
  'Mickey Scoring Individual uses the shared lifecycle': mickeyPlaysLegs,
  'Mickey No Score Team uses the shared lifecycle': mickeySidesPlaySets,
  'Half-It Custom resets only game-local Leg state': () =>
    halfItLegResets(
      start('party-half-it', 'A1 C1', firstToLegs(2), { halfItMode: 'custom', halfItCustom: '20,D,Bull' }),
    ),
  'Golf adapter preserves completed Leg evidence and format': () =>
    golfLegResets(startGolf('A1 C1', 'front9', firstToLegs(2))),
  'first-to-two Sets cannot complete on one Set': () => playsTwoSets(start('mickey-1', 'A1 C1', firstToSets(2, 2))),
  'legacy Mickey without explicit format still completes once': endsWithoutFormat,
  'State and storage contracts remain unchanged': storageAndLooksHold,
});

export const lifecycleHolds = allPass(lifecycle);
