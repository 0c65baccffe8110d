/** The panel of the start-up gate: the only thing on the page while an interrupted roster refresh is undecided. */
import { $, browser } from '../../core/dom';
import { flag, html } from '../../core/markup';
import type { RosterGate } from './boot';
import type { RosterChoice } from './journal';

const PANEL_ID = 'vq-roster-boot-recovery';

const CHANGED =
  'Saved data does not match a complete known roster snapshot. Startup stays paused. Keep app data intact and request recovery review.';
const STAYS_PAUSED =
  'App startup stays paused. Choose a saved roster, or leave the app data intact for recovery review.';

export function rosterPanel(gate: RosterGate) {
  // Queried anew at each use, so the list is empty rather than stale while no panel is in the
  // document.
  const choices = () => [...document.querySelectorAll<HTMLButtonElement>(`#${PANEL_ID} [data-roster-choice]`)];
  const say = (text: string) => {
    const status = $(`#${PANEL_ID} [role="status"]`);
    if (status) status.textContent = text;
  };

  const choose = (choice: RosterChoice) => {
    try {
      gate.resolve(choice);
      // Once a pair is written, both choices are locked and only the reload button stays usable,
      // as the application starts from a fresh load.
      for (const button of choices()) button.disabled = true;
      say('Saved roster restored. Both recovery snapshots are retained. Reload to start the app.');
    } catch {
      say('Recovery could not finish safely. Keep both copies; startup remains paused.');
      // A failed write may leave either document changed, so the journal is checked again. The
      // buttons stay enabled only while it still fits what is stored, which allows another
      // attempt.
      const { canChoose } = gate.inspect();
      for (const button of choices()) button.disabled = !canChoose;
    }
  };

  const build = () => {
    // The counts and the disabled state come from this one inspection, so the text and the buttons
    // agree. When nothing fits, the panel still opens, with reload as its only usable button.
    const found = gate.inspect();
    const status = found.canChoose
      ? `Previous: ${found.previousPlayers} players. Refreshed: ${found.candidatePlayers} players. App startup and sync are paused. Choose a saved roster explicitly; pending scores stay intact.`
      : CHANGED;
    const panel = document.createElement('div');
    panel.id = PANEL_ID;
    panel.setAttribute('role', 'alertdialog');
    panel.setAttribute('aria-modal', 'true');
    panel.setAttribute('aria-labelledby', 'vq-roster-boot-title');
    panel.innerHTML = String(html`
      <div>
        <h1 id="vq-roster-boot-title">Interrupted roster refresh</h1>
        <p role="status" aria-live="polite">${status}</p>
        <button type="button" data-roster-choice="before"${flag('disabled', !found.canChoose)}>Use previous roster</button>
        <button type="button" data-roster-choice="candidate"${flag('disabled', !found.canChoose)}>Use refreshed roster</button>
        <button type="button" data-roster-reload>Reload (keep recovery protection)</button>
      </div>`);
    for (const button of panel.querySelectorAll<HTMLButtonElement>('[data-roster-choice]')) {
      button.addEventListener('click', () => choose(button.dataset.rosterChoice as RosterChoice));
    }
    const reload = $('[data-roster-reload]', panel)!;
    reload.addEventListener('click', () => browser.reload());
    document.body.append(panel);
    // Focus goes to reload, after the panel is in the document, so pressing Enter at once chooses
    // no roster.
    reload.focus();
  };

  return {
    show(): void {
      if (!gate.pending || !document.body) return;
      const panel = document.getElementById(PANEL_ID);
      if (!panel) build();
      else {
        // A panel built earlier is shown again as it is, with its status text and locked buttons,
        // instead of being replaced by a new one.
        panel.hidden = false;
        $('button', panel)?.focus();
      }
    },
    /** Native Back never leaves the panel. */
    back(): true {
      // Returning true reports the step as handled; the status text replaces the player counts
      // until something else is said.
      say(STAYS_PAUSED);
      return true;
    },
  };
}
