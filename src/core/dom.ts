export const $ = <E extends Element = HTMLElement>(selector: string, root: ParentNode = document): E | null =>
  root.querySelector<E>(selector);

export const $$ = <E extends Element = HTMLElement>(selector: string, root: ParentNode = document): E[] => [
  ...root.querySelectorAll<E>(selector),
];

/** The element whose data attribute has just this value. Ids may hold any text, so none goes into a selector. */
export const byData = (attribute: string, value: string, root: ParentNode = document): HTMLElement | undefined =>
  $$(`[${attribute}]`, root).find(element => element.getAttribute(attribute) === value);

/** An event that other scripts of the page, or the native side, listen for. */
export const announce = (name: string, detail?: unknown) => {
  if (typeof window !== 'undefined') window.dispatchEvent(new CustomEvent(name, { detail }));
};

/** Runs the work once the page's markup is there. */
export const whenParsed = (work: () => void) => {
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', work, { once: true });
  else work();
};

/** The work as a function that runs it on the next frame, once however often it is called before. */
export function oncePerFrame(work: () => void): () => void {
  let waiting = false;
  return () => {
    if (waiting) return;
    waiting = true;
    requestAnimationFrame(() => {
      waiting = false;
      work();
    });
  };
}

/** Runs the work when what has been drawn so far is on screen. */
export const afterPaint = (work: () => void, delay = 0) => void requestAnimationFrame(() => setTimeout(work, delay));

/** What changes the page as a whole; tests set it. */
export const browser = {
  /** Waits for the running work, so that what it has just saved is no longer asked about. */
  reload: () => void setTimeout(() => location.reload()),
};
