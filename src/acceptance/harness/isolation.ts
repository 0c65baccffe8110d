/** The one harness: work on a fresh document, store and page, of which nothing is left afterwards. */
import { clock } from '../../core/clock';
import { type AsideStep, setAside, swapMembers } from '../../core/memory';
import { ops } from '../../core/operations';
import { installStore, memoryStore, replaceDevice, store } from '../../core/storage';
import { replaceState, state } from '../../data/document';
import { deviceTexts, waitingChanges } from '../../data/gateway';
import type { StateDocument } from '../../data/records';
import { settle } from '../../data/save';
import { completeDocument } from '../../intake/defaults/complete';
import { initialState } from '../../intake/defaults/initial';
import { drawHeaderLogo } from '../../page/brand/loading';
import { setPageAside } from './page';
import { setPlatformAside } from './platform';

interface Device {
  readonly document: StateDocument;
  readonly body: HTMLElement;
}
let waitingDevice: Device | undefined;

/** The person's own document and page, for the few rows whose subject they are. Never to be written. */
export const real = (): Device => waitingDevice ?? { document: state, body: document.body };

const setDocumentAside: AsideStep = () => {
  const [own, ownStore, outer] = [state, store, waitingDevice];
  waitingDevice = real();
  const restoreDevice = replaceDevice(memoryStore());
  installStore(deviceTexts);
  return () => {
    restoreDevice();
    installStore(ownStore);
    replaceState(own);
    waitingDevice = outer;
  };
};

/** A check may replace operations, the time and chance as it likes. */
const STEPS: AsideStep[] = [
  setDocumentAside,
  setPageAside,
  setAside,
  setPlatformAside,
  () => swapMembers(ops),
  () => swapMembers(clock),
];

/** Runs the work as on a new device, before its first draw. Calls may be nested; a throw passes on. */
export function withFixture<Result>(work: () => Result): Result {
  waitingChanges.write();
  const putBack = setAside(STEPS);
  try {
    replaceState(initialState());
    completeDocument();
    settle();
    drawHeaderLogo();
    return work();
  } finally {
    putBack();
  }
}
