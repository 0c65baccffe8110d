/*
 * Pins the conversion from dark to light as plain text in and text out: `lightValue` for the value
 * of one property, `lightSelectors` for a selector list. Neither needs a page.
 */
import { expect, test } from 'vitest';
import { lightValue } from './colors';
import { lightSelectors } from './sheets';

// The property decides as much as the colour. `#ff000033` in `--accent-strong` is a background:
// red becomes 233 + 22 = 255, the others 233, and alpha stays 51/255 = 0.2. `--text-shadow` counts
// as a shadow, not as text.
test.each([
  ['color', 'WHITE', 'rgb(23,40,55)'],
  ['--text-muted', '#a8b8c5', 'rgb(77,97,113)'],
  ['color', '#222', 'rgb(23,40,55)'],
  ['--danger', '#FF626B', 'rgb(241,93,101)'],
  ['--league-red', '#d92229', 'rgb(217,34,41)'],
  ['background-color', 'rgb(16, 24, 32)', 'rgb(255,255,255)'],
  ['--page-bg', '#0a0f14', 'rgb(247,249,252)'],
  ['background', 'rgba(100%, 100%, 100%, 6%)', 'rgba(23,45,62,0.06)'],
  ['--accent-strong', '#ff000033', 'rgba(255,233,233,0.2)'],
  ['border', '1px solid #888', '1px solid rgb(203,215,225)'],
  ['--hair-line', '#64c8ff', 'rgb(62,124,158)'],
  ['--text-shadow', '0 1px black, 0 0 #fff1', '0 1px rgba(25,45,62,0.12), 0 0 rgba(25,45,62,0.06666666666666667)'],
])('%s: %s is %s in light', (property, dark, light) => {
  expect(lightValue(property, dark)).toBe(light);
});

// Each row stops for another reason: fully transparent, too few channels, `white` inside a longer
// name, a property without a role, a swatch, a picture.
test.each([
  ['color', 'rgba(255,255,255,0)'],
  ['color', 'rgb(255,255)'],
  ['color', 'var(--off-white)'],
  ['fill', '#fff'],
  ['--swatch', '#57C3F0'],
  ['background', '#000 url("a.png")'],
])('%s: %s stays as it is', (property, value) => {
  expect(lightValue(property, value)).toBe(value);
});

test('a light copy stands behind the light root, selector by selector', () => {
  const light = ':root[data-vq-theme="light"]';
  expect(lightSelectors('html.a b, :root, :is(p, q) > [title="a,b"], html-tag')).toBe(
    `${light}.a b,${light},${light} :is(p, q) > [title="a,b"],${light} html-tag`,
  );
});
