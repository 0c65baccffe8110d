import { createHash } from 'node:crypto';

// The page's one script is megabytes long, and a browser spends longer on reading it out of the markup than on running
// it. Written in ASCII it takes one byte a character instead of two in every copy on its way; in short elements it
// needs no buffer that is copied each time it grows. Together they halve the memory that a start touches.

const SCRIPT = /<script type="module"[^>]*>(.*?)<\/script>/s;
const NOT_ASCII = /[\u0080-\u{10ffff}]/gu;
const PART = /.{1,32000}/gs;

const scriptEscape = character =>
  character.replace(/./gs, unit => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`);
const markupEscape = character => `&#${character.codePointAt(0)};`;

/** A module, so that it runs when the page has been parsed; the script that it puts together runs at once. */
const JOINER = `<script type="module">
const parts = [...document.querySelectorAll('script[data-part]')];
const text = parts.map(part => part.text).join('');
for (const part of parts) part.remove();
document.head.append(Object.assign(document.createElement('script'), { text }));
</script>`;

const whole = code => `(()=>{'use strict';${code.replace(NOT_ASCII, scriptEscape)}\n})()`;

const inParts = text =>
  text
    .match(PART)
    .map(part => `<script type="text/plain" data-part>${part}</script>`)
    .join('') + JOINER;

/** A page that has not got its script starts again: the network may have failed in between. */
const apart = text =>
  `<script defer src="app.js?${createHash('sha256').update(text).digest('hex').slice(0, 16)}" onerror="setTimeout(() => location.reload(), 3000)"></script>`;

/**
 * Stands after the plugin that puts the script into the page. Beside the page that is one file it writes the same in
 * two, for the service: a browser keeps a script that has an address of its own, and also what it has compiled of it.
 * @returns {import('vite').Plugin}
 */
export function quickPage() {
  return {
    name: 'quick-page',
    enforce: 'post',
    generateBundle: {
      order: 'post',
      handler(_, { 'index.html': page }) {
        if (!page) return;
        const withScript = script =>
          page.source.replace(SCRIPT, (_, code) => script(whole(code))).replace(NOT_ASCII, markupEscape);
        const write = (fileName, source) => this.emitFile({ type: 'asset', fileName, source });
        write('served.html', withScript(apart));
        const [, code] = SCRIPT.exec(page.source);
        write('app.js', whole(code));
        page.source = withScript(inParts);
      },
    },
  };
}
