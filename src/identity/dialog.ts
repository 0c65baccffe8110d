/** The one surface of the account dialogs: it shows one view, runs one action at a time, and has one message line. */

import { onChange, onClick, onSubmit } from '../core/controls';
import { $, $$ } from '../core/dom';
import { html, type Markup } from '../core/markup';
import { onSetAside } from '../core/memory';
import { neighbour, setText } from '../core/neighbours';
import { styleSheet } from '../core/styles';
import { trapTab } from '../page/focus';
import { backLayers } from '../page/layers';
import { accountKey } from './account';
import css from './dialog.css?inline';
import { errorText } from './error-text';

styleSheet('vq-player-account-style', 'screens', css);

declare module '../core/neighbours' {
  interface Neighbours {
    /** Only the application has a dialog contract; the gallery has none. */
    Vq: { Shell?: { App?: { mountDialog(panel: HTMLElement): void; closeDialog(panel: HTMLElement): void } } };
  }
}
const contract = () => neighbour('Vq')?.Shell?.App;

/** What the controls of a view do, by name. Whatever a view remembers lives in these, and goes with it. */
export type Actions = Record<string, (control: HTMLElement) => void>;

interface Dialog {
  overlay: HTMLElement;
  actions: Actions;
  /** The message line still says that something is running. */
  working: boolean;
  /** Somebody has entered something. */
  touched: boolean;
}

let dialog: Dialog | null = null;
/** Stands for the running action. Its clean-up ends only its own turn, not that of a load which it has started. */
let running: object | null = null;
/** The control that opened the dialog, where no contract remembers it. */
let opener: Element | null = null;
onSetAside(() => {
  const own = { dialog, running, opener };
  [dialog, running, opener] = [null, null, null];
  return () => {
    ({ dialog, running, opener } = own);
  };
});

export const isOpen = (): boolean => dialog !== null;

export const isBusy = (): boolean => running !== null;

/** An element of the open view; `name` is its id without the prefix. */
export const part = <Part extends HTMLElement = HTMLInputElement>(name: string): Part =>
  document.getElementById(`pa-${name}`) as Part;

export function say(message: string, kind: '' | 'error' = ''): void {
  if (!dialog) return;
  dialog.working = false;
  part('message').dataset.kind = kind;
  setText(part('message'), message);
}

/** Filled by a page that has no dialog contract, so that a phone's Back closes the dialog there, too. */
export const dialogPlaces = { shown(_isOpen: boolean): void {} };

/** Takes the dialog away, whatever it is doing. */
export function remove(): void {
  if (!dialog) return;
  const { overlay } = dialog;
  dialog = null;
  const app = contract();
  if (app) app.closeDialog(overlay);
  else {
    overlay.remove();
    dialogPlaces.shown(false);
    if (opener instanceof HTMLElement) opener.focus();
  }
}

export function close(): void {
  if (!running) remove();
}

function mount(next: Dialog): void {
  const replaced = dialog?.overlay;
  dialog = next;
  const app = contract();
  if (app) app.mountDialog(next.overlay);
  else {
    if (replaced) replaced.remove();
    else opener = document.activeElement;
    document.body.append(next.overlay);
    dialogPlaces.shown(true);
    part('close').focus();
  }
}

/** Shows a view in the place of the open one. */
export function show(title: string, content: Markup, actions: Actions = {}): void {
  const overlay = Object.assign(document.createElement('div'), { id: 'pa-dialog', className: 'pa-overlay' });
  overlay.toggleAttribute('data-vq-sync-dialog');
  overlay.innerHTML = String(html`
    <section id="pa-panel" role="dialog" aria-modal="true" aria-labelledby="pa-title" tabindex="-1"
      data-vq-dialog-content data-vq-scroll-owner="contained">
      <header>
        <h2 id="pa-title">${title}</h2>
        <button type="button" id="pa-close">Close</button>
      </header>
      <div class="stack pa-content">${content}</div>
      <p id="pa-message" role="status"></p>
    </section>`);
  mount({ overlay, actions, working: false, touched: false });
  overlay.addEventListener('input', touch);
}

/** For an entry that no field holds. */
export function touch(): void {
  if (dialog) dialog.touched = true;
}

/** Shows the open view again as it is now; null when nothing has been entered there. */
export function keepView(): (() => void) | null {
  const kept = dialog;
  if (!kept?.touched) return null;
  const content = $('.pa-content', kept.overlay)!;
  const { scrollTop } = content;
  return () => {
    mount(kept);
    content.scrollTop = scrollTop;
  };
}

/** Answers what enables the buttons again. A disabled button cannot keep the keyboard, so the panel holds it meanwhile. */
function disableButtons({ overlay }: Dialog): () => void {
  const panel = $('#pa-panel', overlay)!;
  const buttons = $$<HTMLButtonElement>('button:enabled', overlay);
  const focused = buttons.find(button => button === document.activeElement);
  if (focused) panel.focus({ preventScroll: true });
  for (const button of buttons) button.disabled = true;
  return () => {
    for (const button of buttons) button.disabled = false;
    if (document.activeElement === panel) focused?.focus({ preventScroll: true });
  };
}

/** Runs an action of the open view, unless one is running. Its failure goes into that view's message line. */
export async function run(action: () => unknown): Promise<void> {
  const own = dialog;
  if (running || !own) return;
  const turn = {};
  running = turn;
  const enableButtons = disableButtons(own);
  say('Working…');
  own.working = true;
  try {
    await action();
    if (dialog === own && own.working) say('');
  } catch (error) {
    if (dialog === own) say(errorText(error), 'error');
  } finally {
    if (running === turn) running = null;
    enableButtons();
  }
}

/** An action as the handler of a control. */
export const guarded =
  (action: (control: HTMLElement) => unknown) =>
  (control: HTMLElement): void =>
    void run(() => action(control));

/** Ends the running action's turn, so that it may lead on to another view. */
export function transition(next: () => void): void {
  running = null;
  next();
}

/** Taken before a wait and asked after it: is the same view still open? */
export function sameDialog(): () => boolean {
  const noted = dialog;
  return () => dialog === noted;
}

/** The same, and still for the same account. */
export function sameDialogAndAccount(): () => boolean {
  const [isOpen, key] = [sameDialog(), accountKey()];
  return () => isOpen() && accountKey() === key;
}

/** Does for the keyboard what the application's dialog contract does there. */
export function watchKeys(): void {
  const hear = (event: KeyboardEvent) => {
    if (!dialog || contract()) return;
    if (event.key === 'Tab') trapTab(event, part('panel'));
    if (event.key !== 'Escape' || event.isComposing) return;
    event.preventDefault();
    event.stopPropagation();
    close();
  };
  document.addEventListener('keydown', hear, true);
}

const act = (name: string, control: HTMLElement) => dialog?.actions[name]?.(control);
onClick('data-pa-action', act);
onSubmit('data-pa-form', act);
onChange('data-pa-change', act);
onClick('#pa-close', close);

backLayers.playerAccount = () => {
  const wasOpen = dialog !== null;
  close();
  return wasOpen;
};
