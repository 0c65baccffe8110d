/*
 * Checks the small core modules through what they return or throw. The root and event bus cases
 * build a fresh instance each, so they leave the page-wide Vq alone. The language case stubs the
 * global document, and the time cases replace functions on the shared clock object; both have to
 * be undone, or later cases would see them.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { clock, dayOf, enteredDay, fmtDate, seasonFor, today, uid } from './clock';
import { createEventBus } from './events';
import { esc, html, personName, trusted } from './markup';
import { p2CountryName } from './profile';
import { createRoot } from './root';

describe('the root', () => {
  it('keeps what page scripts put there and fixes its own members', () => {
    const root = createRoot({ EventAccess: 'kept' });
    expect(root.EventAccess).toBe('kept');
    expect(() => {
      // The cast only gets past the compiler. The property is non-writable, and module code is
      // strict, so the assignment throws instead of being ignored.
      (root as { stateVersion: number }).stateVersion = 12;
    }).toThrow(TypeError);
    expect(Object.keys(root)).not.toContain('define');
  });

  it('registers a frozen module once, its own values over the defaults', () => {
    const root = createRoot();
    // A new root already holds a plain placeholder under this name, which the first define may
    // replace. That define makes the property non-configurable, so the second one throws.
    const made = root.define('Competition', { apiVersion: 2, owner: 'me' });
    expect(made).toEqual({ apiVersion: 2, stateVersion: 11, authoritative: true, owner: 'me' });
    expect(Object.isFrozen(made)).toBe(true);
    expect(() => root.define('Competition', {})).toThrow(TypeError);
    expect(root.Competition).toBe(made);
    expect(() => root.define('', {})).toThrow('Vq module definition requires a name and API object.');
  });
});

describe('the event bus', () => {
  it('calls the handlers that were there when the topic was raised', () => {
    const bus = createEventBus();
    const calls: string[] = [];
    bus.on('t', () => {
      calls.push('first');
      // Joins the set after emit has copied it, so it first runs in the next round. That round
      // adds another late handler, which again has to wait.
      bus.on('t', () => calls.push('late'));
    });
    const off = bus.on('t', () => calls.push('second'));
    bus.emit('t');
    expect(calls).toEqual(['first', 'second']);
    off();
    bus.emit('t');
    expect(calls).toEqual(['first', 'second', 'first', 'late']);
  });

  it('calls a once handler once, also when the topic is raised again from inside', () => {
    const bus = createEventBus();
    const once = vi.fn(() => bus.emit('t'));
    bus.once('t', once);
    bus.emit('t');
    bus.emit('t');
    expect(once).toHaveBeenCalledTimes(1);
  });

  it('leaves a new set of handlers alone when an old one is taken back', () => {
    const bus = createEventBus();
    const handler = vi.fn();
    const off = bus.on('t', handler);
    bus.clear('t');
    bus.on('t', handler);
    // Holds the set that clear dropped, so the same handler in the new set stays.
    off();
    bus.emit('t');
    expect(handler).toHaveBeenCalledTimes(1);
  });
});

describe('markup', () => {
  it('escapes every value and places nested markup as it is', () => {
    const bad = `<img src=x onerror="alert('1')">&`;
    expect(esc(bad)).toBe('&lt;img src=x onerror=&quot;alert(&#39;1&#39;)&quot;&gt;&amp;');
    // Null and false leave nothing behind, while 0 is written out.
    expect(String(html`<p title="${bad}">${[personName('A<b'), null, false, 0]}</p>`)).toBe(
      `<p title="${esc(bad)}"><span data-vq-no-translate>A&lt;b</span>0</p>`,
    );
    expect(String(html`${trusted('<b>x</b>')}`)).toBe('<b>x</b>');
  });

  it('keeps a name as it is, but not what the application calls whatever has none', () => {
    const isKept = (name: string) => String(personName(name)).includes('data-vq-no-translate');
    const given = ['Ann', 'Board of Ann', 'Boardwalk', 'Stage 3', 'Player phone of Ann'];
    const own = [
      'Board A',
      'Board 12',
      'Board A players',
      'Board tablet',
      'Stage 3 · Darts Golf',
      'Scoring device 4fc6',
    ];
    expect([...given, ...own].filter(isKept)).toEqual(given);
  });
});

it('dates and countries are worded in the language of the page', () => {
  const worded = () => [fmtDate('2026-12-28').includes('月'), p2CountryName('PE')];
  expect(worded()).toEqual([false, 'Peru']);
  vi.stubGlobal('document', { documentElement: { lang: 'zh-CN' } });
  expect(worded()).toEqual([true, '秘鲁']);
  vi.unstubAllGlobals();
  // Names are cached per language, so the Chinese one does not linger.
  expect(worded()).toEqual([false, 'Peru']);
});

describe('time and ids', () => {
  const real = { ...clock };
  afterEach(() => Object.assign(clock, real));

  it('always writes seven random characters', () => {
    clock.random = () => 0;
    clock.now = () => 1_000_000;
    // 1,000,000 is lfls in base 36. A random value of 0 has no fraction digits to offer, yet seven
    // characters are expected.
    expect(uid('player')).toBe('player_lfls_0000000');
  });

  it.each([
    ['2026-04-30', '20261', '2026 Spring'],
    ['2026-05-01', '20262', '2026 Summer'],
    ['2026-12-31', '20263', '2026 Autumn'],
  ])('puts %s into season %s', (date, key, label) => {
    expect(seasonFor(date)).toMatchObject({ key, label });
  });

  // Null marks an entry that must be refused.
  it.each([
    ['0026-02-01', '2026-02-01'],
    ['1999-12-31', '1999-12-31'],
    ['0202-02-01', null],
    ['20226-02-01', null],
  ])('takes the day entered as %s for %s', (entered, day) => {
    if (day) expect(enteredDay(entered)).toBe(day);
    else expect(() => enteredDay(entered)).toThrow('Enter the year with four digits.');
  });

  it("tells the device's own date", () => {
    // Months count from zero, so 6 is July. At five past midnight, zones ahead of UTC still have 8
    // July in UTC.
    const midnight = new Date(2026, 6, 9, 0, 5);
    clock.now = () => midnight.getTime();
    expect(today()).toBe('2026-07-09');
  });

  // 01:30 UTC is 21:30 the evening before in New York, and 22:05 UTC is 00:05 the next day in
  // Berlin. A bare date must stay as it is, though Date reads it as midnight UTC, still 8 July in
  // New York.
  it.each([
    ['America/New_York', '2026-07-10T01:30:00.000Z'],
    ['Europe/Berlin', '2026-07-08T22:05:00.000Z'],
    ['America/New_York', '2026-07-09'],
  ])('tells the date that it was in %s at %s', (zone, time) => {
    vi.stubEnv('TZ', zone);
    expect(dayOf(time)).toBe('2026-07-09');
    vi.unstubAllEnvs();
  });
});
