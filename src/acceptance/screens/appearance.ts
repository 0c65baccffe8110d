/** The accent: where it comes from, what it colours, and what is stored of it. */

import { v32EditLeagueLogo, v32SetLeagueLogo } from '../../competition/branding/league-logo';
import { a63ExtractCandidatesFromPixels } from '../../competition/branding/logo-colors';
import type { JsonRecord } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { AccentOverride, League, PlayerRecord, StateDocument } from '../../data/records';
import { save } from '../../data/save';
import {
  A63_ACCENT_IDS,
  a63NormalizeOverride,
  a63NormalizeStateAppearance,
  a63Preset,
} from '../../domain/accent/accent';
import { a63Contrast, a63SafeAccentHex } from '../../domain/accent/colors';
import { a63CurrentContext, a63ResolveLeagueAccent, a63ResolveTournamentAccent } from '../../domain/accent/resolved';
import { VQ_FOOTER_LOCKUP, VQ_HEADER_LOCKUP, VQ_LOGO, VQ_MARK } from '../../page/brand/pictures';
import { modal } from '../../page/dialog';
import { p2OpenAddFull } from '../../roster/forms/add';
import { p2DuplicateMarkup } from '../../roster/forms/duplicates';
import { a63ApplyResolvedAccent, a63SetGlobalPreset } from '../../shell/accent';
import { renderNav, setPage } from '../../shell/navigation/navigation';
import { enterVisits, showScorer } from '../fixtures/games';
import { count, find, goTo, tap } from '../fixtures/hands';
import { m15dLeagueFixture, TEST_LEAGUE_ID, useLeagueFixture } from '../fixtures/league';
import { keep, playersScore, playGame, playX01, sidesScore, stopDrawing } from '../fixtures/play';
import { published } from '../fixtures/published';
import { each, exportAndImport, reload, same, storedDocument, withoutDrawing } from '../fixtures/records';
import { TWO_PAIRS } from '../fixtures/sides';
import { testTournament } from '../fixtures/tournament';
import {
  bustKeepsDanger,
  followsAccent,
  ignoresAccent,
  keepsColour,
  presetOverride,
  scorerFollowsAccent,
  wearsGlobal,
  wearsLeague,
  wearsTournament,
} from '../layout/accent';
import type { Size } from '../layout/frame';
import { layOut, PHONE, PHONE_SIDEWAYS, TABLET } from '../layout/frame';
import { allShown, every, highEnough, inWidth, styleOf, together } from '../layout/measures';
import { inColumns, offering, oneScroller, onScreen, saying, usable } from '../layout/promises';
import { measured, pageScreen } from '../layout/screens';
import { barePictureGivesWay, failsQuietly, wordmarkOnFailure } from '../layout/shell/logo';
import { nextActionRows, nightScreen } from '../rules/league-operations';
import type { Check } from '../runner';
import { allOf, group } from '../runner';

/**
 * Written out here and not taken from `A63_ACCENT_IDS`, so that a preset dropped or renamed there
 * is noticed. The length also gives the number of buttons expected in the settings grid.
 */
const PRESETS = ['vq-cyan', 'electric-blue', 'crimson', 'emerald', 'purple', 'orange', 'gold', 'teal'];
/**
 * `as const` keeps `kind` and `source` as literal types, which lets the result stand as an accent
 * override without a cast.
 */
const logoColour = (color: string) => ({ kind: 'color', color, source: 'logo' }) as const;

/**
 * Normalises the smallest version 10 document. The parts replace whole top-level keys and are not
 * merged into them: a given `settings` takes the place of the empty one. The cast is needed
 * because the document is left incomplete on purpose.
 */
const normalised = (parts: JsonRecord) =>
  a63NormalizeStateAppearance({ version: 10, settings: {}, leagues: [], ...parts } as unknown as StateDocument);
/**
 * Without an argument the key is there but undefined, which stands for a missing setting and must
 * come back as `vq-cyan`, as must an unknown id.
 */
const presetAfterLoad = (globalAccentPresetId?: string) =>
  normalised({ settings: { globalAccentPresetId } }).settings.globalAccentPresetId;

/**
 * The stored document is looked at before the reload, so a setter that changes just the state
 * fails at the first comparison, and normalisation that drops the preset fails at the second.
 */
const presetSurvivesReload =
  (presetId: string): Check =>
  () => {
    a63SetGlobalPreset(presetId);
    return (
      storedDocument().settings.globalAccentPresetId === presetId && reload().settings.globalAccentPresetId === presetId
    );
  };

/** Under the global purple, a league with this accent; answers it. */
function leagueWith(accentOverride: AccentOverride | null): League {
  // Purple is unlike the accents the checks give to a league, so a result of purple means that the
  // global preset was used, and crimson that the league's was.
  state.settings.globalAccentPresetId = 'purple';
  // The first league of the state is changed in place and returned, so a later save or reload sees
  // the override. The state must hold at least one league.
  return Object.assign(state.leagues[0]!, { accentOverride });
}

const baseOf = (presetId: string) => a63Preset(presetId).base;
/**
 * The expected base is passed as a function, so it is worked out when the check runs and not while
 * the group is being built.
 */
const leagueGives = (own: AccentOverride | null, base: () => string | null) => () =>
  a63ResolveLeagueAccent(leagueWith(own)).base === base();

/** The league, if it has one, is crimson. */
const tournamentGives = (ofLeague: boolean, accentOverride: AccentOverride | null, base: () => string | null) => () => {
  // The league is made crimson even for a standalone tournament. With `leagueId` null the answer
  // must be purple; crimson would mean that a league the tournament does not belong to was still
  // consulted.
  const league = leagueWith(presetOverride('crimson'));
  // A copy is resolved, so the link and the override are set on it and the fixture's own
  // tournament keeps its values.
  const tournament = { ...testTournament().tournament, leagueId: ofLeague ? league.id : null, accentOverride };
  return a63ResolveTournamentAccent(tournament).base === base();
};

/**
 * The league's data is put in place before the match, and drawing is stopped before the match is
 * started. Checks about the context build on this: afterwards the current context must be the
 * league with `TEST_LEAGUE_ID`.
 */
function startLeagueMatch(): void {
  useLeagueFixture();
  stopDrawing();
  m15dLeagueFixture('501:1');
}

/**
 * A league match is started first, so the context is not global to begin with. If the casual or
 * practice game left that context standing, the check would find a league here and fail.
 */
const staysGlobal = (choice: string) => () => {
  startLeagueMatch();
  playGame(choice);
  return a63CurrentContext().kind === 'global';
};

/**
 * The accent is applied twice during one match, with the league's override changed from gold to
 * teal in between. The ids must be gold and then teal; an accent fixed when the match began would
 * give gold twice.
 */
function resolvedAtEveryDraw(): boolean {
  startLeagueMatch();
  leagueWith(presetOverride('gold'));
  const first = a63ApplyResolvedAccent().id;
  // The override is set on the league that comes back from the reload, because the record changed
  // before it may no longer be the one in use.
  reload().leagues[0]!.accentOverride = presetOverride('teal');
  return same([first, a63ApplyResolvedAccent().id], ['gold', 'teal']);
}

/**
 * Builds pixel data from runs: the first number is how many pixels, the other four are red, green,
 * blue and alpha. `[40, 2, 3, 4, 255]` becomes 40 opaque near-black pixels, a flat list of 160
 * numbers.
 */
const candidatesOf = (...runs: [pixels: number, ...rgba: number[]][]) =>
  a63ExtractCandidatesFromPixels(runs.flatMap(([pixels, ...rgba]) => Array<number[]>(pixels).fill(rgba).flat()));

/**
 * The override is given an extra list of candidates and then saved. The colour must be in the
 * stored text, so that an empty store does not pass, and the word candidate must be nowhere in it,
 * in any letter case.
 */
function candidatesAreNotStored(): boolean {
  leagueWith({ ...logoColour('#12A8C4'), candidates: candidatesOf([40, 220, 50, 60, 255]) } as AccentOverride);
  save();
  const stored = JSON.stringify(storedDocument());
  return stored.includes('#12A8C4') && !/candidate/i.test(stored);
}

/**
 * The league starts with a logo colour, then gets another picture through the editor. The stored
 * logo must be the new one, which shows that the save took place, and the accent must be unchanged
 * beside it.
 */
function newLogoKeepsAccent(): boolean {
  const { id } = leagueWith(logoColour('#12A8C4'));
  stopDrawing();
  // The order matters: the editor is opened for this league, the picture is set under the key
  // `edit-league`, and the save button is tapped last, as it belongs to the open editor.
  v32EditLeagueLogo(id);
  v32SetLeagueLogo('edit-league', VQ_MARK);
  tap('[data-save-league-logo]');
  const { logoData, accentOverride } = storedDocument().leagues[0]!;
  return logoData === VQ_MARK && same(accentOverride, logoColour('#12A8C4'));
}

/**
 * Three owners get three different accents: purple for the app, teal for the league and a logo
 * colour for the tournament. A value that is lost, or that ends up with the wrong owner, is
 * therefore noticed.
 */
function accentsSurviveExport(): boolean {
  leagueWith(presetOverride('teal'));
  testTournament().tournament.accentOverride = logoColour('#12A8C4');
  const { settings, leagues, tournaments } = exportAndImport();
  const kept = [settings.globalAccentPresetId, leagues[0]!.accentOverride, tournaments![0]!.accentOverride];
  return same(kept, ['purple', presetOverride('teal'), logoColour('#12A8C4')]);
}

/**
 * The visible, enabled buttons must match the labels in number and order, so an extra or disabled
 * choice fails. Just the start of each text is compared, which leaves room for further words after
 * the label.
 */
function editorOffers(open: () => unknown, ...labels: string[]): boolean {
  open();
  const offered = allShown('.a63-competition button:enabled', document).map(control => control.textContent!.trim());
  return labels.length === offered.length && labels.every((label, place) => offered[place]!.startsWith(label));
}

/**
 * The number of columns is the one thing that differs between devices: eight presets make four
 * rows of two on the phone and two rows of four on the tablet. The buttons must also be high
 * enough and stay within the width.
 */
const presetGrid = (at: Size, columns: number) =>
  measured(
    pageScreen('settings'),
    together(
      saying('Accent Colour'),
      page => count('[data-a63-global-preset]', page) === PRESETS.length,
      inColumns('[data-a63-global-preset]', columns),
      every('[data-a63-global-preset]', highEnough, inWidth),
    ),
    [at],
  );

/**
 * Joins a preparation to a check. Nothing runs until the check does; then `show` goes first, its
 * result is dropped, and the answer of `holds` is the outcome.
 */
const on = (show: () => unknown, holds: () => unknown) => () => {
  show();
  return holds();
};

/**
 * Contrast is measured on the adjusted colour, not on the one picked: `#402060` goes through
 * `a63SafeAccentHex` first, and the result must reach at least 4.5 against `#030609`.
 */
export const appearance = group('v6.0 Appearance', {
  'Missing Global setting defaults to Vq Cyan': () => presetAfterLoad() === 'vq-cyan',
  'All 8 Global preset IDs are valid': () =>
    same(A63_ACCENT_IDS, PRESETS) && each(PRESETS, id => presetAfterLoad(id) === id),
  'Invalid Global preset safely becomes Vq Cyan': () => presetAfterLoad('javascript:alert(1)') === 'vq-cyan',
  'Global setter persists through authoritative save path': () => {
    // The settings page is opened outside `withoutDrawing`, since the button has to be on the page
    // before it can be tapped.
    goTo('settings');
    withoutDrawing(() => tap('[data-a63-global-preset="teal"]'));
    // The stored document is read and not the state, so a choice that was merely held in memory
    // would fail.
    return storedDocument().settings.globalAccentPresetId === 'teal';
  },
  'Reload normalisation retains a valid Global preset': presetSurvivesReload('purple'),
  'Vq Cyan preserves current Vq identity base': () =>
    baseOf('vq-cyan') === '#57C3F0' && a63Preset('vq-cyan').strong === '#1688BD',
  'Selected navigation uses semantic accent variables': on(
    renderNav,
    () => followsAccent('#nav .active') && ignoresAccent('#nav button:not(.active)'),
  ),
  'Selected generic controls use semantic accent variables': on(
    () => goTo('settings'),
    () => followsAccent('[data-vq-theme-choice][aria-pressed="true"]'),
  ),
  'Danger remains independent from accent': on(
    () => {
      // The reset button is reached through the scorer's options, so these are opened before its
      // colour is read.
      showScorer('x01-501');
      tap('.ui6512-options-button', '[data-ui659-running-scores]');
    },
    () => keepsColour('#reset-match', '#FF6570'),
  ),
  'Success remains independent from accent': on(
    () => goTo('player-profile', { playerProfileId: state.players[0]!.id }),
    () => keepsColour('.badge.good', '#32C98B'),
  ),
  'Warning remains independent from accent': on(
    () => modal(p2DuplicateMarkup(state.players)),
    () => keepsColour('.notice.warning', '#F0B858'),
  ),
  'Players selected controls inherit semantic accent': on(p2OpenAddFull, () =>
    followsAccent('.p2-level-grid [aria-pressed="true"]'),
  ),
  'League null override resolves Global': leagueGives(null, () => baseOf('purple')),
  'League preset override resolves preset': leagueGives(presetOverride('crimson'), () => baseOf('crimson')),
  'League logo colour override resolves safe colour': leagueGives(logoColour('#22AA88'), () =>
    a63SafeAccentHex('#22AA88'),
  ),
  'Standalone Tournament null resolves Global': tournamentGives(false, null, () => baseOf('purple')),
  'League-linked Tournament null resolves League': tournamentGives(true, null, () => baseOf('crimson')),
  'Tournament explicit Global bypasses League': tournamentGives(true, { kind: 'global' }, () => baseOf('purple')),
  'Tournament preset override wins': tournamentGives(true, presetOverride('gold'), () => baseOf('gold')),
  'Tournament logo override wins': tournamentGives(true, logoColour('#AA3388'), () => a63SafeAccentHex('#AA3388')),
  'Casual scorer context resolves Global': staysGlobal('x01-501'),
  'Practice scorer context resolves Global': staysGlobal('practice-bulls'),
  'League scorer context resolves League': on(startLeagueMatch, () =>
    same(a63CurrentContext(), { kind: 'league', id: TEST_LEAGUE_ID }),
  ),
  'Tournament scorer context resolves Tournament': () => {
    // `open` must run, and succeed, before the context is read; the tournament's own id is then
    // expected, not just the kind.
    const { tournament, open } = testTournament();
    return open() && same(a63CurrentContext(), { kind: 'tournament', id: tournament.id });
  },
  'Leaving competition context restores Global context': on(startLeagueMatch, () => {
    // The match is not finished here, just left. Moving to another page must be enough to return
    // the context to global.
    setPage('home');
    return a63CurrentContext().kind === 'global';
  }),
  'Resumed scorer resolver is dynamic, not snapshotted': resolvedAtEveryDraw,
  'Logo extraction ignores near-black': () =>
    candidatesOf([40, 2, 3, 4, 255], [40, 220, 50, 60, 255]).length === 1 && !candidatesOf([40, 2, 3, 4, 255]).length,
  'Logo extraction ignores near-white': () =>
    candidatesOf([40, 250, 250, 250, 255], [40, 50, 160, 210, 255]).length === 1,
  'Logo extraction ignores transparency': () => candidatesOf([50, 255, 0, 0, 0], [40, 40, 180, 120, 255]).length === 1,
  'Similar logo shades deduplicate': () =>
    candidatesOf([30, 40, 150, 220, 255], [30, 45, 155, 225, 255], [30, 220, 70, 80, 255]).length === 2,
  'Logo candidate safe normalisation meets dark contrast': () =>
    a63Contrast(a63SafeAccentHex('#402060'), '#030609') >= 4.5,
  'Logo candidate arrays remain ephemeral': candidatesAreNotStored,
  'Confirmed logo colour shape is durable and minimal': () =>
    JSON.stringify(a63NormalizeOverride({ ...logoColour('#12a8c4'), more: 1 })) ===
    '{"kind":"color","color":"#12A8C4","source":"logo"}',
  'Logo colour persists canonical uppercase #RRGGBB': () =>
    leagueWith(logoColour('12a8c4')) && same(reload().leagues[0]!.accentOverride, logoColour('#12A8C4')),
  'Replacing logo does not auto-change stored accent': newLogoKeepsAccent,
  'Old v10 Appearance omission normalises safely': () => {
    // Neither the league nor the tournament has an `accentOverride`. Normalising must fill in null
    // itself, as the strict comparison would not accept a key left undefined.
    const { settings, leagues, tournaments } = normalised({ leagues: [{ id: 'l' }], tournaments: [{ id: 't' }] });
    return (
      settings.globalAccentPresetId === 'vq-cyan' &&
      each([...leagues, ...tournaments!], owner => owner.accentOverride === null)
    );
  },
  'Appearance normalisation keeps Demonstration Reset tournament-safe': () => same(normalised({}).tournaments, []),
  'New v10 Appearance metadata survives JSON roundtrip': accentsSurviveExport,
  'Invalid override cannot inject CSS': () =>
    each(
      [{ kind: 'color', color: '#123456; background: red', source: 'manual' }, presetOverride('url(x)')],
      override => a63NormalizeOverride(override) === null,
    ),
  'Phone Settings Appearance has touch preset grid': presetGrid(PHONE, 2),
  'Tablet Settings Appearance keeps curated grid': presetGrid(TABLET, 4),
  'League Appearance layout exposes Global Logo Choose': () => {
    // The league gets a logo and no accent of its own before the editor opens, because the choice
    // taken from the logo has to be among the enabled buttons.
    const { id } = Object.assign(leagueWith(null), { logoData: VQ_MARK });
    return editorOffers(() => ops.v47ManageLeague(id), 'Use Global Vq Accent', 'From League Logo', 'Choose Accent');
  },
  'Tournament Appearance layout exposes Inherit Global Logo Choose': () => {
    // A tournament is offered one choice more than a league: it can inherit its context or name
    // the global accent outright, and the two differ when it belongs to a league.
    const tournament = Object.assign(testTournament().tournament, { logoData: VQ_MARK });
    return editorOffers(
      () => ops.v50EditTournamentModal(tournament.id),
      'Inherit Context',
      'Use Global Vq Accent',
      'From Tournament Logo',
      'Choose Accent',
    );
  },
  'Scorer visual context styles use accent': scorerFollowsAccent,
  'Landscape scorer inherits same root accent variables': () => {
    // The preset is set before the scorer is shown and laid out, so the frame is built with gold
    // already in place.
    a63SetGlobalPreset('gold');
    showScorer('x01-501');
    // Computed styles give colours in rgb form, so the expected border is written that way; it
    // equals `#E8C45C`.
    return styleOf(find('.m1-player-card.active', layOut(PHONE_SIDEWAYS))).borderTopColor === 'rgb(232, 196, 92)';
  },
  'Players/Roster functional helpers remain present': () => {
    // One visit of 101 from a start of 101 brings A1 to zero, so a finished match is kept. The
    // count below must then be exactly 1.
    keep(enterVisits(playX01('A1 C1', { start: 101 }), 101));
    const { deriveMatchCountsByPlayer, eligiblePlayersForNewEvent, VqP2 } = published;
    const holdsPlayer = (players: PlayerRecord[]) => players.some(({ id }) => id === 'A1');
    return (
      deriveMatchCountsByPlayer().get('A1') === 1 &&
      holdsPlayer(eligiblePlayersForNewEvent()) &&
      holdsPlayer(VqP2.rosterData().rows)
    );
  },
});

/**
 * One screen and one set of promises serve both devices, so the two checks differ in nothing but
 * the size.
 */
const nightFits = (at: Size) => measured(nightScreen, together(oneScroller, usable('.league-night button')), [at]);

/**
 * The spread rows come first, and since the names are not whole numbers the object keeps them in
 * the order written. A row below with the same name as a spread one would replace it.
 */
export const surfaces = group('V6.5.2 PHYSICAL UI HOTFIX', {
  ...nextActionRows,
  '09 Mandatory Vq logos are embedded offline': () =>
    each([VQ_LOGO, VQ_MARK, VQ_HEADER_LOCKUP, VQ_FOOTER_LOCKUP], picture => picture.startsWith('data:image/')),
  '10 Simulated mandatory logo failure shows clean fallback': allOf(wordmarkOnFailure('home'), barePictureGivesWay),
  '11 Logo failure does not cause a JS runtime exception': failsQuietly,
  '12 Cold-start Home still renders': onScreen(
    pageScreen('home'),
    saying('Vq Vantor Lab'),
    offering('#app-header', '#main .home-game-tile'),
  ),
  '13 Each of 8 Global Accents changes major app surfaces': on(
    () => goTo('home'),
    () => each(['#nav .active', '#main button.primary'], part => followsAccent(part, PRESETS)),
  ),
  '14 League override changes whole League context': wearsLeague('purple'),
  '15 Tournament inheritance changes whole Tournament context': wearsTournament('orange'),
  '16 Danger and Bust remain semantic under every Accent': bustKeepsDanger,
  '17 Active scorer Side derives from resolved Accent': wearsGlobal('teal', 'x01-501', TWO_PAIRS),
  '18 Theme persists after reload-compatible JSON roundtrip': presetSurvivesReload('teal'),
  '19 Phone layout remains safe': nightFits(PHONE),
  '20 Tablet layout remains safe': nightFits(TABLET),
  '21 Individual and Team scoring regressions remain green': allOf(playersScore, sidesScore),
});
