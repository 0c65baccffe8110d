/** Time, dates, chance and the ids made of them. Tests set `clock`. */
import { chineseLocale } from './neighbours';

export const clock = {
  now: () => Date.now(),
  /** For waits: it never jumps while the page is open, whatever the device's clock is set to. */
  steady: () => performance.timeOrigin + performance.now(),
  random: () => Math.random(),
};

const RANDOM_DIGITS = 7;

export const randomBelow = (limit: number) => Math.floor(clock.random() * limit);

/** The same things in an order left to chance. */
export function shuffled<T>(things: readonly T[]): T[] {
  const order = [...things];
  for (let last = order.length - 1; last > 0; last -= 1) {
    const other = randomBelow(last + 1);
    [order[last], order[other]] = [order[other]!, order[last]!];
  }
  return order;
}

/** A new id: its kind, the time and chance. Never reused. */
export function uid(prefix = 'id'): string {
  const chance = Array.from({ length: RANDOM_DIGITS }, () => randomBelow(36).toString(36)).join('');
  // Joined, not concatenated: the browser writes a document three times as fast when none of its texts is in pieces.
  return [prefix, clock.now().toString(36), chance].join('_');
}

/** The moment and the chance of an id from `uid`, as a UUID. Null for any other id: two devices may have made the same. */
export function uuidOf(id: string): string | null {
  const parts = /_([0-9a-z]{8})_([0-9a-z]{7})$/.exec(id)?.slice(1);
  const hex = parts?.map(part => Number.parseInt(part, 36).toString(16).padStart(12, '0')).join('');
  return hex?.replace(/^(.{8})(.{4})/, '$1-$2-4000-8000-') ?? null;
}

/** A random UUID, also where the page was not loaded over a secure connection. */
export function uuid(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  bytes[6] = (bytes[6]! & 0x0f) | 0x40;
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  const hex = [...bytes].map(byte => byte.toString(16).padStart(2, '0')).join('');
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

export const isUuid = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i.test(value);

export const nowISO = () => new Date(clock.now()).toISOString();

/** A calendar date is read at noon, so that no time zone moves it to another day. */
const dateOf = (date: string | number | Date) =>
  new Date(typeof date === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(date) ? `${date}T12:00:00` : date);

/** The device's calendar date at a moment. Empty for a record that was stored without its time. */
export function dayOf(moment: string | number | null | undefined): string {
  const time = dateOf(moment ?? '');
  if (Number.isNaN(time.getTime())) return '';
  const two = (part: number) => String(part).padStart(2, '0');
  return `${String(time.getFullYear()).padStart(4, '0')}-${two(time.getMonth() + 1)}-${two(time.getDate())}`;
}

export const today = (): string => dayOf(clock.now());

/** Is it in the calendar? A browser takes 2026-02-31 for the third of March. */
export function isDay(text: string): boolean {
  const day = new Date(/^\d{4}-\d\d-\d\d$/.test(text) ? text : Number.NaN);
  return !Number.isNaN(day.getTime()) && day.toISOString().startsWith(text);
}

/** A browser gives a year that was typed as "26" as 0026. */
export const yearInFull = (date: string): string => date.replace(/^00(?=\d\d-)/, '20');

/** The day that a person has entered. Refuses a year that was not typed to its end, or too far. */
export function enteredDay(date: string): string {
  const day = yearInFull(date);
  if (/^(0\d{3}|\d{5,})-/.test(day)) throw new Error('Enter the year with four digits.');
  return day;
}

/** Empty for a record that was stored without its date. */
export const fmtDate = (date: string | undefined): string =>
  date ? dateOf(date).toLocaleDateString(chineseLocale(), { year: 'numeric', month: 'short', day: 'numeric' }) : '';

export interface Season {
  year: number;
  number: number;
  name: string;
  key: string;
  label: string;
}

const SEASONS = ['Spring', 'Summer', 'Autumn'];

/** Four months each: Spring from January, Summer from May, Autumn from September. */
export function seasonFor(date: string | number | Date): Season {
  const day = dateOf(date);
  const year = day.getFullYear();
  const number = Math.floor(day.getMonth() / 4) + 1;
  const name = SEASONS[number - 1]!;
  return { year, number, name, key: `${year}${number}`, label: `${year} ${name}` };
}
