/** What a tablet at a board has in the place of the account panel. */
import { onClick } from '../../core/controls';
import { $$ } from '../../core/dom';
import { html, personName } from '../../core/markup';
import { askToConfirm } from '../../page/ask';
import { assignmentExplanation } from '../backend/failure';
import { activeOrg, isMatchPhone, sessionIs } from '../backend/session';
import { repaint } from '../memory';
import { afterPasses, flushResults } from '../queue/drain';
import { unsentRows } from '../queue/rows';
import { runtime } from '../runtime';
import { boardConnectionEnded, boardConnectionInfo, leaveBoard } from '../venue/board-device';
import { refreshRecovery } from '../venue/recovery';
import { mountPanel, openJoinScreen, panelOf, say, statusLine, toggledOff, whileDisabled } from './panel';

/**
 * Shows a board tablet how its connection stands, and lets it refresh, leave or scan a replacement
 * code. One of three sets of texts is chosen by the kind of session and by whether the pairing has
 * ended, and the same choice supplies the question before leaving. Refreshing and leaving report
 * in the status line; leaving and replacing lead on to the join screen.
 */
const ID = 'vq22-board-panel';
const LINE = 'vq22-board-message';

const QUESTION =
  'Leave this board connection? Saved scores stay here. Unsent work and assigned matches must be resolved first. You will need a new host QR code.';
const PAIRED = {
  about: 'Connected to the host. Choose any available match for the players standing at this board.',
  leave: 'Leave this board',
  question: QUESTION,
};
const ENDED = {
  about: 'This tablet pairing has ended. Ask the host for a new board QR code.',
  leave: PAIRED.leave,
  question: 'Leave this board? Saved scores stay here.',
};
const SIGNED_IN = {
  about: 'This tablet is signed in as host. Switch to board mode after syncing and resolving its matches.',
  leave: 'Switch to QR pairing',
  question: QUESTION,
};

/** Toggles. A phone has no board to tell of, and goes Home. */
export function openBoardConnection(): void {
  if (isMatchPhone()) runtime().setPage('home');
  else if (!toggledOff(ID)) showPanel();
}

/**
 * The session is tested first, so a tablet that is not a registered board gets SIGNED_IN whatever
 * the pairing says. It is asked again at the tap on leaving, so a pairing that ended since the
 * opening gets the shorter question.
 */
function wording() {
  if (!sessionIs('registered_board')) return SIGNED_IN;
  return boardConnectionEnded() ? ENDED : PAIRED;
}

function showPanel(): void {
  const paired = sessionIs('registered_board');
  const ended = boardConnectionEnded();
  const { name, status } = boardConnectionInfo();
  const { about, leave } = wording();
  const organization = activeOrg()?.name;
  // Once the pairing has ended, scanning is the primary button and the note on leaving is dropped;
  // in the other cases "Done" is primary.
  mountPanel(
    { id: ID, label: name },
    html`
      <h2>${personName(name)}</h2>
      <p class="note">${about}</p>
      <p class="notice">${organization ? personName(organization) : 'Host organization'} · <strong id="vq35-board-status">${status}</strong></p>
      ${!(paired && ended) && html`<p class="note">Saved scores stay on this device. Leaving requires a connection and no match in progress.</p>`}
      <div class="button-row">
        <button type="button" id="vq22-board-refresh">Refresh</button>
        <button type="button" id="vq22-board-leave">${leave}</button>
      </div>
      ${statusLine(LINE)}
      ${paired && html`<button type="button" class="${ended && 'primary'}" id="vq22-board-replace">Scan replacement QR</button>`}
      <button type="button" class="${!(paired && ended) && 'primary'}" data-vq-sync-close>Done</button>`,
  );
}

/** Whoever has closed the panel meanwhile does something else by now. */
function goOnToJoin(): void {
  // toggledOff closes an open panel and returns true. If it was closed already, the result is
  // false and no join screen appears.
  if (toggledOff(ID)) openJoinScreen();
}

/** On a slow network the answer takes a while. */
const tellOfWait = (panel: HTMLElement) => say(panel, LINE, 'Connecting to host…');

onClick('#vq22-board-replace', (_id, button) => {
  const panel = panelOf(button);
  // Unsent rows hold back the replacement only while the connection lives: with three of them a
  // live board gets the message below, an ended one goes on to join.
  if (boardConnectionEnded() || !unsentRows().length) goOnToJoin();
  else say(panel, LINE, 'Unsent work is saved here. Sync or review it before replacing this connection.');
});

onClick('#vq22-board-refresh', (_id, button) => {
  const panel = panelOf(button);
  tellOfWait(panel);
  // Success and failure both become a text here, so the repaint and the message follow in either
  // case.
  whileDisabled([button], () => flushResults().then(refreshRecovery))
    .then(() => 'Host reached.', assignmentExplanation)
    .then(outcome => {
      repaint();
      say(panel, LINE, outcome);
    });
});

onClick('#vq22-board-leave', (_id, button) => {
  const panel = panelOf(button);
  if (!askToConfirm(wording().question)) return;
  tellOfWait(panel);
  // Both buttons are disabled, so no refresh can be started from here while the board is leaving.
  // The join screen follows only on success; a failure is explained and the panel stays.
  whileDisabled($$('#vq22-board-refresh, #vq22-board-leave', panel), () => afterPasses(leaveBoard)).then(
    goOnToJoin,
    error => say(panel, LINE, assignmentExplanation(error)),
  );
});
