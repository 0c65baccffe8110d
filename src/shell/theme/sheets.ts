/** The three sheets of the light theme. None of them does anything while the root is not marked light. */
import { conversionsOf, holdsColor } from './colors';
import explicitPalette from './light.css?inline';

const LIGHT_ROOT = ':root[data-vq-theme="light"]';
/** In the order in which they stand at the end of the page. */
const OWN_SHEETS = ['vq-light-palette', 'vq-light-variables', 'vq-theme-css'] as const;

/** The selectors of a list; a comma inside parentheses or brackets parts none. */
function selectorsOf(list: string): string[] {
  const selectors = [''];
  let depth = 0;
  for (const sign of list) {
    if ('(['.includes(sign)) depth += 1;
    if (')]'.includes(sign)) depth -= 1;
    if (sign === ',' && !depth) selectors.push('');
    else selectors[selectors.length - 1] += sign;
  }
  return selectors.map(selector => selector.trim());
}

const ROOT_START = /^(html|:root)(?![\w-])/;

export const lightSelectors = (list: string): string =>
  selectorsOf(list)
    .map(one => (ROOT_START.test(one) ? one.replace(ROOT_START, LIGHT_ROOT) : `${LIGHT_ROOT} ${one}`))
    .join(',');

const declarations = (block: CSSStyleDeclaration, important = false): string =>
  conversionsOf(block)
    .map(({ property, light, priority }) => `${property}:${light}${important || priority ? '!important' : ''};`)
    .join('');

const ruleText = (heading: string, content: string) => (content ? `${heading}{${content}}` : '');

/** A copy stays inside the layer, media query or container query of its rule. */
function lightRule(rule: CSSRule, nested: boolean): string {
  if (rule instanceof CSSStyleRule) {
    const content = declarations(rule.style) + lightRules(rule.cssRules ?? [], true);
    return content && ruleText(nested ? rule.selectorText : lightSelectors(rule.selectorText), content);
  }
  if (!(rule instanceof CSSGroupingRule)) return '';
  const content = lightRules(rule.cssRules, nested);
  return content && ruleText(rule.cssText.split('{', 1)[0]!, content);
}

const lightRules = (rules: Iterable<CSSRule>, nested = false): string =>
  [...rules].map(rule => lightRule(rule, nested)).join('');

/** Nearly every sheet takes its colours from the tokens, and to read its rules takes a hundred times as long. */
const holdsNone = ({ ownerNode }: CSSStyleSheet): boolean =>
  Boolean(ownerNode?.textContent) && !holdsColor(ownerNode!.textContent!);

function lightSheet(sheet: CSSStyleSheet): string {
  if (holdsNone(sheet)) return '';
  try {
    return lightRules(sheet.cssRules);
  } catch {
    // The rules of another origin cannot be read.
    return '';
  }
}

const ownSheet = (id: (typeof OWN_SHEETS)[number]) => document.getElementById(id)!;

export function mountThemeSheets(): void {
  document.body.append(...OWN_SHEETS.map(id => Object.assign(document.createElement('style'), { id })));
  ownSheet('vq-theme-css').textContent = explicitPalette;
}

const converted = new WeakSet<object>();

/** Converts the sheets of the page, when one has come since the last time. */
export function refreshPalette(): void {
  const own: unknown[] = OWN_SHEETS.map(ownSheet);
  const authored = [...document.styleSheets].filter(sheet => !own.includes(sheet.ownerNode));
  if (authored.every(sheet => converted.has(sheet.ownerNode!))) return;
  for (const sheet of authored) converted.add(sheet.ownerNode!);
  ownSheet('vq-light-palette').textContent = authored.map(lightSheet).join('');
  document.body.append(...OWN_SHEETS.map(ownSheet));
}

/** The root keeps the dark accent in its own style; the light copies are important, so they win over it. */
export function refreshVariables(): void {
  const text = ruleText(LIGHT_ROOT, declarations(document.documentElement.style, true));
  const sheet = ownSheet('vq-light-variables');
  if (sheet.textContent !== text) sheet.textContent = text;
}
