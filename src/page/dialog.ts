/** The one dialog contract: a modal, one sub-modal above it, and owned panels mounted on the page. */
import { onClick } from '../core/controls';
import { $ } from '../core/dom';
import type { Markup } from '../core/markup';
import { styleSheet } from '../core/styles';
import css from './dialog.css?inline';
import { VqDialogViewport } from './dialog-viewport';
import { rememberCaret, trapTab, vqDialogReplacement, vqFocusDialogNode, vqRestoreDialogFocus } from './focus';
import { backLayers, vqHandleNativeBack } from './layers';

styleSheet('vq-dialog-style', 'shell', css);

/** The root of a layer keeps the control that opened it. */
type LayerRoot = HTMLElement & { _vqReturnFocus?: Element | null };
/** A selector inside the dialog, or an element. */
export type FocusTarget = string | Element | null | undefined;
export interface CloseOptions {
  restoreFocus?: boolean;
}

const takeOrigin = (root: LayerRoot): Element | null => {
  const origin = root._vqReturnFocus ?? null;
  delete root._vqReturnFocus;
  return origin;
};

/** Makes a surface safe for the keyboard: Tab stays inside, Escape closes what Back would close. */
export function vqPrepareDialog(
  dialog: HTMLElement | null,
  initialFocus?: FocusTarget,
  options: { focus?: boolean } = {},
): void {
  if (!dialog) return;
  dialog.tabIndex = -1;
  dialog.onkeydown = event => {
    if (event.key === 'Escape' && !event.isComposing) {
      event.preventDefault();
      event.stopPropagation();
      vqHandleNativeBack();
    } else if (event.key === 'Tab' && !event.altKey && !event.ctrlKey && !event.metaKey) {
      trapTab(event, dialog);
    }
  };
  const backdrop = dialog.parentElement;
  if (backdrop && backdrop !== document.body) {
    // A tap beside the dialog leaves the keyboard in it.
    backdrop.onmousedown = event => {
      if (event.target === backdrop) event.preventDefault();
    };
  }
  VqDialogViewport.update();
  if (options.focus !== false) {
    const wanted = typeof initialFocus === 'string' ? $(initialFocus, dialog) : initialFocus;
    if (!vqFocusDialogNode(wanted ?? $('h2, h3', dialog))) vqFocusDialogNode(dialog);
  }
  VqDialogViewport.update();
}

/** What waits until no dialog is open, such as a redraw that nobody tapped for. */
export const dialogClosedSteps = { refresh: () => {} };

const modalRoot = () => document.getElementById('modal-root') as LayerRoot;

export interface ModalOptions {
  /** Presents the modal as the roster's filter sheet. */
  playerFilter?: boolean;
  /** Marks the modal as a correction of this kind. */
  correction?: string;
  initialFocus?: FocusTarget;
}

/** A copy of a heading that holds a name would lose the mark that keeps the name from being translated. */
export function nameAfter(dialog: HTMLElement, heading: HTMLElement): void {
  if (heading.matches('[data-vq-no-translate], :has(*)')) {
    heading.id ||= 'modal-heading';
    dialog.setAttribute('aria-labelledby', heading.id);
  } else if (heading.textContent) dialog.setAttribute('aria-label', heading.textContent.trim());
}

/** Opens the shared modal; one that is open is replaced and hands on the control that opened it. */
export function modal(markup: string | Markup, options: ModalOptions = {}): void {
  const root = modalRoot();
  const origin = $('.modal', root) ? root._vqReturnFocus : document.activeElement;
  closeModal({ restoreFocus: false });
  root._vqReturnFocus = origin;
  document.body.classList.toggle('p2-filter-modal', options.playerFilter === true);
  root.innerHTML = `<div class="modal-wrap" role="presentation"><section class="modal m22-scroll-modal" role="dialog" aria-modal="true" data-vq-scroll-owner="contained">${markup}</section></div>`;
  const dialog = $('.modal', root)!;
  if (options.correction) {
    dialog.classList.add('m13c-correction-modal');
    dialog.dataset.m13cCorrection = options.correction;
  }
  const heading = $('h2, h3', dialog);
  if (heading) nameAfter(dialog, heading);
  vqPrepareDialog(dialog, options.initialFocus);
}

export const modalOpen = () => $('#modal-root .modal') !== null;

export function closeModal(options: CloseOptions = {}): void {
  p2CloseSubmodal({ restoreFocus: false });
  const root = modalRoot();
  document.body.classList.remove('p2-filter-modal');
  root.replaceChildren();
  const origin = takeOrigin(root);
  if (options.restoreFocus !== false && origin) vqRestoreDialogFocus(origin);
  queueMicrotask(() => dialogClosedSteps.refresh());
}

const SUBMODAL_ID = 'p2-submodal-root';

function p2SubmodalRoot(): LayerRoot {
  const known = document.getElementById(SUBMODAL_ID);
  if (known) return known;
  const root = document.createElement('div');
  root.id = SUBMODAL_ID;
  root.className = SUBMODAL_ID;
  document.body.append(root);
  return root;
}

/** Opens the layer above the modal, for a choice that the modal's form needs. */
export function openSubmodal(markup: string | Markup, initialFocus?: FocusTarget): HTMLElement {
  const root = p2SubmodalRoot();
  if (!root.classList.contains('active')) root._vqReturnFocus = document.activeElement;
  root.classList.add('active');
  root.innerHTML = `<div class="p2-submodal-wrap"><section class="p2-submodal" role="dialog" aria-modal="true">${markup}</section></div>`;
  const dialog = $('.p2-submodal', root)!;
  vqPrepareDialog(dialog, initialFocus);
  return dialog;
}

export function p2CloseSubmodal(options: CloseOptions = {}): void {
  const root = document.getElementById(SUBMODAL_ID) as LayerRoot | null;
  if (!root?.classList.contains('active')) return;
  root.classList.remove('active');
  root.replaceChildren();
  const origin = takeOrigin(root);
  if (options.restoreFocus !== false && origin) vqRestoreDialogFocus(origin);
}

const contentOf = (panel: HTMLElement) => $('[data-vq-dialog-content]', panel) ?? panel;
const markDialog = (surface: HTMLElement) => {
  surface.setAttribute('role', 'dialog');
  surface.setAttribute('aria-modal', 'true');
  return surface;
};

export const vqDialogCurrent = (panel: HTMLElement | null): boolean =>
  Boolean(panel?.isConnected) && (!panel!.id || document.getElementById(panel!.id) === panel);
/** Whether a form field that a running task wants to fill is still the one on the page. */
export const vqDialogFieldCurrent = vqDialogCurrent;

/** Mounts a panel of its owner's making on the page, in the place of an earlier one. */
export function vqMountOwnedDialog(
  panel: HTMLElement,
  initialFocus?: FocusTarget,
  replaces?: HTMLElement | null,
): HTMLElement {
  const previous: LayerRoot | null = replaces ?? document.getElementById(panel.id);
  (panel as LayerRoot)._vqReturnFocus = previous ? previous._vqReturnFocus : document.activeElement;
  vqCloseOwnedDialog(previous, { restoreFocus: false });
  document.body.append(panel);
  vqPrepareDialog(markDialog(contentOf(panel)), initialFocus);
  return panel;
}

export function vqCloseOwnedDialog(panel: HTMLElement | null, options: CloseOptions = {}): void {
  if (!panel || !vqDialogCurrent(panel)) return;
  panel.remove();
  const origin = takeOrigin(panel);
  if (options.restoreFocus !== false && origin) vqRestoreDialogFocus(origin);
}

const CHILD_LAYERS =
  '#modal-root .modal, #p2-submodal-root.active, #m31-registration, [data-vq-sync-dialog], [data-ui6522-admin-overlay]';

/** Redraws a panel in place; with `preserveFocus` the keyboard and the caret stay where they were. */
export function vqReplaceDialogContent(
  panel: HTMLElement,
  markup: string | Markup,
  options: { preserveFocus?: boolean; initialFocus?: FocusTarget } = {},
): HTMLElement {
  const before = document.activeElement;
  const inside = panel.contains(before);
  const restoreCaret = rememberCaret(before);
  const childOpen = !inside && Boolean(before?.closest(CHILD_LAYERS));
  panel.innerHTML = String(markup);
  const surface = markDialog(contentOf(panel));
  const found = options.preserveFocus && inside ? vqDialogReplacement(before, surface) : null;
  const kept = found?.matches(':disabled') ? null : found;
  vqPrepareDialog(surface, kept ?? options.initialFocus, { focus: !childOpen });
  if (kept && document.activeElement === kept) restoreCaret(kept);
  return panel;
}

/** Says what is wrong, where it is wrong. */
export function vqShowDialogError(target: string | Element | null, message: string): void {
  const element = typeof target === 'string' ? document.getElementById(target) : target;
  if (!element?.isConnected) return;
  element.textContent = message;
  element.setAttribute('role', 'alert');
  (element as HTMLElement).tabIndex = -1;
  vqFocusDialogNode(element, true);
}

/** A listener that falls silent once its panel has been replaced. */
export function vqBindDialogEvent<Kind extends keyof HTMLElementEventMap>(
  panel: HTMLElement,
  node: HTMLElement | null,
  type: Kind,
  handler: (event: HTMLElementEventMap[Kind]) => void,
): void {
  node?.addEventListener(type, event => {
    if (vqDialogCurrent(panel) && panel.contains(node)) handler(event);
  });
}

onClick('data-close-modal', () => closeModal());

backLayers.subModal = () => {
  const open = document.getElementById(SUBMODAL_ID)?.classList.contains('active') ?? false;
  if (open) p2CloseSubmodal();
  return open;
};
backLayers.modal = () => {
  const open = modalOpen();
  if (open) closeModal();
  return open;
};

/** The panels of the sync and venue rooms, in the order in which Back closes them. */
const SYNC_PANELS = [
  'vq-roster-recovery-panel',
  'vq-readonly-sync-diagnostics',
  'vq-org-chooser',
  'vq-m2-panel',
  'vq-login-panel',
];
backLayers.syncPanels = () => {
  const panel = SYNC_PANELS.map(id => document.getElementById(id)).find(Boolean) ?? null;
  vqCloseOwnedDialog(panel);
  return panel !== null;
};
