const INLINE_IMAGE = /^data:image\/(png|jpe?g|webp);base64,/i;

/** The value when it is an image that may be shown, an inline one or an HTTPS address; else an empty text. */
export function v32ImageSource(value: unknown): string {
  const text = String(value ?? '').trim();
  if (INLINE_IMAGE.test(text)) return text;
  const address = URL.canParse(text) ? new URL(text) : null;
  return address?.protocol === 'https:' ? address.href : '';
}
