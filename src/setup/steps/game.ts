/** Step 1: a family, and one of its games. */
import { onClick } from '../../core/controls';
import { html, trusted } from '../../core/markup';
import { m15bCanonicalGameId } from '../../domain/games/catalogue';
import {
  type GameFamily,
  type GameFamilyId,
  vqGameFamilies,
  vqGameFamily,
  vqGameFamilyAccentStyle,
  vqGameFamilyFor,
} from '../../domain/games/families';
import { pressed } from '../../page/kit';
import { gameSetupOf } from '../adapters';
import { m14GameCatalog, type SetupCatalogEntry, setupGame } from '../catalogue';
import {
  m14ChangeSetupDraft,
  m14EnsureSetupDraft,
  m14ReadSetupDraft,
  m14SetupUi,
  redraw,
  type SetupDraft,
} from '../draft/draft';

/**
 * Built once, when the module loads: family id to the name of its colour token. The freeze keeps
 * callers from changing the shared map. An id outside the family list reads as undefined, although
 * the type promises a string.
 */
export const M14_FAMILY_TOKEN_NAMES: Readonly<Record<string, string>> = Object.freeze(
  Object.fromEntries(vqGameFamilies().map(family => [family.id, family.colorToken])),
);

/** The family in whose colour a game is shown. */
export const m14FamilyFor = (gameId: unknown, category?: unknown): GameFamilyId =>
  vqGameFamilyFor(gameId) ?? vqGameFamily(category)?.id ?? vqGameFamilies()[0]!.id;

/** On the way from a tile of the game picker, the family is settled. */
const isOpen = (familyId: unknown) => !m14SetupUi.normalRoute || familyId === m14EnsureSetupDraft().gameFamily;

/**
 * Changes which family is looked at and leaves the draft's game alone. An unknown family, or one
 * closed on the normal route, gives false and no redraw.
 */
export function m14SelectFamilyView(familyId: string): boolean {
  const family = vqGameFamily(familyId);
  if (!family || !isOpen(family.id)) return false;
  m14SetupUi.familyView = family.id;
  redraw();
  return true;
}

/**
 * The id is made canonical before the lookup, so variants of a game find the same catalogue entry.
 * On the normal route a game of another family changes nothing, and the caller gets the draft as
 * it stands. The draft is changed first, so that if this throws, the family view and the steps
 * reached stay as they were.
 */
export function m14SelectGame(gameId: string): SetupDraft {
  const id = m15bCanonicalGameId(gameId);
  const family = setupGame(id)?.family ?? null;
  if (isOpen(family)) {
    m14ChangeSetupDraft('game', id);
    m14SetupUi.familyView = family;
    // A new game closes the steps after the options again: with 4 reached this gives 2, with 1
    // reached it stays 1.
    m14SetupUi.maxStepReached = Math.min(2, m14SetupUi.maxStepReached);
    redraw();
  }
  return m14ReadSetupDraft();
}

/**
 * The family being looked at goes before the family of the draft's game, and the first family
 * stands in when neither is known.
 */
const shownFamily = (draft: SetupDraft): GameFamily =>
  vqGameFamily(m14SetupUi.familyView) ?? vqGameFamily(draft.gameFamily) ?? vqGameFamilies()[0]!;

const familyTab = ({ id, label }: GameFamily, shown: boolean) => html`
  <button type="button" class="m14-family-tab ${shown && 'is-selected'}" data-m14-family-selector-item="${id}" data-vq-family="${id}" style="${trusted(vqGameFamilyAccentStyle(id))}" ${pressed(shown)}>
    <span class="m14-family-tab-mark"></span>${label.toUpperCase()}
  </button>`;

/**
 * A family without a game in the setup catalogue gets no tab. The shown tab is found by object
 * identity, so vqGameFamily has to hand out the same objects as vqGameFamilies.
 */
export function m14FamilySelector(draft: SetupDraft): string {
  const offered = new Set(m14GameCatalog().map(game => game.family));
  const shown = shownFamily(draft);
  return String(html`
    <div class="m14-family-selector" role="group" aria-label="Game family" data-m14-family-selector>
      ${vqGameFamilies()
        .filter(family => offered.has(family.id))
        .map(family => familyTab(family, family === shown))}
    </div>`);
}

const gameCard = ({ id, family, label, subtitle }: SetupCatalogEntry, chosen: boolean) => html`
  <button type="button" class="m14-game-card ${chosen && 'is-selected'}" data-m14-game-id="${id}" data-m14-game-family="${family}" data-vq-family="${family}" style="${trusted(vqGameFamilyAccentStyle(family))}" ${pressed(chosen)}>
    <small class="m14-card-family">${vqGameFamily(family)?.setupLabel}</small>
    ${chosen && html`<small class="m14-selected-word">SELECTED</small>`}
    <strong>${label}</strong>
    <span class="m14-card-summary">${subtitle}</span>
  </button>`;

/**
 * A game's setup may name, through cardOf, another card than the draft's game id; without that the
 * id itself decides. While another family is looked at, the chosen card may not be among those
 * drawn.
 */
export function m14RenderGameStep(draft: SetupDraft): string {
  const family = shownFamily(draft);
  const chosen = gameSetupOf(draft.game)?.cardOf?.(draft) ?? draft.game;
  return String(html`
    <div class="m14-panel m14-game-step">
      ${trusted(m14FamilySelector(draft))}
      <section>
        <h3>${family.setupLabel}</h3>
        <div class="m14-game-grid">
          ${m14GameCatalog()
            .filter(game => game.family === family.id)
            .map(game => gameCard(game, game.id === chosen))}
        </div>
      </section>
    </div>`);
}

onClick('data-m14-family-selector-item', family => void m14SelectFamilyView(family));
onClick('data-m14-game-id', game => void m14SelectGame(game));
