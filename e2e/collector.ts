/**
 * `test` for every walk. It gathers each text, label and question that reaches any page of the walk, and afterwards
 * asks of each what it would be in Chinese.
 */
import { appendFileSync, mkdirSync } from 'node:fs';
import { test as base } from '@playwright/test';
import { type Gathered, untranslated } from './untranslated';

type Kind = keyof Gathered;

/** Runs in the page, before its own scripts. */
function watchTexts(): void {
  // Pages with gallery in their path are left out of the gathering altogether.
  if (location.pathname.includes('gallery')) return;
  const EXEMPT = 'script, style, code, pre, textarea, #vq-storage-recovery, #vq-roster-boot-recovery';
  const ATTRIBUTES = ['placeholder', 'title', 'aria-label'];
  // Lives as long as the page's document, so a text that is drawn again and again is sent once per
  // kind until the next navigation.
  const seen = new Set<string>();
  let fresh: [Kind, string][] = [];

  const send = () => {
    // The call can fail while the page closes or navigates, and such a rejection must not show up
    // as an error of the page under test.
    void (window as unknown as { gatherTexts(found: unknown): Promise<void> }).gatherTexts(fresh).catch(() => {});
    fresh = [];
  };
  // Taken before the page's scripts run, so a replacement they put on window has no effect here.
  const { queueMicrotask } = window;
  const note = (kind: Kind, value: string | null | undefined) => {
    const text = value?.trim();
    // A text without a Latin letter, such as a number or one wholly in Chinese, has nothing to
    // translate.
    if (!text || !/[A-Za-z]/.test(text) || seen.has(kind + text)) return;
    seen.add(kind + text);
    // The first entry of a batch schedules the sending, and those that follow in the same task
    // travel with it.
    if (fresh.push([kind, text]) === 1) queueMicrotask(send);
  };
  const noteIn = (element: Element | null, text: string | null) => {
    if (!text?.trim() || !element?.isConnected || element.closest(EXEMPT)) return;
    note(element.closest('[data-vq-no-translate]') ? 'kept' : 'texts', text);
  };
  const look = (node: Node) => {
    if (node instanceof Text) noteIn(node.parentElement, node.data);
    if (!(node instanceof Element)) return;
    for (const name of ATTRIBUTES) noteIn(node, node.getAttribute(name));
    // Without a value attribute an option's text is also its value, so translating it would change
    // what a form reads.
    if (node.matches('option:not([value])')) note('valueless', node.textContent);
    for (const child of node.childNodes) look(child);
  };

  new MutationObserver(records => {
    for (const { type, target, addedNodes } of records) {
      // A node that has been removed again by the time the records arrive is passed over.
      for (const node of type === 'childList' ? addedNodes : [target]) if (document.body?.contains(node)) look(node);
    }
  }).observe(document, { subtree: true, childList: true, characterData: true, attributeFilter: ATTRIBUTES });

  for (const name of ['confirm', 'alert', 'prompt'] as const) {
    const ask = window[name] as (...given: string[]) => unknown;
    const noting = (question: string, ...rest: string[]) => {
      // A question has no element to look up, so its lines go straight to note, one by one.
      for (const line of String(question).split('\n')) note('texts', line);
      // The native dialogs need window as their receiver, and the page needs the answer back.
      return ask.call(window, question, ...rest);
    };
    Object.assign(window, { [name]: noting });
  }
  addEventListener(
    'change',
    ({ target }) => target instanceof HTMLInputElement && target.type === 'text' && note('names', target.value),
    true,
  );
}

const nothing = (): Gathered => ({ texts: new Set(), kept: new Set(), names: new Set(), valueless: new Set() });
let gathered = nothing();

export const test = base.extend<{ everyTextHasChinese: undefined }>({
  // Through the browser, so that the second and third device of a walk are watched too.
  browser: [
    async ({ browser }, use) => {
      // Bound before the property is replaced; otherwise the new function would call itself.
      const newContext = browser.newContext.bind(browser);
      browser.newContext = async options => {
        const context = await newContext(options);
        // Exposed before the init script is added, so that the function is there when the script
        // first sends.
        await context.exposeFunction('gatherTexts', (found: [Kind, string][]) => {
          for (const [kind, text] of found) gathered[kind].add(text);
        });
        await context.addInitScript(watchTexts);
        return context;
      };
      await use(browser);
    },
    { scope: 'worker' },
  ],
  everyTextHasChinese: [
    async ({ browser: _ }, use, { title }) => {
      // The sets are shared by the whole worker, so each test starts with new ones and does not
      // inherit its predecessor's texts.
      gathered = nothing();
      await use(undefined);
      mkdirSync('.cache', { recursive: true });
      // JSON writes a Set as an empty object, hence the arrays.
      const all = Object.fromEntries(Object.entries(gathered).map(([kind, texts]) => [kind, [...texts]]));
      // Appends one line per test, so results of earlier tests stay in the file.
      appendFileSync('.cache/texts.jsonl', `${JSON.stringify({ title, ...all, faults: untranslated(gathered) })}\n`);
    },
    { auto: true },
  ],
});
