/** Which kinds of record the Records page shows; they are chosen in the settings. */
import { isRecord } from '../../core/json';
import { state } from '../../data/document';

declare module '../../data/records' {
  interface SettingsState {
    recordVisibility?: Record<string, boolean>;
  }
}

export const VQ_RECORD_CHOICES: readonly (readonly [key: string, label: string])[] = [
  ['highestCheckout', 'Highest Checkout'],
  ['bestPpr', 'Best Match PPR / 3DA'],
  ['most180', 'Most 180s in One Match'],
  ['golf18', 'Lowest 18-Hole Golf'],
  ['golfFront', 'Lowest Front 9'],
  ['golfBack', 'Lowest Back 9'],
  ['golfHio', 'Most HIO in One Game'],
  ['practiceParty', 'Practice & Party Game Records'],
];

/** A record is shown until it is switched off. */
export function vqRecordPref(key: string): boolean {
  const { recordVisibility } = state.settings;
  return !isRecord(recordVisibility) || recordVisibility[key] !== false;
}
