/*
 * Turns drawn markup back into the plain text of a page by cutting tags first and decoding
 * entities after, so an escaped `<` survives.
 */
import type { Markup } from '../core/markup';

const SIGNS: Record<string, string> = { '&amp;': '&', '&lt;': '<', '&gt;': '>', '&quot;': '"', '&#39;': "'" };

/**
 * One pass only: `&amp;lt;` becomes `&lt;`, not `<`.
 */
export const unescaped = (text: string): string => text.replace(/&\w+;|&#39;/g, sign => SIGNS[sign] ?? sign);

/** What a person reads of drawn markup. */
export const textOf = (markup: Markup | string): string =>
  unescaped(String(markup).replace(/<[^>]*>/g, ' '))
    .replace(/\s+/g, ' ')
    .trim();
