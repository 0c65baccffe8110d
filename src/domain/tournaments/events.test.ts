/*
 * Plays staged events in memory and checks the warnings before play, the pairings as stages
 * advance, what a correction empties, and the states and labels shown for a match. Events come
 * from anEvent, and results go in through decide for one match or decideRound for several.
 * Advancing and correcting change match objects in place, so a match picked out before a result
 * shows afterwards what that result did to it. The ranking test replaces an entry in the shared
 * ops table and has to put it back.
 */
import { describe, expect, onTestFinished, test } from 'vitest';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { MatchRecord, TournamentRecord } from '../../data/records';
import { aField, anEvent, decide, decideRound, draftStages, matchesOf, stageOf } from '../../testing/tournaments';
import { rcPrepareTournamentCorrection, rcTournamentCorrectionCheck } from './corrections';
import {
  rcMatchLetterNumber,
  rcTournamentContinuation,
  rcTournamentMatchState,
  rcTournamentSlotText,
} from './match-states';
import { stagesOf } from './records';
import { v50NormaliseSeed } from './seeding';
import { v50CloneTemplate, v50GameSpec, v50TournamentGameLabel } from './stage-types';
import { v50AdvanceEvent, v50BuildEventStage } from './stages';
import { v50Projection } from './view/projection';

/**
 * A match with nobody seated reads as '', which is how the tests below recognise an emptied one.
 */
const pairs = (event: TournamentRecord, stage = 0) => matchesOf(event, stage).map(match => match.playerIds.join());
const ids = (matches: MatchRecord[]) => matches.map(match => match.id);
const prepare = (event: TournamentRecord, match: MatchRecord) =>
  rcPrepareTournamentCorrection(event, stageOf(event, match), match);

describe('planning', () => {
  // Seven players in four groups fall as 2, 2, 2 and 1, so the total of 8 is missed and the
  // smallest group cannot send two on: both warnings come at once. The whole list is compared, so
  // one warning too many fails as well.
  test.each([
    [7, ['knockout'], []],
    [3, ['round-robin', 'final'], []],
    [
      7,
      v50CloneTemplate('groupsFinals'),
      [
        'Stage 1: 4 groups need at least 8 players.',
        'Stage 1: cannot advance 2 per group when the smallest group has 1.',
      ],
    ],
    [
      8,
      ['groups'],
      [
        'Stage 1: a Group Stage needs a later deciding stage to produce one champion.',
        'The configured structure does not finish with one champion.',
      ],
    ],
    [
      4,
      ['knockout', 'final'],
      [
        'Stage 1: a full Knockout produces one winner, so it normally belongs at the end.',
        'Stage 2: Final expects 2 entrants; progression currently supplies 1.',
      ],
    ],
    [1, ['round-robin'], ['Stage 1: Round Robin needs at least 2 players.', 'Stage 1: cannot advance 2 from 1.']],
  ])('the warnings for %i players, case %#', (size, stages, warnings) => {
    expect(v50Projection(draftStages(stages), size).warnings).toEqual(warnings);
  });

  // Every row is given master as its out mode, but only the 701 shows it in its label. The spec
  // may hold more fields than are listed here.
  test.each([
    ['701:5', '701 · Best of 5 · Master out', { type: '701', bestOf: 5, outMode: 'master', maxRounds: 20 }],
    ['cricket:0', 'Cricket · No scoring', { choice: 'cricket:1', scoringMode: false }],
    ['cricket:tactics', 'Tactics Cricket', { cricketVariant: 'tactics', scoringMode: true }],
  ])('the game %s', (choice, label, spec) => {
    expect(v50TournamentGameLabel(choice, 'master')).toBe(label);
    expect(v50GameSpec(choice, 'master', 1)).toMatchObject(spec);
  });

  test('placement by ranking, by list, and a draw that stays while players come and go', () => {
    anEvent(5, 'knockout');
    const { aggregateLeague } = ops;
    // Registered before the replacement is made, so the real function returns even when an
    // expectation fails.
    onTestFinished(() => void Object.assign(ops, { aggregateLeague }));
    const row = (playerId: string, seasonPoints: number, totalMatchWins = 0) => ({
      playerId,
      seasonPoints,
      totalMatchWins,
      nightsPlayed: 1,
    });
    // p5 leads on points, and p4 follows with more wins among those on 4. p2 and p3 are level on
    // both, and only the row for the other season puts p3 ahead. p1 has no row and comes last.
    ops.aggregateLeague = season =>
      season === 'all' ? [row('p2', 4, 1), row('p3', 4, 1), row('p4', 4, 2), row('p5', 9)] : [row('p3', 1)];
    expect(v50NormaliseSeed(aField(5), 'ranking')).toEqual(['p5', 'p4', 'p3', 'p2', 'p1']);
    expect(v50NormaliseSeed(['p3', 'p1'], 'list')).toEqual(['p1', 'p3']);
    // Of the earlier draw p4, p3, p1, the absent p3 drops out, the other two keep their order, and
    // the newcomer p2 goes to the end.
    expect(v50NormaliseSeed(['p1', 'p2', 'p4'], 'random', false, ['p4', 'p3', 'p1'])).toEqual(['p4', 'p1', 'p2']);
  });
});

describe('advancing', () => {
  test('group winners meet each other first, and the event ends once', () => {
    const event = anEvent(8, ...v50CloneTemplate('groupsFinals'));
    decideRound(event);
    // All eight go on, two from each of four groups: the winners p1 to p4 fill the first two
    // matches, the runners-up p5 to p8 the others.
    expect(pairs(event, 1)).toEqual(['p1,p2', 'p3,p4', 'p5,p6', 'p7,p8']);
    expect(stagesOf(event).map(stage => stage.status)).toEqual(['completed', 'active', 'locked', 'locked']);
    for (const _round of [1, 2, 3]) decideRound(event);
    expect([event.status, ops.v35TournamentChampion(event)]).toEqual(['completed', 'p1']);
    // A marker in place of a time shows that advancing an ended event again does not stamp it
    // anew.
    event.completedAt = 'first';
    expect(v50AdvanceEvent(event).completedAt).toBe('first');
  });

  test('a first stage of one round is seeded', () => {
    // Seed 1 meets 4 and 2 meets 3, whereas a knockout of four in the tests below starts with p1
    // against p2.
    expect(pairs(anEvent(4, 'semi-final', 'final'))).toEqual(['p1,p4', 'p2,p3']);
  });

  test('a match that has not begun follows its sides; one that has keeps its order and options', () => {
    const event = anEvent(4, 'knockout');
    const [first, second, final] = matchesOf(event);
    // Deciding the first match decorates the whole bracket again. Without startedAt, the reversed
    // playerIds would be reset to follow the sides.
    Object.assign(second!, { startedAt: 'now', playerIds: ['p4', 'p3'], inputMode: 'dart' });
    const running = clone(second);
    decide(event, first!, 'p2');
    expect(second).toEqual(running);
    decide(event, second!);
    const both = ['p2', 'p3'];
    expect(final).toMatchObject({ participantIds: both, initialTurnOrder: both, legWins: { p2: 0, p3: 0 } });
  });

  test('the order of a discarded attempt goes with its pairing', () => {
    const event = anEvent(4, 'knockout');
    const [first, second, final] = matchesOf(event);
    for (const match of [first, second]) decide(event, match!);
    // Such fields name players but are not sides, so reseating alone would leave p1 in them.
    Object.assign(final!, { throwOrder: ['p3', 'p1'], startingPlayerId: 'p1' });
    prepare(event, first!);
    decide(event, first!, 'p2');
    expect(final!.playerIds).toEqual(['p2', 'p3']);
    // Searching the whole text finds p1 in any field or key. The quotes keep longer ids such as
    // p10 from matching.
    expect(JSON.stringify(final)).not.toContain('"p1"');
  });

  test('a result set by hand in the first round outlasts the next result', () => {
    const event = anEvent(4, 'knockout');
    // Written straight to the record, so nothing has advanced yet. The next result resolves the
    // whole bracket and seats p2 along with its own winner.
    Object.assign(matchesOf(event)[0]!, { winnerId: 'p2', status: 'completed' });
    decide(event, matchesOf(event)[1]!);
    expect(pairs(event)[2]).toBe('p2,p3');
  });

  test('a hand-made event without rules or seeds is played to its end', () => {
    const event = anEvent(3, 'round-robin', 'final');
    delete event.seedOrder;
    for (const stage of stagesOf(event)) delete stage.matchSpec;
    // The matches of the final are fetched only once the first stage is decided, when its two
    // sides are known.
    for (const stage of [0, 1]) for (const match of matchesOf(event, stage)) decide(event, match, match.b!);
    expect(matchesOf(event, 1)[0]).toMatchObject({ type: '501', bestOf: 9 });
    expect(ops.v47TournamentComplete(event)).toBe(true);
  });

  test('only a player of the match wins it', () => {
    const event = anEvent(4, 'knockout');
    expect(() => decide(event, matchesOf(event)[0]!, 'p3')).toThrow('not a Tournament match participant');
  });
});

describe('corrections', () => {
  test('clear the path of the match and no other', () => {
    const event = anEvent(8, 'knockout');
    decideRound(event);
    expect(prepare(event, matchesOf(event)[3]!)).toBe(true);
    // The match is in slot 3 of the first round, so its path is slot 3 >> 1 = 1 of the next and 3
    // >> 2 = 0 of the last. The other semi-final keeps p1 and p3.
    expect(pairs(event).slice(4)).toEqual(['p1,p3', '', '']);
  });

  test('a walkover blocks like any result, and nothing changes', () => {
    const event = anEvent(6, 'knockout');
    const matches = matchesOf(event);
    // Six players fill three of the four opening matches, so this winner has no opponent in the
    // next round and goes through at once. That walkover, matches[5], is what blocks.
    decide(event, matches[2]!);
    const before = clone(state);
    expect(prepare(event, matches[2]!)).toBe(false);
    expect(rcTournamentCorrectionCheck(event, stagesOf(event)[0]!, matches[2]!).blocking).toEqual([matches[5]]);
    expect(state).toEqual(before);
  });

  test('a later stage is emptied, and built again under its ids, but for a match that was cancelled', () => {
    const event = anEvent(3, 'round-robin', 'final');
    decideRound(event);
    const [id] = ids(matchesOf(event, 1));
    const match = matchesOf(event)[0]!;
    prepare(event, match);
    expect(stagesOf(event)[1]).toMatchObject({ status: 'locked', entrants: [], matches: [{ id, a: null }] });
    decide(event, match, 'p3');
    // The final is filled again under its old id, so whatever refers to the match by that id still
    // finds it.
    expect(matchesOf(event, 1)).toMatchObject([{ id, context: { bracketMatchId: id }, participantIds: ['p1', 'p3'] }]);
    matchesOf(event, 1)[0]!.status = 'cancelled';
    v50BuildEventStage(event, 1, aField(4));
    // Four entrants need two matches. The cancelled one keeps its id to itself, so its place is
    // taken under the id with a plus, while the second place is new and gets the plain form.
    expect(ids(matchesOf(event, 1))).toEqual([`${id}+`, `${stagesOf(event)[1]!.id}:2`]);
  });
});

describe('labels and states', () => {
  test('letters', () => {
    // There is no letter for zero: 26 single letters cover 0 to 25, and 676 pairs cover 26 to 701,
    // so 702 is the first of three letters.
    expect([0, 25, 26, 701, 702].map(rcMatchLetterNumber)).toEqual(['A', 'Z', 'AA', 'ZZ', 'AAA']);
  });

  test('of a knockout of five, from the draw to the champion', () => {
    const event = anEvent(5, 'knockout');
    const [stage] = stagesOf(event);
    const states = () =>
      matchesOf(event)
        .map(match => rcTournamentMatchState(event, stage!, match).key)
        .join();
    // Five players in a bracket of eight: p5 has no opponent in the third match nor in the second
    // semi-final, and waits in the final. The fourth match never gets a player and stays tbd to
    // the end.
    expect(states()).toBe('ready,ready,bye,tbd,tbd,bye,waiting');
    expect(rcTournamentSlotText(event, stage!, matchesOf(event)[4]!, 'b')).toBe('Winner of MATCH B');
    expect(rcTournamentContinuation(event).kind).toBe('context');
    decideRound(event);
    expect(rcTournamentContinuation(event)).toMatchObject({
      label: 'NEXT MATCH',
      next: { match: { a: 'p1', b: 'p3' } },
    });
    for (const _round of [1, 2]) decideRound(event);
    expect(states()).toBe('completed,completed,bye,tbd,completed,bye,champion');
    expect(rcTournamentContinuation(event).kind).toBe('complete');
  });
});
