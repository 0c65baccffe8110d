/** The computed colours of each family of games, on Home, in the picker and in the setup. */

import { $$ } from '../../core/dom';
import { ops } from '../../core/operations';
import { m14SetupUi } from '../../setup/draft/draft';
import { find, goTo, has, tap, textOf } from '../fixtures/hands';
import { CONTINUE } from '../fixtures/open-draft';
import { each } from '../fixtures/records';
import { withLayout } from '../harness/page';
import { allPass, type Check, group, once, rowsOf } from '../runner';
import { openFreshSetup } from './probes';

/**
 * The colours are compared as strings with computed styles, so they must keep the browser's
 * spelling, spaces included. Each game is the card that setupLook taps, and it has to belong to
 * its family.
 */
export const FAMILIES = {
  x01: { colour: 'rgb(85, 201, 243)', game: 'x01-501' },
  cricket: { colour: 'rgb(98, 217, 155)', game: 'cricket-standard' },
  practice: { colour: 'rgb(255, 184, 77)', game: 'practice-around-clock' },
  party: { colour: 'rgb(190, 130, 255)', game: 'party-half-it' },
};
export type Family = keyof typeof FAMILIES;
/**
 * The keys keep the order in which they are written above. The registry, the Home tiles and the
 * setup tabs are all compared with this list.
 */
export const FAMILY_IDS = Object.keys(FAMILIES) as Family[];

/**
 * The families are visited one after another, which matters because look may tap its way through
 * the page. The cast restores the keys that Object.fromEntries loses.
 */
const forEachFamily = <Look>(look: (family: Family) => Look) =>
  Object.fromEntries(FAMILY_IDS.map(family => [family, look(family)])) as Record<Family, Look>;

const style = (selector: string, part?: string) => getComputedStyle(find(selector), part);

function paintOf(selector: string) {
  // A computed style is live and follows the page, so the colours are copied out as strings.
  // Keeping the style itself would show the state after later taps.
  const { color, backgroundColor, borderTopColor } = style(selector);
  return { text: color, ground: backgroundColor, border: borderTopColor };
}

/** Opaque and nearer to black than to grey. A mixed colour is computed in fractions, a plain one up to 255. */
export function isDark(colour: string): boolean {
  // Missing numbers count as 1. A colour without an alpha is therefore opaque, and text without
  // numbers ends up as white and is refused.
  const [red = 1, green = 1, blue = 1, alpha = 1] = colour.match(/[\d.]+/g)?.map(Number) ?? [];
  // 'rgb(20, 30, 40)' gives 90 / 255 = 0.35 and is dark; the Cricket colour gives 470 / 255 = 1.84
  // and is not. Fractions are summed as they are.
  return alpha === 1 && (red + green + blue) / (colour.startsWith('rgb') ? 255 : 1) < 1;
}

/**
 * Looks at the shell and its direct children; a transform further down is not noticed.
 */
const unscaled = (shell: HTMLElement) =>
  [shell, ...$$(':scope > *', shell)].every(part => {
    const { transform, zoom } = getComputedStyle(part);
    return transform === 'none' && zoom === '1';
  });

function shellOf(selector: string) {
  // What is not laid out tells of no transform.
  withLayout();
  const shell = find(selector);
  return { marked: shell.dataset.vqVisualSystem === 'm14g', unscaled: unscaled(shell) };
}

export function homeLooks() {
  goTo('home');
  // The colour sits on the tile's ::after, so reading the tile itself would give another
  // background.
  const tile = (family: Family) => style(`.home-game-tile[data-open-category="${family}"]`, '::after').backgroundColor;
  return { shell: shellOf('.ui658-home-shell'), tiles: forEachFamily(tile) };
}

/** A colour without its transparency. */
function opaque(colour: string): string {
  const parts = colour.match(/[\d.]+/g)?.slice(0, 3) ?? [];
  // Fractions are scaled to 255 so that both spellings meet: 0.333, 0.788 and 0.953 become
  // 'rgb(85, 201, 243)'. The fourth number, the alpha, was cut off above.
  return `rgb(${parts.map(part => Math.round(Number(part) * (colour.startsWith('rgb') ? 1 : 255))).join(', ')})`;
}

/** Each family's tab, while another family is shown and while it is, and its tiles. */
function pickerLooks() {
  const tabOf = (family: Family) => `[data-game-tab="${family}"]`;
  goTo('games');
  const colours = forEachFamily(family => {
    // Another tab has to be open for this one to be waiting. X01 uses Party for that, the others
    // use X01.
    tap(tabOf(family === 'x01' ? 'party' : 'x01'));
    // Must be read before the next tap, which opens the tab. The waiting border may be
    // transparent, hence opaque.
    const waiting = opaque(style(tabOf(family)).borderTopColor);
    tap(tabOf(family));
    return [waiting, paintOf(tabOf(family)).border, style('.game-panel:not([hidden]) .game-tile').borderLeftColor];
  });
  return { shell: shellOf('.ui657-wizard-shell'), colours };
}

function cardLook(card: string) {
  const rail = style(card, '::before');
  // The rail's width is parsed because it comes as text: '4px' gives 4, while 'auto' gives NaN,
  // which is not above 0.
  return {
    ...paintOf(card),
    rail: rail.backgroundColor,
    railOverlays: rail.position === 'absolute' && Number.parseFloat(rail.width) > 0,
    strip: style(card, '::after').backgroundColor,
    saysSelected: has(`${card}[aria-pressed="true"]`) && textOf(card).includes('SELECTED'),
  };
}

/** A game's card before and after its tap; then, at the step of the players with nobody chosen, an error. */
function setupLook(family: Family) {
  const [tab, card] = [`[data-m14-family-selector-item="${family}"]`, `[data-m14-game-id="${FAMILIES[family].game}"]`];
  openFreshSetup();
  // Read before the tab is tapped, so the mark has to carry its colour without that tap.
  const mark = style(`${tab} .m14-family-tab-mark`).backgroundColor;
  tap(tab);
  const unselected = cardLook(card);
  tap(card);
  const selected = cardLook(card);
  // Everything of the first step is gathered here, before the step changes and the page is drawn
  // again.
  const first = { unselected, selected, mark, tab: paintOf(tab).border, shell: shellOf('.m14-setup-shell') };
  const [next, step] = [paintOf(CONTINUE), paintOf('[aria-current="step"]')];
  // The step is set directly and then drawn, which reaches the players without choosing any. That
  // is what disables CONTINUE and brings up the error read below.
  m14SetupUi.step = 4;
  ops.m14RenderSetupPreview();
  const [back, disabled] = [paintOf('[data-m14-back]'), paintOf(`${CONTINUE}:disabled`)];
  return { ...first, neutral: { next, step, back, disabled, error: paintOf('.m14-option-validation.is-error') } };
}

export const setupLooks = () => forEachFamily(setupLook);

/** The check that something holds of the setup in every family. */
export const inEverySetup =
  (holds: (look: ReturnType<typeof setupLook>, colour: string) => unknown): Check =>
  () =>
    each(FAMILY_IDS, family => holds(once(setupLooks)[family], FAMILIES[family].colour));

/**
 * The setup's shell is taken from X01 alone.
 */
const shells = () => [once(homeLooks).shell, once(pickerLooks).shell, once(setupLooks).x01.shell];

/**
 * Five places for each family: the Home tile, three readings from the picker and the rail of the
 * selected card.
 */
const colourRow = (family: Family): [string, Check] => [
  `Home tile, picker tab and setup card of ${family} have its colour`,
  () =>
    [once(homeLooks).tiles[family], ...once(pickerLooks).colours[family], once(setupLooks)[family].selected.rail].every(
      shown => shown === FAMILIES[family].colour,
    ),
];

const visualSystem = group('Visual system', {
  ...Object.fromEntries(FAMILY_IDS.map(colourRow)),
  'Home, picker and setup carry the visual system': () => shells().every(shell => shell.marked),
  'Home, picker and setup are neither zoomed nor scaled': () => shells().every(shell => shell.unscaled),
});

/**
 * Folds the group into one check, while visualAssertions below gives the rows with name and
 * result.
 */
export const visualSystemHolds = allPass(visualSystem);
export const visualAssertions = () => rowsOf(visualSystem).map(({ name, pass }) => ({ name, pass }));
