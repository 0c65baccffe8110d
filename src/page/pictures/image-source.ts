const INLINE_IMAGE = /^data:image\/(png|jpe?g|webp);base64,/i;

/** The value when it is an image that may be shown, an inline one or an HTTPS address; else an empty text. */
export function v32ImageSource(value: unknown): string {
  const text = String(value ?? '').trim();
  if (!text || INLINE_IMAGE.test(text)) return text;
  // Web views before Chromium 120 have no `URL.canParse`.
  try {
    const address = new URL(text);
    return address.protocol === 'https:' ? address.href : '';
  } catch {
    return '';
  }
}
