/** The markup of every scorer, for a harness; and that markup put into the page, where it stays until the next draw. */

import { nowISO, uid } from '../../core/clock';
import { $ } from '../../core/dom';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import { STATE_VERSION } from '../../core/root';
import { state } from '../../data/document';
import type { CompetitorId, MatchRecord, PlayerId } from '../../data/records';
import { T65_TEAM_CHALLENGES } from '../../domain/games/challenge-games';
import { challengeFields } from '../../domain/games/options';
import { CRICKET_TARGETS } from '../../domain/games/tables';
import { renderGolfGame } from '../../games/golf';
import { x01Engine } from '../../games/x01/engine';
import { fixtureHTML, markScorer, placeScorer } from '../../legacy/games/scorers';
import { startGolf } from '../fixtures/games';
import { count, has, parsed } from '../fixtures/hands';
import { withFixture } from '../harness/isolation';
import { begunMatch, casualContext, enrol, type GameFields, pairsOf } from './matches';
import { bandsOf, hasOlderScorer, panelsOf } from './snapshots';

/**
 * The match is handed over beside a bare casual night whose own list of matches is empty, so the
 * night's id is the one thing a caller chooses about it.
 */
const scorerOf = (nightId: string, match: MatchRecord) => ops.renderMatchScorer(casualContext(nightId), match);

const x01 = (type: string, inputMode = 'round'): GameFields => ({ type, inputMode, roundLimit: 0, entryMode: 'visit' });

/**
 * Enrols four single players, begins a 301 match and draws it, all within one fixture. `build`
 * runs after the engine exists and before the drawing, so what it writes to the match shows in the
 * markup.
 */
function m1X01FixtureWithPlayers(build?: (match: MatchRecord, ids: PlayerId[]) => void): string {
  return withFixture(() => {
    const ids = enrol('m1_qa_p', ['QA One', 'QA Two', 'QA Three', 'QA Four']);
    const match = begunMatch('m1_qa_m', ids, x01('301'));
    build?.(match, ids);
    return scorerOf('m1_qa_n', match);
  });
}

/** Two rounds of four players and one visit more; the sixth visit is a bust. */
const REVIEW_VISITS = [60, 45, 81, 100, 100, 100, 60, 60, 40];
/**
 * Counted from zero: 5 % 4 = 1, so the bust belongs to the second player, in the second round.
 */
const REVIEW_BUST = 5;

/**
 * Writes the visits straight into the engine, without the scoring rules, so each record and the
 * running remainder must be kept in step here.
 */
function writeReviewLedger(match: MatchRecord, ids: PlayerId[]): void {
  const engine = x01Engine(match);
  for (const [place, score] of REVIEW_VISITS.entries()) {
    const playerId = ids[place % ids.length]!;
    // The place in the list alone makes the bust. The visit keeps its score of 100 but takes 0
    // points, so the player's remainder is the same before and after.
    const bust = place === REVIEW_BUST;
    const pointsScored = bust ? 0 : score;
    const remainingBefore = engine.remaining[playerId]!;
    const remainingAfter = remainingBefore - pointsScored;
    const facts = { playerId, legNumber: 1, score, pointsScored, bust, darts: 3, remainingBefore, remainingAfter };
    engine.visits.push({ id: uid('visit'), ...facts, timestamp: nowISO() });
    // The player's next visit reads this as its `remainingBefore`. From 301, the first player goes
    // to 241, 141 and then 101.
    engine.remaining[playerId] = remainingAfter;
  }
  // Nine visits among four players end with the first one (8 % 4 = 0), so the second is next to
  // throw.
  engine.activeIndex = 1;
  // One step of history, taken after the turn is set. Its own stack is emptied so that the copy
  // does not carry a history inside it.
  engine.undoStack = [clone({ ...engine, undoStack: [] })];
}

const m1X01QaFixtureHTML = () => m1X01FixtureWithPlayers();
const m1X01OwnerReviewFixtureHTML = () => m1X01FixtureWithPlayers(writeReviewLedger);

/**
 * False when the markup could not be placed, and also when it was placed but holds no shell to
 * mark.
 */
function m1InstallX01Fixture(markup: string): boolean {
  const root = placeScorer(markup) && $('#main .m1-scorer-shell');
  if (root) root.classList.add('ui6512-scorer');
  return Boolean(root);
}

/**
 * The two `HTML` members return markup and leave placing to the caller; the two `install` members
 * build it afresh on each call, place it and tell whether that worked.
 */
export const VqModernizationM1Runtime = {
  milestone: 'M1.2-unified-x01',
  stateVersion: STATE_VERSION,
  viewports: [
    '320x568',
    '360x800',
    '390x844',
    '412x915',
    '844x390',
    '915x412',
    '768x1024',
    '800x1280',
    '1024x768',
    '1100x800',
    '1280x800',
  ],
  fixtureHTML: m1X01QaFixtureHTML,
  ownerFixtureHTML: m1X01OwnerReviewFixtureHTML,
  installFixture: () => m1InstallX01Fixture(m1X01QaFixtureHTML()),
  installOwnerFixture: () => m1InstallX01Fixture(m1X01OwnerReviewFixtureHTML()),
};

export const UI6512_PRACTICE = T65_TEAM_CHALLENGES.filter(game => game.startsWith('practice-'));
export const UI6512_PARTY = [
  'party-half-it',
  'party-killer',
  'party-shanghai',
  'party-bermuda',
  'party-gotcha',
  'party-hammer-cricket',
  'party-golf',
];

const ui6512WithFixturePlayers = <Result>(work: (ids: PlayerId[]) => Result): Result =>
  withFixture(() =>
    work(
      enrol('ui6512_p', [
        ['ALPHA', 'Alpha', ''],
        ['BRAVO', 'Bravo', ''],
      ]),
    ),
  );

/**
 * The order matters: `pairsOf` takes the ids two by two, so both Alphas must come before both
 * Bravos.
 */
const ui6512WithTeamFixturePlayers = <Result>(work: (ids: PlayerId[]) => Result): Result =>
  withFixture(() =>
    work(
      enrol('ui6512_tp', [
        ['ALPHA ONE', 'Alpha', 'One'],
        ['ALPHA TWO', 'Alpha', 'Two'],
        ['BRAVO ONE', 'Bravo', 'One'],
        ['BRAVO TWO', 'Bravo', 'Two'],
      ]),
    ),
  );

/** Nothing is left to chance, and Killer's numbers are confirmed. */
const ui6512ChallengeFixture = (kind: string, competitors: CompetitorId[]): GameFields => ({
  ...challengeFields(kind, {}, competitors),
  type: kind,
  maxRounds: 5,
  randomTargets: Array.from({ length: 10 }, (_, step) => 41 + step),
  hammerWilds: ['14', '12'],
  killerNumbers: { [competitors[0]!]: '20', [competitors[1]!]: '19' },
  ui6520KillerReady: true,
});

const MICKEY: GameFields = { type: 'mickey', scoringMode: true };
/**
 * `plannedMatch` spreads these into a new object, so the ids and leg wins of one match are not
 * written into the shared entries.
 */
const MATCHES = new Map<string, GameFields>([
  ['x01', x01('501')],
  ['x01-dart', x01('501', 'dart')],
  ['cricket', { type: 'cricket', cricketVariant: 'standard', scoringMode: true, targets: CRICKET_TARGETS }],
  ['mickey', MICKEY],
]);

const isGolf = (kind: string) => kind === 'golf' || kind === 'party-golf';

/**
 * `competitors` are player ids, or side ids in a team game, since Killer's numbers are keyed by
 * them. Golf is kept out of the challenges and has no entry in the map, so it gives undefined, as
 * an unknown kind does.
 */
function gameOf(kind: string, competitors: CompetitorId[]): GameFields | undefined {
  const challenge = !isGolf(kind) && [...UI6512_PRACTICE, ...UI6512_PARTY].includes(kind);
  return challenge ? ui6512ChallengeFixture(kind, competitors) : MATCHES.get(kind);
}

const ui6512FixtureHTML = (kind = 'x01'): string =>
  ui6512WithFixturePlayers(ids => {
    if (isGolf(kind)) return String(renderGolfGame(Object.assign(startGolf(ids.join(' ')), { id: 'ui6512_g' })));
    const game = gameOf(kind, ids);
    // A kind without game fields here falls back to the older scorers' markup.
    return game ? scorerOf('ui6512_n', begunMatch('ui6512_m', ids, game)) : fixtureHTML(kind);
  });

const ui6512TeamFixtureHTML = (kind = 'x01'): string =>
  ui6512WithTeamFixturePlayers(ids => {
    const sides = pairsOf('ui6512_ts', ids, ['TEAM ALPHA', 'TEAM BRAVO']);
    // The sides compete, not their players: in Killer `ui6512_ts1` has 20 and `ui6512_ts2` has 19.
    const game = gameOf(
      kind,
      sides.map(side => side.id),
    );
    return game ? scorerOf('ui6512_tn', begunMatch('ui6512_tm', ids, game, sides)) : '';
  });

/**
 * The markup goes in first, because the attribute is set on an element looked up in the page. A
 * scorer without a challenge element simply goes without the attribute.
 */
function install(kind: string, markup: string): boolean {
  if (!placeScorer(markup)) return false;
  $('#main .v25-challenge')?.setAttribute('data-ui6512-game', kind);
  ops.wireCommon();
  return true;
}

function ui6512InstallFixture(kind = 'x01'): boolean {
  const installed = install(kind, ui6512FixtureHTML(kind));
  if (installed && isGolf(kind)) state.currentGolfId = null;
  return installed;
}

export const VqCompleteScorerVisibilityHotfix = {
  release: 'V6.5.14',
  milestone: 'V6.5.14 SETUP OPTIONS ACCESSIBILITY HOTFIX',
  stateVersion: STATE_VERSION,
  practice: [...UI6512_PRACTICE],
  party: [...UI6512_PARTY],
  fixtureHTML: ui6512FixtureHTML,
  installFixture: ui6512InstallFixture,
  teamFixtureHTML: ui6512TeamFixtureHTML,
  // The page is searched only after a successful install, so true means that a team scorer is
  // really there.
  installTeamFixture: (kind = 'x01') => install(kind, ui6512TeamFixtureHTML(kind)) && has('#main .v25-scorer'),
  decorate: markScorer,
};

export function m13aFixtureHTML(inTeams = false): string {
  if (!inTeams) return ui6512WithFixturePlayers(ids => scorerOf('m13a_n', begunMatch('m13a_m', ids, MICKEY)));
  return ui6512WithTeamFixturePlayers(ids => {
    const sides = pairsOf('m13a_s', ids, ['ALPHA & BRAVO', 'CHARLIE & DELTA']);
    return scorerOf('m13a_tn', begunMatch('m13a_tm', ids, MICKEY, sides));
  });
}

/**
 * Counts on parsed markup and installs nothing in the page, so it can be asked for players and for
 * teams in turn.
 */
export function m13aAuditMarkup(inTeams = false) {
  const markup = parsed(m13aFixtureHTML(inTeams));
  return {
    root: has('.m13-target-shell', markup),
    legacy: hasOlderScorer('mickey', markup),
    rows: count('.m13-target-row', markup),
    ...bandsOf(markup),
    ...panelsOf(markup),
  };
}
