import { remembered } from '../../core/memory';

/** What the Settings page remembers over a redraw, until it is entered anew. */
const fresh = () => ({
  /** As typed; null shows the stored ones. */
  quickScores: null as string | null,
  quickError: '',
  /** The families whose games are folded away. */
  closedGroups: new Set<string>(),
});

export const settingsDraft = remembered(fresh);

export const resetSettingsDraft = (): void => void Object.assign(settingsDraft, fresh());
