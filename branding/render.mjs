/** Makes the pictures of this folder from its drawings: `node branding/render.mjs`. The build only reads the pictures. */
import { readFileSync, writeFileSync } from 'node:fs';
import { chromium } from '@playwright/test';
import { findChromium } from '../scripts/chromium.mjs';

/**
 * Resolved against the module's own address, so the script finds its files whatever directory it
 * is started from.
 */
const here = name => new URL(name, import.meta.url);
const typeface = readFileSync(here('../node_modules/@fontsource-variable/inter/files/inter-latin-wght-normal.woff2'));

/**
 * The SVG text goes straight into the markup, so a drawing inherits the colours set on the body
 * and can use the Inter face the page declares.
 */
const drawing = (name, x, y, width) =>
  `<div style="position:absolute;left:${x}px;top:${y}px;width:${width}px">${readFileSync(here(name), 'utf8')}</div>`;

/** Board and name side by side, 842 × 232 at the scale of 1, around a centre. */
function lockup(x, y, scale = 1) {
  // x and y name the centre, so half of 842 and half of 232 are taken off first. lockup(490, 170)
  // starts at 69, 54, and its name runs from 339 to 911, which is 421 right of the centre.
  const [left, top] = [x - 421 * scale, y - 116 * scale];
  return drawing('board.svg', left, top, 232 * scale) + drawing('name.svg', left + 270 * scale, top, 572 * scale);
}

const ON_BLACK = 'background:#000';
/**
 * Sets no background, so the screenshot keeps its transparency around the drawing.
 */
const ON_NOTHING = '--brand:#0b7db3;--ink:#172837';

// The two owner logos are framed by src/page/brand/brand.css, which knows where their centres lie.
const PICTURES = [
  ['logo-dark-approved.jpg', 'image/jpeg', 1536, 1024, ON_BLACK, lockup(759, 472.5)],
  ['logo-light-clean.png', 'image/png', 1536, 1024, ON_NOTHING, lockup(760, 480, 1.085)],
  ['product-logo.webp', 'image/webp', 980, 340, ON_BLACK, lockup(490, 170)],
  ['product-mark.webp', 'image/webp', 512, 512, ON_BLACK, drawing('board.svg', 32, 32, 448)],
  ['league-emblem.webp', 'image/webp', 240, 240, '', drawing('league.svg', 0, 0, 240)],
];

/**
 * Runs inside the page, so it can use only its argument and browser globals. The split drops the
 * data URL's header and leaves the base64 digits.
 */
async function encoded([png, type]) {
  const picture = await createImageBitmap(await (await fetch(`data:image/png;base64,${png}`)).blob());
  const canvas = Object.assign(document.createElement('canvas'), { width: picture.width, height: picture.height });
  canvas.getContext('2d').drawImage(picture, 0, 0);
  return canvas.toDataURL(type, 0.86).split(',')[1];
}

const browser = await chromium.launch({ executablePath: findChromium(), args: ['--disable-lcd-text'] });
const page = await browser.newPage();
for (const [file, type, width, height, ground, content] of PICTURES) {
  await page.setViewportSize({ width, height });
  await page.setContent(`
    <style>@font-face{font-family:Inter;font-weight:100 900;src:url(data:font/woff2;base64,${typeface.toString('base64')})}</style>
    <body style="${ground}">${content}</body>`);
  // Without this wait the screenshot could be taken with a fallback font in the name.
  await page.evaluate(() => document.fonts.ready);
  const png = await page.screenshot({ omitBackground: true });
  // The screenshot is a PNG, and the page's canvas turns it into JPEG or WebP. For a PNG `other`
  // is false and the screenshot is written as it came.
  const other = type !== 'image/png' && (await page.evaluate(encoded, [png.toString('base64'), type]));
  writeFileSync(here(file), other ? Buffer.from(other, 'base64') : png);
}
await browser.close();
