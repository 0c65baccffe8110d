/** Which scorer draws a match. */
import { html } from '../core/markup';
import { ops } from '../core/operations';
import type { MatchRecord, NightRecord } from '../data/records';

declare module '../core/operations' {
  interface Operations {
    renderMatchScorer(night: NightRecord, match: MatchRecord): string;
  }
}

ops.renderMatchScorer = (_night, match) => String(html`<p class="notice">${match.type}</p>`);
