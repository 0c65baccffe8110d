/*
 * Exercises the music shortcut and the update check against a native bridge that the tests put up
 * as the global VqNative. Every test starts from a fresh document, and stubbed globals and fake
 * timers are undone after it. The music tests follow one path from reading the list of apps
 * through choosing and launching to the settings card; the update tests move a fake clock and
 * count what the bridge was asked.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { replaceState, state } from '../data/document';
import type { GolfGame } from '../data/records';
import { UI6521_SPOTIFY_PACKAGE as USUAL, WEB_PLAYER_ADDRESS } from '../domain/default-music';
import { toast } from '../page/toast';
import { aDocument, aMatch, aNight } from '../testing/documents';
import { textOf } from '../testing/markup';
import { ui6521MusicChoice, ui6521NormalizeMusicApps, ui6521OpenMusic } from './music-apps';
import { ui6521MusicSettingsPanel } from './music-shortcut';
import { startUpdateCheck, updateCard, VqAppUpdates } from './updates';

// Without a factory the module is mocked automatically: toast does nothing but records its calls,
// which a test below reads.
vi.mock('../page/toast');

/**
 * Stands for a bridge method that exists but throws.
 */
const fails = () => {
  throw new Error('gone');
};

beforeEach(() => replaceState(aDocument()));
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

describe('music', () => {
  // In the first row the second 'a' is dropped as a duplicate and ' A ' is trimmed. In the second,
  // '' and null have no package name and fall out, while the blank appName of 'd' trims to nothing
  // and gives way to the package name. Text that does not parse gives an empty list.
  it.each<[unknown, string[]]>([
    ['[{"packageName":"a","label":" A "},{"package":"b","name":"B"},{"id":"a"}]', ['a A', 'b B']],
    [{ musicApps: [USUAL, ' c ', '', null, { id: 'd', appName: ' ' }] }, [`${USUAL} Spotify`, 'c c', 'd d']],
    ['  ', []],
    ['no json', []],
    [{ apps: 3 }, []],
  ])('reads the list %j', (raw, expected) => {
    expect(ui6521NormalizeMusicApps(raw).map(app => `${app.packageName} ${app.label}`)).toEqual(expected);
  });

  // Only the fields named are compared. The order tried is the preferred app, the usual one, then
  // the first listed. With no app at all `fallback` is false, since nothing stands in, and
  // browserFallback is true instead.
  it.each<[string[], object]>([
    [[USUAL, 'mine'], { packageName: 'mine', native: true, fallback: false }],
    [['other', USUAL], { packageName: USUAL, native: true, fallback: true }],
    [['other'], { packageName: 'other', fallback: true }],
    [[], { packageName: 'mine', native: false, fallback: false, browserFallback: true }],
  ])('chooses among %j', (apps, expected) => {
    state.settings.preferredMusicPackage = 'mine';
    vi.stubGlobal('VqNative', { listMusicApps: () => apps });
    expect(ui6521MusicChoice()).toMatchObject(expected);
  });

  it('opens through the bridge, and only the usual service without it', () => {
    const [open, openMusicApp] = [vi.fn(), vi.fn()];
    vi.stubGlobal('window', { open });
    // This bridge lists no apps, so the package comes from the settings of the fresh document.
    // openMusicApp returns undefined and still counts as a launch: only a throw or a missing
    // method is a failure.
    vi.stubGlobal('VqNative', { openMusicApp });
    expect(ui6521OpenMusic()).toBe(true);
    expect(openMusicApp).toHaveBeenCalledWith(USUAL);

    // Now listing and launching both throw. The usual service falls back to the web player and
    // still answers true; 'mine' has no such way out and ends in the toast, so `open` is called
    // once in all.
    vi.stubGlobal('VqNative', { listMusicApps: fails, openMusicApp: fails });
    expect(ui6521OpenMusic()).toBe(true);
    state.settings.preferredMusicPackage = 'mine';
    expect(ui6521OpenMusic()).toBe(false);
    expect(open.mock.calls).toEqual([[WEB_PLAYER_ADDRESS, '_blank', 'noopener']]);
    expect(toast).toHaveBeenCalledWith('Music app is unavailable on this device', 'bust');
  });

  it('keeps an app that is gone on offer, and takes no markup from the bridge', () => {
    Object.assign(state.settings, { preferredMusicPackage: 'mine', preferredMusicLabel: 'Mine' });
    // The label would close the attribute and start an element of its own if it were written out
    // unescaped. It is used both as an attribute and as the text of the option.
    vi.stubGlobal('VqNative', { listMusicApps: () => [{ id: 'a', label: '"><img src=x>' }] });
    const card = String(ui6521MusicSettingsPanel());
    expect(card).not.toContain('<img');
    expect(textOf(card)).toContain('Mine · unavailable');
    expect(textOf(card)).toContain('preferred app unavailable, safe fallback active');
  });
});

describe('updates', () => {
  // The stubbed document has only what these tests set: whether the page is hidden and who owns
  // the scrolling. The defaults describe a visible page with no scorer.
  const page = (scrollOwner = 'page', hidden = false) =>
    vi.stubGlobal('document', { hidden, body: { dataset: { vqScrollOwner: scrollOwner } } });

  beforeEach(() => {
    page();
    vi.useFakeTimers();
    // Observes nothing and never calls back, so only the fake clock moves the check along.
    vi.stubGlobal(
      'MutationObserver',
      class {
        observe() {}
      },
    );
  });

  it.each<[string, () => unknown, number]>([
    ['nothing is played', () => state.golfGames.push({ status: 'abandoned' } as unknown as GolfGame), 1],
    ['a match is unfinished', () => state.nights.push(aNight('n', [aMatch('m', { status: 'in-progress' })])), 0],
    ['a Golf game is unfinished', () => state.golfGames.push({ status: 'active' } as GolfGame), 0],
    ['a scorer is shown', () => page('scorer'), 0],
    ['the page is hidden', () => page('page', true), 0],
  ])('are checked once, or not at all, when %s', (_what, arrange, calls) => {
    const checkForUpdates = vi.fn();
    // Runs after beforeEach, so a row that calls page() again replaces the default document.
    arrange();
    startUpdateCheck();
    // The bridge appears only after four seconds, which shows that a late one is still found.
    vi.advanceTimersByTime(4000);
    vi.stubGlobal('VqNative', { checkForUpdates });
    vi.advanceTimersByTime(1500);
    // With 0 calls the expected array is empty. The false marks a check nobody asked for; the one
    // made by hand below passes true.
    expect(checkForUpdates.mock.calls).toEqual(Array(calls).fill([false, 'en']));
    // No timer may be left over, even where the check was not made.
    expect(vi.getTimerCount()).toBe(0);
  });

  it('have no card without the bridge, which is awaited for half a minute', () => {
    startUpdateCheck();
    vi.advanceTimersByTime(30_000);
    expect([vi.getTimerCount(), updateCard()]).toEqual([0, null]);
  });

  it('are asked for in the language shown, also of a bridge that fails', () => {
    const checkForUpdates = vi.fn(fails);
    vi.stubGlobal('VqNative', { checkForUpdates });
    vi.stubGlobal('VqLocalization', { current: () => 'zh-CN' });
    // The bridge throws here, so the test also fails if the error escapes from check().
    VqAppUpdates.check();
    expect(checkForUpdates).toHaveBeenCalledWith(true, 'zh-CN');
    expect(textOf(updateCard()!)).toContain('已安装版本: 7.0.120');
  });
});
