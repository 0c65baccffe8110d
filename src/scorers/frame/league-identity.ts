/** Whose night it is. */
import { html, type Markup, personName } from '../../core/markup';
import { inCurrentLanguage } from '../../core/neighbours';
import type { Id, League } from '../../data/records';
import { leagueById } from '../../domain/leagues';
import { activeNight } from '../../domain/open-play';
import { WD_LOGO } from '../../page/brand/pictures';
import { v32ImageSource } from '../../page/pictures/image-source';

export const leagueLogo = (league: League | undefined, alt = ''): Markup =>
  html`<img class="league-logo" src="${v32ImageSource(league?.logoData) || WD_LOGO}" alt="${alt}">`;

/** Without an id it is the league of the open night. */
export function leagueIdentity(compact = false, leagueId: Id | null = null): Markup {
  // An id that is passed in wins over the open night. With neither, the lookup gets undefined, so
  // everything below must cope with no league.
  const league = leagueById(leagueId ?? activeNight()?.leagueId);
  // An empty name falls back too, which `??` would let through.
  const name = league?.name || 'Wenlo & Darts';
  return html`
    <div class="league-mark ${compact && 'compact'}">
      ${leagueLogo(league, inCurrentLanguage(`${name} league logo`))}
      <div>
        <span class="eyebrow">Vq Vantor Lab League</span>
        <strong>${personName(name)}</strong>
        ${!compact && html`<span class="note">League nights, stages, standings and season history</span>`}
      </div>
    </div>`;
}
