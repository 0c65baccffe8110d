/** A league night is prepared: its players, then its stages, each in the setup of casual games. */

import { m15dR3DraftFromPlan, m15dR3PlanFromDraft } from '../../competition/night-setup/conversion';
import { m15dR3Generate } from '../../competition/night-setup/generate';
import { m15dR3StageStatus } from '../../competition/night-setup/readiness';
import { m15dR3Ui } from '../../competition/night-setup/state';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { MatchRecord } from '../../data/records';
import { SINGLE_LEG } from '../../domain/match-format';
import { m15bRenderTargetOptions } from '../../games/cricket/setup/step';
import { m14RenderX01Options } from '../../games/x01/setup/step';
import { m14PreviewAdapter } from '../../setup/adapters';
import { m14GameCatalog } from '../../setup/catalogue';
import { m14EnsureSetupDraft, type SetupDraft } from '../../setup/draft/draft';
import { M15D_R3_ALLOWED_GAMES } from '../../setup/stage-policy';
import { m14RenderGameStep } from '../../setup/steps/game';
import { m14RenderModeStep } from '../../setup/steps/mode';
import { m14RenderPlayersStep } from '../../setup/steps/players';
import { m14RenderTurnOrderStep } from '../../setup/steps/turn-order';
import { firstToLegs, firstToSets } from '../fixtures/formats';
import { find, has, parsed, tap, textOf, textsOf, valuesOf } from '../fixtures/hands';
import { START, sidesOf } from '../fixtures/open-draft';
import { each, same, versionIsCurrent, withoutDrawing } from '../fixtures/records';
import { hasX01Scorer, targetScorerKey } from '../fixtures/scorer-markup';
import {
  m15dR3TestDraft,
  m15dR4TeamDraft,
  openStage,
  planStages,
  STAGE_LEAGUE,
  useStageFixture,
} from '../fixtures/stages';
import { allOf, allPass, type Check, group } from '../runner';
import { FAMILIES } from '../setup/family-looks';
import { sidesFollowControls } from '../setup/turn-order';
import { CRICKET_GAMES, isGame, smallerSideStarts } from './cricket';
import { backAtNight, leagueMatches, offersAnother } from './league-matches';
import { winLeg, winLegAndGoOn } from './legs';

/**
 * Prepares a league night from its players and stages, and checks each part of the way to a match
 * that is played and done. A draft becomes the plan of a stage, the plans become a night, and its
 * first match is started and won by the helpers for legs. Along the way the checks see that the
 * steps of a stage are the same as in casual games, and that nothing is recorded before the night
 * is generated. All of it goes through the shared state and `m15dR3Ui`, so each check has to set
 * up its own fixture before it reads anything.
 */
const noRecords = () => state.nights.length + state.golfGames.length === 0;
/**
 * Works the status out at each call, so a change made to the stage in between is seen. It needs a
 * first stage to exist.
 */
const firstStatus = () => m15dR3StageStatus(m15dR3Ui.stages[0]!);
const x01Stage = () => m15dR3TestDraft('x01-501');

function showNightSetup(pool: string[] = []): void {
  useStageFixture(pool);
  ops.renderApp();
}

/** Generates the night of these stages, and starts its first match. */
function firstMatch(...drafts: SetupDraft[]): MatchRecord {
  planStages(...drafts);
  return withoutDrawing(() => {
    const night = m15dR3Generate();
    // A refusal is answered with false and a reason in the shared setup state. Throwing that
    // reason names the real cause, where reading `matches` from false would only give a type
    // error.
    if (!night) throw new Error(m15dR3Ui.error);
    ops.startMatch(night, night.matches[0]!);
    return night.matches[0]!;
  });
}

function twoSections(): boolean {
  showNightSetup();
  return (
    same(textsOf('.m15d-r4-tab-label'), ['PLAYERS', 'STAGES']) &&
    textOf('.m15d-r4-tab-count') === '3' &&
    has('[data-m15d-r3-panel="players"]') &&
    !has('#new-night-form')
  );
}

function generateWaits(): boolean {
  planStages(x01Stage());
  // Two stages are asked for and only one is planned, so the second is incomplete. The refusal is
  // tested twice, at the button and in the function itself, because a disabled button does not
  // stop a direct call.
  Object.assign(m15dR3Ui, { stageCount: 2, step: 'stages' });
  ops.renderApp();
  return has('[data-m15d-r3-generate]:disabled') && m15dR3Generate() === false && noRecords();
}

/** The step of an open stage shows what the renderer of the casual setup gives for its draft. */
const drawnBy =
  (render: (draft: SetupDraft) => string, step: number, game = 'x01-501'): Check =>
  () => {
    // The stage is opened first, since the draft rendered for comparison is the one that the
    // opening puts in place. The step number has to belong to the renderer: with another number
    // the page would show a different panel.
    openStage(m15dR3TestDraft(game), step);
    const wanted = parsed(render(m14EnsureSetupDraft())).firstElementChild;
    // `isEqualNode` compares tags, attributes and text through the whole panel, but not the
    // handlers bound to it.
    return wanted?.isEqualNode(find('[data-m14-step-content] > .m14-panel'));
  };

const gameStepShared = drawnBy(m14RenderGameStep, 1);
const laterStepsShared = allOf(
  drawnBy(m14RenderModeStep, 3),
  drawnBy(m14RenderPlayersStep, 4),
  drawnBy(m14RenderTurnOrderStep, 5),
);
/**
 * Leaves out step 2, whose renderer depends on the game; the group below checks it for X01 and for
 * Tactics.
 */
export const stageStepsShared = allOf(gameStepShared, laterStepsShared);

function opensSharedSetup(): boolean {
  showNightSetup(['A1', 'C1']);
  // The first tap leads from the players to the stages, where the button to edit stage 1 is found.
  // Taken the other way round, the taps would not follow the path of a person.
  tap('[data-m15d-r3-next]', '[data-m15d-r3-edit-stage="1"]');
  const shell = '#m14-setup-preview-root [data-m14-setup-shell][data-m15d-r3-league-stage="true"]';
  return has(`${shell} [data-m14-step="1"]`) && textOf(shell).includes(STAGE_LEAGUE.name) && noRecords();
}

function offersLeagueGames(): boolean {
  openStage(x01Stage(), 1);
  // Asked for while a stage is open, so it is the catalogue as a league stage gets it. The three
  // named games guard against a list that is too short as well as too long: Tactics and golf must
  // be in it, and the practice game must not.
  const games = m14GameCatalog().map(({ id }) => id);
  return (
    each(games, game => M15D_R3_ALLOWED_GAMES.includes(game)) &&
    same(
      ['cricket-tactics', 'party-golf', 'practice-100'].map(game => games.includes(game)),
      [true, true, false],
    )
  );
}

function familiesInColour(): boolean {
  openStage(x01Stage(), 1);
  const tab = find('[data-m14-family-selector-item][data-vq-family="x01"]');
  // The colour is read as the browser computes it, so the style sheet is tested along with the
  // markup. A family without a game for leagues must have no tab at all.
  return (
    getComputedStyle(tab).borderTopColor === FAMILIES.x01.colour && !has('[data-m14-family-selector-item="practice"]')
  );
}

/** SAVE STAGE gives the slot a plan with these fields, and starts nothing. */
function saves(draft: SetupDraft, fields: object): boolean {
  // Step 5 is the last one, where the button that starts a casual game saves the stage instead.
  openStage(draft, 5);
  tap(START);
  const { plan } = m15dR3Ui.stages[0]!;
  // Laying the fields over the plan must change nothing. If the plan says 'cricket' and the fields
  // say '501', the merged object differs and the check fails, while fields of the plan that are
  // not named here are left free.
  return plan !== null && same({ ...plan, ...fields }, plan) && noRecords() && !has('#m14-setup-preview-root');
}

function editKeepsTargets(): boolean {
  const draft = m15dR3TestDraft('cricket-random');
  const [first] = planStages(draft);
  // The targets are drawn at random, so turning the draft into a plan again could give others.
  // Handing over the earlier plan as the third argument is what keeps the seven that it had.
  return first?.targets?.length === 7 && same(m15dR3PlanFromDraft(draft, 1, first).targets, first.targets);
}

function generatesOnce(): boolean {
  planStages(x01Stage(), m15dR3TestDraft('cricket-standard'));
  m15dR3Ui.step = 'stages';
  ops.renderApp();
  tap('[data-m15d-r3-generate]');
  // The tap has already generated the night, so this second call must not add another. One night
  // with two plans has to be the result of both.
  m15dR3Generate();
  const plans = state.nights[0]?.stagePlans;
  return same([state.nights.length, plans?.length, plans?.[0]?.participantIds], [1, 2, ['A1', 'C1']]);
}

/**
 * The check on QA-046 and QA-048 runs only the two league checks whose names begin so, and not
 * that whole group. In the check of the search field, `+` asks for the button to be its very next
 * neighbour.
 */
export const nightSetup = group('Setup of a league night', {
  'League shell owns Night Players and Stages only': twoSections,
  'Add Player is beside Night Player search': () => {
    showNightSetup();
    return has('#m15d-r3-player-search + [data-m15d-r3-add-player]');
  },
  'Zero-player Stage is incomplete immediately': () => {
    useStageFixture();
    return same(firstStatus(), { ready: false, label: 'INCOMPLETE', detail: 'CHOOSE GAME' });
  },
  'Generate stays disabled while any Stage is incomplete': generateWaits,
  'Stage GAME owner is the Casual shared renderer': gameStepShared,
  'Stage OPTIONS owners are the Casual X01 and Target renderers': allOf(
    drawnBy(m14RenderX01Options, 2),
    drawnBy(m15bRenderTargetOptions, 2, 'cricket-tactics'),
  ),
  'Stage MODE PLAYERS TURN ORDER owners are shared': laterStepsShared,
  'Opening Stage mounts the shared M14 shell without creating a game': opensSharedSetup,
  'League Stage game catalog uses supported existing League types only': offersLeagueGames,
  'League Stage family selector keeps shared family accent ownership': familiesInColour,
  'Night pool constrains the shared Stage Player source': () => {
    openStage(x01Stage(), 4);
    return same(valuesOf('data-m14-player-id'), ['A1', 'C1']);
  },
  'X01 Stage saves format and participants without creating Casual record': () =>
    saves(m15dR3TestDraft('x01-501', firstToLegs(2)), {
      type: '501',
      matchFormat: firstToLegs(2),
      participantIds: ['A1', 'C1'],
    }),
  'Cricket No Score Stage preserves canonical scoringMode and Sets': () =>
    saves(m15dR3TestDraft('cricket-standard', firstToSets(2, 2), 'no-score'), {
      type: 'cricket',
      scoringMode: false,
      matchFormat: firstToSets(2, 2),
    }),
  'Random Cricket editing retains generated targets': editKeepsTargets,
  'Multi-stage League Night generates exactly once': generatesOnce,
  'Generated X01 League Match launches modern X01 scorer': () => hasX01Scorer(firstMatch(x01Stage())),
  'Generated Cricket League Match launches modern Target scorer': () =>
    targetScorerKey(firstMatch(m15dR3TestDraft('cricket-standard'))) === 'cricket-standard',
  'QA-046 and QA-048 equivalent League lifecycle remains green': allPass(leagueMatches, /^QA-04[68]/),
  'State version remains 11': versionIsCurrent,
});

function offersUnevenSides(): boolean {
  openStage(m15dR4TeamDraft(), 3);
  // The abilities of X01 are asked for with the stage open, because what a league stage offers may
  // differ from other uses of the adapter.
  const { teamCount, supportsUnevenSides } = m14PreviewAdapter('x01-501')!.capabilities!.participant;
  return teamCount === 2 && supportsUnevenSides && has('[data-m14-participant-mode="teams"][aria-pressed="true"]');
}

function stageSidesFollowControls(): boolean {
  // The sides are laid over a draft for single players, and two on each side leave someone to move
  // and to reorder.
  openStage({ ...x01Stage(), ...sidesOf('A1 A2 | C1 C2') }, 5);
  return sidesFollowControls();
}

/** The plan keeps the order of the setup; only its throws begin with the starting side. */
function savesSides(): boolean {
  // Has to run first: it opens the stage and saves it, and the plan read in the next line exists
  // only from then on.
  const saved = saves(m15dR4TeamDraft(), { playMode: 'teams', participantIds: ['A1', 'A2', 'C1'] });
  const { sides, startingSideKey, turnOrder } = m15dR3Ui.stages[0]!.plan!.teamSetup!;
  return (
    saved &&
    same(
      [sides.map(side => side.playerIds), startingSideKey, turnOrder?.[0]?.playerId],
      [[['A1', 'A2'], ['C1']], 'B', 'C1'],
    )
  );
}

function reloadsDraft(): boolean {
  const draft = m15dR4TeamDraft('x01-501', firstToSets(2, 2));
  // The way from draft to plan and back must lose nothing. Two sets of two legs put both numbers
  // of the format to the test, and the uneven sides bring in the starting side.
  return same(m15dR3DraftFromPlan(planStages(draft)[0]!), draft);
}

function emptySideIsIncomplete(): boolean {
  // Empties the second side after planning, in the very plan that the setup holds. The status has
  // to notice this by itself, as nothing is saved or drawn in between.
  planStages(m15dR4TeamDraft())[0]!.teamSetup!.sides[1]!.playerIds = [];
  return !firstStatus().ready && firstStatus().detail === 'ASSIGN BOTH TEAMS';
}

/**
 * In the match the starting side stands first, unlike in the plan: A1, A2, C1 with side B to begin
 * becomes C1, A1, A2, and `sides[0]` is Bravo. Code that takes the first side for side A would be
 * wrong here.
 */
function generatesTeamMatch(): boolean {
  const match = firstMatch(m15dR4TeamDraft());
  return (
    smallerSideStarts(match) &&
    same(
      [state.nights[0]?.matches.length, match.sides?.[0]?.displayName, match.playerIds],
      [1, 'Bravo', ['C1', 'A1', 'A2']],
    ) &&
    match.engine?.teamMode === true &&
    hasX01Scorer(match)
  );
}

function goesOnAfter(phase: string, match: MatchRecord, counter: 'legNumber' | 'setNumber'): boolean {
  // The phase is the one at the moment of the win; by the next line the advance has been made, so
  // the engine must be 'active' again with its counter at 2.
  const paused = winLegAndGoOn(match) === phase;
  return paused && same([match.status, match.engine?.phase, match.engine?.[counter]], ['in-progress', 'active', 2]);
}

function sidesPlay(game: string, scoring: string, format = SINGLE_LEG): boolean {
  const match = firstMatch(m15dR4TeamDraft(game, format, scoring));
  // The catalogue has separate ids for Mickey with and without scoring, but the scorer knows a
  // single key. The ids of the cricket games serve as their keys unchanged.
  const key = game === 'mickey-1' ? 'mickey' : game;
  return (
    match.engine?.teamMode === true && isGame(match, key, { playMode: 'teams', scoringMode: scoring === 'scoring' })
  );
}

function playersStayPlayers(): boolean {
  const match = firstMatch(x01Stage());
  const { stagePlans, matches } = state.nights[0]!;
  // A match between single players need not carry a mode at all, so the test is that it is not
  // 'teams'. The plan, on the other hand, must say 'individual'.
  return stagePlans?.[0]?.playMode === 'individual' && matches.length === 1 && match.playMode !== 'teams';
}

function returnsOnce(game: string): boolean {
  // The second stage supplies the match that is still to be played once the first is done; without
  // it `offersAnother` could not hold.
  const match = firstMatch(m15dR4TeamDraft(game, firstToLegs(2)), m15dR3TestDraft('cricket-standard'));
  const paused = goesOnAfter('leg-complete', match, 'legNumber');
  winLeg(match);
  // The win must be credited to the side, the match must stand in the night only once, and the
  // next one must be open. The pause is part of the result too, since a match that ended after one
  // leg would otherwise pass.
  return (
    paused &&
    backAtNight(match) &&
    match.winnerSideId === match.sides?.[0]?.id &&
    state.nights[0]!.matches.filter(({ id }) => id === match.id).length === 1 &&
    offersAnother(match)
  );
}

/**
 * Some names stand for the same function, so one fault can show up under several of them. Such a
 * function runs afresh for each name and builds its own stage, so no check leans on the result of
 * another. For the cricket variants `map` makes one check per game, and each starts its match only
 * when it is called.
 */
export const teamStages = group('Stages of two sides', {
  'Outer navigation labels are stable PLAYERS and STAGES': twoSections,
  'Shared X01 Teams capability is restored only inside League Stage context': offersUnevenSides,
  'Shared Team Player assignment and Balance Teams owners remain the Casual functions': stageSidesFollowControls,
  'X01 unequal Team Stage saves with starting side and derived order': savesSides,
  'Team Stage reloads into the same shared setup shape': reloadsDraft,
  'Valid Team Stage is READY': () => planStages(m15dR4TeamDraft()) && firstStatus().ready,
  'Empty Team side is INCOMPLETE before Generate': emptySideIsIncomplete,
  'Generated X01 Team Match preserves sides players and starting side': generatesTeamMatch,
  'Generated X01 Team Match launches existing scorer with shared order': generatesTeamMatch,
  'X01 Team Legs progress through existing M1.5A lifecycle': () =>
    goesOnAfter('leg-complete', firstMatch(m15dR4TeamDraft('x01-501', firstToLegs(2))), 'legNumber'),
  'X01 Team Sets progress through existing M1.5A lifecycle': () =>
    goesOnAfter('set-complete', firstMatch(m15dR4TeamDraft('x01-501', firstToSets(2))), 'setNumber'),
  'Cricket Team Stage preserves scoring mode and launches shared Target scorer': () =>
    sidesPlay('cricket-standard', 'no-score', firstToLegs(2)),
  'Mickey Team Stage uses existing shared Target scorer': () => sidesPlay('mickey-1', 'scoring'),
  'Individual League Stage remains unchanged': playersStayPlayers,
  'Shared Team assignment markup exposes move reorder Balance and Throw First controls': stageSidesFollowControls,
  'Balance Teams and Throw First work through existing shared owners': stageSidesFollowControls,
  'Team Stage SAVE STAGE persists without creating Casual records': savesSides,
  'All supported Cricket-family Team Stage variants generate existing Team Target matches': allOf(
    ...CRICKET_GAMES.map(game => () => sidesPlay(game, 'no-score')),
  ),
  'Completed X01 Team League Match returns once and next Match remains available': () => returnsOnce('x01-501'),
  'Completed Cricket Team League Match returns through existing lifecycle': () => returnsOnce('cricket-standard'),
  'State remains 11 and storage key unchanged': versionIsCurrent,
});
