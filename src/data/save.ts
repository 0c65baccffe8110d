/** How a change of the document reaches the storage and the screen: once. */

import { browser } from '../core/dom';
import { onSetAside } from '../core/memory';
import { ops } from '../core/operations';
import { state } from './document';
import { gateway, waitingChanges } from './gateway';
import { recover } from './recovery/recovery';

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
  tournaments: idle,
  competitionContext: idle,
  chosenGame: idle,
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

const REST = 1000;
let restTimer: ReturnType<typeof setTimeout> | undefined;
const forgetRest = () => {
  clearTimeout(restTimer);
  restTimer = undefined;
};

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

let writing = false;
/** Tells a watcher of the storage that the text it is given is the live document's, and need not be parsed. */
export const savingLiveDocument = () => writing;

function write(): void {
  forgetRest();
  try {
    settle();
    writing = true;
    gateway.writeJson(state);
  } catch (error) {
    if (recovers) recoverWrite();
    throw error;
  } finally {
    writing = false;
  }
  for (const step of Object.values(savedSteps)) step();
}

let held = 0;
onSetAside(() => {
  const own = { held, recovers, restTimer };
  [held, recovers, restTimer] = [0, true, undefined];
  return () => {
    ({ held, recovers, restTimer } = own);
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

/** Makes one save and one draw of all that the work changes; inside another change it joins that one. */
export function change<T>(work: () => T, render = true): T {
  const result = holdSaving(work);
  if (!held) {
    save();
    if (render) ops.renderApp();
  }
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

/** For digits, searches, filters and open tabs: stored with the next save, after a rest, or when the page is hidden. */
export function saveSoon(): void {
  forgetRest();
  restTimer = setTimeout(saveRested, REST);
}

function saveRested(): void {
  if (restTimer === undefined) return;
  try {
    save();
  } catch {
    // The recovery screen has it.
  }
}

export function startSaving(): void {
  waitingChanges.write = saveRested;
  waitingChanges.drop = forgetRest;
  window.addEventListener('pagehide', saveRested);
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'hidden') saveRested();
  });
}
