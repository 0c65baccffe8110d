/** The frame of the client's dialogs, and the rooms that they lead to. */

import type { Markup } from '../../core/markup';
import { html } from '../../core/markup';
import { neighbour, setText } from '../../core/neighbours';
import { Vq } from '../../core/root';
import { styleSheet } from '../../core/styles';
import { type FocusTarget, vqCloseOwnedDialog, vqMountOwnedDialog } from '../../page/dialog';
import css from './sync.css?inline';

styleSheet('vq-sync-style', 'screens', css);

export const panelById = (id: string): HTMLElement | null => document.getElementById(id);
export const closePanel = (id: string): void => vqCloseOwnedDialog(panelById(id));

export const panelOf = (control: HTMLElement): HTMLElement => control.closest('[data-vq-sync-dialog]')!;

export const panelContent = (label: string, content: Markup): Markup =>
  html`<section class="sync-dialog" data-vq-dialog-content aria-label="${label}">${content}</section>`;

interface Panel {
  id: string;
  label: string;
  focus?: FocusTarget;
  /** An open dialog whose place it takes. */
  replaces?: HTMLElement | null;
}

export function mountPanel({ id, label, focus, replaces }: Panel, content: Markup): HTMLElement {
  const panel = document.createElement('div');
  panel.id = id;
  panel.toggleAttribute('data-vq-sync-dialog');
  panel.innerHTML = String(panelContent(label, content));
  return vqMountOwnedDialog(panel, focus, replaces);
}

/** Closes the panel when it is open, and tells whether it was. */
export function toggledOff(id: string): boolean {
  const open = panelById(id);
  vqCloseOwnedDialog(open);
  return open !== null;
}

export const statusLine = (id: string, text = ''): Markup =>
  html`<p class="sync-line" id="${id}" aria-live="polite">${text}</p>`;

/** A line of a panel that has been closed meanwhile is not written. */
export function say(panel: HTMLElement, id: string, text: string): void {
  const line = document.getElementById(id);
  if (line && panel.contains(line)) setText(line, text);
}

/** The controls take no tap until the work is over. */
export async function whileDisabled<T>(controls: HTMLElement[], work: () => Promise<T>): Promise<T> {
  for (const control of controls) control.toggleAttribute('disabled', true);
  try {
    return await work();
  } finally {
    for (const control of controls) control.toggleAttribute('disabled', false);
  }
}

interface PlayerAccountDialogs {
  available?(): boolean;
  open?(mode?: string, email?: string): unknown;
  forgot?(email: string, onReturn: (email: string) => void): unknown;
}

/** These two rooms are read at the tap; either may be missing. */
export function playerAccounts(): PlayerAccountDialogs | undefined {
  const shell = Vq.PlayerAccounts as PlayerAccountDialogs | undefined;
  return shell?.available?.() ? shell : neighbour('VqPlayerAccounts');
}

export const openJoinScreen = (): void => neighbour('VqRegistration')?.join();
