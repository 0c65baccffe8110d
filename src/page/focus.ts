/** Where the keyboard is: given to a dialog, and given back to the control that opened it. */
import { $, $$ } from '../core/dom';
import { meanings } from './second-tap';

const FOCUSABLE = 'input, select, textarea, button, a[href], [tabindex], [contenteditable="true"]';
/** Every layer that can lie over the page while it is open. */
const OPEN_LAYERS = [
  '#modal-root .modal',
  '#p2-submodal-root.active',
  '#m31-registration',
  '[data-ui6522-admin-overlay]',
  '[data-vq-sync-dialog]',
  '#m14-setup-preview-root',
];
export const layerOpen = () => $(OPEN_LAYERS.join(', ')) !== null;

/** Moves the focus to a node; `reveal` opens what hides it and scrolls it into view. Tells whether it has it now. */
export function vqFocusDialogNode(node: Element | null | undefined, reveal = false): boolean {
  if (!(node instanceof HTMLElement) || !node.isConnected) return false;
  if (node.matches(':disabled') || node.closest('[hidden], [inert]')) return false;
  if (reveal) {
    for (let details = node.closest('details'); details; details = details.parentElement?.closest('details') ?? null) {
      details.open = true;
    }
  }
  if (!node.matches(FOCUSABLE)) node.tabIndex = -1;
  node.focus({ preventScroll: !reveal });
  if (reveal) node.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  return document.activeElement === node;
}

const dataAttributes = (node: Element) => node.getAttributeNames().filter(name => name.startsWith('data-'));

/** The element that stands for a node after a redraw: the same id, or the same tag with the same data attributes. */
export function vqDialogReplacement(node: Element | null, scope: ParentNode = document): HTMLElement | null {
  // The body has the focus when nothing has.
  if (!(node instanceof HTMLElement) || node === document.body) return null;
  const within = (element: Element | null) => element && (scope === document || scope.contains(element));
  if (node.isConnected && within(node)) return node;
  if (node.id) {
    const same = document.getElementById(node.id);
    return within(same) ? same : null;
  }
  const [key, names] = [meanings.targetKey(node), dataAttributes(node)];
  if (!names.length) return null;
  const alike = (other: Element) =>
    key ? meanings.targetKey(other) === key : names.every(name => other.getAttribute(name) === node.getAttribute(name));
  return $$(node.tagName, scope).find(alike) ?? null;
}

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** Remembers where the caret stands in a field, and answers what puts it there in the one that has taken its place. */
export function rememberCaret(field: Element | null): (stands: Element | null) => void {
  const { selectionStart = null, selectionEnd = null } = (field ?? {}) as Partial<TextField>;
  return stands => {
    if (!stands?.matches('input, textarea')) return;
    const now = stands as TextField;
    if (selectionStart !== null) {
      now.setSelectionRange(selectionStart, selectionEnd);
    } else if (now.type === 'number' || now.type === 'email') {
      // These fields tell no caret; writing the value puts it at the end, where typing goes on.
      const { value } = now;
      now.value = '';
      now.value = value;
    }
  };
}

/** Gives the focus back to the control that opened a dialog, also when a draw replaces it right afterwards. */
export function vqRestoreDialogFocus(origin: Element | null): void {
  vqFocusDialogNode(vqDialogReplacement(origin));
  queueMicrotask(() => {
    if (layerOpen() || (document.activeElement && document.activeElement !== document.body)) return;
    if (!vqFocusDialogNode(vqDialogReplacement(origin))) vqFocusDialogNode(document.getElementById('main'));
  });
}

const isShown = (node: HTMLElement, dialog: HTMLElement) => {
  if (node.closest('[hidden], [inert]')) return false;
  const closed = node.closest('details:not([open])');
  if (closed && !node.closest('summary')) return false;
  for (let element: HTMLElement | null = node; element && element !== dialog; element = element.parentElement) {
    const { display, visibility } = getComputedStyle(element);
    if (display === 'none' || visibility === 'hidden') return false;
  }
  return true;
};

const tabStops = (dialog: HTMLElement) =>
  $$(FOCUSABLE, dialog).filter(
    node => !node.matches(':disabled, input[type="hidden"]') && node.tabIndex >= 0 && isShown(node, dialog),
  );

/** Keeps Tab inside the dialog: from its last control to the first and back. */
export function trapTab(event: KeyboardEvent, dialog: HTMLElement): void {
  const stops = tabStops(dialog);
  const place = stops.indexOf(document.activeElement as HTMLElement);
  const [first, last] = [stops[0], stops.at(-1)];
  const leaves = event.shiftKey ? place <= 0 : place < 0 || place === stops.length - 1;
  if (!leaves) return;
  event.preventDefault();
  vqFocusDialogNode((event.shiftKey ? last : first) ?? dialog);
}
