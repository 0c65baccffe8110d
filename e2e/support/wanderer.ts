/** Somebody who taps, types and goes back at random, and looks at every screen on the way. Runs inside the page. */

export const asMarkup = (name: string) => `<blink>"${name}'&`;
export const TEXTS = [
  '',
  ' ',
  '0',
  '3',
  '-1',
  '61',
  '1e9',
  'Mo',
  '欧阳娜娜',
  asMarkup('Zed'),
  'W'.repeat(60),
  'Kim, Lee\nMax',
];

export interface Stretch {
  seed: number;
  steps: number;
  /** What is typed into fields. */
  texts: string[];
  /** Controls that are liked as much as a main button. */
  liked?: string;
  /** Controls that are seldom chosen, whatever else they are. */
  shunned?: string;
  /** No timer runs: whoever stopped the clock waits for what a step sets off. */
  clockStands?: boolean;
}

export interface Wandered {
  /** The last steps, to tell how a fault came about. */
  trail: string[];
  faults: string[];
}

interface Published {
  vqHandleNativeBack(): boolean;
  __VqM16BHost: { state: { ui: { page: string } } };
  VqRC: { validateImportCandidate(backup: unknown): unknown };
}

export async function wander({ seed, steps, texts, liked, shunned, clockStands }: Stretch): Promise<Wandered> {
  const { vqHandleNativeBack, __VqM16BHost: host, VqRC } = window as unknown as Published;
  const CONTROLS = 'button, summary, select, textarea, input:not([type="file"], [type="hidden"]), [role="button"]';
  const LEAVES_THE_PAGE = 'a[href], [data-vq-gallery]';
  const GARBAGE = /.{0,40}(\bundefined\b|\bNaN\b|\[object |&amp;|&lt;|is not a function|Cannot read).{0,40}/;
  const WAY_OUT = /cancel|back|exit|close|home|quit|delete|clear|reset|abandon/i;

  const chanceFrom = (start: number) => {
    let position = Math.imul(start, 0x9e3779b1);
    return () => {
      position = (position + 0x6d2b79f5) | 0;
      const mixed = Math.imul(position ^ (position >>> 15), position | 1);
      return ((mixed ^ (mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61))) >>> 0) / 2 ** 32;
    };
  };
  const chance = chanceFrom(seed);
  const any = <T>(things: ArrayLike<T>) => things[Math.floor(chance() * things.length)]!;
  // A stream of its own: the page's timers draw from it at moments that no seed decides.
  Math.random = chanceFrom(-seed);
  window.confirm = () => chance() < 0.6;
  window.prompt = () => any(texts);
  window.alert = () => {};
  window.open = () => null;
  // Laid out and touched as ever, but not painted, which would be most of a step.
  document.documentElement.style.opacity = '0';

  const labelOf = (control: Element) =>
    (control.getAttribute('aria-label') || control.textContent || control.id).trim().replace(/\s+/g, ' ').slice(0, 40);
  const kindOf = (control: HTMLElement) => Object.keys(control.dataset)[0] ?? (control.id || control.tagName);

  function underFinger(control: HTMLElement): boolean {
    const target = (control as HTMLInputElement).labels?.[0] ?? control;
    target.scrollIntoView({ block: 'center', inline: 'nearest', behavior: 'instant' });
    const { left, top, width, height } = target.getBoundingClientRect();
    return target.contains(document.elementFromPoint(left + width / 2, top + height / 2));
  }

  /** Each kind of control has the same chance, or a keypad would take every tap; what leads on is liked best. */
  function choose(): HTMLElement | undefined {
    const usable = [...document.querySelectorAll<HTMLElement>(CONTROLS)].filter(
      control => !control.matches(`:disabled, [inert] *, ${LEAVES_THE_PAGE}`) && control.checkVisibility(),
    );
    const liking = new Map(usable.map(control => [kindOf(control), chance()]));
    const weight = (control: HTMLElement) => {
      if (shunned && control.matches(shunned)) return 0.1;
      if (control.matches('.primary, [data-m14-player-id]') || (liked && control.matches(liked))) return 4;
      return control.matches('[data-nav]') || WAY_OUT.test(labelOf(control)) ? 0.3 : 1;
    };
    return usable
      .map(control => ({ control, rank: liking.get(kindOf(control))! ** (1 / weight(control)) + chance() / 1e6 }))
      .sort((a, b) => b.rank - a.rank)
      .find(({ control }) => underFinger(control))?.control;
  }

  function use(control: HTMLElement): string {
    const field = control as HTMLInputElement;
    if (control instanceof HTMLSelectElement) {
      field.value = any([...control.options].filter(option => !option.disabled))?.value ?? '';
    } else if (control.matches('textarea, input:not([type="checkbox"], [type="radio"])') && !field.readOnly) {
      field.focus();
      const typed = field.type === 'date' ? any(['', '2026-03-05']) : any(texts);
      const refused = field.type === 'number' && !/^-?\d/.test(typed);
      field.value = refused ? '' : typed.slice(0, field.maxLength > 0 ? field.maxLength : undefined);
    } else {
      control.click();
      return labelOf(control);
    }
    for (const kind of ['input', 'change']) field.dispatchEvent(new Event(kind, { bubbles: true }));
    return `= ${field.value}`;
  }

  function look(): string[] {
    const faults: string[] = [];
    // biome-ignore lint/performance/useDomNodeTextContent: only what a person can see counts
    const garbage = GARBAGE.exec(document.body.innerText);
    if (garbage) faults.push(`shows "${garbage[0]}"`);
    if (document.querySelector('blink')) faults.push('a name became markup');
    if (document.querySelector('.m14-placeholder')) faults.push('a placeholder');
    if (document.querySelector('#vq-storage-recovery')) faults.push('a save failed');
    for (const box of document.querySelectorAll('html, #main, [role="dialog"]')) {
      if (box.scrollWidth > box.clientWidth + 1) faults.push(`${box.id || box.className} scrolls sideways`);
    }
    return faults;
  }

  function importFaults(): string[] {
    try {
      VqRC.validateImportCandidate(JSON.parse(JSON.stringify(host.state)));
      return [];
    } catch (error) {
      return [`its own import refuses the document: ${error}`];
    }
  }

  const trail: string[] = [];
  let faults = look();
  for (let step = 0; step < steps && !faults.length; step += 1) {
    const { page } = host.state.ui;
    const control = choose();
    if (!control) faults = ['no way on'];
    else {
      trail.push(`${page}: ${chance() < 0.03 ? `Back ${vqHandleNativeBack()}` : `${kindOf(control)} ${use(control)}`}`);
      if (!clockStands) await new Promise(resolve => setTimeout(resolve));
      faults = [...look(), ...(step % 5 === 4 || step === steps - 1 ? importFaults() : [])];
    }
  }
  return { trail: trail.slice(-12), faults };
}
