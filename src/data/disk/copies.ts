/**
 * Two tabs, or a page that Back brings from the browser's cache: each is a copy with a document of its own. The one in
 * front works; another one rests, and shows what is stored before it does anything again.
 */
import { browser } from '../../core/dom';
import { device, holdPlatformStorage } from '../../core/storage';
import { holdInput } from '../../page/held-input';
import { answerOf, type Kept, reading } from './database';
import { disk, diskPlaces, isOvertaken, keepText } from './disk';
import { fingerprint } from './fingerprint';

/** The keys whose text has been stored; none from a copy that has only come to the front. */
type News = readonly string[];

const CHANNEL = 'wenloAndDarts';
/** Until then a write of another copy has been noted on the disk. */
const NOTED_WITHIN = 5000;

const copy = {
  /** Another copy is in front. */
  rests: false,
  /** Another copy has stored something since this one read the storage. */
  outdated: false,
};

/** Whether this copy of the page may store and send. */
export const isInFront = (): boolean => !copy.rests && !copy.outdated;
export const isOutdated = (): boolean => copy.outdated;
/** A copy that is about to start anew stores nothing more. */
export const setOutdated = (): void => {
  copy.outdated = true;
};

let tell: (news: News) => void = () => {};

function openChannel(): void {
  if (typeof BroadcastChannel === 'undefined') return;
  const channel = new BroadcastChannel(CHANNEL);
  channel.onmessage = ({ data }: MessageEvent<News>) => {
    copy.rests = true;
    if (data.some(key => diskPlaces.held().includes(key))) copy.outdated = true;
  };
  tell = news => channel.postMessage(news);
}

/** Keys that have been written outside this copy, until it is known by whom. */
const heard = new Set<string>();

async function isUpToDate(): Promise<boolean> {
  await Promise.all([...heard].map(hearStorage));
  if (copy.outdated) return false;
  return !disk.database || !(await isOvertaken(reading(disk.database)));
}

let coming = false;
async function comeToFront(): Promise<void> {
  if (coming || document.visibilityState === 'hidden') return;
  coming = true;
  const release = holdInput();
  if (await isUpToDate().catch(() => true)) {
    copy.rests = false;
    tell([]);
    release();
  } else {
    copy.outdated = true;
    browser.reload();
  }
  coming = false;
}

/** A script that is no copy of this page, or an older build of it, has changed the storage. It is believed. */
async function hearStorage(key: string): Promise<void> {
  heard.delete(key);
  if (!disk.database || copy.outdated) return;
  const text = device.getItem(key);
  const print = text === null ? null : fingerprint(text);
  const { keys, seen } = reading(disk.database);
  const [kept, written] = await Promise.all([
    answerOf<Kept | undefined>(keys.get(key)),
    print && answerOf<number | undefined>(seen.get([key, print])),
  ]);
  if (written || (kept?.stored ?? null) === print) return;
  keepText(key, text);
  if (diskPlaces.held().includes(key)) copy.outdated = true;
}

export function watchCopies(): void {
  if (!disk.database) return;
  openChannel();
  // A tab that the browser opens, or brings back, behind another one leaves that in front.
  if (document.visibilityState === 'hidden') copy.rests = true;
  else tell([]);
  diskPlaces.stored = keys => {
    if (keys.length) tell(keys);
  };
  diskPlaces.overtaken = () => {
    copy.outdated = true;
    void comeToFront();
  };
  document.addEventListener('visibilitychange', () => void comeToFront());
  window.addEventListener('pageshow', ({ persisted }) => persisted && void comeToFront());
  const comeIfInDoubt = () => void ((heard.size || !isInFront()) && comeToFront());
  window.addEventListener('focus', comeIfInDoubt);
  window.addEventListener('pointerdown', comeIfInDoubt, true);
  window.addEventListener('storage', ({ key, storageArea }) => {
    if (key === null || storageArea !== holdPlatformStorage()) return;
    heard.add(key);
    setTimeout(() => heard.has(key) && isInFront() && void hearStorage(key), NOTED_WITHIN);
  });
}
