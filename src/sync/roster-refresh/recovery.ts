/** A roster refresh that could neither be finished nor taken back: the user says which roster stays. */
import { onClick } from '../../core/controls';
import { $, $$ } from '../../core/dom';
import { flag, html } from '../../core/markup';
import type { RosterChoice } from '../../data/roster-refresh/journal';
import { vqFocusDialogNode } from '../../page/focus';
import { schedule, syncPlaces } from '../memory';
import { closePanel, mountPanel, panelById, panelOf, say, statusLine } from '../screens/panel';
import { inspectRosterRecovery, resolveRosterRecovery, showRoster } from './storage';

const ID = 'vq-roster-recovery-panel';
const REMINDER = 'vq-roster-recovery-open';
const LINE = 'vq-roster-recovery-status';
const CLOSE = '[data-vq-sync-close]';

/**
 * May be called repeatedly: it does nothing without a pending journal, adds the reminder button
 * only once, and moves the focus to a panel that is already open instead of mounting another.
 */
export function openRosterRecovery(): void {
  const { pending, canChoose, previousPlayers, candidatePlayers } = inspectRosterRecovery();
  if (!pending) return;
  // The reminder stands outside the panel, so closing the panel without a choice leaves a way back
  // to it.
  if (!document.getElementById(REMINDER)) {
    document.body.insertAdjacentHTML(
      'beforeend',
      String(html`<button type="button" id="${REMINDER}">Roster recovery — sync paused</button>`),
    );
  }
  const open = panelById(ID);
  if (open) return void vqFocusDialogNode($(CLOSE, open));
  const summary = canChoose
    ? `Previous: ${previousPlayers} players. Refreshed: ${candidatePlayers} players. Choose explicitly which saved roster to keep; saved results and local-only profiles are preserved.`
    : 'The journal or current data does not match a known saved copy. Keep both copies intact and request recovery review.';
  // Both buttons are shown but disabled when no choice is open, so the user sees the summary that
  // explains why.
  const choice = (name: RosterChoice, label: string) =>
    html`<button type="button" data-vq-roster-choice="${name}"${flag('disabled', !canChoose)}>${label}</button>`;
  mountPanel(
    { id: ID, label: 'Interrupted roster refresh', focus: CLOSE },
    html`
      <h2>Interrupted roster refresh</h2>
      <p class="note">Sync is paused. Both the previous and refreshed copies are saved on this device. Nothing will be uploaded by this recovery.</p>
      <p class="notice warning">${summary}</p>
      <div class="button-row">${choice('before', 'Use previous roster')}${choice('candidate', 'Use refreshed roster')}</div>
      <button type="button" data-vq-sync-close>Close — keep paused</button>
      ${statusLine(LINE)}`,
  );
}
// Registered in syncPlaces, so code that knows only that object can open the panel.
syncPlaces.openRosterRecovery = openRosterRecovery;

onClick(`#${REMINDER}`, openRosterRecovery);

// A choice is resolved first and the screen follows. If resolving throws, the panel and the
// reminder stay and nothing is scheduled, which keeps sync paused.
onClick('data-vq-roster-choice', (choice, button) => {
  const panel = panelOf(button);
  try {
    resolveRosterRecovery(choice as RosterChoice);
  } catch {
    say(panel, LINE, 'Recovery could not finish safely. Both copies are kept and sync remains paused.');
    // The failure may mean that the data has changed, so the journal is inspected again and both
    // buttons follow the new answer: a retry stays possible only while a choice is open.
    const { canChoose } = inspectRosterRecovery();
    for (const other of $$('[data-vq-roster-choice]', panel)) other.toggleAttribute('disabled', !canChoose);
    return;
  }
  // Reached only after the choice is resolved. The reminder and panel go, the chosen roster is
  // drawn, and the schedule call comes last, once the recovery is over.
  document.getElementById(REMINDER)?.remove();
  closePanel(ID);
  showRoster();
  schedule();
});
