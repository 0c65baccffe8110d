/** The roster: who is listed, in which order, and how players come and go. */

import { today } from '../../core/clock';
import { ISO_ALPHA2 } from '../../core/countries';
import { clone } from '../../core/json';
import { state } from '../../data/document';
import type { PlayerId, PlayerRecord } from '../../data/records';
import { p2MatchesLabel } from '../../domain/players/labels';
import { deriveMatchCountsByPlayer } from '../../domain/players/match-counts';
import {
  isPlayerEligibleForNewEvent,
  isValidYearBorn,
  resolvePlayerById,
  validatePlayersV10,
} from '../../domain/players/record';
import { deletePlayerIfSafe } from '../../domain/players/removal/deletion';
import { addGuestPlayer, eligiblePlayers, promoteGuestPlayerToFull } from '../../domain/players/roster';
import { p2OpenAddFull } from '../../roster/forms/add';
import { countryOf } from '../../roster/forms/pickers';
import { p2PlayerCard } from '../../roster/list/card';
import type { RosterFilters, RosterSort } from '../../roster/list/choices';
import { chooseFilters } from '../../roster/list/choices';
import { p2RosterData, p2SearchRank, p2SortPlayers } from '../../roster/list/rows';
import { showPickerStep } from '../fixtures/forms';
import { enterVisits, startGame } from '../fixtures/games';
import { count, fill, goTo, has, parsed, seenTexts, tap, textOf, textsOf, valuesOf } from '../fixtures/hands';
import { keep, stopDrawing } from '../fixtures/play';
import { addPlayers, aPlayer, each, exportAndImport, refuses, reload, same, storedDocument } from '../fixtures/records';
import { real } from '../harness/isolation';
import { PHONE, TABLET, TABLET_UPRIGHT } from '../layout/frame';
import { boxOf, every, highEnough, inViewport, inWidth, together } from '../layout/measures';
import { inColumns, offering, onScreen, saying } from '../layout/promises';
import { measured, pageScreen, screen } from '../layout/screens';
import { allOf, group } from '../runner';

/**
 * Builds the four records anew on every call, so a check may sort or edit them without touching
 * the next one's copy. The gaps are deliberate material for the sorts and filters: Bravo is a
 * guest with no level or birth year here, Charlie is archived and has no country of origin here,
 * and Alpha and Delta are the two active full players. Expected values further down are spelled in
 * the last letters of these ids, so a changed field can change many of them.
 */
const testPlayers = (): PlayerRecord[] =>
  (
    [
      ['p2a', 'Alpha', 'Ace', { countryFrom: 'CA', countryLivesIn: 'CN', manualLevel: 3, yearBorn: 1977 }],
      ['p2b', 'Bravo', 'Bee', { countryFrom: 'CA', countryLivesIn: 'CA', playerType: 'guest' }],
      ['p2c', 'Charlie', 'Cee', { countryLivesIn: 'AU', manualLevel: 5, yearBorn: 1990, active: false }],
      ['p2d', 'Delta', 'Dee', { countryFrom: 'GB', countryLivesIn: 'CN', manualLevel: 1, yearBorn: 2000 }],
    ] as const
  ).map(([id, name, nickname, more]) => aPlayer(id, name, { realName: `${name} Real`, nickname, ...more }));

/**
 * The letter must be one of a to d; the assertion hides the undefined that any other letter would
 * give. The record is a fresh one, not the object held in the state.
 */
const player = (letter: string) => testPlayers().find(({ id }) => id === `p2${letter}`)!;
/**
 * Keeps the order of the players, so comparing the string checks the order as well as the
 * membership.
 */
const lettersOf = (players: readonly PlayerRecord[]) => players.map(({ id }) => id.at(-1)).join('');

/**
 * Replaces the whole list instead of adding to it, so players left by an earlier step cannot enter
 * the expected letters. Anything that refers to these ids has to be set up afterwards.
 */
function useRoster(): void {
  state.players = testPlayers();
}

/** Who the page would list under these filters, by the last letter of the id. */
const lists = (chosen: Partial<RosterFilters>, letters: string) => () => {
  useRoster();
  stopDrawing();
  // Only the filters under test are named, and the expected letters count on the defaults for the
  // others. With from set to CA and GB the answer is "ad": Bravo also comes from CA but stays out
  // as a guest, and Charlie is archived.
  chooseFilters(chosen);
  return lettersOf(p2RosterData().rows) === letters;
};
/**
 * Of the four players, b drops out as a guest and c as archived, which leaves a and d. Three
 * checks share this one predicate, since a single listing answers for all three defaults.
 */
const listsActiveFull = lists({}, 'ad');

/**
 * The queries run against Alpha, whose names are "Alpha", "Alpha Real" and "Ace". The query "alp"
 * occurs in both the display name and the real name, so expecting 0 shows that the display name
 * decides, while "real" gives 2 and "ace" gives 3.
 */
const ranks = (query: string, rank: number) => () => p2SearchRank(player('a'), query) === rank;

/**
 * Charlie has no entry, so the sorts also meet a player without a count. He is expected to stand
 * below Bravo's 1: last in "dabc" for high, first in "cbad" for low.
 */
const MATCHES = new Map([
  ['p2a', 2],
  ['p2b', 1],
  ['p2d', 5],
]);
/**
 * The input arrives as d, c, b, a, so a sort that leaves its input alone cannot pass. It also
 * exposes ties: by country lived in, a and d both have CN, yet "cbad" wants a before d. Bravo has
 * no level and must come last in both directions, "cadb" and "dacb". Reversing in place is
 * harmless because the array is built for this call.
 */
const sorts = (sort: RosterSort, letters: string) => () =>
  lettersOf(p2SortPlayers(testPlayers().reverse(), sort, MATCHES)) === letters;

/**
 * The count of 42 belongs to p2a alone; a card for another player is drawn from a map that has no
 * entry for it.
 */
const cardOf = (shown: PlayerRecord, compact = false) => parsed(p2PlayerCard(shown, new Map([['p2a', 42]]), compact));
/**
 * Bravo has CA for both countries and should show one badge; Alpha has CA and CN and should show
 * two.
 */
const badgesOf = (letter: string) => count('.p2-country-badge', cardOf(player(letter)));

const submit = () => tap('#modal-root [type="submit"]');
/**
 * Answers a list because display names need not be unique; callers use its length to tell one Echo
 * from two.
 */
const named = (name: string) => state.players.filter(({ displayName }) => displayName === name);

/**
 * Stops before submitting, so that the caller can fill further fields or look at the form first.
 * The kind selects both the button and the name field, as in #p2-add-guest followed by
 * #p2-guest-name.
 */
function openAdd(kind: 'full' | 'guest', name: string): void {
  goTo('players');
  stopDrawing();
  tap('[data-p2-add-player]', `#p2-add-${kind}`);
  fill(`#p2-${kind}-name`, name);
}

/**
 * Reads the stored document, not the state in memory, so a player who was added but not saved
 * fails. Comparing with a one-item list also demands exactly one record of that name: none gives
 * an empty list and a duplicate gives two types.
 */
const isStored = (name: string, type: string) =>
  same(
    storedDocument()
      .players.filter(({ displayName }) => displayName === name)
      .map(({ playerType }) => playerType),
    [type],
  );

/**
 * The form takes text, but the record must hold numbers: "1977" has to come back as 1977 and the
 * tapped level "3" as 3.
 */
function addsWithDetails(): boolean {
  openAdd('full', 'Echo');
  fill('#p2-full-year', '1977');
  fill('#p2-full-email', 'echo@example.com');
  tap('[data-p2-level-value="3"]');
  submit();
  return each(named('Echo'), ({ yearBorn, email, manualLevel }) =>
    same([yearBorn, email, manualLevel], [1977, 'echo@example.com', 3]),
  );
}

function createsAnyway(): boolean {
  addPlayers('Echo');
  openAdd('full', 'Echo');
  submit();
  // Has to be evaluated before the next tap, which adds the second Echo. A count of 1 here shows
  // that the first submission was held back by the warning.
  const warned = named('Echo').length === 1 && textOf('#p2-create-anyway') === 'Create Anyway';
  tap('#p2-create-anyway');
  // Counting distinct ids, not records, rules out the same player being listed twice.
  return warned && new Set(named('Echo').map(({ id }) => id)).size === 2;
}

function quickGuestIsTicked(): boolean {
  showPickerStep(4);
  tap('#p2-quick-add-player');
  fill('#p2-quick-name', 'Echo');
  submit();
  // The stored check comes first, so the id is looked up only once an Echo is known to exist. The
  // ticked box must carry that player's id.
  return isStored('Echo', 'guest') && has(`[data-casual-player="${named('Echo')[0]!.id}"]:checked`);
}

/**
 * Puts the test roster back each time, so changes made to players before this call are lost.
 */
function showProfile(letter: string): void {
  useRoster();
  goTo('player-profile', { playerProfileId: `p2${letter}` });
}

function openManage(letter: string): void {
  showProfile(letter);
  tap('[data-p2-manage]');
}

/**
 * The missing heading is looked for in the text of the whole body, so it may not turn up outside
 * the dialog either.
 */
function showsSimpleGuest(): boolean {
  openManage('b');
  return saying('Guest Profile', 'Promote to Full Player')(document) && !textOf('body').includes('Private Contact');
}

/**
 * The visits make a complete 301 game: the given player scores 180, p2d scores 0, and 121 then
 * takes the remaining 121 to zero. The finished game is returned without being kept; callers that
 * need it in the history pass it to keep, and the check on unretained results relies on leaving
 * that out.
 */
const playedBy = (id: PlayerId) => enterVisits(startGame('x01-301', `${id} p2d`), 180, 0, 121);

function archivesAndReactivates(): boolean {
  useRoster();
  keep(playedBy('p2a'));
  goTo('players');
  // A function, because the page is drawn again between the readings and each one must look at the
  // current list.
  const listed = () => textsOf('[data-p2-player-profile="p2a"] small');
  const before = listed();
  tap('[data-p2-player-profile="p2a"]', '[data-p2-manage]', '[data-p2-archive-toggle]', '[data-p2-confirm-archive]');
  goTo('players');
  // Archiving must take the player off the list while the id still resolves to a record marked
  // inactive. This is read before the reactivation below changes both.
  const hidden = !listed().length && resolvePlayerById(state, 'p2a')?.active === false;
  tap('#vq21-show-archived', '[data-vq21-reactivate="p2a"]');
  return (
    hidden &&
    resolvePlayerById(state, 'p2a')?.active === true &&
    same([before, listed()], [['Intermediate · 1 Match'], before])
  );
}

/** DELETE is tapped for a player after this has happened; answers what the dialog says. */
function askToDelete(before: () => unknown = () => {}): string {
  useRoster();
  // Runs after the roster is in place, since the games it starts name these players, and before
  // the profile opens, so that the dialog sees the result.
  before();
  goTo('player-profile', { playerProfileId: 'p2a' });
  tap('[data-p2-manage]', '[data-p2-delete]');
  return textOf('#modal-root');
}

/**
 * Asks for the refusal at two levels: the dialog gives the reason and has no confirm button, and
 * the domain function, called directly, also declines to delete p2a.
 */
const cannotDelete = (before: () => unknown, reason: string) => () =>
  askToDelete(before).includes(reason) && !has('[data-p2-confirm-delete]') && !deletePlayerIfSafe(state, 'p2a').deleted;
const historyBarsDelete = cannotDelete(() => keep(playedBy('p2a')), 'has recorded Vq history');

function deletesOnlyPlayer(): boolean {
  // The kept game is between p2b and p2d, so there is history to preserve but none that involves
  // p2a.
  askToDelete(() => keep(enterVisits(startGame('x01-301', 'p2b p2d'), 180, 0, 121)));
  // A copy is needed, because comparing state.nights with itself would hide a change made in
  // place.
  const nights = clone(state.nights);
  tap('[data-p2-confirm-delete]');
  return lettersOf(state.players) === 'bcd' && same(state.nights, nights);
}

function picksCountry(): boolean {
  p2OpenAddFull();
  tap('#p2-full-from');
  // Both sides are sorted, so the picker may use its own order. The ISO list is spread into a new
  // array first, as sort would otherwise reorder the shared constant.
  const complete = same(valuesOf('data-p2-country').sort(), [...ISO_ALPHA2].sort());
  fill('#p2-country-search', 'canad');
  const found = same(valuesOf('data-p2-country'), ['CA']);
  tap('[data-p2-country="CA"]');
  return complete && found && countryOf('p2-full-from') === 'CA';
}

/**
 * Looking a player up by id and offering them for new play are separate questions: the profile
 * heading must show the name although eligiblePlayers leaves the letter out. It serves for c, who
 * is archived, and b, who is a guest.
 */
const resolvesUnoffered = (letter: string) => () => {
  showProfile(letter);
  return (
    textOf('.p2-identity h2').includes(player(letter).displayName) && !lettersOf(eligiblePlayers()).includes(letter)
  );
};
const resolvesArchived = resolvesUnoffered('c');

/**
 * The letters must be given in alphabetical order, since the ids are sorted before comparing. The
 * order on the page is therefore not checked, but a player offered twice would show up as a
 * doubled letter.
 */
const offeredOn = (page: string, mark: string, letters: string) => () => {
  useRoster();
  goTo(page);
  return (
    valuesOf(mark)
      .map(id => id.at(-1))
      .sort()
      .join('') === letters
  );
};

/**
 * Searches the reloaded document by name, not by id, so a promotion that created a second record
 * or swapped the id would fail against the single expected pair.
 */
function promotionKeepsId(): boolean {
  const { id } = addGuestPlayer({ displayName: 'QA Guest' });
  promoteGuestPlayerToFull(id);
  return same(
    reload()
      .players.filter(({ displayName }) => displayName === 'QA Guest')
      .map(one => [one.id, one.playerType]),
    [[id, 'full']],
  );
}

const roster = pageScreen('players');
const filterSheet = screen(() => {
  goTo('players');
  tap('[data-p2-open-filter]');
});
const CARDS = '.p2-player-card';

/**
 * The fifth player is an archived copy of Bravo, a combination the test roster lacks. Including
 * guests changes only the second answer, from false to true; the archived guest stays out either
 * way.
 */
const eligibility = (includeGuests: boolean) =>
  [...testPlayers(), { ...player('b'), active: false }].map(one => isPlayerEligibleForNewEvent(one, { includeGuests }));

export const playerRecords = group('v6.0 V6.1 Player Foundation', {
  'All persisted players satisfy v10 metadata validation': () => {
    // The result is ignored, so invalid records can fail the check only by throwing. The next line
    // confirms that the validator does refuse something, using two players with the same id.
    validatePlayersV10(real().document.players);
    return refuses(() => validatePlayersV10([aPlayer('A1'), aPlayer('A1')]));
  },
  'Default roster selector includes active Full and excludes Guest/archived': () =>
    same(eligibility(false), [true, false, false, true, false]),
  'Include Guests selector still excludes archived players': () =>
    same(eligibility(true), [true, true, false, true, false]),
  'Duplicate display names are legal when IDs differ': () => {
    state.players = [aPlayer('dup_a', 'Twin'), aPlayer('dup_b', 'Twin')];
    return exportAndImport() && named('Twin').length === 2;
  },
  'Match count helper is derived rather than stored': () => {
    keep(playedBy('p2a'));
    // Looks for an own property in both the real and the reloaded document, so a count saved with
    // a player is found even if its value is zero or undefined.
    const stored = [...real().document.players, ...reload().players].some(one => Object.hasOwn(one, 'matchesPlayed'));
    return !stored && deriveMatchCountsByPlayer(state).get('p2a') === 1;
  },
  'Roster Match count excludes completed-but-unretained Casual result': () =>
    playedBy('p2a').status === 'completed' && !deriveMatchCountsByPlayer(state).get('p2a'),
  'Guest promotion keeps the same object ID': promotionKeepsId,
});

export const playerControls = group('V6.2 current Players UI replacement', {
  'Player management retains nickname/photo/profile controls': () => {
    openManage('a');
    fill('#p2-edit-nickname', 'Arrows');
    const hasPhoto = offering('[data-photo-open="p2-edit"]')(document);
    submit();
    return hasPhoto && resolvePlayerById(state, 'p2a')?.nickname === 'Arrows';
  },
  'Player rows expose profile/edit/delete actions': () => {
    goTo('players');
    tap('[data-p2-player-profile]', '[data-p2-manage]');
    return offering('#p2-edit-name', '[data-p2-archive-toggle]', '[data-p2-delete]')(document);
  },
});

/**
 * Several names here share one predicate, such as the two for archivesAndReactivates, so editing a
 * helper affects each check that uses it.
 */
export const rosterScreens = group('v6.0 V6.2 Player Experience', {
  'Players landing renders': onScreen(
    roster,
    offering(`[data-p2-roster-grid] ${CARDS}`),
    page => textOf('#main h1', page) === 'Players',
  ),
  'Active Full default': listsActiveFull,
  'Guests hidden default': listsActiveFull,
  'Archived hidden default': listsActiveFull,
  'Include Guests': lists({ types: ['full', 'guest'] }, 'abd'),
  'Archived filtering': lists({ roster: ['archived'] }, 'c'),
  'Search displayName': ranks('alp', 0),
  'Search realName': ranks('real', 2),
  'Search nickname': ranks('ace', 3),
  'Name sort': sorts('name', 'abcd'),
  'Level high sort': sorts('level-high', 'cadb'),
  'Level low sort': sorts('level-low', 'dacb'),
  'Matches high sort': sorts('matches-high', 'dabc'),
  'Matches low sort': sorts('matches-low', 'cbad'),
  'From Country sort puts unknown last': sorts('from', 'abdc'),
  'Lives In Country sort': sorts('lives', 'cbad'),
  'Born oldest sort puts unknown last': sorts('born-old', 'acdb'),
  'Born youngest sort puts unknown last': sorts('born-young', 'dcab'),
  'AND across filter categories': lists({ levels: ['3'], lives: ['CN'] }, 'a'),
  'OR within Level': lists({ levels: ['1', '3'] }, 'ad'),
  'Multi-country filter': allOf(lists({ from: ['CA', 'GB'] }, 'ad'), lists({ from: ['GB'] }, 'd')),
  'Year range filter': allOf(
    lists({ yearFrom: 1970, yearTo: 1980 }, 'a'),
    lists({ yearFrom: 1977, yearTo: 1977 }, 'a'),
  ),
  'Normal card': () => textOf('.list-row-text > small', cardOf(player('a'))) === 'Intermediate · 42 Matches',
  'Compact card': () =>
    same(
      [true, false].map(compact => has('.player-avatar.small', cardOf(player('a'), compact))),
      [true, false],
    ),
  '0/1/many Match labels': () => same([0, 1, 42].map(p2MatchesLabel), ['0 Matches', '1 Match', '42 Matches']),
  'Same-country one badge': () => badgesOf('b') === 1,
  'Different-country two badges': () => badgesOf('a') === 2,
  'Add Full name-only path exists': () => {
    openAdd('full', 'Echo');
    const labelled = saying('Player Name *')(document);
    submit();
    return labelled && isStored('Echo', 'full');
  },
  'Add Full optional data controls exist': addsWithDetails,
  'Add Guest uses canonical P1 helper': () => {
    openAdd('guest', 'Echo');
    submit();
    return isStored('Echo', 'guest');
  },
  'Quick Add Guest and select uses canonical helper': quickGuestIsTicked,
  'Duplicate warning does not block Create Anyway': createsAnyway,
  'Create Anyway path is wired': createsAnyway,
  'Guest profile is simplified': showsSimpleGuest,
  'Full profile exposes roster metrics': () => {
    showProfile('a');
    return saying('Player Profile', 'Organiser assigned', 'Achievements', 'Matches', '1977')(document);
  },
  'Guest promotion same ID is enforced by P1': promotionKeepsId,
  'Archive uses P1 archive helper': archivesAndReactivates,
  'Reactivate remains same stable Player': archivesAndReactivates,
  'Historical delete blocked by P1 dependency helper': historyBarsDelete,
  'Active dependency delete blocked by P1 dependency helper': cannotDelete(
    () => startGame('x01-501', 'p2a p2d'),
    'being used in an active event',
  ),
  'Dependency-free delete removes only Player': deletesOnlyPlayer,
  'Country picker uses ISO-backed searchable list': picksCountry,
  'Level picker has all six labels': () => {
    p2OpenAddFull();
    // The order matters too: counting from zero, Intermediate stands at 3, which agrees with the
    // label on Alpha's card for manualLevel 3.
    return same(seenTexts('[data-p2-level-value]'), [
      'Unrated',
      'Beginner',
      'Developing',
      'Intermediate',
      'Advanced',
      'Expert',
    ]);
  },
  'Year validation remains 1900 through current year': () => {
    // The upper limit follows the clock, so the expected values are built from the current year.
    // Both bounds are inclusive: 1900 and this year pass, 1899 and next year do not.
    const year = Number(today().slice(0, 4));
    return same(
      [1899, 1900, year, year + 1].map(born => isValidYearBorn(born)),
      [false, true, true, false],
    );
  },
  'Email privacy excludes email from roster card': () => {
    const card = String(p2PlayerCard({ ...player('a'), email: 'alpha@example.com' }, MATCHES));
    // Requiring the name as well keeps an empty card from passing.
    return card.includes('Alpha') && !card.includes('example.com');
  },
  'Archived profile resolution is independent of eligibility': resolvesArchived,
  'Guest historical resolution is independent of eligibility': resolvesUnoffered('b'),
  'Phone CSS defines single-column roster and touch targets': measured(
    roster,
    together(inColumns(CARDS, 1), every(`${CARDS}, .p2-tools > *`, highEnough, inWidth)),
    [PHONE],
  ),
  'Tablet CSS defines two-column roster and right filter sheet': allOf(
    measured(roster, inColumns(CARDS, 2), [TABLET_UPRIGHT]),
    measured(
      filterSheet,
      every('.modal', inViewport, sheet => boxOf(sheet).left > TABLET.width / 2),
      [TABLET],
    ),
  ),
  'Casual picker uses P1 roster eligibility helper': offeredOn('games', 'data-casual-player', 'ad'),
  'New-event pickers use P1 eligibility and allow tournament Guests': offeredOn(
    'new-tournament',
    'data-tourney-player',
    'abd',
  ),
  'Profile resolution uses P1 stable identity helper': resolvesArchived,
  'Delete UI uses P1 dependency helper': allOf(historyBarsDelete, deletesOnlyPlayer),
});
