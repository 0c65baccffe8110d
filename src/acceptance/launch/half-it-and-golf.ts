/** Half It and Golf from their setup into their scorers. */

import { ops } from '../../core/operations';
import { STATE_VERSION } from '../../core/root';
import { state } from '../../data/document';
import type { GolfGame, MatchFormat, MatchRecord } from '../../data/records';
import { vqGameFamilyFor } from '../../domain/games/families';
import { SINGLE_LEG } from '../../domain/match-format';
import { challengeEngine } from '../../games/challenge/engine';
import { endChallengeTurnAction } from '../../games/challenge/play';
import { m15cHalfValidation } from '../../games/challenge/setup/half-it-options';
import { advanceGolfHole } from '../../games/golf/play';
import { m14PreviewAdapter } from '../../setup/adapters';
import { M15C_INDIVIDUAL_CAPABILITIES } from '../../setup/capabilities';
import { m14SetupUi, type SetupDraft } from '../../setup/draft/draft';
import { m15cBuildIndividualLaunchConfig, m15cLaunchIndividual } from '../../setup/individual';
import { m14EnterCasualX01 } from '../../setup/picker/routing';
import { m15cTestDraft, useSetupFixture } from '../fixtures/drafts';
import { firstToLegs, firstToSets } from '../fixtures/formats';
import { count, has, parsed, tap, textOf, valuesOf } from '../fixtures/hands';
import { openDraft, START } from '../fixtures/open-draft';
import { each, same, withoutDrawing } from '../fixtures/records';
import { scorerMarkup } from '../fixtures/scorer-markup';
import { platform } from '../harness/platform';
import { group, standalone } from '../runner';
import { playHole } from './golf-holes';
import {
  endsWithSecondLeg,
  golfLegResets,
  halfItLegResets,
  lifecycleHolds,
  playsTwoSets,
  storageAndLooksHold,
  winLeg,
} from './legs';

const GAMES = ['party-half-it', 'party-golf'] as const;
/**
 * Mixes different kinds of target, so that validation and launch are tried with more than plain
 * numbers. The launched match must keep these five in this order.
 */
const SEQUENCE = ['20', 'D', 'Bull', 'ODD', 'Score:65'];
const HALF_IT_SCORER = '[data-m13b-shared-scorer-shell][data-m15c-scorer="half-it-custom"]';
const GOLF_SCORER = '[data-m13b-shared-scorer-shell][data-m15c-scorer="golf"]';

/**
 * The sequence counts as the player's own because the mode is set to 'custom' along with it.
 */
export const halfItDraft = (halfItSequence: string[], format: MatchFormat = SINGLE_LEG): SetupDraft =>
  m15cTestDraft('party-half-it', format, { halfItMode: 'custom', halfItSequence });
const golfDraft = (golfFormat: string, format: MatchFormat = SINGLE_LEG) =>
  m15cTestDraft('party-golf', format, { golfFormat });

/**
 * Both games go through the same launcher, which gives either kind of record. The two functions
 * below narrow the type by a cast, so each must pass a draft of its own game.
 */
function launch(draft: SetupDraft) {
  useSetupFixture();
  return withoutDrawing(() => m15cLaunchIndividual(m15cBuildIndividualLaunchConfig(draft)));
}
export const launchHalfIt = (format?: MatchFormat) => launch(halfItDraft(SEQUENCE, format)) as MatchRecord;
const launchGolf = (course: string, format?: MatchFormat) => launch(golfDraft(course, format)) as GolfGame;

function draws(selector: string): boolean {
  // Draws the app as its state now stands, so the game to look for has to be launched just before.
  // Requiring exactly one match also catches a scorer drawn twice.
  ops.renderApp();
  return count(`#main ${selector}`) === 1;
}

/** CONTINUE of the picker, with this game chosen there. */
export function continuesIntoOptions(game: string): boolean {
  // The game must belong to a known family, because the family serves as the key under which the
  // picker remembers the choice.
  const family = vqGameFamilyFor(game)!;
  useSetupFixture();
  // The choice is written after the fixture has prepared the state, in the three fields where the
  // picker keeps it.
  Object.assign(state.ui, { gameCategory: family, gameByCategory: { [family]: game }, selectedGame: game });
  // Entering must both report success and have drawn the second step, the options. Despite its
  // name, the function is used here for Cricket, Mickey, Half It and Golf.
  return m14EnterCasualX01(game, 'continue') && has('[data-m14-step-content="2"]');
}

const optionsPanel = (game: (typeof GAMES)[number]) =>
  parsed(m14PreviewAdapter(game)!.optionsRenderer!(m15cTestDraft(game)));

const shareOneSetup = (): boolean =>
  each(GAMES, game => {
    const { family, capabilities } = m14PreviewAdapter(game)!;
    // The capabilities are compared by identity: both games must use the very same object, and an
    // equal copy fails.
    return family === 'party' && capabilities === M15C_INDIVIDUAL_CAPABILITIES && has('button', optionsPanel(game));
  });

const playedAlone = (): boolean =>
  each(GAMES, game => {
    const can = m14PreviewAdapter(game)!.capabilities!;
    // Sides are the one thing that must be refused, so an adapter that supports everything fails
    // too.
    return (
      can.supportsIndividual && can.supportsSingleLeg && can.supportsLegs && can.supportsSets && !can.supportsTeams
    );
  });

function halfItVocabulary(): boolean {
  const panel = optionsPanel('party-half-it');
  const controls = ['[data-m15c-half-add="20"]', '[data-m15c-half-add="BWB"]', '[data-m15c-half-add-exact]'];
  // The panel must offer the controls, and the rules must accept a sequence made with them;
  // neither part shows the other.
  return controls.every(control => has(control, panel)) && m15cHalfValidation({ halfItSequence: SEQUENCE }).valid;
}

function launchesHalfIt(): boolean {
  const match = launchHalfIt();
  // The markup is made from the match itself, so the page need not be drawn for this check.
  return (
    same([match.playerIds, match.halfItSequence], [['A1', 'C1'], SEQUENCE]) && has(HALF_IT_SCORER, scorerMarkup(match))
  );
}

export function blankVisitHalves(): boolean {
  const match = launchHalfIt();
  const { A1, C1 } = challengeEngine(match).player;
  // The scores are set directly in the engine: an odd one, to show the rounding, and an even one.
  [A1!.score, C1!.score] = [15, 20];
  // Ending a turn without a dart halves the score, and the first call passes the turn on to C1. 15
  // becomes 7, not 7.5, and 20 becomes 10.
  withoutDrawing(() => [endChallengeTurnAction(match), endChallengeTurnAction(match)]);
  // The values come in the order in which the players were entered, A1 and then C1, so the
  // expected numbers must follow it.
  return same(
    Object.values(challengeEngine(match).player).map(({ score }) => score),
    [7, 10],
  );
}

function halfItPlaysLegs(): boolean {
  const match = launchHalfIt(firstToLegs(2));
  // The order matters, as each step plays on with the same match. The first check brings it into
  // the second leg, the scorer is looked at there, and the last one wins that leg and ends the
  // match.
  return (
    halfItLegResets(match) &&
    has(HALF_IT_SCORER, scorerMarkup(match)) &&
    endsWithSecondLeg(match) &&
    match.status === 'completed'
  );
}

/**
 * A game on the back nine starts at hole '10', and its order of throwing is that of the chosen
 * players.
 */
const onBackNine = (game: GolfGame) =>
  same([game.golfFormat, game.currentHoleKey, game.throwOrder], ['back9', '10', ['A1', 'C1']]);

function golfGoesOn(): boolean {
  const game = launchGolf('front9');
  const { finalHoleScore, holeInOne } = playHole(game, 'double');
  // The second golfer has to play the hole too, since the game goes on to hole 2 only when both
  // have finished. The result checked below is the first golfer's.
  playHole(game, 'outer');
  withoutDrawing(() => advanceGolfHole(game));
  return same([finalHoleScore, holeInOne, game.currentHoleKey], [1, true, '2']);
}

function golfPlaysLegs(): boolean {
  const game = launchGolf('front9', firstToLegs(2));
  // Goes through the same steps as Half It, but a finished Golf game has the status 'complete'
  // where a match has 'completed'.
  return golfLegResets(game) && draws(GOLF_SCORER) && endsWithSecondLeg(game) && game.status === 'complete';
}

/**
 * Expects an open setup at its last step and does not open one, so that it serves both for a first
 * start and for a second try after a failure.
 */
function startsOneGolf(): boolean {
  tap(START);
  const [game] = state.golfGames;
  // With no game the length already differs and the rest is not evaluated, which is why `game` may
  // be taken as present on the next line.
  return (
    same([state.golfGames.length, state.currentGolfId, state.ui.currentKind], [1, game?.id, 'golf']) &&
    onBackNine(game!) &&
    !has('#m14-setup-preview-root') &&
    count(`#main ${GOLF_SCORER}`) === 1
  );
}

function golfStarts(): boolean {
  openDraft(golfDraft('back9'), 5, true);
  return startsOneGolf();
}

const FAILURE = 'M1.5C-R1 forced Golf launch failure';

/**
 * Makes saving fail once in the middle of a launch, then checks that the game is taken back and
 * that the same setup can be started again.
 */
function golfStartRollsBack(): boolean {
  openDraft(golfDraft('back9'), 5, true);
  const { save } = ops;
  // The replacement puts the real save back before it throws, so just one call fails, and the
  // rollback and the second try can save as usual.
  ops.save = () => {
    ops.save = save;
    throw new Error(FAILURE);
  };
  tap(START);
  // Read straight after the failed tap, before the second one creates a game. The launch flag must
  // be down as well as the game gone.
  const takenBack = state.golfGames.length === 0 && !state.currentGolfId && !m14SetupUi.launchInProgress;
  // The message has to be looked for first, since a successful second start removes the setup that
  // shows it. The log is read last and so covers both taps: the failure is shown to the player and
  // not logged as an error.
  return (
    takenBack && textOf('#m14-setup-preview-root').includes(FAILURE) && startsOneGolf() && !platform.loggedErrors.length
  );
}

/**
 * The names containing "Golf production START" are also matched by a pattern in the Cricket
 * checks, so keep that wording when renaming them.
 */
export const halfItAndGolf = group(
  'M1.5C HALF-IT CUSTOM + GOLF MODERN MIGRATION',
  {
    'Half-It Custom and Golf route through one modern shared setup': shareOneSetup,
    'Both adapters enforce Individual Single Leg Legs and Sets only': playedAlone,
    'Half-It OPTIONS preserves the configurable rule vocabulary': halfItVocabulary,
    'Golf OPTIONS preserves Front 9 Back 9 and full course choices': () =>
      same(valuesOf('data-m15c-golf-format', optionsPanel('party-golf')).sort(), ['18', 'back9', 'front9']),
    'Production Party Continue enters modern OPTIONS for both games': () =>
      each(GAMES, game => continuesIntoOptions(game) && m14SetupUi.draft?.game === game),
    'Half-It launch keeps exact Player order sequence and modern scorer': launchesHalfIt,
    'Half-It blank visit keeps established floor-halving rule': blankVisitHalves,
    'Half-It First To 2 Legs resets only Leg-local state and returns modern scorer': halfItPlaysLegs,
    'Half-It 2 Sets 2 Legs per Set progresses leg set leg match': () => playsTwoSets(launchHalfIt(firstToSets(2, 2))),
    'Golf launch preserves course Player order and modern scorer': () =>
      onBackNine(launchGolf('back9')) && draws(GOLF_SCORER),
    'Golf normal hole progression and Double HIO calculation remain intact': golfGoesOn,
    'Golf First To 2 Legs preserves options and resets only Leg data': golfPlaysLegs,
    'Golf 2 Sets 2 Legs per Set progresses leg set leg match': () =>
      playsTwoSets(launchGolf('front9', firstToSets(2, 2))),
    'Golf production START action closes setup and enters exactly one modern scorer': golfStarts,
    'Golf production START rollback removes a post-create failure and permits retry': golfStartRollsBack,
    'M1.5A X01 Cricket and Mickey regression suite remains green': lifecycleHolds,
    'State 11 storage and M1.4G visual contract remain intact': storageAndLooksHold,
  },
  true,
);

/**
 * The list of games is a copy, so a caller who changes it does not alter the one the checks run
 * through.
 */
export const VqM15CHalfGolf = {
  milestone: 'M1.5C-half-it-golf-modern-migration',
  stateVersion: STATE_VERSION,
  migratedGames: [...GAMES],
  adapterFor: m14PreviewAdapter,
  buildConfig: m15cBuildIndividualLaunchConfig,
  launchConfig: m15cLaunchIndividual,
  runTests: standalone(halfItAndGolf),
};

function halfItControls(): boolean {
  launchHalfIt();
  // The texts and buttons are looked for after `draws` has rendered the app. Moving it further
  // down would have them searched for on a page not yet drawn.
  return (
    draws(HALF_IT_SCORER) &&
    has('#challenge-miss') &&
    has('#half-it-clear-all') &&
    textOf().includes('RECENT PROGRESSION')
  );
}

function golfControls(): boolean {
  launchGolf('front9');
  return draws(GOLF_SCORER) && has('[data-golf-dart="double"]') && textOf().includes('GOLF SCORECARD');
}

/**
 * The games are given as functions, so each is launched when its turn comes. Launching both
 * beforehand would set up the fixture for the second while the first is still to be played.
 */
const pauseAlike = (): boolean =>
  each([() => launchHalfIt(firstToLegs(2)), () => launchGolf('front9', firstToLegs(2))], start => {
    const game = start();
    winLeg(game);
    // Winning the leg changes the record alone, so the app must be drawn before the button for the
    // next leg is there to tap.
    ops.renderApp();
    tap('[data-hf-next-leg]');
    // Half It and Golf keep different records, but both count their legs in the engine, so one
    // check does for both.
    return game.engine?.legNumber === 2;
  });

export const halfItAndGolfScorers = group('Scorers of Half It and Golf', {
  'Half-It Custom scorer uses shared modern shell and native controls': halfItControls,
  'Golf scorer uses shared modern shell and preserves board controls': golfControls,
  'Half-It and Golf paused states use one shared NEXT LEG transition': pauseAlike,
});
