/*
 * Checks the player profile and its activity details by the plain text of their markup. Each test
 * starts from a new document with a full player, a, and a guest, b. Figures are supplied by
 * replacing single operations on the shared ops object, which are put back after each test.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { ops } from '../../core/operations';
import { replaceState, state } from '../../data/document';
import { aDocument, aMatch, aNight, aPlayer } from '../../testing/documents';
import { textOf } from '../../testing/markup';
import { p2ProfileActivityDetail } from './activity';
import { v48RenderPlayerProfile } from './screen';

/**
 * A shallow copy taken before any test replaces an operation; afterEach writes these functions
 * back over the replacements.
 */
const unplayed = { ...ops };
const detail = (kind: string, id = 'a') => textOf(p2ProfileActivityDetail(id, kind));
/**
 * The screen takes no argument and reads the player from the state, so the id is set there first.
 */
function profile(id: string): string {
  state.ui.playerProfileId = id;
  return textOf(v48RenderPlayerProfile());
}

beforeEach(() => {
  const ann = aPlayer('a', { realName: 'Ann', manualLevel: 4, yearBorn: 1980, countryFrom: 'IE', email: 'a@b.c' });
  replaceState(aDocument({ players: [ann, aPlayer('b', { playerType: 'guest' })] }));
});
afterEach(() => void Object.assign(ops, unplayed));

it('shows a full player with figures, and without achievements that cannot be told', () => {
  // Three definitions differ only in the seventh entry. One has a date, hence “Achievements 1”
  // below.
  ops.v48AchievementDefs = () => ['2026-01-01', '', null].map(unlocked => [0, 1, 2, 3, 4, 5, unlocked]);
  expect(profile('a')).toContain(
    'Ann Full Player Active Advanced · Organiser assigned From 🇮🇪 Ireland Level Advanced Organiser assigned Matches 0 Born 1980 Achievements 1 Player Activity',
  );
  ops.v48AchievementDefs = () => {
    throw new Error('No facts.');
  };
  // “Born 1980” running straight into the next heading shows that the figure was left out, not
  // shown as 0.
  expect(profile('a')).toContain('Born 1980 Player Activity');
  // The email is set on the player but must not appear on the profile.
  expect(profile('a')).not.toContain('a@b.c');
});

it('offers a guest the promotion, and a history once there is one', () => {
  expect(profile('b')).toContain('b Guest Active Matches 0 Promote to Full Player Activity No recorded history yet.');
  // One completed match in a finished night is enough to turn the note about missing history into
  // a button, and the count from 0 to 1.
  state.nights.push(aNight('n', [aMatch('m', { status: 'completed' })], { status: 'complete' }));
  expect(profile('b')).toContain('Matches 1 Promote to Full Player Activity History › Manage Guest');
});

it('leads back from a player who is gone', () => {
  expect(profile('gone')).toBe('Players Player Profile Choose a player from the Players page. Back to Players');
  // The first asks for a known kind with a player who is gone, the second for an unknown kind with
  // a player who exists. Both must give nothing.
  expect([detail('career', 'gone'), detail('other')]).toEqual(['', '']);
});

it('tells a career over every game that was played', () => {
  // Before any game, averages and checkout are dashes, while the counts are 0.
  expect(detail('career')).toBe(
    'Career Close X01 3-dart average — 180s 0 Highest checkout — Cricket MPR — Golf rounds 0',
  );
  // Two rows show that totals are divided, not averages averaged: 1800 points in 90 darts make
  // 60.0. The checkout is the larger of the two, 121, and the 180s add up to 3.
  ops.performanceX01 = (_season, playerId) => [
    { playerId, points: 300, darts: 30, scores180: 1, highestCheckout: 40 },
    { playerId, points: 1500, darts: 60, scores180: 2, highestCheckout: 121 },
  ];
  // 25 marks in 45 darts make 1.67; the mean of the rows' own figures, 1.00 and 3.00, would be
  // 2.00.
  ops.performanceCricket = (_season, playerId) => [
    { playerId, marks: 10, darts: 30 },
    { playerId, marks: 15, darts: 15 },
  ];
  ops.aggregateGolf = (_season, playerId) => [{ playerId, gamesPlayed: 4, gamesWon: 1 }];
  expect(detail('career')).toBe(
    'Career Close X01 3-dart average 60.0 180s 3 Highest checkout 121 Cricket MPR 1.67 Golf rounds 4',
  );
});

it('lists the leagues and the finished tournaments that were played in', () => {
  expect(detail('leagues')).toContain('No completed league results.');
  expect(detail('tournaments')).toContain('No completed tournament results.');
  state.leagues.push({ ...state.leagues[0]!, id: 'pub', name: 'Pub' });
  // Only the added league reports nights. The one already in the document gets 0 and must be
  // missing from the exact text below.
  ops.aggregateLeague = (_season, playerId, _game, league) => [
    { playerId, nightsPlayed: league === 'pub' ? 3 : 0, totalMatchWins: 7, seasonPoints: 0 },
  ];
  expect(detail('leagues')).toBe('Leagues Close Pub 3 nights · 7 wins');
  // Each entry stands for one case: won with a name, lost without one, not yet complete, and
  // played without a. Only the first two may be listed, the unnamed one as “Tournament”.
  state.tournaments = [
    { id: 'won', name: 'Cup', playerIds: ['a', 'b'] },
    { id: 'lost', playerIds: ['a', 'b'] },
    { id: 'running', playerIds: ['a', 'b'] },
    { id: 'others', playerIds: ['b'] },
  ];
  ops.v47TournamentComplete = ({ id }) => id !== 'running';
  ops.v35TournamentChampion = ({ id }) => (id === 'won' ? 'a' : 'b');
  expect(detail('tournaments')).toBe('Tournaments Close Cup Champion Tournament Completed');
});
