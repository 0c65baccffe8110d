/** Every control answers wherever a finger meets it, and no name or button is broken, on screens of all sizes. */
import { expect, type Locator, type Page } from '@playwright/test';
import { closeTools, KEY, load } from '../bench/tools.mjs';
import { SIZES } from '../playwright.config';
import { test } from './support/collector';
import { isTicked } from './support/fingers';
import { tapAtOnce } from './support/hands';
import { brokenWords, deafControls } from './support/layout';

/** Upright and sideways phones, and a tablet. */
const TAPPED = [
  [390, 844],
  [844, 390],
  [568, 320],
  [800, 1280],
] as const;
/**
 * These sizes are only looked at for broken words, and the four above only for controls that do
 * not answer. 568 × 320 stands in both lists, so each stop meets it twice.
 */
const READ = [
  [320, 640],
  [568, 320],
  [360, 740],
  [500, 900],
  [600, 960],
  [820, 1180],
  [834, 1112],
] as const;

/**
 * They are handed out in this order, one for each different one-word name the club asks for, so
 * there must be enough of them to go round. The first four are also the labels that fillSides
 * picks.
 */
const NAMES = [
  'Anouk',
  'Christopher',
  'Alexandra',
  'Sebastian',
  'Katarzyna',
  'Mohammed',
  'Maximilian',
  'Oluwaseun',
  'Francesca',
  'Konstantin',
  'Bartholomew',
  'Emmanuelle',
];

let club: string;
test.beforeAll(async () => {
  const names = new Map<string, string>();
  club = (await load('/src/testing/club.ts')).clubDocument((name: string) => {
    // A name with a space in it stays as it is and uses up none of the list.
    if (name.includes(' ')) return name;
    // The size is read before the name is added: the first new name gets entry 0, Anouk, and the
    // second gets entry 1, Christopher. A name that comes again gets what it got before.
    if (!names.has(name)) names.set(name, NAMES[names.size]!);
    return names.get(name);
  });
  await closeTools();
});

/**
 * A list of selectors is tapped through in one go, and only the page after its last tap is looked
 * at. A function does what taps cannot, such as choosing from a select list.
 */
type Stop = string[] | ((page: Page) => Promise<void>);

const NEXT = '[data-ui657-next]';
const CONTINUE = '[data-m14-continue]';
const times = (count: number, control: string) => Array<string>(count).fill(control);
/**
 * One selector can serve every tap, because a player who has been selected no longer matches it
 * and the next tap meets another.
 */
const throwers = (count: number) => times(count, '[data-m14-player-id]:not(.is-selected)');
const ticked = (count: number) => times(count, '[name="casual-player"]:not(:checked)');
const OPTIONS = '[data-toggle-match-tools]';
const SCORES = '[data-ui659-running-scores]';

async function fillSides(page: Page): Promise<void> {
  await tapAtOnce(page, '[data-t641-mode="teams"]', NEXT);
  for (const place of [0, 1, 2, 3]) {
    await page.locator('[data-hf-team-slot]').nth(place).selectOption({ label: NAMES[place]! });
  }
}

/** Each stop is looked at, from Home on. */
const JOURNEYS: Record<string, Stop[]> = {
  'the sections': ['home', 'current', 'tournaments', 'players', 'achievements', 'more'].map(section => [
    `[data-nav="${section}"]`,
  ]),
  'what lies under More': ['history', 'records', 'settings'].map(page => [
    '[data-nav="more"]',
    `[data-page="${page}"]`,
  ]),
  'a league and its night': [
    ['[data-nav="leagues"]'],
    ['[data-v47-open-league]'],
    ['[data-v47-start-league-night]'],
    times(4, '[data-m15d-r3-night-player]:not(.is-selected)'),
    ['[data-m15d-r3-next]'],
    ['[data-m15d-r3-edit-stage]'],
  ],
  'a night that is played': [['[data-resume-night]'], ['[data-vq17-manage]']],
  'a closed night': [['[data-nav="more"]', '[data-page="history"]', '[data-history-detail^="league"]']],
  'a night by itself': [['[data-nav="leagues"]', '[data-start-match-night]'], ['[data-night-step="1"]']],
  'a tournament': [
    ['[data-nav="tournaments"]', '[data-open-tournament]'],
    ['[data-nav="tournaments"]', '[data-v47-new-tournament]'],
  ],
  'a game of X01': [
    ['[data-open-category="x01"]'],
    [NEXT],
    [CONTINUE],
    [CONTINUE, ...throwers(3)],
    [CONTINUE],
    ['[data-m14-start]'],
    [OPTIONS],
    [SCORES],
  ],
  'a game of two teams': [
    ['[data-open-category="cricket"]', NEXT, CONTINUE, '[data-m14-participant-mode="teams"]'],
    [CONTINUE, ...throwers(5), CONTINUE],
    ['[data-m14-start]'],
    [OPTIONS, SCORES],
  ],
  'a practice game': [
    ['[data-open-category="practice"]'],
    [NEXT],
    [NEXT],
    [NEXT, ...ticked(5)],
    [NEXT],
    ['#casual-start-button'],
    [OPTIONS],
  ],
  'a practice game of two sides': [['[data-open-category="practice"]', NEXT, NEXT], fillSides, [NEXT]],
};

/** The middle of the first words that are seen, inside of their label. */
const wordsOf = (label: Locator) =>
  label.evaluate(element => {
    const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
    const range = document.createRange();
    let words: DOMRect | undefined;
    // Blank or hidden text has no width, so the search goes on to the next piece of text.
    while (!words?.width && texts.nextNode()) {
      range.selectNodeContents(texts.currentNode);
      words = range.getBoundingClientRect();
    }
    const box = element.getBoundingClientRect();
    // A click's position counts from the label's own corner. Words that begin at 140 and are 60
    // wide, in a label that begins at 100, give x = 140 + 30 - 100 = 70.
    return { x: words!.left + words!.width / 2 - box.left, y: words!.top + words!.height / 2 - box.top };
  });

/** A finger on its words changes every tick box, and one on the rim of a file button opens the chooser. */
async function expectLabelsAnswer(page: Page): Promise<void> {
  // With a dialog or the match options open, only the last such layer is tried, since it covers
  // what lies beneath.
  const layers = page.locator('[aria-modal="true"], .match-tools:not([hidden])');
  const layer = (await layers.count()) ? layers.last() : page.locator('body');
  const labels = layer.locator('label:has(input:is([type="checkbox"], [type="radio"]):enabled):visible');
  for (let place = 0; place < (await labels.count()); place += 1) {
    const label = labels.nth(place);
    const name = (await label.textContent())!;
    const box = (await label.locator('input').elementHandle())!;
    const before = await isTicked(box);
    // A second tap does not clear a radio button that is already chosen, so there would be no
    // change to see. A ticked checkbox is still tried.
    if (before && (await box.getAttribute('type')) === 'radio') continue;
    await label.click({ position: await wordsOf(label) });
    await expect.poll(() => isTicked(box), name).toBe(!before);
    // The way goes on from the page as it was.
    await label.locator('input').evaluate((input: HTMLInputElement) => input.click());
  }
  for (const button of await layer.locator('label:has([type="file"]):visible').all()) {
    // The wait begins before the click, or the chooser could open unheard.
    const chooser = page.waitForEvent('filechooser');
    await button.click({ position: { x: 5, y: 5 } });
    await chooser;
  }
}

for (const [journey, stops] of Object.entries(JOURNEYS)) {
  test(`on the way through ${journey} every control answers and every word is whole`, async ({ page }) => {
    // This runs ahead of the page's own scripts at each load, so every journey starts from the
    // same club.
    await page.addInitScript(([key, text]) => localStorage.setItem(key, text), [KEY, club] as const);
    await page.goto('/');
    for (const [number, stop] of stops.entries()) {
      if (typeof stop === 'function') await stop(page);
      else await tapAtOnce(page, ...stop);
      // The looks below leave the window at the last size of READ, so the labels of the next stop
      // need the phone's size again.
      await page.setViewportSize(SIZES.phone);
      await expectLabelsAnswer(page);
      for (const [sizes, look] of [[TAPPED, deafControls] as const, [READ, brokenWords] as const]) {
        for (const [width, height] of sizes) {
          await page.setViewportSize({ width, height });
          // An open dialog takes its height a moment later.
          await page.evaluate(() => new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done))));
          // A soft check notes what it finds and lets the journey go on, so one run tells of all
          // eleven looks at every stop.
          expect.soft(await look(page), `stop ${number + 1} at ${width} × ${height}`).toEqual([]);
        }
      }
    }
  });
}
