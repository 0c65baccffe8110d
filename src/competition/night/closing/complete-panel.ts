/** Says, once every match is resolved, whether the night can be frozen. */
import { onClick } from '../../../core/controls';
import { flag, html, type Markup } from '../../../core/markup';
import type { NightRecord } from '../../../data/records';
import { allNightDone } from '../../../domain/nights/progress';
import { venuePlaces } from '../../../domain/nights/shared-night';
import { isResolved } from '../../../domain/nights/stages/plans';
import { activeNight } from '../../../domain/open-play';
import { badge, card, figures } from '../../../page/kit';
import { finishNight, refusedForApproval } from './close';

/** `underReview`: the review stands on the same page with the page's main button, so this is folded once it is ready. */
export function vantorCompletePanel(night: NightRecord | null | undefined, underReview = false): Markup {
  if (!night || night.mode === 'casual') return html``;
  const total = night.matches.length;
  if (!total || !night.matches.every(isResolved)) return html``;
  const waiting = venuePlaces.awaitingApproval(night);
  // Golf, and a final whose players are still to be named, have no match that could be unresolved.
  const played = allNightDone(night);
  const ready = played && !waiting;
  const head = {
    kind: 'night-complete',
    eyebrow: (played || waiting > 0) && 'League Night complete',
    title: 'Review and finish',
    aside: waiting ? badge('RESULTS TO REVIEW', 'warning') : ready && badge('READY TO FINISH', 'good'),
  };
  const content = html`
    ${figures([
      ['matches resolved', `${total}/${total}`],
      ['results awaiting approval', waiting],
      ['standings final', ready ? '✓' : '—'],
    ])}
    <div class="button-row">
      <button type="button" data-vq17-manage>VIEW NIGHT</button>
      <button type="button" class="${ready && !underReview && 'primary'}" data-vq10-finish-night${flag('disabled', waiting)}>FINISH NIGHT</button>
    </div>
    ${waiting > 0 && html`<p class="note">Review the remaining submitted results before finishing the night.</p>`}`;
  if (!ready || !underReview) return card(head, content);
  return html`
    <details class="fold night-complete">
      <summary>${head.title}</summary>
      ${card({ ...head, kind: '' }, content)}
    </details>`;
}

onClick('data-vq10-finish-night', () => {
  const night = activeNight();
  if (night && !refusedForApproval(night)) finishNight(night);
});
