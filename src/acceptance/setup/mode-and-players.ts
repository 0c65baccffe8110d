/** The third and the fourth step: how the match is played, and by whom. */

import { $$ } from '../../core/dom';
import { Vq } from '../../core/root';
import { state } from '../../data/document';
import { SINGLE_LEG } from '../../domain/match-format';
import { m14PreviewAdapter } from '../../setup/adapters';
import { M14_X01_CAPABILITIES } from '../../setup/capabilities';
import {
  m14EnsureSetupDraft as draft,
  m14ReadSetupDraft,
  m14SetupUi,
  redraw,
  type SetupDraft,
} from '../../setup/draft/draft';
import {
  m14PlayerMatchesSearch,
  m14PlayerValidation,
  m14SetPlayerSelected,
  vqPlayers,
} from '../../setup/draft/players';
import { m15cTestDraft, m15r3TestDraft, useSetupFixture } from '../fixtures/drafts';
import { firstToLegs, firstToSets } from '../fixtures/formats';
import { PICKER_NEXT } from '../fixtures/forms';
import { count, fill, find, has, tap, textOf, textsOf, valuesOf } from '../fixtures/hands';
import { CONTINUE, openDraft, sidesOf, x01Draft } from '../fixtures/open-draft';
import { type Published, published } from '../fixtures/published';
import { aPlayer, each, same } from '../fixtures/records';
import { showPicker } from '../fixtures/setup';
import { allOf, group } from '../runner';
import { staysInDraft } from './structure';

const formatType = (type: string) => `[data-m14-format-type="${type}"]`;
/**
 * Both attributes are needed, as the sets format offers the same counts twice: once for sets and
 * once for legs per set.
 */
const formatCount = (name: string, value: number) =>
  `[data-m14-format-value="${name}"][data-m14-format-count="${value}"]`;
const TEAMS = '[data-m14-participant-mode="teams"]';

function modesByCapability(): boolean {
  // Opens the third step for each draft in turn and reads the modes inside its panel. Golf must
  // offer 'individual' alone, which shows that the list comes from the game and is not fixed.
  const offered = (given: SetupDraft) => {
    openDraft(given, 3);
    return valuesOf('data-m14-participant-mode', find('[data-m14-mode-panel]')).join();
  };
  const drafts = [x01Draft(), m15r3TestDraft('mickey-1'), m15cTestDraft('party-golf')];
  return same(drafts.map(offered), ['individual,teams', 'individual,teams', 'individual']);
}

function x01Capabilities(): boolean {
  // The capabilities are compared by identity: an equal copy fails, as the adapter has to hand out
  // the shared object. A missing defaultMatchFormat gives undefined and fails as well.
  const adapter = m14PreviewAdapter('x01-501');
  return adapter?.capabilities === M14_X01_CAPABILITIES && same(adapter.defaultMatchFormat?.(), SINGLE_LEG);
}

function modeClearsOnlyOrder(): boolean {
  // mode stands after the spread so that it wins over whatever sidesOf sets. The draft starts with
  // sides and a format of three legs, so there is something to clear and something to keep.
  const before = x01Draft({ ...sidesOf('A1 | C1'), mode: 'individual', matchFormat: firstToLegs(3) });
  openDraft(before, 3);
  // The expected draft is the old one with three fields replaced, so losing the players or the
  // three legs would fail. The tap runs before draft() is read because it stands to the left of
  // &&.
  return staysInDraft(() => tap(TEAMS)) && same(draft(), { ...before, mode: 'teams', teams: [], turnOrder: [] });
}

function formatsStayClean(): boolean {
  // Starts at 3 sets of 5 legs, so that leftovers can be seen.
  openDraft(x01Draft({ matchFormat: firstToSets(3, 5) }), 3);
  const formats: unknown[] = [];
  const untouched = staysInDraft(() => {
    // Each change of type must begin again at 1: from 3 sets of 5 legs to 1 leg, a single leg, 1
    // set of 1 leg, and 1 leg again. The last tap then sets 3 legs, and nothing of the old 3 and 5
    // may come back.
    const types = ['legs', 'single-leg', 'sets', 'legs'].map(formatType);
    for (const control of [...types, formatCount('legsToWin', 3)]) {
      tap(control);
      // The format is noted after every tap, as a leftover in the middle would be hidden by the
      // next change.
      formats.push(draft().matchFormat);
    }
  });
  const single = { mode: 'off', legsToWin: 1, setsToWin: 1, legsPerSetToWin: 1 };
  return untouched && same(formats, [firstToLegs(1), single, firstToSets(1), firstToLegs(1), firstToLegs(3)]);
}

function firstToOnly(): boolean {
  openDraft(x01Draft(), 3);
  const counts = (type: string) => {
    tap(formatType(type));
    return valuesOf('data-m14-format-count').join('');
  };
  // The counts are joined into one text. '1234579' reads as 1 to 5, 7 and 9 legs; '1234512345' is
  // 1 to 5 twice, for sets and for legs per set. The search for "best of" ignores case and sees
  // the panel with sets chosen, as counts('sets') ran last.
  return (
    same(valuesOf('data-m14-format-type'), ['single-leg', 'legs', 'sets']) &&
    same([counts('legs'), counts('sets')], ['1234579', '1234512345']) &&
    !/best of/i.test(textOf('[data-m14-mode-panel]'))
  );
}

function backKeepsMode(): boolean {
  openDraft(x01Draft(), 3);
  // The type comes before the counts, since the buttons for sets are offered once sets is chosen.
  tap(TEAMS, formatType('sets'), formatCount('setsToWin', 2), formatCount('legsPerSetToWin', 3));
  tap('[data-m14-back]', CONTINUE);
  // The step is compared too: it proves that CONTINUE came back to the third step and that the
  // values were not simply read on the second.
  return same([m14SetupUi.step, draft().mode, draft().matchFormat], [3, 'teams', firstToSets(2, 3)]);
}

/**
 * Several rows share a check because one walk through the page proves both. The mode change, for
 * instance, shows the draft as the sole target and the cleared order.
 */
export const modeAndFormat = group('M1.4C SHARED MODE / MATCH FORMAT — X01 REFERENCE', {
  '01 Step 3 has one shared capability-driven Mode renderer': modesByCapability,
  '02 X01 consumes shared Mode through its capability adapter': allOf(x01Capabilities, modesByCapability),
  '03 participant mode writes only to shared draft through central invalidation': modeClearsOnlyOrder,
  '04 Match Format writes only to shared draft and stores production canonical shape': formatsStayClean,
  '05 X01 exposes only current source-supported First-To formats': firstToOnly,
  '06 Individual Teams change preserves earlier setup and invalidates Team/order state centrally': modeClearsOnlyOrder,
  '07 format type changes neutralize stale incompatible fields': formatsStayClean,
  '08 Back Forward preserves valid Mode state': backKeepsMode,
});

const ROSTER = ['A1', 'A2', 'C1', 'C2'];
const SEARCH = '[data-m14-player-search]';
const card = (id: string) => `[data-m14-player-id="${id}"]`;
/**
 * Cards with the hidden attribute are left out, so this is what a person can see and not all that
 * the page holds.
 */
const listed = () => $$('[data-m14-player-id]:not([hidden])').map(shown => shown.dataset.m14PlayerId);
const OLD_TEAM_CONTROLS =
  '[data-hf-team-slot], [data-t641-team-name], [data-ui654-team-size], [data-ui6523-team-size-delta], [type="range"]';
/**
 * Confined to the setup's own root. The picker underneath can hold the old controls, and a search
 * of the whole page would find those.
 */
const inDialog = (selector: string) => has(selector, find('#m14-setup-preview-root'));
const forTeams = () => x01Draft({ mode: 'teams', turnOrder: [] });

/**
 * Two X01 drafts, one for each mode, then Cricket and Golf: each must show the same four Players
 * in a single list.
 */
const oneList = (): boolean =>
  each([x01Draft(), forTeams(), m15r3TestDraft('cricket-standard'), m15cTestDraft('party-golf')], given => {
    openDraft(given, 4);
    return count('.m14-players') === 1 && same(listed(), ROSTER);
  });

/** A change of the roster shows at the next draw. */
function listsRoster(): boolean {
  // The page is drawn first and the roster changed afterwards, so the redraw has to fetch the new
  // state. Index 1 is A2, which disappears; index 3 is C2, which keeps its id and changes its
  // name.
  openDraft(x01Draft(), 4);
  state.players[1]!.active = false;
  state.players[3]!.displayName = 'Renamed';
  redraw();
  // Identity matters here: an equal copy of the roster would pass a comparison of contents and
  // then miss later changes.
  return (
    vqPlayers() === state.players &&
    same(listed(), ['A1', 'C1', 'C2']) &&
    same(textsOf('.m14-player-names strong'), ['A1', 'C1', 'Renamed'])
  );
}

function holdsEachIdOnce(): boolean {
  useSetupFixture();
  // The draft is set without opening a page, as the rule belongs to m14SetPlayerSelected and must
  // hold without any card.
  m14SetupUi.draft = x01Draft({ players: [] });
  const select = () => m14SetPlayerSelected('A2', true).players;
  // The array calls select twice in a row. The second call meets A2 already chosen and must leave
  // ['A2'], not ['A2', 'A2'].
  return same([select(), select()], [['A2'], ['A2']]);
}

function assignsNoTeams(): boolean {
  openDraft(forTeams(), 4);
  const untouched = staysInDraft(() => tap(card('A2')));
  // The new Player is appended behind A1 and C1 while teams stays empty: choosing in Teams mode
  // gathers people and does not place them. The dialog must also show no control that could place
  // them.
  return (
    untouched &&
    same([draft().players, draft().teams], [['A1', 'C1', 'A2'], []]) &&
    !inDialog(`${OLD_TEAM_CONTROLS}, [data-m14-draft-team]`) &&
    textOf('.m14-players').includes('TEAMS WILL BE BUILT NEXT')
  );
}

function membershipClearsOnlyOrder(): boolean {
  // Starts with sides already built, as clearing them is the point. With A2 added, the old sides
  // no longer cover everyone, so teams and order must be empty while every other field stays.
  const before = x01Draft(sidesOf('A1 | C1'));
  openDraft(before, 4);
  tap(card('A2'));
  return same(draft(), { ...before, players: ['A1', 'C1', 'A2'], teams: [], turnOrder: [] });
}

export const playerSelection = group('M1.4D SHARED PLAYERS SELECTION — X01 REFERENCE', {
  '01 Step 4 has one shared Players renderer': oneList,
  '02 shared Player source reuses authoritative state players': listsRoster,
  '03 no duplicate M1.4 Player database exists': listsRoster,
  '04 draft players stores authoritative Player IDs only': holdsEachIdOnce,
  '05 duplicate Player IDs cannot occur': holdsEachIdOnce,
  '06 Individual and Teams consume the same participant selector': oneList,
  '07 Teams Step 4 performs no Team assignment': assignsNoTeams,
  '08 Player membership change centrally invalidates Teams and Turn Order only': membershipClearsOnlyOrder,
});

export function searchOnlyFilters(): boolean {
  // Three Players are chosen. The search for 'c' leaves C1 and C2 in view, so A1 and A2 are chosen
  // but hidden, and the summary must still say 3.
  openDraft(x01Draft(sidesOf('A1 A2 | C1')), 4);
  const before = m14ReadSetupDraft();
  // The filling comes first in the chain, as the following lines describe the page after the
  // search.
  return (
    staysInDraft(() => fill(SEARCH, 'c')) &&
    same(listed(), ['C1', 'C2']) &&
    same(draft(), before) &&
    textOf('.m14-panel-summary').includes('3 PLAYERS SELECTED')
  );
}

function matchesAnyName(): boolean {
  const player = {
    firstName: 'Halvek',
    lastName: 'Wendrik',
    realName: 'Halvek Faron Wendrik',
    displayName: 'HALVEK W.',
    nickname: 'Gaddy',
  };
  const finds = (query: string) => m14PlayerMatchesSearch(player, query);
  // The searches differ in case and reach different fields. 'vek w' runs across the space in the
  // display name, and 'GADD' is found in the nickname alone. 'zzz' makes sure that not everything
  // matches.
  return ['hal', 'WEN', 'faron', 'vek w', 'GADD'].every(finds) && !finds('zzz');
}

function guestsBySwitch(): boolean {
  const SWITCH = '[data-m14-include-guests]';
  openDraft(x01Draft(), 4);
  // The guest joins after the page was drawn, so it needs the redraw to take part.
  state.players.push(aPlayer('G1', 'G1', { playerType: 'guest' }));
  redraw();
  fill(SEARCH, 'G1');
  // The search names the guest exactly and still must show nothing, as the switch has the first
  // say.
  const hidden = listed().length === 0;
  // The switch must come before the card, which is hidden until then. The search stays filled in,
  // so the card is visible afterwards.
  tap(SWITCH, card('G1'));
  const picked = draft().players.includes('G1');
  tap(SWITCH);
  // Turning the switch off must also take the guest out of the draft, which returns to A1 and C1.
  // Otherwise a hidden guest would enter the match.
  return hidden && picked && same(draft().players, ['A1', 'C1']);
}

/**
 * searchOnlyFilters stands in four rows, so one fault in the search fails them together.
 */
export const playerSearch = group('M1.4D-R1 PLAYER SEARCH + LONG-LIST USABILITY', {
  '01 search filters the authoritative Player source only': allOf(searchOnlyFilters, listsRoster),
  '02 search does not alter draft players': searchOnlyFilters,
  '03 first last display real-name and nickname matching is case-insensitive and partial': matchesAnyName,
  '04 selected count includes Players hidden by search': searchOnlyFilters,
  '05 Guests remain governed by Include Guests rather than search': guestsBySwitch,
  '06 search creates no Team assignment Turn Order or match state': searchOnlyFilters,
});

/** The picker underneath shows its own setup of two sides. */
export function noOldTeamControls(): boolean {
  useSetupFixture();
  showPicker('practice');
  // The taps lead through the picker in its own order: the game, two steps on, then Teams, which
  // brings up the old controls.
  tap('[data-game-choice="practice-countup"]', PICKER_NEXT, PICKER_NEXT, '[data-t641-mode="teams"]');
  // Proves that the old slots are on the page. Without them, their absence from the dialog would
  // show nothing.
  const underneath = has('#t641-team-setup:not([hidden]) [data-hf-team-slot]');
  return (
    underneath &&
    each([1, 2, 3, 4, 5], step => {
      // Sides are already built, so every one of the five steps is drawn with Teams in play, when
      // the old controls would be most likely to be wanted.
      openDraft(x01Draft(sidesOf('A1 A2 | C1')), step);
      return !inDialog(`${OLD_TEAM_CONTROLS}, [data-m14-team-size]`);
    })
  );
}

function teamsHaveTheirOwners(): boolean {
  openDraft(x01Draft(sidesOf('A1 A2 | C1')), 5);
  // The same single Player is judged in both modes: A1 alone is enough for an individual match and
  // too few for Teams.
  const aloneMay = (mode: SetupDraft['mode']) => m14PlayerValidation(x01Draft({ mode, players: ['A1'] })).valid;
  return (
    (Vq as Published).Teams.authoritative === true &&
    textOf('[data-m14-turn-panel="teams"]').includes('ACTUAL THROW ORDER') &&
    same([aloneMay('individual'), aloneMay('teams')], [true, false]) &&
    published.VqM16BConvergence.productionBindings().startMatch
  );
}

/**
 * Check 04 pairs the search with the ticking of a card, as removing the old controls must leave
 * both working.
 */
export const teamIsolation = group('M1.4D-R2 REMOVE LEGACY TEAM SLIDER / TEAM UI LEAKAGE', {
  '01 M1.4 Teams Step 4 still uses the shared Players renderer': oneList,
  '02 preview isolation removes Team-size sliders and legacy Team controls': noOldTeamControls,
  '03 Step 4 renders no legacy Team assignment markup': assignsNoTeams,
  '04 Player search and ticking remain intact': allOf(searchOnlyFilters, membershipClearsOnlyOrder),
  '05 production Team setup owners remain authoritative after convergence': teamsHaveTheirOwners,
});
