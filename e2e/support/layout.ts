/** What a finger and a reader find wrong with the screen as it stands. Both look at the topmost layer, inside the page. */
import type { Page } from '@playwright/test';

/** Where a control is tapped, as parts of its width and height. */
const PLACES = [1 / 8, 1 / 2, 7 / 8];

/** Controls that do not answer at one of nine points, because something else lies there. */
export const deafControls = (page: Page): Promise<string[]> =>
  page.evaluate(places => {
    const CONTROLS = 'button, summary, select, textarea, a[href], input:not([type="file"], [type="hidden"])';
    const layer = [...document.querySelectorAll('[aria-modal="true"], .match-tools:not([hidden])')].at(-1);

    /** What lies over the control. Beyond a round corner there is only what it stands on. */
    function over(control: Element): Element[] {
      const { left, top, width, height } = control.getBoundingClientRect();
      return places.flatMap(down =>
        places.flatMap(across => {
          const found = document.elementFromPoint(left + width * across, top + height * down);
          if (control.contains(found)) return [];
          const atCorner = down !== 0.5 && across !== 0.5;
          return atCorner && found?.contains(control) ? [] : (found ?? document.documentElement);
        }),
      );
    }

    const found: string[] = [];
    for (const control of (layer ?? document).querySelectorAll<HTMLInputElement>(CONTROLS)) {
      if (control.matches(':disabled, [inert] *') || !control.checkVisibility({ visibilityProperty: true })) continue;
      const target = (/checkbox|radio/.test(control.type) && control.labels?.[0]) || control;
      // Under a bar that stays in sight, a control is tapped where the page can be scrolled to.
      const covers = (['center', 'end', 'start'] as const).map(block => {
        target.scrollIntoView({ block, inline: 'center', behavior: 'instant' });
        return over(target)[0];
      });
      const [cover] = covers;
      if (cover && covers.every(Boolean)) {
        const name = control.getAttribute('aria-label') || target.textContent.trim() || control.id;
        found.push(`"${name}" lies under ${cover.localName}.${cover.getAttribute('class')}`);
      }
    }
    return found;
  }, PLACES);

/** Words that are broken in the middle, and buttons that their text runs out of. */
export const brokenWords = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const found = new Set<string>();
    const range = document.createRange();
    const layer = [...document.querySelectorAll('[aria-modal="true"], .match-tools:not([hidden])')].at(-1);
    const texts = document.createTreeWalker(layer ?? document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const text = texts.currentNode as Text;
      const parent = text.parentElement!;
      const { lineBreak } = getComputedStyle(parent);
      // A column of a board shows as many letters as fit.
      if (!parent.checkVisibility({ visibilityProperty: true }) || lineBreak === 'anywhere') continue;
      if (parent.closest('script, style, select, textarea')) continue;
      for (const { 0: word, index } of text.data.matchAll(/[\p{Script=Latin}\d’']{2,}/gu)) {
        range.setStart(text, index);
        range.setEnd(text, index + word.length);
        const lines = new Set([...range.getClientRects()].map(({ top }) => Math.round(top)));
        if (lines.size > 1) found.add(`${word} is broken`);
        const button = parent.closest('button');
        if (!button?.clientWidth) continue;
        const [own, room] = [range.getBoundingClientRect(), button.getBoundingClientRect()];
        const out = own.left < room.left || own.right > room.right || own.top < room.top || own.bottom > room.bottom;
        if (out && own.width > 0) found.add(`${word} runs out of "${button.textContent.trim()}"`);
      }
    }
    return [...found];
  });
