/** Four families of games, from one registry, each in one colour. */
import { state } from '../../data/document';
import { gameCatalog, vqGameCatalog, vqGameDefinition } from '../../domain/games/catalogue';
import { vqGameFamilies, vqGameFamily, vqGameFamilyFor } from '../../domain/games/families';
import { m14R5EffectiveParity } from '../../legacy/setup/families';
import { m14FamilyLabel } from '../../setup/catalogue';
import { m14ReadSetupDraft } from '../../setup/draft/draft';
import { M14_FAMILY_TOKEN_NAMES, m14FamilyFor } from '../../setup/steps/game';
import { startGame } from '../fixtures/games';
import { count, find, goTo, has, tap, textsOf, valuesOf } from '../fixtures/hands';
import { openDraft, x01Draft } from '../fixtures/open-draft';
import { each, same } from '../fixtures/records';
import { inSharedShell, scorerMarkup, TARGET_BODY } from '../fixtures/scorer-markup';
import { layOut, PHONE } from '../layout/frame';
import { boxOf } from '../layout/measures';
import { allOf, type Check, group, once } from '../runner';
import { FAMILIES, FAMILY_IDS, type Family, homeLooks, inEverySetup, isDark, setupLooks } from './family-looks';
import { openFreshSetup, probes } from './probes';
import { fiveSteps, scorersShareShell, startingScoreOwner, staysInDraft, structureHolds } from './structure';

/**
 * Two lists are held against FAMILY_IDS: the ids in the registry and the pairs of id and token
 * name, such as 'x01' with '--vq-family-x01'. A family added to one place alone, or a token named
 * in another way, fails here.
 */
const fourFamilies = (): boolean =>
  same(
    vqGameFamilies().map(({ id }) => id),
    FAMILY_IDS,
  ) &&
  same(
    Object.entries(M14_FAMILY_TOKEN_NAMES),
    FAMILY_IDS.map(id => [id, `--vq-family-${id}`]),
  );

/** Asked without a category, so that only the game decides. */
const allBelongTo = (family: Family) => () => each(gameCatalog(family), ([game]) => m14FamilyFor(game) === family);
/**
 * allBelongTo gives back a function, so the catalogue is read when the check runs and not when the
 * module loads. Two groups share each of these checks.
 */
const [x01Games, cricketGames] = [allBelongTo('x01'), allBelongTo('cricket')];

/**
 * Three separate ways in which Mickey could become a family of its own: an entry in the registry,
 * a token, or an answer of the resolver. Both variants are asked, since the resolver goes by the
 * full game id.
 */
const mickeyIsCricket = (): boolean =>
  !vqGameFamily('mickey') &&
  !('mickey' in M14_FAMILY_TOKEN_NAMES) &&
  ['mickey-1', 'mickey-0'].every(game => m14FamilyFor(game) === 'cricket');

/**
 * Colour and scorer are decided apart: Mickey takes its colour from Cricket and must still be
 * drawn with the body of the target scorer. Moving it to another family for the sake of one would
 * disturb the other.
 */
const mickeyKeepsScorer = allOf(mickeyIsCricket, () => inSharedShell(scorerMarkup(startGame('mickey-1')), TARGET_BODY));

/**
 * Builds the check for one family. The expected colour is the literal in FAMILIES, so Home and
 * setup cannot pass by drifting to a new colour together.
 */
const oneColour =
  (family: Family): Check =>
  () => {
    // The looks are read through once because a direct call to setupLooks walks through the setup
    // for all four families, whichever of them is wanted.
    const [{ colour, game }, { mark, tab, selected }] = [FAMILIES[family], once(setupLooks)[family]];
    // Four places must show the same string: the Home tile, the mark on the tab, the border of the
    // open tab and the rail of the selected card. For X01 each has to read 'rgb(85, 201, 243)'.
    // The parity function is then asked about the same family and game.
    return (
      [once(homeLooks).tiles[family], mark, tab, selected.rail].every(shown => shown === colour) &&
      m14R5EffectiveParity(family, game)
    );
  };
/**
 * One check for each family, so that a group can report a wrong colour under the family it belongs
 * to.
 */
const [x01, cricket, practice, party] = [
  oneColour('x01'),
  oneColour('cricket'),
  oneColour('practice'),
  oneColour('party'),
];
/**
 * The four colour checks know just the families they name. fourFamilies closes the list, so a
 * fifth one cannot arrive without a colour check.
 */
const allColours = allOf(fourFamilies, x01, cricket, practice, party);
/**
 * The Cricket colour is measured on the card of cricket-standard, not on a Mickey card. Mickey is
 * tied to it by the resolver and by the parity call for 'mickey-1'.
 */
const mickeyColour = allOf(mickeyIsCricket, cricket, () => m14R5EffectiveParity('cricket', 'mickey-1'));

/** CONTINUE, BACK, the stepper and an error look the same in every family, and an error like none of the others. */
const neutralControls = inEverySetup(
  ({ neutral }) => same(neutral, once(setupLooks).x01.neutral) && !same(neutral.error, neutral.back),
);

/** On a phone, in the family with the longest name. */
function selectedKeepsSize(): boolean {
  const card = '[data-m14-game-id="cricket-standard"]';
  // The card is looked up and laid out anew at each call, so the second size comes from the page
  // as it is after the tap and not from an element kept from before.
  const cardSize = () => {
    const { width, height } = boxOf(find(card, layOut(PHONE)));
    // Rounding hides differences of a fraction, such as 171.6 against 172.3, which both give 172.
    // A growth of a whole pixel still shows.
    return [width, height].map(Math.round);
  };
  // The draft is one of X01, so the Cricket card starts out unselected. The Cricket tab has to be
  // opened before the first measurement, because the card is looked for in that family's list.
  openDraft(x01Draft(), 1);
  tap('[data-m14-family-selector-item="cricket"]');
  const before = cardSize();
  // This tap must stay between the two measurements: it is the selection whose effect on the size
  // is tested.
  tap(card);
  return same(cardSize(), before);
}

/**
 * Selection has to be told without colour: aria-pressed and the word SELECTED on the chosen card.
 * The unselected card is tested too, as a card that carried both all the time would tell nothing.
 */
const selectedByStructure = allOf(
  selectedKeepsSize,
  inEverySetup(({ selected, unselected }) => selected.saysSelected && !unselected.saysSelected),
);
/**
 * railOverlays means that the rail is positioned absolutely and has a width. Such a rail takes no
 * room from the card's content, so it can be made wider without moving the text.
 */
const railOverlays = inEverySetup(({ selected }, colour) => selected.railOverlays && selected.rail === colour);
/**
 * The selected ground must have changed from the unselected one, must not be the plain family
 * colour and must still be dark. The full X01 colour sums to 529, or 2.07 after division by 255,
 * far above the limit of 1 in isDark.
 */
const tinted = inEverySetup(
  ({ selected, unselected }, colour) =>
    ![unselected.ground, colour].includes(selected.ground) && isDark(selected.ground),
);
/**
 * The border is read after the family's tab has been tapped, so this speaks of the open tab and
 * says nothing about the waiting ones.
 */
const tabInColour = inEverySetup(({ tab }, colour) => tab === colour);

/**
 * The groups from here on share their checks under different names. neutralControls alone stands
 * in five of them, so a change to one constant above can turn several rows at once.
 */
const familyMapping = group('M1.4B-R1 SETUP FAMILY COLOR LOCK', {
  '01 one centralized setup-family token mapping': allOf(fourFamilies, mickeyIsCricket),
  '02 all X01 variants resolve to X01 visual family': x01Games,
  '03 all Cricket variants resolve to Cricket visual family': cricketGames,
  '04 Mickey resolves to Cricket visual family while scorer architecture stays target-family': mickeyKeepsScorer,
  '06 family colors do not replace warning danger or validation semantics': neutralControls,
  '07 selected game state has non-color structural evidence': selectedByStructure,
  '08 X01 Step 2 retains one canonical starting-score owner': startingScoreOwner,
  '09 M1.4A five-step structure remains intact': fiveSteps,
  '10 M1.3E scorer-family architecture remains locked': scorersShareShell,
});

/**
 * Check 01 takes the four colours as a whole, so one wrong family fails it. The rail and the tint
 * are tested apart from that, as a card can have the right rail on the wrong ground.
 */
const familyVisibility = group('M1.4B-R2 FAMILY COLOR VISIBILITY CORRECTION', {
  '01 setup family tokens are the shared Home category tokens': allColours,
  '02 family rail is visibly stronger than R1 without layout ownership': railOverlays,
  '03 selected family tint is stronger but remains dark-surface derived': tinted,
  '04 all X01 variants retain one family appearance': x01Games,
  '05 all Cricket variants retain one family appearance': cricketGames,
  '06 Mickey is owned only by the Cricket setup visual family': mickeyIsCricket,
  '08 family identity still does not replace functional color semantics': neutralControls,
  '09 selected state remains structurally non-color and geometry-stable by design': selectedByStructure,
  '10 M1.4 structure X01 adapter and M1.3E scorer locks remain intact': allOf(structureHolds, startingScoreOwner),
});

/**
 * Here each family has a row of its own, which shows where a colour went wrong when the combined
 * row 08 fails.
 */
const homeColourMatch = group('M1.4B-R3 HOMEPAGE CATEGORY COLOR MATCH', {
  '01 X01 setup consumes the shared Home X01 color owner': x01,
  '02 Cricket setup consumes the shared Home Cricket color owner': cricket,
  '03 Mickey uses Cricket setup ownership without changing its scorer adapter': mickeyKeepsScorer,
  '04 Practice setup consumes the shared Home Practice color owner': practice,
  '05 Party setup consumes the shared Home Party color owner': party,
  '06 bold R2 visibility treatment remains intact': allOf(railOverlays, tinted),
  '07 semantic action validation and disabled colors remain independent': neutralControls,
  '08 production Home and setup share one family color owner': allColours,
  '09 M1.4 structure and X01 adapter remain locked': allOf(fiveSteps, startingScoreOwner),
  '10 M1.3E scorer family remains locked': scorersShareShell,
});

/**
 * Check 04 wants unselected cards alike but still distinguishable. Their ground must be dark and
 * equal to that of the X01 card, and neither rail nor border may show the full family colour. The
 * rail must nevertheless be unique: the filter counts the families with the same rail, and 1 means
 * just the family itself. If Practice and Party shared a rail, the count would be 2 and both would
 * fail.
 */
const homeColourParity = group('M1.4B-R4 HOMEPAGE FAMILY COLOR PARITY CORRECTION', {
  '01 homepage and setup expose exactly four shared family token owners': allColours,
  '02 selected Step-1 family selector is active-family driven': tabInColour,
  '03 selected game card border ring tint and glow are family driven': allOf(
    tinted,
    inEverySetup(({ selected }, colour) => selected.border === colour && selected.strip === colour),
  ),
  '04 unselected game cards remain dark with restrained family identity': inEverySetup(
    ({ unselected }, colour) =>
      isDark(unselected.ground) &&
      unselected.ground === once(setupLooks).x01.unselected.ground &&
      ![unselected.rail, unselected.border].includes(colour) &&
      FAMILY_IDS.filter(family => once(setupLooks)[family].unselected.rail === unselected.rail).length === 1,
  ),
  '05 Cricket and Mickey resolve to one Cricket visual owner': mickeyColour,
  '06 Practice resolves through shared Home token': practice,
  '07 Party resolves through shared Home token': party,
  '08 X01 Step 2 remains shared-X01 contextual and behavior locked': allOf(x01, startingScoreOwner),
  '09 five-step setup structure remains locked': fiveSteps,
  '10 scorer-family architecture remains locked': scorersShareShell,
});

/**
 * Check 09 needs both halves: the open tab follows the family, while the buttons, the stepper and
 * the error keep the look they have in X01. Either half alone would allow one colour rule to
 * spread over everything.
 */
const colourOwnership = group('M1.4B-R5 HOMEPAGE FAMILY COLOR SINGLE-SOURCE OWNERSHIP', {
  '01 exactly four setup visual families exist': fourFamilies,
  '02 Mickey has no standalone visual family or token': mickeyIsCricket,
  '03 Home and setup consume one four-family CSS owner': allColours,
  '04 Home and setup X01 accents share one token owner': x01,
  '05 Home and setup Cricket accents share one token owner': cricket,
  '06 Mickey setup accent is owned by the Home Cricket token': mickeyColour,
  '07 Home and setup Practice accents share one token owner': practice,
  '08 Home and setup Party accents share one token owner': party,
  '09 generic blue is confined to shared wizard navigation while family selector owns family color': allOf(
    tabInColour,
    neutralControls,
  ),
});

function selectorBesideStepper(): boolean {
  openFreshSetup();
  // The Mickey card asked for below is listed under Cricket, so that tab has to be open first.
  tap('[data-m14-family-selector-item="cricket"]');
  // The first line reads the tabs on the whole page, the second counts those inside the selector.
  // Together they rule out a tab elsewhere. The five steps are counted in their own navigation,
  // which keeps the two controls distinct.
  return (
    same(valuesOf('data-m14-family-selector-item'), FAMILY_IDS) &&
    count('[data-m14-family-selector] [data-m14-family-selector-item]') === 4 &&
    count('nav[aria-label="Game setup steps"] [data-m14-step]') === 5 &&
    has('[data-m14-game-id="mickey-1"][data-m14-game-family="cricket"]')
  );
}

function familyViewOnly(): boolean {
  openDraft(x01Draft(), 1);
  // Read before the tap, as the draft afterwards has to be compared with what it was.
  const before = m14ReadSetupDraft();
  // The tap happens inside staysInDraft and its answer is kept, so the page and the draft are
  // looked at after the tab has changed.
  const untouched = staysInDraft(() => tap('[data-m14-family-selector-item="party"]'));
  // The Party card proves that the tap did something. Without it, a dead tab would pass, since it
  // leaves the draft unchanged too.
  return untouched && has('[data-m14-game-id="party-golf"]') && same(m14ReadSetupDraft(), before);
}

/**
 * Check 07 joins colour and place: Mickey takes the Cricket colour, and its card is found under
 * Cricket while the selector keeps to four tabs.
 */
const familySelector = group('M1.4B-R6 ACTUAL FAMILY SELECTOR VISUAL OWNERSHIP', {
  '01 Step-1 has a dedicated four-family selector distinct from five-step wizard': selectorBesideStepper,
  '02 actual family selector uses four shared Home color owners': allOf(fourFamilies, tabInColour),
  '03 X01 family selector card and Home share one accent token': x01,
  '04 Cricket family selector card and Home share one accent token': cricket,
  '05 Practice family selector card and Home share one accent token': practice,
  '06 Party family selector card and Home share one accent token': party,
  '07 Mickey is a Cricket card with no independent family selector': allOf(mickeyColour, selectorBesideStepper),
  '08 five-step wizard remains shared navigation rather than family-parity evidence': allOf(
    selectorBesideStepper,
    neutralControls,
  ),
  '09 family selector navigation is UI-only and cannot create or mutate a match': familyViewOnly,
});

/**
 * Each game's own family in the catalogue is held against both resolvers, so a game moved in one
 * place and not in another is caught by its id. No category is passed, as it could sway the
 * answer.
 */
const oneResolver = (): boolean =>
  each(vqGameCatalog(), ({ id, family }) => vqGameFamilyFor(id) === family && m14FamilyFor(id) === family);

/**
 * The first part goes from the families to the definitions; a game without one gives undefined and
 * fails. The comparison of lengths goes the other way: with 30 games in the full catalogue and 29
 * under the families, a game has no family list to appear in.
 */
const definitionsFromCatalogue = (): boolean =>
  each(FAMILY_IDS, family => each(gameCatalog(family), ([game]) => vqGameDefinition(game)?.family === family)) &&
  vqGameCatalog().length === FAMILY_IDS.flatMap(family => gameCatalog(family)).length;

function homeFromRegistry(): boolean {
  // Home must be drawn first, as both comparisons read the page.
  goTo('home');
  // Ids and labels are compared separately, since a tile could open the right family under the
  // wrong name.
  return (
    same(valuesOf('data-open-category'), FAMILY_IDS) &&
    same(
      textsOf('[data-open-category] strong'),
      vqGameFamilies().map(({ label }) => label),
    )
  );
}

/** It answers the same with a match in play and a setup open, and changes nothing. */
function registryStandsAlone(): boolean {
  // The answers are kept as text. Kept as objects, they could be altered by later code and would
  // then still equal themselves.
  const answers = () => JSON.stringify([vqGameFamilies(), vqGameCatalog(), vqGameDefinition('mickey-1')]);
  const before = answers();
  // The match is Cricket, the draft is X01 and the category is Party. The three differ on purpose
  // of the test: an answer that leans on one of them has something to be swayed by.
  startGame('cricket-standard');
  openDraft(x01Draft(), 2);
  state.ui.gameCategory = 'party';
  // answers is handed over as the action to watch, which tests that asking changes nothing. It is
  // then called again to test that the text is the one from before the match.
  return staysInDraft(answers) && answers() === before;
}

/**
 * Check 07 goes through the registry and compares the older label and token for each id, so a
 * label changed on one side alone fails. Check 08 is the one that leaves a match and an open setup
 * behind it.
 */
const familyRegistry = group('M1.4B-R7 SHARED GAME FAMILY REGISTRY + STEP 1 OWNERSHIP', {
  '01 exactly four application-level game families exist': fourFamilies,
  '02 application registry has no Mickey family': mickeyIsCricket,
  '03 one resolver owns all current game to family relationships': oneResolver,
  '04 normalized game definitions reuse gameCatalog rather than a copied game database': definitionsFromCatalogue,
  '05 Home family list is rendered from shared registry metadata': allOf(homeFromRegistry, allColours),
  '06 Step 1 selector and grouping are registry driven': probes.registryDriven,
  '07 M1.4 family compatibility owners delegate to shared registry': allOf(oneResolver, () =>
    each(
      vqGameFamilies(),
      ({ id, setupLabel, colorToken }) =>
        m14FamilyLabel(id) === setupLabel && M14_FAMILY_TOKEN_NAMES[id] === colorToken,
    ),
  ),
  '08 registry is application metadata with no DOM setup or active-match dependency': registryStandsAlone,
  '09 shared Home and setup accents are registry token driven': mickeyColour,
});

/**
 * The groups stand in the order R1 to R7. A new group in this file has to be added here to be
 * exported.
 */
export const FAMILY_GROUPS = [
  familyMapping,
  familyVisibility,
  homeColourMatch,
  homeColourParity,
  colourOwnership,
  familySelector,
  familyRegistry,
];
