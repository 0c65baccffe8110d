/** How the four game families show their colours on Home and in the setup, measured on elements that nobody sees. */
import { $, byData } from '../../core/dom';
import { clone } from '../../core/json';
import { STATE_VERSION } from '../../core/root';
import { vqGameCatalog, vqGameDefinition } from '../../domain/games/catalogue';
import { VQ_GAME_FAMILIES, vqGameFamilies, vqGameFamilyFor } from '../../domain/games/families';
import { setupGame } from '../../setup/catalogue';
import { m14RenderSetupShell } from '../../setup/dialog';
import { m14ChangeSetupDraft, m14ResetSetupDraft, m14SetupUi } from '../../setup/draft/draft';
import {
  M14_FAMILY_TOKEN_NAMES,
  m14FamilyFor,
  m14FamilySelector,
  m14RenderGameStep,
  m14SelectFamilyView,
} from '../../setup/steps/game';
import { ui657HomeQuickPlay } from '../../shell/hubs/home';

/** Draws markup beside the page for as long as it is measured. */
function offscreen<T>(className: string, markup: string, size: string, measure: (host: HTMLElement) => T): T {
  const host = document.createElement('div');
  host.className = className;
  host.style.cssText = `position:fixed;left:-20000px;top:0;overflow:hidden;${size}`;
  host.innerHTML = markup;
  document.body.append(host);
  try {
    return measure(host);
  } finally {
    host.remove();
  }
}

/** The colour of the bar on a family's tile of Home; empty for what is no family. */
const m14R5HomeAccent = (familyId: string): string =>
  offscreen('ui658-home-shell', String(ui657HomeQuickPlay()), 'width:400px;height:200px', host => {
    const tile = byData('data-vq-family', familyId, host);
    return tile ? getComputedStyle(tile, '::after').backgroundColor : '';
  });

function measureCard(host: HTMLElement, gameId: string, familyId: string) {
  const card = byData('data-m14-game-id', gameId, host);
  const tab = byData('data-m14-family-selector-item', familyId, host);
  if (!card || !tab) return null;
  const colour = (element: Element, property: string, part?: string) =>
    getComputedStyle(element, part).getPropertyValue(property);
  // The strip along the top of a tab is its mark.
  const mark = colour($('.m14-family-tab-mark', tab)!, 'background-color');
  return {
    family: card.dataset.m14GameFamily,
    cardRail: colour(card, 'background-color', '::before'),
    cardTop: colour(card, 'background-color', '::after'),
    cardBorder: colour(card, 'border-top-color'),
    cardFamily: colour($('.m14-card-family', card)!, 'color'),
    familyTabBorder: colour(tab, 'border-top-color'),
    familyTabTop: mark,
    familyTabMark: mark,
  };
}

/** The colours of a chosen game on the first step; null for a game that the setup does not offer under this id. */
function m14R5SetupRenderProbe(gameId: string) {
  const game = setupGame(gameId);
  if (game?.id !== gameId) return null;
  const before = clone(m14SetupUi);
  try {
    m14ResetSetupDraft();
    m14SetupUi.familyView = game.family;
    m14ChangeSetupDraft('game', gameId);
    return offscreen('', m14RenderSetupShell(), 'width:1100px;height:800px', host =>
      measureCard(host, gameId, game.family),
    );
  } finally {
    Object.assign(m14SetupUi, before);
  }
}

/** Whether a game's card, its family's tab and that family's tile on Home are shown in one colour. */
export function m14R5EffectiveParity(familyId: string, gameId: string): boolean {
  const setup = m14R5SetupRenderProbe(gameId);
  if (setup?.family !== familyId) return false;
  const home = m14R5HomeAccent(familyId);
  return home !== 'rgba(0, 0, 0, 0)' && setup.familyTabBorder === home && setup.cardRail === home;
}

const shared = {
  stateVersion: STATE_VERSION,
  familyFor: m14FamilyFor,
  tokens: M14_FAMILY_TOKEN_NAMES,
  visualFamilies: vqGameFamilies().map(family => family.id),
};
const strong = { ...shared, railWidth: '6px', selectedTint: '20%' };

export const familyColourNames = {
  VqM14R1FamilyColorLock: { ...shared },
  VqM14R2FamilyColorVisibility: { ...strong },
  VqM14R3HomepageCategoryColorMatch: { ...strong },
  VqM14R4HomepageFamilyParity: { ...shared },
  VqM14R5FamilyColorOwnership: {
    ...shared,
    homeAccent: m14R5HomeAccent,
    setupProbe: m14R5SetupRenderProbe,
    effectiveParity: m14R5EffectiveParity,
  },
  VqM14R6FamilySelectorOwnership: {
    ...shared,
    renderer: m14FamilySelector,
    selector: '[data-m14-family-selector]',
    itemSelector: '[data-m14-family-selector-item]',
    selectFamily: m14SelectFamilyView,
    familyView: () => m14SetupUi.familyView,
  },
  VqM14R7GameFamilyRegistry: {
    stateVersion: STATE_VERSION,
    registry: VQ_GAME_FAMILIES,
    families: vqGameFamilies,
    familyFor: vqGameFamilyFor,
    gameDefinition: vqGameDefinition,
    gameCatalog: vqGameCatalog,
    homeConsumer: ui657HomeQuickPlay,
    setupConsumer: m14RenderGameStep,
  },
};
