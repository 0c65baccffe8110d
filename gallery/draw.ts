/**
 * Drawing in place. Replies and previews arrive while somebody types or scrolls, so a region is never replaced: only
 * what differs is changed, and focus, caret and loaded pictures stay. An id or `data-key` tells which element is which.
 */
import { html, type MarkupPart } from '../src/core/markup';

/** An element of the page; `name` is its id without the prefix. */
export const part = <Part extends HTMLElement = HTMLElement>(name: string): Part =>
  document.getElementById(`gallery-${name}`) as Part;

export const setPart = (name: string, properties: { hidden?: boolean; disabled?: boolean }): void =>
  void Object.assign(part(name), properties);

const keyOf = (node: Node): string => (node instanceof Element && (node.id || node.getAttribute('data-key'))) || '';

function matchAttributes(shown: Element, wanted: Element): void {
  // Whether a fold is open is not drawn.
  for (const name of shown.getAttributeNames()) {
    if (name !== 'open' && !wanted.hasAttribute(name)) shown.removeAttribute(name);
  }
  for (const { name, value } of wanted.attributes) {
    if (shown.getAttribute(name) !== value) shown.setAttribute(name, value);
  }
  if (shown instanceof HTMLOptionElement) shown.selected = shown.defaultSelected;
  if (!(shown instanceof HTMLInputElement)) return;
  if (shown.type === 'checkbox') shown.checked = shown.defaultChecked;
  else if (shown.value !== shown.defaultValue) shown.value = shown.defaultValue;
}

function matchChildren(parent: Element, wanted: Node[]): void {
  const keys = new Set(wanted.map(keyOf));
  const keyed = new Map<string, Element>();
  // What is gone goes first, so that nothing that stays has to be moved.
  for (const child of [...parent.children].filter(keyOf)) {
    if (keys.has(keyOf(child))) keyed.set(keyOf(child), child);
    else child.remove();
  }
  let place: Node | null = parent.firstChild;
  for (const next of wanted) {
    const alike: Node | null = place && !keyOf(place) && place.nodeName === next.nodeName ? place : null;
    const shown: Node = (keyOf(next) ? keyed.get(keyOf(next)) : alike) ?? next.cloneNode(false);
    keyed.delete(keyOf(next));
    if (shown === place) place = shown.nextSibling;
    else parent.insertBefore(shown, place);
    if (shown instanceof Element) {
      matchAttributes(shown, next as Element);
      matchChildren(shown, contentOf(next));
    } else if (shown.nodeValue !== next.nodeValue) shown.nodeValue = next.nodeValue;
  }
  while (place) {
    const after: Node | null = place.nextSibling;
    parent.removeChild(place);
    place = after;
  }
}

const contentOf = (node: Node): Node[] =>
  [...node.childNodes].filter(child => child instanceof Element || child.nodeValue?.trim());

export function draw(name: string, content: MarkupPart): void {
  const template = document.createElement('template');
  template.innerHTML = String(html`${content}`);
  matchChildren(part(name), contentOf(template.content));
}
