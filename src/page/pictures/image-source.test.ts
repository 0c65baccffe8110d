/*
 * Checks which values pass as an image source while `URL.canParse` is undefined, so the filter has
 * to manage without it; the stubbed `URL` is put back after each case.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { v32ImageSource } from './image-source';

afterEach(() => vi.unstubAllGlobals());

class OldUrl extends URL {
  static override canParse = undefined as never;
}

it.each([
  [' https://club.example/ann.png ', 'https://club.example/ann.png'],
  ['data:image/png;base64,AAAA', 'data:image/png;base64,AAAA'],
  ['http://club.example/ann.png', ''],
  ['javascript:alert(1)', ''],
  ['no address', ''],
  [null, ''],
])('shows %o as "%s", also in an old web view', (value, source) => {
  vi.stubGlobal('URL', OldUrl);
  expect(v32ImageSource(value)).toBe(source);
});
