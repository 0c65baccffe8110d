import { html, type Markup, personName } from '../core/markup';
import type { NightRecord } from '../data/records';
import { leagueNameOf } from '../domain/leagues';

/** Whose night it is. */
export const leagueMark = (night: NightRecord): Markup =>
  html`<div class="league-mark compact">${personName(leagueNameOf(night.leagueId))}</div>`;
