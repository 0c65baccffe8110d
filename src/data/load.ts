/** The way of the stored document into memory, and the one save that settles it. */
import { browser } from '../core/dom';
import { isRecord } from '../core/json';
import { replaceState, state } from './document';
import { gateway } from './gateway';
import type { StateDocument } from './records';
import { recover } from './recovery';
import { save, settle } from './save';

export interface DocumentShape {
  fresh(): StateDocument;
  /** Brings a stored document of any age to the current shape. */
  normalize(stored: StateDocument): StateDocument;
  /** Adds to the live document what its features need. */
  complete(): void;
}

/** Reads the document, or throws with the stored bytes untouched and their recovery on screen. */
export function load(shape: DocumentShape): StateDocument {
  let text: string | null = null;
  try {
    text = gateway.readRaw();
    if (!text) return shape.fresh();
    const stored: unknown = JSON.parse(text);
    if (!isRecord(stored)) throw new Error('The stored text is not a document.');
    return shape.normalize(stored as StateDocument);
  } catch (error) {
    recover({ mode: 'read', raw: () => text ?? gateway.readPhysical(), retry: browser.reload });
    throw error;
  }
}

function putBack(text: string | null): void {
  try {
    if (gateway.readRaw() === text) return;
    if (text === null) gateway.remove();
    else gateway.writeRaw(text);
  } catch {
    // What can still be saved is on the recovery screen.
  }
}

/** Loads the document and stores it when loading changed it. A failure leaves what was stored before. */
export function openDocument(shape: DocumentShape): void {
  const loaded = load(shape);
  const stored = gateway.readRaw();
  replaceState(loaded);
  try {
    shape.complete();
    settle();
    if (JSON.stringify(state) !== stored) save();
  } catch (error) {
    putBack(stored);
    throw error;
  }
}
