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

function inParts(code) {
  const parts = `(()=>{'use strict';${code.replace(NOT_ASCII, scriptEscape)}\n})()`.match(PART);
  return parts.map(part => `<script type="text/plain" data-part>${part}</script>`).join('') + JOINER;
}

/**
 * Stands after the plugin that puts the script into the page.
 * @returns {import('vite').Plugin}
 */
export function quickPage() {
  return {
    name: 'quick-page',
    enforce: 'post',
    generateBundle: {
      order: 'post',
      handler(_, { 'index.html': page }) {
        if (page)
          page.source = page.source.replace(SCRIPT, (_, code) => inParts(code)).replace(NOT_ASCII, markupEscape);
      },
    },
  };
}
