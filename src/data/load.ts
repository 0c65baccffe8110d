/** The way of the stored document into memory, and the one save that settles it. */
import { browser } from '../core/dom';
import { isRecord } from '../core/json';
import { following } from './disk/copies';
import { beforeComparing, documentLoaded, hasDisk } from './disk/start';
import { replaceState, state } from './document';
import { isTextOf, piecesOf } from './document-text';
import { gateway, waitingChanges } from './gateway';
import { STORAGE_KEY } from './keys';
import type { StateDocument } from './records';
import { recover } from './recovery/recovery';
import { save, settle } from './save';
import { keyPrefix } from './workspace';

export interface DocumentShape {
  fresh(): StateDocument;
  /** Brings a stored document of any age to the current shape. */
  normalize(stored: StateDocument): StateDocument;
  /** Adds to the live document what its features need. */
  complete(): void;
}

function parsed(text: string): StateDocument {
  const stored: StateDocument = JSON.parse(text);
  if (!isRecord(stored)) throw new Error('The stored text is not a document.');
  return stored;
}

/** Makes the stored document the live one, or throws with its bytes untouched and their recovery on screen. */
function load(shape: DocumentShape): string | null {
  let text: string | null = null;
  try {
    text = gateway.readRaw();
    replaceState(text ? shape.normalize(parsed(text)) : shape.fresh());
    shape.complete();
    settle();
    return text;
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

/** Stores the document when loading it has changed it. A failure leaves what was stored before. */
function storeLoaded(stored: string | null): void {
  const pieces = piecesOf(state);
  if (stored && isTextOf(pieces, stored)) {
    documentLoaded(keyPrefix() + STORAGE_KEY, pieces);
    return;
  }
  try {
    save();
  } catch (error) {
    putBack(stored);
    throw error;
  }
}

/**
 * Goes on from what another copy of the page has stored, on the screen that this one shows. Answers whether a player has
 * gone.
 */
function takeOver(shape: DocumentShape, text: string): boolean {
  const before = state;
  const { ui, currentNightId, currentGolfId } = before;
  try {
    replaceState(shape.normalize({ ...parsed(text), ui, currentNightId, currentGolfId }));
    shape.complete();
    settle();
    waitingChanges.drop();
    const known = new Set(state.players.map(({ id }) => id));
    return before.players.some(({ id }) => !known.has(id));
  } catch (error) {
    replaceState(before);
    throw error;
  }
}

/** Turning a season into text takes as long as drawing the first screen, which need not wait for it. */
const LONG = 500_000;

export function openDocument(shape: DocumentShape): void {
  const stored = load(shape);
  following.document = text => takeOver(shape, text);
  const store = () => storeLoaded(stored);
  if (stored && stored.length > LONG && hasDisk()) beforeComparing(store);
  else store();
}
