/** What the native side of the app offers. Every operation is optional and synchronous. */
export interface NativeBridge {
  isOnline?(): boolean;
  compressStorage?(text: string): unknown;
  decompressStorage?(text: string): unknown;
  exportJson?(fileName: string, text: string): unknown;
  pickImage?(...args: unknown[]): unknown;
  openImagePicker?(...args: unknown[]): unknown;
}

/**
 * Page objects that may be missing, may come late or may be replaced, so they are read at every call.
 * A room that talks to one adds its entry here.
 */
export interface Neighbours {
  VqNative: NativeBridge;
  VqLocalization: {
    setText?(element: Element, text: string): void;
    current?(): string;
    preference?(): string;
    /** Markup for the Appearance card of the settings. */
    settingsPanel?(): string;
  };
}

/** Who answers in a neighbour's place while the built-in checks run; `undefined` is a neighbour that is missing. */
export const standIns: Partial<Neighbours> = {};

export const neighbour = <Name extends keyof Neighbours>(name: Name): Neighbours[Name] | undefined =>
  ((name in standIns ? standIns : globalThis) as Partial<Neighbours>)[name] ?? undefined;

/** Writes an English text into a drawn element, translated where a translation is on. */
export function setText(element: Element, text: string): void {
  const localization = neighbour('VqLocalization');
  if (localization?.setText) localization.setText(element, text);
  else if (element.textContent !== text) element.textContent = text;
}

export const currentLanguage = (): string => neighbour('VqLocalization')?.current?.() || 'en';

/** For what the platform words: dates, times, countries. They are Chinese where the page is. The service has no page. */
export const chineseLocale = (): 'zh-CN' | undefined =>
  globalThis.document?.documentElement.lang === 'zh-CN' ? 'zh-CN' : undefined;

/** Made once for each language: to make a format takes longer than all the rest of a draw. */
export function madeForLanguage<Made>(make: (locale?: 'zh-CN') => Made): () => Made {
  const made = new Map<string | undefined, Made>();
  return () => {
    const locale = chineseLocale();
    if (!made.has(locale)) made.set(locale, make(locale));
    return made.get(locale)!;
  };
}

export const localisationPlaces = {
  inChinese: (text: string): string => text,
  /** The localisation keeps an attribute's first value unless it is told of a new one. */
  rewritten: (_element: Element, _attribute: string, _text: string) => {},
  /** Of boards and devices, which stand in no document. */
  venueNames: (): (string | null | undefined)[] => [],
};

/** For an English text that is not drawn into the page: as it is to be shown now. */
export const inCurrentLanguage = (text: string): string =>
  currentLanguage() === 'zh-CN' ? localisationPlaces.inChinese(text) : text;

/** Writes an English text into an attribute of a drawn element, translated where a translation is on. */
export function setLabel(element: Element, attribute: 'placeholder' | 'title' | 'aria-label', text: string): void {
  localisationPlaces.rewritten(element, attribute, text);
  const shown = inCurrentLanguage(text);
  if (element.getAttribute(attribute) !== shown) element.setAttribute(attribute, shown);
}
