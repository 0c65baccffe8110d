/** A refresh that somebody has asked for. */

import { $ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { remembered } from '../../core/memory';
import { setText } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { toast } from '../../page/toast';
import { onAction, telling } from '../actions';
import { sync } from '../client';

const INDICATOR = 'm22-pull-refresh';
const LINGERS = 450;
/**
 * Shared by the refresh and the delayed hiding of the pill, which must know whether another
 * refresh has begun.
 */
const pull = remembered(() => ({ busy: false }));

/** An empty text takes the indicator away. */
function m22PullIndicator(text: string): void {
  const shown = $(`#${INDICATOR}`);
  if (!text) return void shown?.remove();
  // An existing pill is used again, and `append` merely moves it to the end of the body, so there
  // is at most one.
  const pill = shown ?? Object.assign(document.createElement('div'), { id: INDICATOR, role: 'status' });
  document.body.append(pill);
  setText(pill, text);
}

async function refresh(): Promise<void> {
  await sync()?.syncNow?.();
  ops.renderApp();
  toast('League and board results refreshed', 'good');
}

export async function m22PullRefresh(): Promise<void> {
  if (pull.busy) return;
  pull.busy = true;
  m22PullIndicator('Refreshing results…');
  await telling(refresh, error => messageOf(error) || 'Refresh failed; saved data is unchanged');
  pull.busy = false;
  // With a pull that ends at 0 ms and another that starts at 300 ms, the first timer fires at 450
  // ms, finds `busy` set and leaves the pill to the second pull.
  setTimeout(() => pull.busy || m22PullIndicator(''), LINGERS);
}

onAction('data-m34-sync', async () => {
  // The retry comes before the sync. Both calls are optional, so without a sync client the action
  // only renders again.
  sync()?.retryRejectedOperations?.();
  await sync()?.syncNow?.();
  ops.renderApp();
});
