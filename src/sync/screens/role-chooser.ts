/** A fresh device asks what it is for. The question is left only by an answer. */
import { onClick } from '../../core/controls';
import { html, type Markup } from '../../core/markup';
import { mayResumeNight } from '../../data/workspace-service';
import { vqReplaceDialogContent } from '../../page/dialog';
import { buttonRow } from '../../page/kit';
import { PICTURES } from '../../page/pictures/pictures';
import { setDeviceRole } from '../backend/session';
import { openLogin } from './login';
import { closePanel, mountPanel, openJoinScreen, panelById, panelContent, playerAccounts } from './panel';

/**
 * Builds a dialog with two views and maps the data-vq-role name on a clicked button to what
 * happens next. A name in ANSWERS closes the panel and acts; a name in VIEWS swaps the content and
 * leaves the panel open. The two tables share no name, so a click takes one path or the other.
 */
const ID = 'vq-role-panel';
const FIRST = '.sync-choice';

const answer = (title: string, note: string, lead: Markup, marks: Markup, kind = '') =>
  buttonRow({ title, note, lead, marks, kind: `sync-choice ${kind}` });
const role = (name: string) => html`data-vq-role="${name}"`;

const welcome = () => html`
  <h2>Welcome to Vq</h2>
  <p class="note">What would you like to do?</p>
  ${answer('Play', 'Score a game or join your league.', PICTURES.board, role('play'), 'primary')}
  ${answer('Run a league night', 'Host sign-in and league management.', PICTURES.table, role('host'))}
  ${answer('Connect a board tablet', 'Scan the host’s QR code.', PICTURES.code, role('board'))}`;

/**
 * The resume choice carries data-vq27-resume-night in place of data-vq-role, so its click is not
 * looked up in the tables below.
 */
const waysToPlay = () => html`
  <h2>Let’s play</h2>
  <p class="note">Choose how you want to play.</p>
  ${answer('Just score', 'Play on this device. No account needed.', PICTURES.board, role('local'), 'primary')}
  ${
    mayResumeNight() &&
    answer('Resume league night', 'Return to the night you joined.', PICTURES.clock, html`data-vq27-resume-night`)
  }
  ${answer('Join a league night', 'No sign-in needed. Scan the host’s code and score as the scheduled players.', PICTURES.code, role('join'), 'primary')}
  ${answer('Player account (optional)', 'Sign in only if you want a personal player profile.', PICTURES.player, role('account'))}
  <button type="button" class="quiet" ${role('back')}>← Back</button>`;

/**
 * While a panel with this ID is up, a second call does nothing, so a user on the second view is
 * not thrown back to the first.
 */
export function showRoleChooser(replaces?: HTMLElement | null): void {
  if (!panelById(ID)) mountPanel({ id: ID, label: 'Welcome to Vq', replaces }, welcome());
}

/** A pairing link that opened the app has answered the question. */
export const closeRoleChooser = (): void => closePanel(ID);

/**
 * Needs the panel to be mounted, since the content is replaced inside it. Focus goes to the first
 * choice and not to Back, which lacks the class that FIRST looks for.
 */
const turnTo = (label: string, view: Markup) =>
  vqReplaceDialogContent(panelById(ID)!, panelContent(label, view), { initialFocus: FIRST });

const VIEWS: Record<string, () => unknown> = {
  play: () => turnTo('Let’s play', waysToPlay()),
  back: () => turnTo('Welcome to Vq', welcome()),
};

/**
 * The role is set before the next screen opens. The join and account entries set no role here.
 */
const ANSWERS: Record<string, () => unknown> = {
  local: () => setDeviceRole('local'),
  host() {
    setDeviceRole('host');
    openLogin();
  },
  board() {
    setDeviceRole('board');
    openJoinScreen();
  },
  join: openJoinScreen,
  account: () => playerAccounts()?.open?.(),
};

onClick('data-vq-role', name => {
  // The panel closes before the answer runs, because host, board and join open a screen of their
  // own.
  if (ANSWERS[name]) closePanel(ID);
  (ANSWERS[name] ?? VIEWS[name])?.();
});
