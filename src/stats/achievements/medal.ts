/** The medal of an achievement. It says nothing that the words beside it do not. */
import { html, type Markup } from '../../core/markup';
import { vq65Text } from '../../page/bilingual';

const drawn = (path: string) =>
  html`<path d="${path}" fill="none" stroke="currentColor" stroke-width="4" stroke-linecap="round" stroke-linejoin="round"/>`;

/** One line, or a second and smaller one under it. */
const struck = (line: string, under?: string) => html`
  <g fill="currentColor" text-anchor="middle" font-weight="800" data-vq-no-translate>
    <text x="50" y="${under ? 47 : 53}" font-size="24">${line}</text>
    ${under && html`<text x="50" y="64" font-size="15">${under}</text>`}
  </g>`;

// On a scorecard the same words mean something else, so these choose their language themselves.
const faces = (out = vq65Text('OUT', '收镖'), ace = vq65Text('ACE', '一镖')): Record<string, Markup> => ({
  first180: struck('180'),
  '180x10': struck('180', '×10'),
  '180x50': struck('180', '×50'),
  '180x100': struck('180', '×100'),
  co100: struck('100', out),
  co120: struck('120', out),
  co150: struck('150', out),
  co170: drawn('M28 44q16-22 34 0l10-10v20l-10-10q-18 22-34 0M39 42v.1'),
  leaguewin: drawn('M35 45l11 11 20-23'),
  leaguenight: drawn('M50 25l6 13 14 1-11 10 4 14-13-8-13 8 4-14-11-10 14-1z'),
  leaguechamp: drawn('M34 58l-4-24 12 10 8-17 8 17 12-10-4 24z'),
  tourwin: drawn('M38 28h24v12a12 12 0 0 1-24 0zM38 32h-8q0 11 9 12M62 32h8q0 11-9 12M50 52v10M41 63h18'),
  golfhio: drawn('M45 62V25l20 9-20 9M35 63h22'),
  golfhio10: struck(ace, '×10'),
  cricket9: drawn('M50 26a18 18 0 1 0 .1 0M38 32l24 24M62 32L38 56'),
  career25: struck('25'),
  career100: struck('100'),
});

export const medal = (key: string): Markup => html`
  <svg class="medal" viewBox="0 0 100 112" aria-hidden="true">
    <path class="medal-ribbon" d="M28 72l-11 32 15-3 9 11 9-29 9 29 9-11 15 3-11-32z"/>
    <circle class="medal-disc" cx="50" cy="44" r="41"/>
    <circle cx="50" cy="44" r="33" fill="none" stroke="currentColor" opacity=".35"/>
    ${faces()[key]}
  </svg>`;
