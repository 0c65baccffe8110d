/** What the page says of itself: how it was built, and its title. */
import { Vq } from '../core/root';

Vq.Build = Object.freeze({
  apiVersion: 1,
  owner: 'deterministic-single-html-builder',
  source: 'modular source tree',
  output: 'one self-contained index.html',
  runtimeDependencies: 0,
});

/** The title stays the one that the page came with. */
export function keepTitle(): void {
  const { title } = document;
  new MutationObserver(() => {
    if (document.title !== title) document.title = title;
  }).observe(document.querySelector('title')!, { childList: true, characterData: true, subtree: true });
}
