/** What is wrong with the Chinese of the texts that a walk has met. */
import { tx } from '../src/i18n/lookup';

export interface Gathered {
  /** What the localisation would translate. */
  texts: Set<string>;
  /** What stood under `data-vq-no-translate`. */
  kept: Set<string>;
  /** What was typed. */
  names: Set<string>;
  /** Options without a value, which would submit their Chinese. */
  valueless: Set<string>;
}

export const untranslated = ({ texts }: Gathered): string[] => [...texts].filter(text => /[A-Za-z]{2}/.test(tx(text)));
