/** The stage cards of the New Night form, and the games that their plans make. */
import { createNightFromForm, nightForm, stageDraft } from '../../competition/night-form/draft';
import { fieldsOf } from '../../core/json';
import { ops } from '../../core/operations';
import type { PlayerId } from '../../data/records';
import { stageConfig } from '../../domain/nights/stages/config';
import { stagePlanMatches } from '../../domain/nights/stages/matches';
import { nightById } from '../../domain/open-play';
import { chooseStageGame, showStageCard } from '../fixtures/forms';
import { fill, find, has, tap } from '../fixtures/hands';
import { m15dPlan, m15dStartTestNight, useLeagueFixture } from '../fixtures/league';
import { stopDrawing } from '../fixtures/play';
import { addPlayers, each, reload, same } from '../fixtures/records';
import { allShown, displayed } from '../layout/measures';
import { onScreen } from '../layout/promises';
import { group, once } from '../runner';
import { PRACTICE_ROUTINES } from './games/practice';
import { x01Stage } from './games/x01';

/**
 * Expects a list with exactly one entry, so a plan that yields no match, or one for every pair,
 * fails. The ids are compared in the order given, and the whole group has to sit in that single
 * match.
 */
const makesOneGame = (choice: string, playerIds: PlayerId[], category: string) => () => {
  const matches = stagePlanMatches(stageConfig(choice, addPlayers(...playerIds), 1));
  return same(
    matches.map(match => [match.challengeGame, match.challengeCategory, match.playerIds]),
    [[choice, category, playerIds]],
  );
};

/**
 * Makes one check per routine, so a drill added to PRACTICE_ROUTINES is covered without an edit
 * here. The bulls drill is planned for one player, the others for two.
 */
export const practiceStages = group(
  'Match Night Practice',
  Object.fromEntries(
    PRACTICE_ROUTINES.map(choice => [
      `${choice} creates one stage game`,
      makesOneGame(choice, choice === 'practice-bulls' ? ['A1'] : ['A1', 'C1'], 'practice'),
    ]),
  ),
);

export const stageChoices = group('QA v3.1', {
  'Party stage creates one group game': makesOneGame('party-shanghai', ['A1', 'A2', 'C1'], 'party'),
  'Match Night stage browser has four categories': onScreen(x01Stage, page =>
    same(
      allShown('[data-stage-category]', page).map(tab => tab.dataset.stageCategoryValue),
      ['x01', 'cricket', 'practice', 'party'],
    ),
  ),
  'Future-stage editor lists Practice games': () => {
    useLeagueFixture();
    stopDrawing();
    // The night has two plans with different games, so the ticked option shows whether the editor
    // opened on the second plan and not on the first.
    const night = m15dStartTestNight([
      m15dPlan('501:1'),
      m15dPlan('practice-bulls', undefined, undefined, undefined, 2),
    ]);
    ops.stageEditorModal(night, 2);
    return (
      each(PRACTICE_ROUTINES, game => has(`#modal-root option[value="${game}"]`)) &&
      has('#modal-root option[value="practice-bulls"]:checked')
    );
  },
});

/** What is entered on the panel of a drill, and what its plan then holds. */
const DRILL_ENTRIES: Record<string, [control: string, entry: string | boolean, field: string, planned: unknown][]> = {
  'practice-around-clock': [
    ['atc-order', 'random', 'atcOrder', 'random'],
    ['atc-mode', 'treble', 'atcMode', 'treble'],
    ['atc-hits', '3', 'atcHits', 3],
    ['atc-continue-ui', true, 'atcContinueAll', true],
  ],
  'practice-nine-dart-out': [
    ['start', '81', 'practiceStart', 81],
    ['fallback', 'previous', 'nineFallback', 'previous'],
  ],
  'practice-99-at': [
    ['target', '17', 'practiceTarget', '17'],
    ['section', 'double', 'practiceSection', 'double'],
  ],
  'practice-bobs-27': [
    ['bobs', '20', 'bobsIncludeBull', false],
    ['bobs-negative-ui', false, 'bobsAllowNegative', false],
  ],
  'practice-random-checkout': [['out', 'master', 'practiceOutMode', 'master']],
  'practice-cricket-countup': [['cricket-low', '13', 'practiceCricketLow', 13]],
  'practice-countup': [['rounds', '15', 'maxRounds', 15]],
  'practice-bulls': [['bull-goal', '20', 'bullGoal', 20]],
  'practice-20s': [
    ['accuracy-target', '19', 'accuracyTarget', 19],
    ['accuracy-goal', '20', 'accuracyGoal', 20],
    ['accuracy-penalty-ui', true, 'accuracyPenalty', true],
  ],
};

/**
 * Controls come in several forms, and the table does not say which; the form is found by looking
 * at the panel as it stands. An option button is preferred, then a goal slider, then a plain field
 * with the id.
 */
function enterOption(panel: string, id: string, entry: string | boolean): void {
  const [button, slider] = [
    `${panel} [data-option-control="${id}"][data-option-value="${entry}"]`,
    `${panel} [data-goal-slider="${id}"]`,
  ];
  // A boolean entry means a single tap, whatever its value. It states what the switch should hold
  // afterwards, so the entry depends on the default: false for bobs-negative-ui works only if the
  // switch starts out on.
  if (typeof entry === 'boolean') tap(`${panel} #${id}`);
  else if (has(button)) tap(button);
  else fill(has(slider) ? slider : `${panel} #${id}`, entry);
}

/** Every drill is chosen on the first card and given its entries; each plan is stored in a night and loaded again. */
function plannedDrills() {
  showStageCard();
  stageDraft(1).players = addPlayers('A1', 'A2', 'C1');
  // With one stage, each night's first plan is the drill that was just entered.
  nightForm.stageCount = 1;
  stopDrawing();
  const walked = PRACTICE_ROUTINES.map(game => {
    const panel = `[data-stage-option="1:${game}"]`;
    chooseStageGame(game);
    // Read while this drill's panel is the chosen one and before any entry is made, because the
    // same card moves on to the next drill.
    const seen = {
      shown: displayed(find(panel)),
      goal: has(`${panel} [data-vq-goal-control][data-goal-max="100"]`),
    };
    // A drill without entries in the table keeps its defaults and is later judged by its game and
    // number alone.
    for (const [control, entry] of DRILL_ENTRIES[game] ?? []) enterOption(panel, `stage-1-practice-${control}`, entry);
    // Only the id is carried forward, so that the plan must be found again in the reloaded data.
    return { game, ...seen, nightId: createNightFromForm().id };
  });
  reload();
  return walked.map(drill => {
    const plan = nightById(drill.nightId)!.stagePlans![0]!;
    const entries = DRILL_ENTRIES[drill.game] ?? [];
    // The comparison is strict, so the type counts as well as the value: hits entered as "3" must
    // be stored as the number 3, while practiceTarget stays the string "17".
    const kept =
      plan.challengeGame === drill.game &&
      plan.number === 1 &&
      entries.every(([, , field, planned]) => fieldsOf(plan)[field] === planned);
    return { ...drill, kept };
  });
}

/**
 * The game must be one of PRACTICE_ROUTINES; for another name find gives undefined, and reading
 * kept from it throws.
 */
const drill = (game: string) => once(plannedDrills).find(planned => planned.game === game)!;

export const showsEveryDrillPanel = (): boolean => each(once(plannedDrills), planned => planned.shown);
/**
 * Covers the four entries for this drill: order, mode, hits and the continue switch.
 */
export const keepsDrillOptions = (): boolean => drill('practice-around-clock').kept;
export const takesEveryDrill = (): boolean => each(once(plannedDrills), planned => planned.kept);
/**
 * Both drills must show a goal control with a maximum of 100 and also keep the goal of 20 entered
 * for them.
 */
export const stagesShareGoalControl = (): boolean =>
  each(['practice-bulls', 'practice-20s'].map(drill), ({ goal, kept }) => goal && kept);
