/*
 * Runs the tournament setup end to end against a test document and a fake storage: what creation
 * refuses, what a failed save leaves behind, how the field is drawn and how stages get their
 * names. Each test starts from a fresh document and draft, changes the draft, and mostly ends in
 * the real creation call, whose result is compared with the state, the storage or the preview.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ops } from '../../core/operations';
import { replaceState, state } from '../../data/document';
import { recoveryState } from '../../data/recovery/recovery';
import { venuePlaces } from '../../domain/nights/shared-night';
import { hasBothSides } from '../../domain/tournaments/records';
import { aDocument } from '../../testing/documents';
import { type FakeStorage, useStorage } from '../../testing/storage';
import { draftStages, matchesOf } from '../../testing/tournaments';
import { v50CreateTournament } from './create';
import { resetTournamentDraft, setStageCount, setStageType, tournamentDraft, v50UpdatePlacement } from './draft';
import { placementSection } from './placement-section';
import { ui657ApplyTournamentStep } from './steps';

let storage: FakeStorage;
beforeEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  storage = useStorage();
  // Changing a step draws the app through this hook, so it needs a function even though no page
  // exists here.
  ops.renderApp = () => {};
  replaceState(aDocument());
  resetTournamentDraft();
});

test.each([
  [{ name: '  ' }, 'Enter a tournament name.'],
  [{ playerIds: ['a', 'gone'] }, 'Choose at least two participants.'],
  [{ v50DraftStages: draftStages(['final']) }, 'Stage 1: Final expects 2 entrants; progression currently supplies 6.'],
])('what is refused stores nothing, case %#', (entries, message) => {
  Object.assign(tournamentDraft, entries);
  expect(v50CreateTournament).toThrow(message);
  // Both are compared at once: a refusal must leave the list empty and must not have reached the
  // storage either.
  expect([state.tournaments, storage.writes]).toEqual([[], 0]);
});

test('a host who would rather look at open nights creates nothing', () => {
  vi.spyOn(venuePlaces, 'vq22NewEventWarning').mockImplementationOnce(() => {
    throw new Error('Event not created.');
  });
  expect(v50CreateTournament).toThrow('Event not created.');
  expect(state.tournaments).toEqual([]);
});

test('a save that fails leaves no tournament, and the entries for another try', () => {
  Object.assign(state.ui, { page: 'new-tournament', tournamentLeague: state.leagues[0]!.id });
  tournamentDraft.name = 'Cup';
  // Copied, so that a change made in place to the draft's own array cannot alter what is expected
  // later.
  const seedOrder = [...tournamentDraft.v50DraftSeed];
  storage.failsFrom = 1;
  expect(v50CreateTournament).toThrow('storage of this device is full');
  // The page is still the setup and nothing waits to be saved, so the host can simply try again.
  expect([state.tournaments, state.ui.page, recoveryState().pending]).toEqual([[], 'new-tournament', false]);
  // A working storage replaces the failing one, but the draft is not reset. The second creation
  // therefore has to succeed with the entries of the first, seed order included.
  useStorage();
  v50CreateTournament();
  expect(state.tournaments).toMatchObject([{ name: 'Cup', seedOrder, leagueId: state.leagues[0]!.id }]);
});

test.each([
  [['knockout'], 6],
  [['semi-final', 'final'], 4],
])('the preview of %s shows the matches that will be played', (types, size) => {
  Object.assign(tournamentDraft, { v50DraftStages: draftStages(types), playerIds: [...'abcdef'].slice(0, size) });
  const pairs = matchesOf(v50CreateTournament()).filter(hasBothSides);
  // Picks the one-character names out of the preview in the order shown, which must equal the
  // player ids of the real matches, pair by pair.
  const shown = [...String(placementSection()).matchAll(/no-translate>(\w)</g)].map(found => found[1]);
  expect(shown).toEqual(pairs.flatMap(match => match.playerIds));
});

test('a field that is chosen anew is drawn at the first look, and then stays put', () => {
  // Applying a step scrolls the element it looks up. Finding null ends that optional call without
  // an error.
  vi.stubGlobal('document', { getElementById: () => null });
  const choose = (players: string) => {
    tournamentDraft.playerIds = [...players];
    v50UpdatePlacement();
  };
  const look = () => {
    ui657ApplyTournamentStep(5);
    return tournamentDraft.v50DraftSeed.join('');
  };
  vi.spyOn(Math, 'random').mockReturnValue(0);
  // Players are picked one after another, as on the page, with the placement updated after every
  // pick.
  for (const players of ['', 'a', 'ab', 'abc', 'abcd']) choose(players);
  const drawn = look();
  expect(drawn).not.toBe('abcd');
  // A different random number would give a different order if the second look drew again, so an
  // unchanged order proves that it did not.
  vi.mocked(Math.random).mockReturnValue(0.99);
  expect(look()).toBe(drawn);
  choose('abcde');
  // A late player joins at the end, and the order already seen is kept.
  expect(look()).toBe(`${drawn}e`);
  // Emptying the selection makes the field new again. It is then created without a look at the
  // placement, so creation itself has to draw it.
  choose('');
  choose('abcd');
  vi.mocked(Math.random).mockReturnValue(0);
  expect(v50CreateTournament().seedOrder?.join('')).toBe(drawn);
});

test('more stages are finals; another type brings its game, and its name unless one was typed', () => {
  setStageCount(3);
  const [first, second] = tournamentDraft.v50DraftStages;
  // Typed before the type changes, so this name must survive, while the first stage takes the name
  // of its new type.
  second!.name = 'Last four';
  setStageType(first!, 'groups');
  setStageType(second!, 'semi-final');
  expect(tournamentDraft.v50DraftStages.map(({ number, name, gameChoice }) => [number, name, gameChoice])).toEqual([
    [1, 'Group Stage', '501:3'],
    [2, 'Last four', '501:7'],
    [3, 'Final', '501:9'],
  ]);
});
