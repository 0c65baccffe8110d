/** The lineups of a team night on the fixed scoresheet of 17 games, and the five stages they give. */
import { clone } from '../../../core/json';
import { state } from '../../../data/document';
import type { PlayerId, StagePlan } from '../../../data/records';
import { hfFormat } from '../../match-format';
import type { BothTeams, ScoresheetLineup, SheetSection, SheetTeam } from '../records';
import { stageConfig } from '../stages/config';

export const SHEET_TEAMS: readonly SheetTeam[] = ['home', 'away'];

/**
 * Entries per team in each singles round, and in the three doubles pairs together.
 */
const SLOTS = 6;
/** A team of five: someone plays twice in every round. */
const SHORT = 5;
const LARGEST = 12;
const SHORT_TEAM_DEDUCTION = 2;

export const forBoth = <T>(of: (team: SheetTeam) => T): BothTeams<T> => ({ home: of('home'), away: of('away') });

export const isTeamSize = ({ length }: readonly PlayerId[]): boolean => length >= SHORT && length <= LARGEST;
export const isShortTeam = (roster: readonly PlayerId[]): boolean => roster.length === SHORT;
/**
 * Slots 0 and 1, 2 and 3, 4 and 5 play together.
 */
export const inPairs = (slots: readonly PlayerId[]): PlayerId[][] => [0, 2, 4].map(slot => slots.slice(slot, slot + 2));

/** The roster in order; a short team fills its last slot with the player at `extra`. */
const slotsOf = (roster: readonly PlayerId[], extra: number): PlayerId[] =>
  Array.from(
    { length: SLOTS },
    (_, slot) => roster[isShortTeam(roster) && slot === SHORT ? extra : slot % roster.length]!,
  );

/**
 * Yields orders by position, beginning with the given one, so the first match found by a caller
 * stays close to it. Equal entries are treated as different, which a short team with a repeated
 * player needs. The empty list yields one empty order, on which the recursion is built.
 */
function* reorderings<T>(things: readonly T[]): Generator<T[]> {
  if (!things.length) yield [];
  for (const [place, first] of things.entries()) {
    for (const rest of reorderings(things.filter((_, other) => other !== place))) yield [first, ...rest];
  }
}

/**
 * Opponents share a slot. A player may hold two slots in a round, so each of that player's games
 * in the first round is compared.
 */
const repeatsOpponent = (first: BothTeams<PlayerId[]>, second: BothTeams<PlayerId[]>) =>
  second.home.some((id, game) => first.home.some((met, slot) => met === id && first.away[slot] === second.away[game]));

/**
 * Proposes a lineup that still needs the captains' confirmation. In a team of five the sixth slot
 * goes to the first player in round one, the second in round two and the third in doubles, so
 * nobody gets two extra games. Of a larger team only the first six are entered.
 */
export function vq46SheetDefault(home: readonly PlayerId[], away: readonly PlayerId[]): ScoresheetLineup {
  const teams = { home: [...home], away: [...away] };
  const round1 = forBoth(team => slotsOf(teams[team], 0));
  const round2 = forBoth(team => slotsOf(teams[team], 1));
  const isFresh = (order: PlayerId[]) => !repeatsOpponent(round1, { home: round2.home, away: order });
  // Only the away side is reordered. For abcdef against ghijkl this gives hgjilk, the first order
  // in which nobody meets the same opponent again. If no order will do, the original stays and
  // validation refuses it.
  round2.away = [...reorderings(round2.away)].find(isFresh) ?? round2.away;
  const doubles = forBoth(team => inPairs(slotsOf(teams[team], 2)));
  return { ...teams, names: { home: 'Home', away: 'Away' }, round1, round2, doubles, extrasConfirmed: false };
}

function demand(condition: unknown, message: string): void {
  if (!condition) throw new Error(message);
}
const distinct = (ids: readonly PlayerId[]) => new Set(ids).size;

/**
 * A missing round counts as empty and fails the first check. Five different players in six slots
 * means that exactly one of them plays twice.
 */
function checkSingles(roster: PlayerId[], round: PlayerId[] = []): void {
  demand(
    round.length === SLOTS && round.every(id => roster.includes(id)),
    'Each singles round needs six valid entries.',
  );
  if (roster.length > SHORT) demand(distinct(round) === SLOTS, 'A Player can appear only once in each singles round.');
  else demand(distinct(round) === SHORT, 'Include all five players; only one may play twice per singles round.');
}

/**
 * The size is checked first, since the later checks choose their rules by whether the team has
 * five players or more.
 */
function checkTeam(lineup: ScoresheetLineup, team: SheetTeam): void {
  const roster = lineup[team];
  const [round1, round2, pairs = []] = [lineup.round1[team], lineup.round2[team], lineup.doubles[team]];
  demand(
    isTeamSize(roster),
    'This KTPV preset currently supports 5–12 players per team. Four-player special rules are not enabled.',
  );
  demand(
    roster.every(id => state.players.some(player => player.id === id)),
    'Choose existing Players.',
  );
  for (const round of [round1, round2]) checkSingles(roster, round);
  // A team of five fixes only the first five slots here; the sixth is free for the extra game.
  demand(
    roster.slice(0, SLOTS).every((id, slot) => round1[slot] === id),
    'First singles round must follow roster positions 1–6.',
  );
  const isPair = (pair: PlayerId[]) =>
    pair.length === 2 && pair[0] !== pair[1] && pair.every(id => roster.includes(id));
  demand(pairs.length === 3 && pairs.every(isPair), 'Enter three pairs of two different team Players.');
  const doubles = pairs.flat();
  if (roster.length > SHORT) {
    demand(distinct(doubles) === SLOTS, 'A Player may play only one doubles game.');
    return;
  }
  // A team of five fills 18 entries, six in each singles round and six in doubles. One per player
  // and round takes 15, which leaves three extras; a limit of four games gives them to three
  // different players.
  const gamesOf = (id: PlayerId) => [...round1, ...round2, ...doubles].filter(entry => entry === id).length;
  demand(
    distinct(doubles) === SHORT && roster.every(id => gamesOf(id) <= 4),
    'With five players, everyone plays doubles and nobody gets more than one extra game across the night.',
  );
  // Reached only by a team of five, as larger teams have returned above.
  demand(lineup.extrasConfirmed, 'Confirm that the opposing captain selected the extra-game players.');
}

/** Throws the first thing that is wrong with the lineups. */
export function vq46SheetValidate(lineup: ScoresheetLineup): true {
  // Counting over both rosters also catches a player listed twice in one team.
  const everyone = [...lineup.home, ...lineup.away];
  demand(distinct(everyone) === everyone.length, 'A Player can belong to only one team.');
  // Both teams come before the comparison of opponents, which reads the rounds slot by slot and
  // relies on their being complete.
  for (const team of SHEET_TEAMS) checkTeam(lineup, team);
  demand(
    !repeatsOpponent(lineup.round1, lineup.round2),
    'Second singles round repeats an opponent. Shuffle the lineup.',
  );
  return true;
}

/**
 * The sections hold 1, 6, 6, 3 and 1 games, which makes 17 games and 2 + 6 + 6 + 6 + 3 = 23
 * points.
 */
const STAGES: (Pick<SheetSection, 'section' | 'points'> & { type: string })[] = [
  { type: '1001', points: 2, section: 'team' },
  { type: '501', points: 1, section: 'round1' },
  { type: '501', points: 1, section: 'round2' },
  { type: '801', points: 2, section: 'doubles' },
  { type: 'mickey', points: 3, section: 'team' },
];

/**
 * A team section is one game between the whole rosters. Elsewhere each slot or pair is a game, and
 * flattening turns a single id and a pair alike into a list of players.
 */
function fixturesOf(lineup: ScoresheetLineup, section: SheetSection['section']): BothTeams<PlayerId[]>[] {
  if (section === 'team') return [forBoth(team => lineup[team])];
  return lineup[section].home.map((_, game) => forBoth(team => [lineup[section][team][game]!].flat()));
}

/**
 * Throws on an invalid lineup before any plan is built.
 */
export function vq46SheetPlans(lineup: ScoresheetLineup): StagePlan[] {
  vq46SheetValidate(lineup);
  const { home, away, names } = lineup;
  // The deduction applies only to five against a larger team; two teams of five lose nothing.
  const uneven = home.length > SHORT || away.length > SHORT;
  const penalty = forBoth(team => (uneven && isShortTeam(lineup[team]) ? SHORT_TEAM_DEDUCTION : 0));
  // The generic stage settings are spread first so that the fields after them win: 1001 and 801
  // start from the 501 settings and then get their own type.
  return STAGES.map(({ type, points, section }, place) => ({
    ...stageConfig(type === 'mickey' ? 'mickey:1' : '501:1', [...home, ...away], place + 1),
    type,
    ...(type === '1001' && { inMode: 'double', inputMode: 'dart' }),
    matchFormat: hfFormat({ mode: 'legs', legsToWin: 1 }),
    roundLimit: 0,
    maxRounds: 0,
    playMode: 'individual',
    vq46Sheet: clone({ section, points, names, home, away, penalty, config: lineup }),
    vq46Fixtures: clone(fixturesOf(lineup, section)),
  }));
}
