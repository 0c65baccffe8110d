import type { Markup } from '../core/markup';
import type { MatchRecord, NightRecord } from '../data/records';
import { type EngineFamily, familyIdOf } from '../domain/match/families';

/** What a family of games draws of its matches. Each fills its place when it is loaded. */
export interface FamilyScreens {
  /** The live scorer, where no adapter has drawn one. */
  scorer(night: NightRecord, match: MatchRecord): Markup;
  /** The pause between two legs, where the family has a screen of its own for it. */
  paused?(night: NightRecord, match: MatchRecord): Markup;
  /** Every recorded visit or dart; an editable log lets them be corrected. */
  log(match: MatchRecord, editable?: boolean): Markup;
}

export const familyScreens: Partial<Record<EngineFamily, FamilyScreens>> = {};

export function screensOf(match: MatchRecord): FamilyScreens | undefined {
  const id = familyIdOf(match);
  return id ? familyScreens[id] : undefined;
}
