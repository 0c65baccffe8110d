/** Colours in an element's own style attribute: converted while light, and given back exactly for dark. */
import { $$ } from '../../core/dom';
import { type Conversion, conversionsOf, holdsColor } from './colors';

const UNTOUCHED = 'html, style, script, img, canvas, svg *';

/** What was converted on an element; `light` is the value as the element reports it. */
const records = new WeakMap<HTMLElement, Conversion[]>();

function restore(element: HTMLElement): void {
  const { style } = element;
  // A value that the application has set since is not ours to put back.
  const ours = records.get(element)?.filter(({ property, light }) => style.getPropertyValue(property) === light);
  for (const { property, dark, priority } of ours ?? []) style.setProperty(property, dark, priority);
  records.delete(element);
}

function convert(element: HTMLElement): void {
  if (!holdsColor(element.getAttribute('style') ?? '') || element.matches(UNTOUCHED)) return;
  const { style } = element;
  const conversions = conversionsOf(style);
  for (const { property, light, priority } of conversions) style.setProperty(property, light, priority);
  records.set(
    element,
    conversions.map(conversion => ({ ...conversion, light: style.getPropertyValue(conversion.property) })),
  );
}

/** Restores before it converts, so that no colour is ever converted twice. */
export function themeInlineStyles(top: Element, light: boolean): void {
  for (const element of [top, ...$$('[style]', top)]) {
    if (!(element instanceof HTMLElement)) continue;
    restore(element);
    if (light) convert(element);
  }
}
