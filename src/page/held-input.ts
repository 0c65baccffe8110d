/** Keeps a person's taps and keys from a page that may be about to change. */

const KINDS = ['pointerdown', 'pointerup', 'click', 'keydown'] as const;

/** Answers what lets them through again. A tap that came meanwhile is then answered. */
export function holdInput(): () => void {
  let tapped: HTMLElement | null = null;
  const hold = (event: Event) => {
    if (!event.isTrusted) return;
    event.stopImmediatePropagation();
    event.preventDefault();
    if (event.type === 'click' && event.target instanceof HTMLElement) tapped = event.target;
  };
  for (const kind of KINDS) window.addEventListener(kind, hold, true);
  return () => {
    for (const kind of KINDS) window.removeEventListener(kind, hold, true);
    if (tapped?.isConnected) tapped.click();
  };
}
