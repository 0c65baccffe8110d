/*
 * Checks which open activities Home and the Play hub show, in what order, and which of them gets
 * the primary button. Each test puts nights into the shared document state, draws a screen and
 * compares its plain text, or its raw markup where classes and attributes matter. The last tests
 * cover shared matches, a result that awaits approval and a casual game without a match.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { state } from '../../data/document';
import { settle } from '../../data/save';
import { venuePlaces } from '../../domain/nights/shared-night';
import { aMatch, aNight } from '../../testing/documents';
import { textOf } from '../../testing/markup';
import { aLeagueNight, aStage, award, inGroups, useLeague } from '../../testing/nights';
import { renderCurrent } from './current';
import { renderHome } from './home';
import { v44PlayHub } from './play-hub';

// The tests count on a start without open activities: the first one expects Home to offer nothing
// to continue.
beforeEach(useLeague);

const home = () => textOf(renderHome());
/**
 * The match takes its id from the night, so that 'one' and 'two' do not end up with the same
 * match.
 */
const aGame = (id: string) => aNight(id, [aMatch(`${id}-match`)]);

it('Home features the first open activity and counts the others; Play leads to a counting night without listing it', () => {
  expect(home()).not.toContain('CONTINUE CURRENT ACTIVITY');
  aLeagueNight([aStage('501', 'ab')]);
  expect(home()).toContain('Resume League Night');
  expect(textOf(v44PlayHub())).toMatch(/Resume League Night(?!.*RESUMABLE)/);

  // Two games are pushed but the count rises by one: the league night is the featured card, 'one'
  // is the one more, and the cancelled game is left out.
  state.nights.push(aGame('one'), { ...aGame('over'), status: 'cancelled' });
  expect(home()).toContain('1 more active activity available');
  state.nights.push(aGame('two'));
  expect(home()).toContain('2 more active activities available');
  expect(textOf(v44PlayHub())).toMatch(/Resume League Night.*2 RESUMABLE/);
});

it('of all that Play can go on with, one button calls', () => {
  // The match runs from the class to the end of the tag, so that it also holds the data attribute
  // that tells which button is primary.
  const calling = () => String(v44PlayHub()).match(/class="[^"]*\bprimary\b[^>]*/g);
  state.nights.push(aGame('one'), aGame('two'));
  expect(calling()).toEqual([expect.stringContaining('data-v44-resume-night="one"')]);
  const night = aLeagueNight([aStage('501', 'ab')]);
  expect(calling()).toEqual([expect.stringContaining(`data-resume-night="${night.id}"`)]);
});

it("Home offers tonight's night before a forgotten one, and any night before a saved game", () => {
  state.nights.push(aGame('saved'));
  expect(home()).toContain('Resume Game');
  // The dates are neither ascending nor descending, so only real sorting puts 2026-02-01 first.
  // Four sessions are then open, which leaves 3 more.
  for (const date of ['2026-01-25', '2026-02-01', '2026-01-18']) {
    state.nights.push(aNight(date, [], { mode: 'league', name: `Night of ${date}`, date }));
  }
  expect(home()).toMatch(/CONTINUE CURRENT ACTIVITY.*Night of 2026-02-01.*Resume League Night 3 more/);
});

it('Home does not call for a shared match that another device has decided', () => {
  state.nights.push(aNight('copy', [aMatch('shared')], { mode: 'venue-board', vqVenueProxy: true }));
  const isAwaited = vi.spyOn(venuePlaces, 'isAwaited').mockReturnValue(true);
  expect(home()).toContain('Resume Match');
  isAwaited.mockReturnValue(false);
  expect(home()).not.toContain('Resume Match');
  aLeagueNight([aStage('501', 'ab')]);
  // Play keeps the decided copy, unlike Home, but puts it after the awaited night and without the
  // primary class.
  isAwaited.mockImplementation(night => !night.vqVenueProxy);
  expect(String(v44PlayHub())).toMatch(/class="primary" data-resume-night=.*class="" data-resume-night="copy"/s);
  isAwaited.mockRestore();
});

it('Home does not call a stage complete whose result waits for approval', () => {
  const night = aLeagueNight([aStage('501', 'abcd', inGroups('ab', 'cd', false))]);
  for (const match of night.matches) award(match, match.playerIds[0]!);
  settle();
  expect(home()).toContain('1 of 1 stages complete');
  // One match that waits for approval is enough to take its stage out of the count, from 1 of 1 to
  // 0 of 1.
  Object.assign(night.matches[0]!, { venueCanonicalId: 'shared', venueStatus: 'awaiting_approval' });
  settle();
  expect(home()).toContain('0 of 1 stages complete');
});

it('a casual game that has lost its match can still be opened and deleted', () => {
  state.nights.push(aNight('empty', []));
  // The night is named but no match is, so the Play route passes over the scorer and reaches the
  // casual overview.
  state.currentNightId = 'empty';
  expect(textOf(renderCurrent())).toMatch(/Casual game .* Delete Game/);
});
