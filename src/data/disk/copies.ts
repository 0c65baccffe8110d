/**
 * Two tabs, two windows, or a page that Back brings from the browser's cache: each is a copy with a document of its own.
 * The one in front works; another one rests, and shows what is stored before it does anything again. One that is in view
 * does so by itself, once play has rested.
 */
import { clock } from '../../core/clock';
import { announce, browser } from '../../core/dom';
import { device, holdPlatformStorage, storesOnDevice } from '../../core/storage';
import { holdInput } from '../../page/held-input';
import { plainText } from '../compact/forms';
import { answerOf, firstSeen, type Kept, reading } from './database';
import { disk, diskPlaces, isOvertaken, keepText, keptOfHeld, keptText } from './disk';
import { fingerprint } from './fingerprint';

/** The keys whose text has been stored; none from a copy that has only come to the front. */
type News = readonly string[];
/** Stands among them when the copy is out of view: whatever it has been doing, it is in front no more. */
const AWAY = 'away';

const CHANNEL = 'wenloAndDarts';
/** Until then a write of another copy has been noted on the disk. */
const NOTED_WITHIN = 5000;
/** Play rests when nothing has been stored for so long. */
const RESTED = 3000;
/** Of several copies in view one is the first to take the place of the one in front. */
const FIRST_WITHIN = 1000;

const copy = {
  /** Another copy is in front. */
  rests: false,
  /** The one that was in front has gone. */
  deserted: false,
  /** Another copy has stored something since this one read the storage. */
  outdated: false,
  /** How often that has been heard. */
  news: 0,
};

/** Whether this copy of the page may store and send. */
export const isInFront = (): boolean => !copy.rests && !copy.outdated;
export const isOutdated = (): boolean => copy.outdated;
/** A copy that is about to start anew stores nothing more. */
export const setOutdated = (): void => {
  copy.outdated = true;
};

/** How a copy in view goes on from what another one has stored. The screen that it shows stays. */
export const following = {
  /** No dialog is open, and nothing half entered. */
  isFree: (): boolean => false,
  /** Nobody has touched this copy just now. */
  isLeft: (): boolean => false,
  /** Answers whether somebody whom this copy knows is not in it. */
  document: (_text: string): boolean => false,
  /** What is remembered outside the document may lead there. */
  forget() {},
  side(_text: string | null) {},
  draw() {},
};

/** Somebody has brought this copy to the front, and waits for it. */
let coming = false;

const isHidden = () => document.visibilityState === 'hidden';

let tell: (news: News) => void = () => {};

/** A copy that is closed cannot ask how many writes there have been, and would set their count back by its own last. */
async function countOn(): Promise<void> {
  if (disk.database) await keptOfHeld(reading(disk.database));
}

function openChannel(): void {
  if (typeof BroadcastChannel === 'undefined') return;
  const channel = new BroadcastChannel(CHANNEL);
  channel.onmessage = ({ data }: MessageEvent<News>) => {
    copy.deserted = data.includes(AWAY);
    if (!copy.deserted) copy.rests = true;
    if (data.some(key => diskPlaces.held().includes(key))) {
      copy.outdated = true;
      copy.news += 1;
      // Without it the count is only older.
      countOn().catch(() => {});
    }
    followSoon(copy.deserted ? clock.random() * FIRST_WITHIN : RESTED);
  };
  tell = news => channel.postMessage(isHidden() ? [...news, AWAY] : news);
}

function takeFront(): void {
  const rested = copy.rests;
  Object.assign(copy, { rests: false, deserted: false });
  tell([]);
  // Whatever this copy has let rest begins again.
  if (rested) announce('vq:resume');
}

/** Takes over what another copy has stored. False when only a start can do that, or when it has to wait. */
async function takeStored(mayGoOn: () => boolean): Promise<boolean> {
  if (!disk.database || !storesOnDevice() || !mayGoOn()) return false;
  const tables = reading(disk.database);
  const keys = diskPlaces.held();
  const { news } = copy;
  const [kept, texts] = await Promise.all([keptOfHeld(tables), Promise.all(keys.map(key => keptText(tables, key)))]);
  if (!mayGoOn()) return false;
  const [documentText, sideText] = texts.map((text, place) => plainText(keys[place]!, text));
  if (following.document(documentText!)) following.forget();
  following.side(sideText!);
  for (const [place, one] of kept.entries()) if (one) disk.keys.set(keys[place]!, one);
  copy.outdated = copy.news > news;
  following.draw();
  return true;
}

let followTimer: ReturnType<typeof setTimeout> | undefined;
function followSoon(wait: number): void {
  clearTimeout(followTimer);
  followTimer = setTimeout(() => {
    // What cannot be taken over is shown by a start, at the next touch.
    follow().catch(() => {});
  }, wait);
}

async function follow(): Promise<void> {
  if (isHidden() || isInFront() || !(copy.outdated || copy.deserted)) return;
  const mayGoOn = () => !coming && following.isLeft() && following.isFree();
  if (!mayGoOn() || (copy.outdated && !(await takeStored(mayGoOn)))) return followSoon(RESTED);
  if (copy.deserted) takeFront();
}

/** Keys that have been written outside this copy, until it is known by whom. */
const heard = new Set<string>();

async function isUpToDate(): Promise<boolean> {
  await Promise.all([...heard].map(hearStorage));
  if (copy.outdated) return false;
  return !disk.database || !(await isOvertaken(reading(disk.database)));
}

/** False when only a start can show what is stored. */
async function isBroughtUpToDate(): Promise<boolean> {
  if (await isUpToDate().catch(() => true)) return true;
  // The other copy may have gone on meanwhile.
  return (await takeStored(following.isFree).catch(() => false)) && isBroughtUpToDate();
}

/** A start goes on without a database that has stopped answering; a page that waits for it would stay deaf. */
const PATIENCE = 10_000;
const tooLate = () => new Promise<boolean>(resolve => setTimeout(resolve, PATIENCE, false));

/** `touch` is what somebody has done to bring this copy to the front. */
async function comeToFront(touch?: Event): Promise<void> {
  if (coming || isHidden()) return;
  coming = true;
  const release = holdInput(touch);
  if (await Promise.race([isBroughtUpToDate(), tooLate()])) {
    takeFront();
    release();
  } else {
    copy.outdated = true;
    browser.reload();
  }
  coming = false;
}

/**
 * A script that is no copy of this page, or an older build of it, has changed the storage. It is believed, but for a text
 * that is gone: it may be about to be written anew, and only a start sees what else has gone.
 */
async function hearStorage(key: string): Promise<void> {
  heard.delete(key);
  const text = device.getItem(key);
  if (!disk.database || copy.outdated || text === null) return;
  const print = fingerprint(text);
  const tables = reading(disk.database);
  const [kept, written] = await Promise.all([
    answerOf<Kept | undefined>(tables.keys.get(key)),
    firstSeen(tables, key, print),
  ]);
  if (written !== undefined || kept?.stored === print) return;
  keepText(key, text);
  if (!diskPlaces.held().includes(key)) return;
  copy.outdated = true;
  followSoon(RESTED);
}

export function watchCopies(): void {
  if (!disk.database) return;
  openChannel();
  // A tab that the browser opens, or brings back, behind another one leaves that in front.
  if (isHidden()) copy.rests = true;
  else tell([]);
  diskPlaces.stored = keys => {
    if (keys.length) tell(keys);
  };
  diskPlaces.overtaken = () => {
    copy.outdated = true;
    void comeToFront();
  };
  document.addEventListener('visibilitychange', () => {
    if (!isHidden()) void comeToFront();
    else if (!copy.rests) tell([]);
  });
  window.addEventListener('pageshow', ({ persisted }) => persisted && void comeToFront());
  const comeIfInDoubt = (touch?: Event) => void ((heard.size || !isInFront()) && comeToFront(touch));
  window.addEventListener('focus', () => comeIfInDoubt());
  window.addEventListener('pointerdown', comeIfInDoubt, true);
  window.addEventListener('storage', ({ key, storageArea }) => {
    if (key === null || storageArea !== holdPlatformStorage()) return;
    heard.add(key);
    setTimeout(() => heard.has(key) && isInFront() && void hearStorage(key), NOTED_WITHIN);
  });
}
