/** Where a chosen game leads: into the setup, at its options, or no further than the picker. */
import { $ } from '../../core/dom';
import { state } from '../../data/document';
import { saveSoon } from '../../data/save';
import { m15bCanonicalGameId } from '../../domain/games/catalogue';
import { vqGameFamily, vqGameFamilyFor } from '../../domain/games/families';
import { vqRememberGameSelection } from '../../domain/games/selection';
import { gameSetupOf } from '../adapters';
import {
  m14ChangeSetupDraft,
  m14EnsureSetupDraft,
  m14ResetSetupDraft,
  m14SetupUi,
  m14UpdateSetupDraft,
  redraw,
} from '../draft/draft';
import { pickerShown } from './offered-games';
import { m14R2Trace } from './routing-trace';

/** `continue` is the next step of the picker's own form. */
export type EntrySource = 'direct-tile' | 'continue' | (string & {});

/** Opens the setup on a game, at its options; false for a game that is not set up there. */
export function m14OpenCasualX01(gameId: string): boolean {
  const setup = gameSetupOf(gameId);
  if (!setup) return false;
  vqRememberGameSelection(gameId);
  saveSoon();
  m14ResetSetupDraft();
  const { gameFamily } = m14ChangeSetupDraft('game', gameId);
  // The no-score form of a game is one of its options.
  if (gameId !== m15bCanonicalGameId(gameId)) {
    m14UpdateSetupDraft('gameOptions', setup.adapter(gameId).defaultOptions?.() ?? {});
  }
  Object.assign(m14SetupUi, {
    active: true,
    normalRoute: true,
    familyView: gameFamily,
    step: 2,
    maxStepReached: 2,
  });
  redraw();
  return true;
}

/** What the picker has chosen, and where that is written. */
export function m14ProductionSelectedGame(form: ParentNode = document) {
  const { gameCategory, gameByCategory, selectedGame } = state.ui;
  const category = vqGameFamily(gameCategory)?.id ?? '';
  const candidates = {
    byCategory: gameByCategory?.[category] ?? '',
    selectedState: selectedGame ?? '',
    hidden: $<HTMLInputElement>('#selected-game-choice', form)?.value.trim() ?? '',
  };
  const [source = '', gameId = ''] =
    Object.entries(candidates).find(([, id]) => category && vqGameFamilyFor(id) === category) ?? [];
  const family = vqGameFamilyFor(gameId) ?? '';
  return { category, gameId, family, source, ...candidates, m14DraftGame: m14EnsureSetupDraft().game };
}

/** Whether the picker shows what the caller says was chosen there. */
function matchesPicker(gameId: string, source: EntrySource): boolean {
  if (source === 'continue') return m14ProductionSelectedGame().gameId === gameId;
  return source !== 'direct-tile' || state.ui.gameCategory === vqGameFamilyFor(gameId);
}

export function m14EnterCasualX01(gameId: string, source: EntrySource = 'direct-tile'): boolean {
  if (!pickerShown() || !gameSetupOf(gameId) || !matchesPicker(gameId, source)) return false;
  const entry = { gameId, context: 'casual-games', owner: 'shared-setup', source, setup: true };
  m14R2Trace({ ...entry, phase: 'route' });
  const opened = m14OpenCasualX01(gameId);
  m14R2Trace({ ...entry, phase: 'result', active: m14SetupUi.active, step: m14SetupUi.step });
  return opened;
}

const isTileOf = (gameId: string, tap?: Event): boolean =>
  tap?.target instanceof Element &&
  tap.target.closest<HTMLElement>('#select-game-form [data-game-choice]')?.dataset.gameChoice === gameId;

const m14IsNormalCasualX01Choice = (gameId: string, tap?: Event): boolean =>
  !m14SetupUi.active &&
  pickerShown() &&
  isTileOf(gameId, tap) &&
  state.ui.gameCategory === vqGameFamilyFor(gameId) &&
  gameSetupOf(gameId) !== undefined;

/** Chooses a game in the picker, and leads nowhere. */
function m14R2LegacySyncGameChoice(gameId: string): void {
  vqRememberGameSelection(gameId);
  saveSoon();
}

/** Chooses a game. Only a tap on its tile leads on into the setup; true when it did. */
export function syncGameChoice(gameId: string, tap?: Event): boolean {
  if (m14IsNormalCasualX01Choice(gameId, tap)) return m14EnterCasualX01(gameId, 'direct-tile');
  if (isTileOf(gameId, tap)) {
    const entry = { gameId, context: 'casual-games', owner: 'game-picker', source: 'direct-tile', setup: false };
    m14R2Trace({ ...entry, phase: 'legacy-fallback' });
  }
  m14R2LegacySyncGameChoice(gameId);
  return false;
}
