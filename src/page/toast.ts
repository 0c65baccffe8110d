import { html } from '../core/markup';
import { remembered } from '../core/memory';

export type ToastKind = '' | 'good' | 'bust' | 'info' | 'warn' | 'bad';

const SHOWN_FOR = 1500;
const timers = remembered(() => ({ hiding: undefined as ReturnType<typeof setTimeout> | undefined }));

/** A short message at the foot of the page; a new one takes the place of the one shown. */
export function toast(message: string, kind: ToastKind = ''): void {
  const element = document.getElementById('toast');
  if (!element) return;
  element.innerHTML = String(html`<span>${message}</span>`);
  element.className = ['toast', 'show', kind].filter(Boolean).join(' ');
  clearTimeout(timers.hiding);
  timers.hiding = setTimeout(() => {
    element.className = 'toast';
  }, SHOWN_FOR);
}
