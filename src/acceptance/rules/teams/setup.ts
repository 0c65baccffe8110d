/** How two sides are put together before a game. */

import { today } from '../../../core/clock';
import { $$ } from '../../../core/dom';
import { state } from '../../../data/document';
import type { PlayerId } from '../../../data/records';
import { modalOpen } from '../../../page/dialog';
import { m14EnsureSetupDraft } from '../../../setup/draft/draft';
import { t641StartTeamX01 } from '../../../setup/wizard/sides/launch';
import { hfRosters, hfTeamValid, storeRosters } from '../../../setup/wizard/sides/rosters';
import { t65ChoiceTeamCapable } from '../../../setup/wizard/state';
import { PICKER_NEXT, showPickerStep } from '../../fixtures/forms';
import { fill, find, has, parsed, tap, textOf, textsOf, valuesOf } from '../../fixtures/hands';
import { stopDrawing } from '../../fixtures/play';
import { published } from '../../fixtures/published';
import { addPlayers, each, refuses, same } from '../../fixtures/records';
import { showSetup } from '../../fixtures/setup';
import { FOUR, t64Players, turnOrderOf } from '../../fixtures/sides';
import { lacking, offering, onScreen, pickerScreen, saying } from '../../layout/promises';
import { setupScreen } from '../../layout/screens';
import type { Check } from '../../runner';
import { once } from '../../runner';

const PAIRS = [FOUR.slice(0, 2), FOUR.slice(2)];
const showSides = (sides = PAIRS): void => showPickerStep(4, { sides });

/**
 * The prefix up to the bar picks out the places of one side, in page order. An empty place reads
 * as an empty string.
 */
const slotsOf = (side: number) => $$<HTMLSelectElement>(`[data-hf-team-slot^="${side}|"]`).map(slot => slot.value);
const slot = (side: number, place: number) => `[data-hf-team-slot="${side}|${place}"]`;
const resize = (side: number, by: number) => tap(`[data-ui6523-team-size-delta="${side}|${by}"]`);
const shownSizes = () => textsOf('.side-size output').map(Number);
const mayGoOn = () => has(`${PICKER_NEXT}:enabled`);

const modeStep = setupScreen('x01-501', 3);
const mode = (name: string) => `[data-m14-participant-mode="${name}"]`;

/** X01 takes its play mode in the shared setup. */
export const showsPlayMode = onScreen(modeStep, offering(mode('individual'), mode('teams')), saying('MODE'));
export const individualByDefault = onScreen(modeStep, offering(`${mode('individual')}[aria-pressed="true"]`));

/**
 * A disabled button ends the check before the tap. After the tap the setup draft must hold the
 * teams mode and the button must carry its label.
 */
export function teamsCanBeChosen(gameId = 'x01-501'): boolean {
  showSetup(gameId, 3);
  if (!has(`${mode('teams')}:enabled`)) return false;
  tap(mode('teams'));
  return m14EnsureSetupDraft().mode === 'teams' && textOf(mode('teams')).includes('TEAMS / DOUBLES');
}

export const teamsForAllButGolf = (): boolean =>
  once(() => teamsCanBeChosen('cricket-standard')) &&
  !teamsCanBeChosen('party-golf') &&
  !t65ChoiceTeamCapable('party-golf');

export const playersHaveNoTeamSetup = onScreen(
  pickerScreen(4),
  offering('#t641-individual-player-step label:has([data-casual-player])'),
  lacking('#t641-team-setup, .side-size'),
);

export const showsBothTeams = onScreen(
  pickerScreen(4, 'teams'),
  saying('TEAM 1', 'TEAM 2'),
  offering(slot(0, 0), slot(1, 0)),
);

/**
 * hfTeamValid takes no arguments, so players, rosters and sizes go into the shared state first.
 * With sizes 2 and 2, A1 A2 against C1 leaves one place empty and fails; with 2 and 1 the same
 * rosters pass.
 */
function areValid(rosters: PlayerId[][], sizes: number[]): boolean {
  state.players = t64Players();
  storeRosters(rosters);
  Object.assign(state.ui, { ui654TeamSizes: sizes, ui6521TeamSizeTouched: [true, true] });
  return hfTeamValid();
}

/** Any sizes will do, but every place must be filled. */
export const needsEveryPlace = (): boolean =>
  !areValid([['A1', 'A2'], ['C1']], [2, 2]) && areValid([['A1', 'A2'], ['C1']], [2, 1]);

/**
 * The plain pairs must pass at the same sizes first. That way the refusal comes from A1 standing
 * on both sides, not from a missing place.
 */
export const refusesOnePlayerTwice = (): boolean =>
  areValid(PAIRS, [2, 2]) &&
  !areValid(
    [
      ['A1', 'A2'],
      ['A1', 'C2'],
    ],
    [2, 2],
  );

/** Who can be put into a slot, before and after guests are included. */
function offeredInSlots(): string[][] {
  state.players = t64Players();
  showSides();
  const offered = () => valuesOf('value', find(slot(0, 0)));
  const before = offered();
  tap('#t641-include-guests');
  return [before, offered()];
}

export const offersGuestsOnRequest = (): boolean =>
  same(
    once(offeredInSlots).map(ids => ids.includes('G1')),
    [false, true],
  );
/**
 * A1 has to be in both lists, which keeps an empty list from passing for one without Z1.
 */
export const neverOffersArchived = (): boolean =>
  each(once(offeredInSlots), ids => ids.includes('A1') && !ids.includes('Z1'));

export function clearsAndMovesPlayer(): boolean {
  showSides();
  fill(slot(0, 1), '');
  // Read before A2 is put on the other side, since that step changes the rosters again. The
  // emptied place must also block the way on.
  const cleared = same(slotsOf(0), ['A1', '']) && !mayGoOn();
  fill(slot(1, 1), 'A2');
  return cleared && same(hfRosters(), [['A1'], ['C1', 'A2']]);
}

export function reordersTeammates(): boolean {
  showPickerStep(5, { sides: PAIRS });
  tap('[data-ui653-move="-1"][data-player="A2"]');
  return same(hfRosters(), [
    ['A2', 'A1'],
    ['C1', 'C2'],
  ]);
}

export function startsAsPreviewed(): boolean {
  showSides();
  const previewed = textOf('.side-review').includes('A1 → C1 → A2 → C2');
  stopDrawing();
  return previewed && turnOrderOf(t641StartTeamX01(today(), 'x01-501')) === 'A1 C1 A2 C2';
}

export function refusesStartWithGap(): boolean {
  // areValid leaves its rosters and sizes in the state, so the start below meets the same gap: two
  // places on the first side, but just A1.
  const valid = areValid([['A1'], ['C1', 'C2']], [2, 2]);
  return !valid && refuses(() => t641StartTeamX01(today(), 'x01-501'), 'Players for both Teams');
}

/** Of six players, five can stand on one side and no fewer than one. */
export function sizeFollowsRoster(): boolean {
  state.players.length = 0;
  addPlayers('A3', 'C3');
  showSides([['A1', 'A2', 'A3', 'C2'], ['C1']]);
  resize(0, 1);
  // With six players, sizes 5 and 1 use everyone up, so the first side cannot grow, and the second
  // is at its least. The slider's top follows the same sum: 6 minus the 1 left for the other side
  // is 5.
  const ends = ['0|1', '1|-1'].every(step => has(`[data-ui6523-team-size-delta="${step}"]:disabled`));
  const slider = find<HTMLInputElement>('input', parsed(published.VqUnevenTeamSize.slider(0, 2)));
  return ends && same(shownSizes(), [5, 1]) && slider.min === '1' && slider.max === '5';
}

/** The second team is named, made larger and made smaller again. */
function resizedTeam() {
  showSides();
  fill('[data-t641-team-name="1"]', 'Vantor Crew');
  const seen = () => ({
    sizes: shownSizes(),
    slots: slotsOf(1),
    name: find<HTMLInputElement>('[data-t641-team-name="1"]').value,
    asked: modalOpen(),
  });
  // The second side goes from 2 places to 3, back to 2, then to 1. The first step down drops the
  // empty place without asking; the next would remove C2, so the size stays at 2 until the
  // question is answered. Each snapshot builds on the taps before it.
  resize(1, 1);
  const larger = seen();
  resize(1, -1);
  const smaller = seen();
  resize(1, -1);
  const questioned = { ...seen(), question: textOf('#modal-root') };
  tap('[data-shrink-side]');
  return { larger, smaller, questioned, confirmed: seen() };
}

/**
 * Turns a condition on the snapshots into a check. The steps run when the check is called, not
 * when the group is put together.
 */
export const afterResizing =
  (holds: (seen: ReturnType<typeof resizedTeam>) => unknown): Check =>
  () =>
    holds(once(resizedTeam));
