/** Answers whether the field's text is on the clipboard now; when not, it is selected. */
export async function copyText(field: HTMLInputElement | HTMLTextAreaElement): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(field.value);
    return true;
  } catch {
    // A page that came over plain HTTP has no clipboard, but may still copy what is selected.
    field.select();
    return document.execCommand('copy');
  }
}
