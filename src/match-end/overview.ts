/** A casual game outside its scorer: to go on with it, to keep it, or to delete it. */
import { fmtDate } from '../core/clock';
import { onClick } from '../core/controls';
import { html, type Markup } from '../core/markup';
import { nameOf } from '../data/document';
import type { NightRecord } from '../data/records';
import { commit } from '../data/save';
import { matchTitle } from '../domain/games/labels/match';
import { archiveCasualRecord } from '../domain/match/result/casual';
import { activeNight, closePlay } from '../domain/open-play';
import { pageHeading, pageOf } from '../page/page-head';
import { toast } from '../page/toast';
import { matchCard } from './match-card';

export function renderCasualOverview(night: NightRecord): Markup {
  // Only the first match of a casual night is shown. If there is none, the page is a heading with
  // the delete button.
  const [match] = night.matches;
  // The click is handled in deletion.ts, which takes the night from the id on this button before
  // it looks at the active one.
  const remove = html`<button type="button" class="quiet" id="abandon-night" data-night-id="${night.id}">Delete Game</button>`;
  if (!match) return pageHeading('Standalone game', 'Casual game', fmtDate(night.date), remove);
  const lede = [fmtDate(night.date), ...match.playerIds.map(nameOf)].join(' · ');
  const over = match.status === 'completed';
  const keep = html`
    <div class="notice">
      <strong>Game complete.</strong>
      <p>Review the recorded result, or save it permanently to Vantor Log.</p>
    </div>
    <div class="button-row">
      <button type="button" class="primary" id="finish-casual">Save Game to Vantor Log</button>
      <button type="button" data-open-match="${match.id}">Review Result & Visits</button>
    </div>`;
  // A finished game gets a read-only card with no buttons of its own; the notice beneath then
  // offers saving and reviewing. An unfinished one keeps the card's buttons.
  return pageOf(
    pageHeading('Standalone game', matchTitle(match), lede, remove),
    html`<div class="card">${matchCard(match, over)}${over && keep}</div>`,
  );
}

/** Keeps a game that is over, and shows it in the log of finished play. */
export function archiveCasual(night: NightRecord | undefined): void {
  // A refusal by archiveCasualRecord leaves the user on the page with only a toast.
  if (!night || !archiveCasualRecord(night)) {
    toast('Finish the game before saving it to History', 'bust');
    return;
  }
  // All three filters are opened wide, since one left over from earlier browsing could hide the
  // game just saved.
  closePlay({
    historySeason: 'all',
    historyPlayer: 'all',
    historyGame: 'all',
    historyDetail: { kind: 'casual', id: night.id },
    page: 'history',
  });
  // Stored only now, so that the archived record and the new page go out in one write, as
  // roads.test.ts demands.
  commit();
  toast('Game saved to History', 'good');
}

onClick('#finish-casual', () => archiveCasual(activeNight()));
