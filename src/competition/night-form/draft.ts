/** What has been entered on the form of a new night. It lasts until the page is entered again. */

import { today } from '../../core/clock';
import { oneOf } from '../../core/json';
import { remembered } from '../../core/memory';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { NightRecord, StagePlan } from '../../data/records';
import { leagueById } from '../../domain/leagues';
import { chosenOptions } from '../../domain/nights/options';
import { attemptStart } from '../../domain/open-play';
import { draftedPlayers } from '../../domain/players/drafts';
import { eligiblePlayers } from '../../domain/players/roster';
import { forgetHalfItDrafts, halfItChoice } from '../../games/challenge/half-it/builder';
import { ui657Ensure } from '../../setup/wizard/state';
import { type Entry, enter, newStageDraft, type StageDraft } from './stage-draft';
import { optionName, planFromEntries, textOf } from './stage-options';

export const FORM_ID = 'new-night-form';

const blankForm = () => ({
  begun: false,
  /** A league that is chosen here must not lead to that league's own setup before the page is left. */
  stays: false,
  ...chosenOptions({ boardCount: 2 }),
  nightType: 'league',
  leagueId: '',
  date: today(),
  stageCount: 3,
  newPlayer: '',
  playerError: '',
  error: '',
  /** By stage number; `stageDraft` makes what is missing. */
  stages: {} as Record<number, StageDraft>,
});

export const nightForm = remembered(blankForm);

draftedPlayers.push(() => Object.values(nightForm.stages).flatMap(({ players }) => players));

export function beginNightForm(): void {
  const { newNightType, newNightLeague, statsLeague } = state.ui;
  Object.assign(nightForm, blankForm(), {
    begun: true,
    nightType: oneOf(newNightType, ['standalone', 'practice'], 'league'),
    leagueId: (leagueById(newNightLeague) ?? leagueById(statsLeague) ?? state.leagues[0])?.id ?? '',
  });
  forgetHalfItDrafts();
}

const FIRST_GAMES = ['301:3', 'cricket:1', 'golf'];

export function stageDraft(number: number): StageDraft {
  nightForm.stages[number] ??= newStageDraft(FIRST_GAMES[number - 1] ?? '501:1');
  return nightForm.stages[number];
}

export function enterForStage(number: number, control: string, value: Entry): void {
  const draft = stageDraft(number);
  enter(draft, optionName(control), value);
  // The total of a visit does not tell which dart has opened.
  if (textOf(draft, 'in') !== 'straight') enter(draft, 'input', 'dart');
}

/** The details, one page for each stage, and the review. */
export const lastNightStep = (): number => nightForm.stageCount + 2;
export const nightStep = (): number => Math.min(ui657Ensure().nightStep, lastNightStep());
export const showsStage = (number: number): boolean => number <= nightForm.stageCount && nightStep() === number + 1;

function stagePlan(number: number): StagePlan {
  const draft = stageDraft(number);
  // Shared data may have taken somebody off the roster meanwhile.
  const players = draft.players.filter(id => eligiblePlayers().some(player => player.id === id));
  return planFromEntries({ ...draft, players }, number, halfItChoice(`stage-${number}`));
}

/** Makes the night and shows it, or changes nothing and throws what the user has to change. */
export function createNightFromForm(): NightRecord {
  const { date, stageCount } = nightForm;
  const plans = Array.from({ length: stageCount }, (_, place) => stagePlan(place + 1));
  return attemptStart(() => {
    forgetHalfItDrafts();
    return ops.startNight(date, plans, nightForm);
  });
}
