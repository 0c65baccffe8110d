/** The owner of the language. Screens draw English; it translates what they drew, and all that is added later. */
import { onChange, onClick } from '../core/controls';
import { localisationPlaces, neighbour } from '../core/neighbours';
import { current, EN, preference, setDeviceLanguage, storeChoice, ZH } from './language';
import { tx } from './lookup';
import { settingsPanel, wireToggle } from './panel';
import { adoptAttribute, setText, translateAll, translateOne } from './passes';
import { registerTypeface } from './typeface';

let observer: MutationObserver | undefined;

function* changedNodes(records: MutationRecord[]): Iterable<Node> {
  for (const record of records) {
    const nodes = record.type === 'characterData' ? [record.target] : record.addedNodes;
    for (const node of nodes) if (node.isConnected) yield node;
  }
}

/** Takes along what the observer has waiting, and drops the records of its own writes: nothing is passed twice. */
function translate(roots: Iterable<Node>): void {
  const waiting = observer?.takeRecords() ?? [];
  translateAll(roots);
  if (waiting.length) translateAll(changedNodes(waiting));
  wireToggle();
  observer?.takeRecords();
}

const apply = (root?: Node | null): void => translate([root ?? document]);

/** After a draw, before anything measures it. The built-in checks take the owner away, and see English. */
export function translateDraw(): void {
  if (observer && neighbour('VqLocalization')) translate(changedNodes(observer.takeRecords()));
}

function showLanguage(): void {
  document.documentElement.lang = current();
  apply();
}

function announceLanguage(): void {
  showLanguage();
  document.dispatchEvent(new CustomEvent('vqlanguagechange', { detail: { language: current() } }));
}

function setLang(code: unknown): void {
  storeChoice(code === ZH ? ZH : EN);
  announceLanguage();
}

function refreshDeviceLanguage(event: Event): void {
  const reported: unknown = event.type === 'languagechange' ? '' : (event as CustomEvent).detail?.language;
  if (typeof reported === 'string') setDeviceLanguage(reported);
  if (preference() === 'system') announceLanguage();
}

export const VqLocalization = Object.freeze({
  version: '7.0.120',
  settingsPanel,
  preference,
  current,
  setLanguage: setLang,
  translate: tx,
  setText,
  apply,
});

/** Before the first draw, so that no screen shows in English first. */
export function startLocalisation(): void {
  for (const name of ['languagechange', 'vq:language-system']) addEventListener(name, refreshDeviceLanguage);
  showLanguage();
  observer = new MutationObserver(records => translate(changedNodes(records)));
  observer.observe(document.body, { childList: true, characterData: true, subtree: true });
  // Some characters of it stand on English screens: "中文" and "＋". The first of those does not wait for it.
  setTimeout(registerTypeface);
}

localisationPlaces.inChinese = translateOne;
localisationPlaces.rewritten = adoptAttribute;

onClick('data-vq-language-choice', setLang);
for (const toggle of ['data-vq-language-toggle', '#vq-language-toggle']) {
  onChange(toggle, (_, box) => setLang((box as HTMLInputElement).checked ? ZH : EN));
}
