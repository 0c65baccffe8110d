/** Says, once every match is resolved, whether the night can be frozen. */
import { onClick } from '../../../core/controls';
import { flag, html, type Markup } from '../../../core/markup';
import type { NightRecord } from '../../../data/records';
import { stageDone } from '../../../domain/nights/progress';
import { eventKeyOf } from '../../../domain/nights/shared-night';
import { ensureStagePlans, isGolfStage, isResolved } from '../../../domain/nights/stages/plans';
import { activeNight } from '../../../domain/open-play';
import { badge, card, figures } from '../../../page/kit';
import { toast } from '../../../page/toast';
import { vqPendingApprovalMatches } from '../../../venue/events';
import { closeNight } from './close';

const awaitingApproval = (night: NightRecord) => vqPendingApprovalMatches(eventKeyOf(night)).length;

/** A Golf stage has no matches, but the standings are not final before it. */
const golfRemains = (night: NightRecord) =>
  ensureStagePlans(night).some(plan => isGolfStage(plan) && !stageDone(night, plan));

export function vantorCompletePanel(night: NightRecord | null | undefined): Markup {
  if (!night || night.mode === 'casual') return html``;
  const total = night.matches.length;
  if (!total || !night.matches.every(isResolved) || golfRemains(night)) return html``;
  const waiting = awaitingApproval(night);
  return card(
    {
      kind: 'night-complete',
      eyebrow: 'League Night complete',
      title: 'Review and finish',
      aside: waiting ? badge('RESULTS TO REVIEW', 'warning') : badge('READY TO FINISH', 'good'),
    },
    html`
      ${figures([
        ['matches resolved', `${total}/${total}`],
        ['results awaiting approval', waiting],
        ['standings final', waiting ? '—' : '✓'],
      ])}
      <div class="button-row">
        <button type="button" data-vq17-manage>VIEW NIGHT</button>
        <button type="button" class="primary" data-vq10-finish-night${flag('disabled', waiting)}>FINISH NIGHT</button>
      </div>
      ${waiting > 0 && html`<p class="note">Review the remaining submitted results before finishing the night.</p>`}`,
  );
}

onClick('data-vq10-finish-night', () => {
  const night = activeNight();
  if (!night) return;
  if (awaitingApproval(night)) toast('Approve or resolve every submitted result before finishing the night.', 'bust');
  else closeNight(night);
});
