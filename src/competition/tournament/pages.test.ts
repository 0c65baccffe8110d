/*
 * Draws the tournament hub and the tournament pages as strings and checks their wording, their
 * main buttons and the empty places of a bracket. Most tests build an event with `anEvent`, may
 * settle matches with `decideRound`, and then render; `read` reduces the result to plain text. The
 * hub and the abandon action take tournaments from the shared `state`, so those tests depend on
 * the event being in it. Globals and environment variables that a test replaces are put back after
 * it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { clone } from '../../core/json';
import type { Markup } from '../../core/markup';
import { state } from '../../data/document';
import type { TournamentRecord } from '../../data/records';
import { aMatch, aTournament } from '../../testing/documents';
import { useStorage } from '../../testing/storage';
import { anEvent, decideRound, inDocument } from '../../testing/tournaments';
import { v47AbandonTournament } from './controls';
import { renderTournamentDetail, tournamentPage } from './detail';
import { renderTournaments } from './hub';
import { JOINED_EVENT_KEY } from './live-places';

// Vitest lifts this call above the imports, so the page modules already get the silent toast when
// they load.
vi.mock('../../page/toast', () => ({ toast: vi.fn() }));
afterEach(() => {
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

/**
 * A tag becomes a space, not nothing, so words of neighbouring elements stay apart. Runs of white
 * space then shrink to one, which is why the expected texts have single spaces. Attributes are
 * lost too: tests of classes must use `String(markup)`.
 */
const read = (markup: Markup) =>
  String(markup)
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ');

// Six entrants in three groups make three matches of two. Until these are decided the second stage
// has no entrants, so its waiting text is checked first.
test('a staged event tells how each stage and match stands, and drawing it changes nothing', () => {
  const event = anEvent(6, { type: 'groups', groupCount: 3, advancePerGroup: 1 }, 'knockout');
  expect(read(tournamentPage(event))).toContain(
    'Progresses from Stage 1 Entrants will be supplied by Stage 1 progression.',
  );
  decideRound(event);
  // Copied after `decideRound`, which changes the event itself, and before drawing, which must
  // not.
  const before = clone(event);
  const page = read(tournamentPage(event));
  for (const text of [
    '2 stages Player list order 3/4 results',
    '6 entrants · 1 advance per group',
    'p1 VS p6 Winner: p1 Historical manual result',
    'MATCH E · 501 · Best of 3 · Double out p3 ADVANCED BY BYE',
    'WAITING FOR OPPONENT Winner of MATCH D VS p3 Waiting for Winner of MATCH D',
    'p1 2 1 50% p2 2 1 50% p3 1 1 100% p4 1 0 0%',
  ]) {
    expect(page).toContain(text);
  }
  expect(page).not.toContain('REVIEW');
  expect(event).toEqual(before);
});

test.each([
  ['a bracket of eight', 8, 'knockout'],
  ['a larger bracket', 12, 'knockout'],
  ['a round robin', 4, 'round-robin'],
])('%s: the next match has the one main button, on its page as on the hub', (_what, size, stage) => {
  const event = anEvent(size, stage);
  // Finds the first data attribute that follows the class within the same tag, so the class has to
  // be written before it. `class="primary" data-open-tournament="x"` gives `data-open-tournament`.
  const mainButtons = (markup: Markup) => [...String(markup).matchAll(/class="[^"]*\bprimary\b[^>]*?(data-[\w-]+)/g)];
  expect(mainButtons(tournamentPage(event)).map(([, control]) => control)).toEqual(['data-rc-tournament-match']);
  // A second open tournament under another id: the hub must still mark just one button as the main
  // one.
  state.tournaments!.push({ ...clone(event), id: 'other' });
  expect(mainButtons(renderTournaments()).map(([, control]) => control)).toEqual(['data-open-tournament']);
});

// With nine entrants, F, G and H of the first round get nobody. L is fed by G and H, so it is bare
// as well, while K still has an entrant coming through E.
test.each([
  [5, ['MATCH D']],
  [8, []],
  [9, ['MATCH F', 'MATCH G', 'MATCH H', 'MATCH L']],
])('in a knockout of %i, the places where nobody will play are bare', (size, expected) => {
  // Each piece runs from one slot to the next, so the first match name in it is its own. The space
  // at the end of the separator is there even when a slot has no kind. The piece before the first
  // slot is dropped by the filter.
  const slots = String(tournamentPage(anEvent(size, 'knockout'))).split('<div class="bracket-slot ');
  const bare = slots.filter(slot => slot.startsWith('bare"'));
  expect(bare.map(slot => /MATCH \w/.exec(slot)?.[0])).toEqual(expected);
});

test.each<TournamentRecord>([
  aTournament('hand-made', [aMatch('m')]),
  { id: 'no stages', eventVersion: 1, playerIds: [] },
  ...['round-robin', 'knockout', 'groups', 'stages', 'other'].map(format => ({ id: format, format, playerIds: [] })),
])('a record that lacks most of its fields is drawn: $id', tournament => {
  inDocument(tournament);
  // These are the words that a missing field, date or number leaves behind when it is printed
  // unguarded.
  expect(read(tournamentPage(tournament)) + read(renderTournaments())).not.toMatch(/undefined|Invalid|NaN/);
});

test('a tournament that is gone is not found; a finished one cannot be abandoned', () => {
  const event = anEvent(2, 'final');
  decideRound(event);
  v47AbandonTournament(event.id);
  expect(read(renderTournaments())).toMatch(/Completed tournaments .*COMPLETED Cup Standalone Champion: p1/);
  state.ui.tournamentId = 'gone';
  expect(read(renderTournamentDetail())).toContain('Tournament not found');
});

// 01:30 UTC on January 1 is 20:30 on December 31 in New York, and 23:30 UTC on December 30 is
// 00:30 on December 31 in Berlin. Taking the day from the UTC text would fail both.
test.each([
  ['America/New_York', '2027-01-01T01:30:00.000Z'],
  ['Europe/Berlin', '2026-12-30T23:30:00.000Z'],
])('in %s, an event was completed on the day of its own evening', (zone, completedAt) => {
  vi.stubEnv('TZ', zone);
  const event = anEvent(2, 'final');
  decideRound(event);
  expect(read(tournamentPage(Object.assign(event, { completedAt })))).toContain('Tournament completed Dec 31, 2026');
});

test('the question before a tournament is abandoned tells of its results, once it has some', () => {
  // Answering false keeps the tournament, so the same event can be asked about twice and must
  // still be in `state` at the end.
  const asked = vi.fn((_question: string) => false);
  vi.stubGlobal('confirm', asked);
  const event = anEvent(4, 'knockout');
  v47AbandonTournament(event.id);
  decideRound(event);
  v47AbandonTournament(event.id);
  const tells = asked.mock.calls.map(([question]) =>
    question.endsWith('All results recorded in it are deleted with it.'),
  );
  expect([tells, state.tournaments]).toEqual([[false, true], [event]]);
});

test('a cancelled tournament neither calls itself active nor offers a match, on its card or its page', () => {
  const event = Object.assign(anEvent(2, 'final'), { status: 'cancelled' });
  for (const shown of [renderTournaments(), tournamentPage(event)].map(read)) {
    expect(shown).toContain('Cancelled');
    expect(shown).not.toMatch(/ACTIVE|Resume|PLAY|UNRESOLVED|In progress/);
  }
});

test('the hub speaks the language of the page, and offers a joined event only when there is one', () => {
  anEvent(2, 'final');
  vi.stubGlobal('document', { documentElement: { lang: 'zh-CN' } });
  expect(read(renderTournaments())).toMatch(/我的锦标赛 此设备上的赛事/);
  // An empty object under the key is enough for the hub to offer the joined event.
  useStorage({ [JOINED_EVENT_KEY]: '{}' });
  expect(read(renderTournaments())).toContain('继续已加入赛事');
});
