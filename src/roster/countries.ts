/** Countries by name and flag, and the avatar that wears a player's flags. */

import { ISO_ALPHA2 } from '../core/countries';
import { html, type Markup } from '../core/markup';
import { madeForLanguage } from '../core/neighbours';
import { p2CountryName } from '../core/profile';
import type { PlayerRecord } from '../data/records';
import { v27Avatar } from '../page/pictures/avatar';

export const compareText = (a: string, b: string): number => a.localeCompare(b);

/** From a capital letter to its regional indicator symbol. */
const FLAG_OFFSET = 127397;

/**
 * Each letter becomes a regional indicator symbol: 'se' is raised to 'SE', and S, 83, gives 83 +
 * 127397 = 127480. Only the form is checked, so two letters that are no country still give two
 * symbols.
 */
export function p2CountryFlag(country: unknown): string {
  const code = String(country ?? '').toUpperCase();
  if (!/^[A-Z]{2}$/.test(code)) return '';
  return String.fromCodePoint(...[...code].map(letter => letter.charCodeAt(0) + FLAG_OFFSET));
}

/**
 * Sorted by name and not by code, so the order depends on the language. The spread makes a copy,
 * since `sort` would reorder the shared `ISO_ALPHA2` itself.
 */
export const p2CountryCodes = madeForLanguage((locale): readonly string[] => {
  const { compare } = new Intl.Collator(locale);
  return [...ISO_ALPHA2].sort((a, b) => compare(p2CountryName(a), p2CountryName(b)));
});

export const countryLabel = (code: string): Markup =>
  html`<span class="p2-flag" aria-hidden="true">${p2CountryFlag(code)}</span> <span data-vq-no-translate>${p2CountryName(code)}</span>`;

/**
 * The set leaves one flag for a player who lives where they come from.
 */
const p2CountryCodesForPlayer = ({ countryFrom, countryLivesIn }: PlayerRecord): string[] =>
  [...new Set([countryFrom, countryLivesIn])].filter((code): code is string => Boolean(code));

export function p2CountryTray(player: PlayerRecord): Markup {
  const codes = p2CountryCodesForPlayer(player);
  if (!codes.length) return html``;
  const { countryFrom, countryLivesIn } = player;
  // The label still tells both facts when the two countries are one and a single flag is drawn; a
  // missing country leaves no stray '; '.
  const told = [
    countryFrom && `From ${p2CountryName(countryFrom)}`,
    countryLivesIn && `lives in ${p2CountryName(countryLivesIn)}`,
  ];
  return html`
    <span class="p2-country-tray" role="img" aria-label="${told.filter(Boolean).join('; ')}">
      ${codes.map(code => html`<span class="p2-country-badge p2-flag">${p2CountryFlag(code)}</span>`)}
    </span>`;
}

export const p2Avatar = (player: PlayerRecord, size: 'small' | 'large' | '' = ''): Markup =>
  html`<span class="p2-avatar ${size}">${v27Avatar(player, size)}${p2CountryTray(player)}</span>`;
