/*
 * Checks the text and markup that the scorer screens produce: the shared frame, the choice of
 * adapter, the pause between legs and the plain frame. Most tests build a small match record, draw
 * it, and compare the visible words through textOf. The document is replaced before each test, but
 * the adapter table lives in the registry module and is not reset, so an adapter registered in one
 * test stays for those after it. The bare import of the completion module is there for what it
 * sets up on loading.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { ops } from '../core/operations';
import { Vq } from '../core/root';
import { replaceState } from '../data/document';
import type { MatchRecord } from '../data/records';
import '../domain/match/result/completion';
import { aDocument, aMatch, aNight } from '../testing/documents';
import { aSidedMatch } from '../testing/games/sides';
import { textOf } from '../testing/markup';
import { endTurnLabel, progressLine, t65SideHeader, v25TargetTools, v25Topbar } from './frame/classic';
import { transitionShell } from './frame/pause';
import { m13bSharedScorerHeader, m13bSharedScorerShell } from './frame/shell';
import { registerScorer, type ScorerAdapter, type ScorerContext } from './registry';

/**
 * Names just the two members that the tests call, with loose parameter types so that partial
 * records can be passed in.
 */
interface Scorer {
  adapterFor(record: object): ({ id: string } & ScorerAdapter) | null;
  render(record: object, context?: ScorerContext): string;
}
const Scorer = Vq.Scorer as Scorer;
const { bodyOwner } = (Vq.Shell as { Scorer: { bodyOwner(record: object | null): string | null } }).Scorer;

beforeEach(() => replaceState(aDocument()));

describe('the frame', () => {
  // An empty formatLabel disappears together with its separator, so the line reads "LEG 1 ·
  // SCORING PAUSED" with a single dot. The NIGHT button likewise appears only once navLabel is
  // given.
  it('leaves out what a game does not say', () => {
    expect(textOf(m13bSharedScorerHeader())).toBe('VQ VANTOR LAB GAME OPTIONS EXIT GAME');
    const data = { progressLabel: 'LEG 1', formatLabel: '', secondaryText: 'SCORING PAUSED', navLabel: 'NIGHT' };
    expect(textOf(m13bSharedScorerHeader(data))).toBe(
      'VQ VANTOR LAB GAME LEG 1 · SCORING PAUSED OPTIONS NIGHT EXIT GAME',
    );
  });

  // The game name and the owner are escaped, the latter inside an attribute, where quotes matter
  // too. The body goes in unchanged even as a plain string, so whoever passes it must already have
  // escaped its contents.
  it('escapes what it is told, but for markup', () => {
    const shell = String(m13bSharedScorerShell({ data: { gameName: '<b>' }, bodyOwner: '"<i>', body: '<p>drawn</p>' }));
    expect(shell).toContain('<strong>&lt;b&gt;</strong>');
    expect(shell).toContain('data-body-owner="&quot;&lt;i&gt;"><p>drawn</p>');
  });
});

describe('the registry', () => {
  // The owner is worked out from the record's shape, not from one field: a record with nothing but
  // holeResults counts as Golf. Null means that no shared adapter key exists, as for the practice
  // game in the last row.
  it.each([
    [{ type: '501', playMode: 'teams' }, 'x01'],
    [{ type: 'cricket', cricketVariant: 'no-score' }, 'target'],
    [{ type: 'party-half-it', challengeGame: 'party-half-it' }, 'half-it'],
    [{ holeResults: [] }, 'golf'],
    [{ type: 'practice-bobs-27', challengeGame: 'practice-bobs-27' }, null],
  ])('%o is drawn by %s', (record, owner) => expect(bodyOwner(record)).toBe(owner));

  it('draws by the latest adapter of a kind, and by the family itself where that draws nothing', () => {
    const match = aMatch('m', { type: 'cricket', status: 'in-progress' });
    const night = aNight('n', [match]);
    // This has to come before any registration, while the target slot is still null.
    expect(() => Scorer.render(match)).toThrow('No shared scorer adapter for this game.');
    // An adapter without a render function is refused before the table is touched.
    expect(() => registerScorer('target', { owner: 'nobody' } as ScorerAdapter)).toThrow(/id and render function/);
    registerScorer('target', { owner: 'first', render: () => 'first' });
    // A second registration under the same id replaces the first. The context is built by the live
    // screen from the night, which is how "casual" reaches the adapter; the default value covers a
    // call without one.
    registerScorer('target', { owner: 'second', render: (_match, { context } = {}) => `second ${context?.type}` });
    expect(Scorer.adapterFor(match)).toMatchObject({ id: 'target', owner: 'second' });
    expect(ops.renderMatchScorer(night, match)).toBe('second casual');
    // An empty string is falsy, so the live screen goes on to the family's own scorer and, for
    // this match, ends at the notice of noScorer.
    registerScorer('target', { owner: 'third', render: () => '' });
    expect(textOf(ops.renderMatchScorer(night, match))).toContain('cannot be scored here yet');
  });
});

/**
 * A match halted after player a won leg 2 and with it set 1: two legs take a set, and two sets
 * take the match, so 1–0 in sets does not end it. The changes are spread last and replace whole
 * fields; a new matchFormat must therefore be complete.
 */
const paused = (change: Partial<MatchRecord>) =>
  aMatch('m', {
    status: 'in-progress',
    matchFormat: { mode: 'sets', legsToWin: 1, setsToWin: 2, legsPerSetToWin: 2 },
    engine: { kind: 'x01', undoStack: [], phase: 'set-complete', legNumber: 2, setNumber: 1 },
    legWins: { a: 2, b: 0 },
    setWins: { a: 1, b: 0 },
    lastTransition: { kind: 'set', winnerId: 'a', legNumber: 2, setNumber: 1 },
    ...change,
  });

describe('between two legs', () => {
  // The transition record supplies the heading and the winner, while the totals come out as "Sets
  // 1–0 · Legs 2–0".
  it('tells who has won, how it stands, and who starts next', () => {
    const match = paused({});
    const screen = textOf(ops.renderMatchScorer(aNight('n', [match]), match));
    expect(screen).toContain('501 X01 LEG 2 · SET 1 Scoring paused until the next leg begins');
    expect(screen).toContain('SET COMPLETE a Set 1 won · Sets 1–0 · Legs 2–0 Next starter:');
    expect(screen).toContain('Next leg');
  });

  // The second argument sets the title, as the record itself is still an X01 match. Given a league
  // night the line says LEAGUE, and with no night it says CASUAL. The legsToWin of 2 becomes
  // "FIRST TO 2 LEGS".
  it('of Golf and Half-It is shown in the shared frame', () => {
    const match = paused({ matchFormat: { mode: 'legs', legsToWin: 2, setsToWin: 1, legsPerSetToWin: 1 } });
    const league = aNight('n', [match], { mode: 'league' });
    expect(textOf(transitionShell(match, 'half-it-custom', league))).toContain(
      'HALF-IT CUSTOM LEAGUE · INDIVIDUAL LEG 2 · FIRST TO 2 LEGS · SCORING PAUSED',
    );
    expect(textOf(transitionShell(match, 'golf'))).toContain('DARTS GOLF CASUAL · INDIVIDUAL');
  });
});

describe('the plain frame', () => {
  // Having a night is not enough: the default one gives no NIGHT button, a league night does.
  it('offers the way to the night only where there is one', () => {
    expect(textOf(v25Topbar('KILLER', 'ROUND 1', '', aNight('n', [])))).not.toContain('NIGHT');
    expect(textOf(v25Topbar('KILLER', 'ROUND 1', '', aNight('n', [], { mode: 'league' })))).toContain('NIGHT');
  });

  // A limit of 0 stands for no limit and leaves out the " / 10" part.
  it.each([
    [3, 10, 'ROUND 3 / 10 · LEG 1'],
    [3, 0, 'ROUND 3 · LEG 1'],
  ])('tells round %i of %i', (round, limit, text) => expect(progressLine(aMatch('m'), round, limit)).toBe(text));

  // A turn has three darts. With none entered the key offers three misses, with one or two it
  // fills up the rest, and with three it only moves on.
  it.each([
    [0, '3 MISSES / NEXT PLAYER'],
    [1, 'FILL MISSES / NEXT PLAYER'],
    [2, 'FILL MISSES / NEXT PLAYER'],
    [3, 'NEXT PLAYER'],
  ])('after %i darts the turn ends with "%s"', (darts, label) => expect(endTurnLabel(darts)).toBe(label));

  it('tells the rules of the variant', () => {
    const tools = (change: Partial<MatchRecord>) => textOf(v25TargetTools(aMatch('m', change), 'Cricket'));
    expect(tools({ type: 'cricket', cricketVariant: 'cutthroat' })).toContain('Cricket rules Close standard Cricket');
    expect(tools({ type: 'mickey' })).toContain('Each credited dart adds one hit.');
  });

  // Lives are kept by side, not by player, so side "one" shows 3 for a and b together; the score
  // of 9 is not shown. The cursor 0 picks the only turn entry, which names b as the thrower, and
  // the other side gets no TO THROW.
  it("shows a side's lives in Killer, and who of it throws", () => {
    const match = aSidedMatch('a b', 'c', { type: 'party-killer', challengeGame: 'party-killer' });
    const turnOrder = [{ sideId: 'one', playerId: 'b', memberIndex: 1 }];
    const player = { one: { lives: 3, score: 9 }, two: { lives: 2, score: 8 } };
    match.engine = { kind: 'challenge', undoStack: [], turnOrder, turnCursor: 0, player };
    expect(match.sides!.map(side => textOf(t65SideHeader(match, side)))).toEqual(['a & b 3 b TO THROW', 'c 2 c']);
  });
});
