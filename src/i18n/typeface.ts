/** Noto Sans SC, under the SIL Open Font License (licenses/NotoSansSC.txt), cut by the build to the characters used. */
import face from 'virtual:chinese-typeface';

/** For devices that have no Chinese of their own; the browser decodes it only when it needs it. */
export function registerTypeface(): void {
  document.fonts.add(new FontFace('VqCJK', `url(${face})`));
}
