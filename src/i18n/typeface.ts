/** Noto Sans SC, under the SIL Open Font License (licenses/NotoSansSC.txt), cut by the build to the characters used. */
import face from 'virtual:chinese-typeface';

let registered = false;

/** For devices that have no Chinese of their own; the browser decodes it only when it needs it. */
export function registerTypeface(): void {
  if (registered) return;
  registered = true;
  document.fonts.add(new FontFace('VqCJK', `url(${face})`, { unicodeRange: 'U+3000-9FFF, U+FF00-FFEF' }));
}
