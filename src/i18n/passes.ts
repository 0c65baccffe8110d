/** Translates what was drawn, in place, and keeps the English of all it has changed. */
import { current, ZH } from './language';
import { namesInUse, txAroundNames } from './names';
import { registerTypeface } from './typeface';

const EXEMPT = 'script, style, code, pre, textarea, [data-vq-no-translate]';
const ATTRIBUTES = ['placeholder', 'title', 'aria-label'];
const LABELLED = ATTRIBUTES.map(name => `[${name}]`).join(', ');

/** `shown` is what the owner left in the node: any other text there is the application's, and the new source. */
const textSources = new WeakMap<Node, { source: string; shown: string }>();
const attributeSources = new WeakMap<Element, Record<string, string>>();

let chineseMet = false;
let applying = false;

/** Gathered when a pass first needs them. */
let names: Set<unknown> | undefined;

function isName(item: string): boolean {
  names ??= namesInUse();
  return item !== '' && names.has(item);
}

const inChinese = (source: string): string => txAroundNames(source, isName);

const skip = (element: Element | null): boolean => !element || element.closest(EXEMPT) !== null;

/** Begins every pass and every call from outside. */
function chineseInForce(): boolean {
  names = undefined;
  const chinese = current() === ZH;
  if (chinese && !chineseMet) {
    chineseMet = true;
    registerTypeface();
  }
  return chinese;
}

function textNode(node: Text, chinese: boolean): void {
  const text = node.data;
  const known = textSources.get(node);
  // Most nodes are numbers or white space; they are spared the search for an exempt ancestor.
  if (!known && !/[A-Za-z]/.test(text)) return;
  // Before the lookup, which would never get through the text of the page's own script.
  if (skip(node.parentElement)) return;
  const source = known?.shown === text ? known.source : text;
  const shown = chinese ? inChinese(source) : source;
  if (shown === text && !known) return;
  textSources.set(node, { source, shown });
  if (shown !== text) node.data = shown;
}

function sourcesOf(element: Element): Record<string, string> {
  if (!attributeSources.has(element)) attributeSources.set(element, {});
  return attributeSources.get(element)!;
}

function attrs(element: Element, chinese: boolean): void {
  if (skip(element)) return;
  for (const name of ATTRIBUTES) {
    const value = element.getAttribute(name);
    if (value === null) continue;
    const sources = sourcesOf(element);
    sources[name] ??= value;
    const shown = chinese ? inChinese(sources[name]) : sources[name];
    if (shown !== value) element.setAttribute(name, shown);
  }
}

function passOver(root: Node, chinese: boolean): void {
  if (root instanceof Text) {
    textNode(root, chinese);
    return;
  }
  if (!(root instanceof Element || root instanceof Document)) return;
  if (root instanceof Element) attrs(root, chinese);
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) textNode(texts.currentNode as Text, chinese);
  for (const element of root.querySelectorAll(LABELLED)) attrs(element, chinese);
}

/** One pass over the roots. Until Chinese has been in force there is nothing to translate or to put back. */
export function translateAll(roots: Iterable<Node>): void {
  if (applying) return;
  const chinese = chineseInForce();
  if (!chineseMet) return;
  applying = true;
  try {
    for (const root of roots) passOver(root, chinese);
  } finally {
    applying = false;
  }
}

export function setText(element: Element | null | undefined, english: string): void {
  if (!element) return;
  const shown = chineseInForce() && !skip(element) ? inChinese(english) : english;
  if (element.textContent !== shown) element.textContent = shown;
  const [only, second] = element.childNodes;
  if (only instanceof Text && !second) textSources.set(only, { source: english, shown });
}

/** For a text that is no node of the page, such as a question. */
export function translateOne(english: string): string {
  names = undefined;
  return inChinese(english);
}

/** The application has written a new English value into an attribute of a living element. */
export function adoptAttribute(element: Element, name: string, english: string): void {
  sourcesOf(element)[name] = english;
}
