/** What is wrong with the Chinese of the texts that a walk has met. */
import { tx } from '../src/i18n/lookup';

export interface Met {
  /** A text to translate, one marked to be kept, an entry, a record's name, or an option that would submit its text. */
  kind: 'text' | 'kept' | 'typed' | 'name' | 'valueless';
  text: string;
  where: string;
}

export const untranslated = (met: Met[]): string[] =>
  met.filter(({ kind, text }) => kind === 'text' && /[A-Za-z]{2}/.test(tx(text))).map(({ text }) => text);
