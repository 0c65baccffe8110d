import type { Markup } from '../core/markup';

const SIGNS: Record<string, string> = { '&amp;': '&', '&lt;': '<', '&gt;': '>', '&quot;': '"', '&#39;': "'" };

/** What a person reads of drawn markup. */
export const textOf = (markup: Markup | string): string =>
  String(markup)
    .replace(/<[^>]*>/g, ' ')
    .replace(/&\w+;|&#39;/g, sign => SIGNS[sign] ?? sign)
    .replace(/\s+/g, ' ')
    .trim();
