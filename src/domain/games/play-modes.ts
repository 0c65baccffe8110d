/** Whether a family was last played alone or by sides. */
import { isRecord } from '../../core/json';
import { state } from '../../data/document';
import type { UiState } from '../../data/records';

declare module '../../data/records' {
  interface UiState {
    t65PlayModeByCategory?: Record<string, PlayMode>;
  }
}

/** The families besides X01 whose games two sides can play. */
const T65_TEAM_CATEGORIES = ['cricket', 'practice', 'party'];

export function t65EnsureUi(): UiState {
  const { ui } = state;
  const kept = isRecord(ui.t65PlayModeByCategory) ? ui.t65PlayModeByCategory : {};
  ui.t65PlayModeByCategory = Object.fromEntries(
    T65_TEAM_CATEGORIES.map(family => [family, kept[family] === 'teams' ? 'teams' : 'individual']),
  );
  return ui;
}
