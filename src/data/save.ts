/** How a change of the document reaches the storage and the screen: once. */

import { afterPaint, browser } from '../core/dom';
import { onSetAside } from '../core/memory';
import { ops } from '../core/operations';
import { announceWrite, device, storesOnDevice } from '../core/storage';
import { isOutdated } from './disk/copies';
import { diskPlaces, flushDisk, forgetDocument, keepDocument, keepText, takesWrites } from './disk/disk';
import { state } from './document';
import { lengthOf, noneWritten, type Pieces, piecesOf, textOf } from './document-text';
import { gateway, waitingChanges } from './gateway';
import { STORAGE_KEY, SYNC_KEY } from './keys';
import type { MatchRecord } from './records';
import { recover, unsavedWork } from './recovery/recovery';
import { keyPrefix } from './workspace';

declare module '../core/operations' {
  interface Operations {
    save(): void;
  }
}

const idle = () => {};

/** What follows from the records, brought up to date before every save and every draw. A second run changes nothing. */
export const settleSteps = {
  appearance: idle,
  nightStages: idle,
  casualGames: idle,
  tournaments: idle,
  competitionContext: idle,
  chosenGame: idle,
  season: idle,
  setupForm: idle,
  signupForm: idle,
};
export const settle = () => {
  for (const step of Object.values(settleSteps)) step();
};

/** What follows a successful save. */
export const savedSteps = { checkpoint: idle };

let started = false;
/** From here on a retried save draws the page again; before, it starts the page anew. */
export const applicationStarted = () => {
  started = true;
};

/** Off while a change is tried that is taken back when it fails: there is nothing to recover then. */
let recovers = true;

const recoverWrite = () =>
  recover({
    mode: 'write',
    raw: () => JSON.stringify(state),
    retry: () => {
      save();
      if (started) ops.renderApp();
      else browser.reload();
    },
  });

const documentKey = () => keyPrefix() + STORAGE_KEY;

let writing = false;
/** Tells a watcher of the storage that the text it is given is the live document's, and need not be parsed. */
export const savingLiveDocument = () => writing;

/** For typed digits, searches, filters and open tabs. */
const REST = 500;
/** A document of up to so many characters takes the page's storage no longer than a frame. */
const SHORT = 100_000;
/** A longer one holds up the page. It is written when nothing has changed for this many times as long. */
const PATIENCE = 100;

/** Where the latest change has not arrived yet. */
const due = { disk: false, storage: false };
/** A dart changes one match, and need not wait until ten seasons are turned into text. */
const written = noneWritten();
let timer: ReturnType<typeof setTimeout> | undefined;
let lastWrite = 0;

function forgetDue(): void {
  clearTimeout(timer);
  Object.assign(due, { disk: false, storage: false });
}

function writeStorage(pieces: Pieces): void {
  const begun = performance.now();
  gateway.writeRaw(textOf(pieces));
  lastWrite = performance.now() - begun;
}

function writeLater(pieces: Pieces): void {
  announceWrite(documentKey(), () => textOf(pieces));
  due.storage = true;
  timer = setTimeout(flush, Math.max(REST, PATIENCE * lastWrite));
}

/** Puts the document on the disk, and into the page's storage unless that can wait. */
function write(storageWaits = false): void {
  if (!storageWaits) written.changed = null;
  forgetDue();
  // Nothing of an outdated copy is stored any more; it is about to show what another one has.
  if (isOutdated()) return;
  try {
    settle();
    const pieces = piecesOf(state, written);
    written.changed = null;
    if (storesOnDevice()) keepDocument(documentKey(), pieces);
    writing = true;
    if (storageWaits && takesWrites() && lengthOf(pieces) > SHORT) writeLater(pieces);
    else writeStorage(pieces);
  } catch (error) {
    if (recovers) recoverWrite();
    throw error;
  } finally {
    writing = false;
  }
  for (const step of Object.values(savedSteps)) step();
}

/** After the frame that shows the change. */
function keep(): void {
  if (!due.disk) return;
  try {
    write(true);
  } catch {
    // The recovery screen has it.
  }
}

/** For whoever reads the page's storage, and before the page is left. */
function flush(): void {
  if (!due.disk && !due.storage) return;
  try {
    save();
  } catch {
    // The recovery screen has it.
  }
}

let held = 0;
onSetAside(() => {
  const own = { held, recovers, timer, due: { ...due } };
  [held, recovers, timer] = [0, true, undefined];
  Object.assign(due, { disk: false, storage: false });
  return () => {
    ({ held, recovers, timer } = own);
    Object.assign(due, own.due);
  };
});
ops.save = () => {
  if (!held) write();
};

/** Writes the whole document. Throws when it cannot be stored; the change then stays in memory. */
export function save(): void {
  ops.save();
}

/** Whether a draw has to wait for the end of the change that is under way. */
export const drawingHeld = () => held > 0;

/** Runs work whose own saves and draws would show half of it. Nothing is saved or drawn at its end. */
export function holdSaving<T>(work: () => T): T {
  held += 1;
  try {
    return work();
  } finally {
    held -= 1;
  }
}

/** A change that is tried must fail at once when there is no room for it. */
const mayWait = () => started && recovers && takesWrites() && storesOnDevice();

const isRunning = (match: MatchRecord) =>
  match.status === 'in-progress' && state.nights.some(({ matches }) => matches.includes(match));

/** Remembers that there is something to store, and whether it is all in one match. */
function noteChange(match?: MatchRecord): void {
  const changed = match && isRunning(match) ? match : null;
  written.changed = due.disk && written.changed !== changed ? null : changed;
  due.disk = true;
}

/** Makes one save and one draw of all that the work does; inside another change it joins that one. */
export function change<T>(work: () => T, render = true): T {
  const result = holdSaving(work);
  if (held) return result;
  if (mayWait()) {
    written.changed = null;
    write(true);
  } else save();
  if (render) ops.renderApp();
  return result;
}

/**
 * The same for a dart or a visit, which changes nothing but its match unless it ends that. It is shown first: the next
 * one does not wait for its storing.
 */
export function play<T>(match: MatchRecord, work: () => T): T {
  if (held || !mayWait()) return change(work);
  const result = holdSaving(work);
  noteChange(match);
  if (document.visibilityState === 'hidden') setTimeout(keep);
  else afterPaint(keep);
  ops.renderApp();
  return result;
}

/** Makes the whole change or none: when the work, its save or its draw fails, `putBack` undoes it in memory. */
export function attempt<T>(work: () => T, putBack: () => void, render = true): T {
  const recovered = recovers;
  recovers = false;
  try {
    return change(work, render);
  } catch (error) {
    putBack();
    try {
      save();
    } catch {
      // What was stored before is still there, or the next save puts it right.
    }
    throw error;
  } finally {
    recovers = recovered;
  }
}

/** Stores and draws what has just been changed. */
export const commit = (render = true) => change(() => {}, render);

export const commitPlay = (match: MatchRecord) => play(match, () => {});

/** For callers that read the storage by a way of their own, or have to know that the change is stored. */
export function commitAtOnce(): void {
  save();
  ops.renderApp();
}

/**
 * For digits, searches, filters and open tabs: stored with the next save, after a rest, or when the page is hidden. What
 * changes nothing but a match names it.
 */
export function saveSoon(match?: MatchRecord): void {
  clearTimeout(timer);
  noteChange(match);
  timer = setTimeout(keep, REST);
}

/** Who leaves although there was no room for the latest change gives it up, and is not met by it at every start. */
function giveUpUnsaved(): void {
  if (!unsavedWork()) return;
  const key = documentKey();
  forgetDocument(key);
  keepText(key, device.getItem(key));
}

export function startSaving(): void {
  waitingChanges.write = flush;
  waitingChanges.drop = forgetDue;
  diskPlaces.held = () => [documentKey(), keyPrefix() + SYNC_KEY];
  diskPlaces.refused = flush;
  window.addEventListener('pagehide', () => {
    flush();
    giveUpUnsaved();
    flushDisk(true);
  });
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'hidden') flush();
  });
}
