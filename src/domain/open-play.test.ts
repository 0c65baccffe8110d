/*
 * Holds `open-play.ts` to its rule that one module decides what is open. One test searches the
 * source text for other writers; the rest put `state` into a given condition, call the functions
 * that open or leave something, and read the answer back through `openPlay`.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { replaceState, state } from '../data/document';
import type { GolfGame, StateDocument, UiState } from '../data/records';
import { aDocument, aMatch, aNight } from '../testing/documents';
import {
  activeGolf,
  backToHome,
  leaveNight,
  leavePlay,
  openAsBefore,
  openGolf,
  openMatch,
  openNight,
  openPlay,
  openPlayHub,
  showPlay,
  ui653ActiveMatch,
} from './open-play';

const source = join(import.meta.dirname, '..');
/**
 * Finds a field followed by a colon or a single equals sign; `==`, `===` and `=>` do not count. It
 * reads plain text, so a type or a comment with such a name and a colon is found too.
 */
const WRITES = /\b(currentNightId|currentGolfId|nightMatchId|currentKind|playHub)(:|\s=[^=>])|\bpage(:| =) 'current'/;
/** What the fields are, what a new document has in them, and fixtures. */
const OTHERS = /\.test\.ts$|^(acceptance|testing|intake\/defaults)\/|^data\/records\.ts$/;

it('nobody else writes the fields that tell what is open', () => {
  const files = readdirSync(source, { recursive: true, encoding: 'utf8' }).filter(file => file.endsWith('.ts'));
  const writers = files.filter(file => !OTHERS.test(file) && WRITES.test(readFileSync(join(source, file), 'utf8')));
  // The exact list also fails when `open-play.ts` itself is no longer found, which would mean that
  // the pattern has stopped working.
  expect(writers).toEqual(['domain/open-play.ts']);
});

const both = { currentNightId: 'night', currentGolfId: 'golf' };

/** Older versions have left the fields of one game beside those of another. */
it.each<[string, Partial<StateDocument>, Partial<UiState>, string | undefined]>([
  ['a match beside Golf', both, { currentKind: 'golf', nightMatchId: 'match' }, 'match'],
  ['Golf beside its night', both, { currentKind: 'golf' }, 'golf'],
  ['a night beside Golf that was saved', both, { currentKind: 'league' }, undefined],
  ['Golf beside a night that has gone', { ...both, currentNightId: 'gone' }, { currentKind: 'league' }, 'golf'],
  ['the hub over both', both, { playHub: true, nightMatchId: 'match' }, undefined],
])('of two games that a stored document names, the drawn one is open: %s', (_name, pointers, ui, id) => {
  const night = aNight('night', [aMatch('match', { status: 'in-progress' })], { mode: 'league' });
  replaceState(aDocument({ nights: [night], golfGames: [{ id: 'golf', status: 'active' } as GolfGame], ...pointers }));
  Object.assign(state.ui, ui);
  // Asking for Golf first or for the match first must give the same game, which holds because
  // `openPlay` never returns both.
  expect([ui653ActiveMatch()?.id, (openMatch() ?? activeGolf())?.id]).toEqual([id, id]);
  // Opening the night clears the leftover Golf pointer, but the Golf game itself stays stored.
  openNight(night);
  expect([openPlay(), state.golfGames.length]).toEqual([{ night }, 1]);
});

it('a link to Play keeps an open match only while its night has it, and Back only changes what it remembers', () => {
  const night = aNight('night', [aMatch('match')], { mode: 'league' });
  replaceState(aDocument({ nights: [night], currentNightId: night.id }));
  // Sets the page and the open match, takes one step, and returns both as they are then.
  const after = (go: () => void, nightMatchId: string) => {
    Object.assign(state.ui, { page: 'home', nightMatchId });
    go();
    return [state.ui.page, state.ui.nightMatchId];
  };
  expect(after(showPlay, 'match')).toEqual(['current', 'match']);
  expect(after(showPlay, 'gone')).toEqual(['current', null]);
  // The copied `ui` names only a page, so `nightMatchId` is left alone.
  expect(after(() => openAsBefore({ ui: { page: 'players' } }), 'match')).toEqual(['players', 'match']);
});

it('a link to Play leads back to the hub or the night that was left, and to no game', () => {
  const night = aNight('night', [aMatch('match')], { mode: 'league' });
  const golf = { id: 'golf', status: 'active', leagueNightId: night.id } as GolfGame;
  replaceState(aDocument({ nights: [night], golfGames: [golf], currentNightId: night.id }));
  // Opens something, leaves it and follows the link to Play; the kind and the answer of `openPlay`
  // show what was kept.
  const kindAfter = (open: () => void, leave = () => leavePlay({ page: 'players' })) => {
    open();
    leave();
    showPlay();
    return [state.ui.currentKind, openPlay()];
  };
  expect(kindAfter(openPlayHub)).toEqual(['hub', {}]);
  // Back clears `playHub` but not the kind, so the kind still says `hub` while Play shows the
  // night.
  expect(kindAfter(openPlayHub, backToHome)).toEqual(['hub', { night }]);
  // The night that is left is not the current one, so the current one stays.
  expect(kindAfter(openPlayHub, () => leaveNight(aNight('deleted', [])))).toEqual([null, { night }]);
  expect(kindAfter(() => openNight(night, night.matches[0]))).toEqual(['league', { night }]);
  // Leaving closes Golf and drops its kind, and its league night, still the current one, is shown
  // instead.
  expect(kindAfter(() => openGolf(golf))).toEqual([null, { night }]);
});
