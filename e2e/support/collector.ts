/**
 * `test` for every walk. It gathers each text, label and question that reaches any page of the walk, and afterwards
 * fails the walk for each whose Chinese would hold an English word or change a name.
 */
import { type BrowserContext, test as base, expect } from '@playwright/test';
import { giveFingers } from './fingers';
import { type Met, untranslated } from './untranslated';

/** Runs in the page, before its own scripts. */
function watchTexts(): void {
  if (location.pathname.includes('gallery')) return;
  const EXEMPT = 'script, style, code, pre, textarea, #vq-storage-recovery, #vq-roster-boot-recovery';
  const ATTRIBUTES = ['placeholder', 'title', 'aria-label', 'alt'];
  const seen = new Set<string>();
  const fresh: Met[] = [];

  const send = () =>
    (window as unknown as { gather(met: Met[]): Promise<void> }).gather(fresh.splice(0)).catch(() => {});
  const note = (kind: Met['kind'], value: string | null, where: string) => {
    const text = value?.trim();
    // A page in Chinese has been translated already.
    if (document.documentElement.lang !== 'en') return;
    if (!text || !/[A-Za-z]/.test(text) || seen.has(kind + where + text)) return;
    seen.add(kind + where + text);
    if (fresh.push({ kind, text, where }) === 1) queueMicrotask(send);
  };
  const noteIn = (element: Element | null, text: string | null, attribute = '') => {
    if (!text?.trim() || !element || element.closest(EXEMPT)) return;
    const where = `.${element.closest('[class]')?.classList[0]} ${element.localName}${attribute}`;
    note(element.closest('[data-vq-no-translate]') ? 'kept' : 'text', text, where);
  };
  const look = (node: Node) => {
    if (node instanceof Text) noteIn(node.parentElement, node.data);
    if (!(node instanceof Element)) return;
    for (const name of ATTRIBUTES) noteIn(node, node.getAttribute(name), `[${name}]`);
    if (node.matches('option:not([value])')) note('valueless', node.textContent, 'option');
    for (const child of node.childNodes) look(child);
  };
  new MutationObserver(records => {
    for (const { type, target, addedNodes } of records) {
      for (const node of type === 'childList' ? addedNodes : [target]) if (document.body?.contains(node)) look(node);
    }
  }).observe(document, { subtree: true, childList: true, characterData: true, attributeFilter: ATTRIBUTES });

  for (const name of ['confirm', 'alert', 'prompt'] as const) {
    const ask = window[name] as (...given: string[]) => unknown;
    const noting = (question: string, ...rest: string[]) => {
      for (const line of String(question).split('\n')) note('text', line, name);
      return ask.call(window, question, ...rest);
    };
    Object.assign(window, { [name]: noting });
  }
  const noteTyped = ({ target }: Event) => {
    const field = target as HTMLInputElement;
    if (/text|search/.test(field.type)) note('typed', field.value, 'input');
  };
  addEventListener('input', noteTyped, true);
}

/** Runs in the page: what its records are called. */
function storedNames(): unknown[] {
  type Named = Record<string, unknown>;
  const { Vq } = window as unknown as { Vq: { Storage: { readJson(): Record<string, Named[] | undefined> } } };
  const stored = Vq.Storage.readJson();
  const records = ['players', 'leagues', 'nights', 'tournaments'].flatMap(list => stored[list] ?? []);
  return records.flatMap(record => [record.name, record.displayName, record.realName, record.nickname]);
}

let met: Met[] = [];

/** For what a walk puts on the page by script instead of typing it: a board's name, a made-up error. */
export function asIfTyped(...texts: string[]): void {
  for (const text of texts) met.push({ kind: 'typed', text, where: 'script' });
}

/** What would fail the walk so far; it is then forgotten. */
export const takeFaults = (): string[] => untranslated(met.splice(0));

async function watch(context: BrowserContext): Promise<BrowserContext> {
  await context.exposeFunction('gather', (found: Met[]) => void met.push(...found));
  await context.addInitScript(watchTexts);
  const close = context.close.bind(context);
  context.close = async options => {
    for (const page of context.pages()) {
      const names = await page.evaluate(storedNames).catch(() => []);
      for (const text of names) if (text && typeof text === 'string') met.push({ kind: 'name', text, where: '' });
    }
    await close(options);
  };
  return context;
}

export const test = base.extend<{ everyTextHasChinese: undefined }>({
  // Through the browser, so that the second and third device of a walk are watched too.
  browser: [
    async ({ browser }, use) => {
      const newContext = browser.newContext.bind(browser);
      browser.newContext = async options => watch(await newContext(options));
      const context = await newContext();
      giveFingers(await context.newPage());
      await context.close();
      await use(browser);
    },
    { scope: 'worker' },
  ],
  everyTextHasChinese: [
    async ({ browser: _ }, use) => {
      met = [];
      await use(undefined);
      expect(takeFaults(), 'texts without Chinese: see src/i18n/rows/index.ts').toEqual([]);
    },
    { auto: true },
  ],
});
