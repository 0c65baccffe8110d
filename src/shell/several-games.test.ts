/** Several games at once, left, resumed, reopened and given up at random: each tap changes only the game it is meant for. */
import { expect, it, vi } from 'vitest';
import { type ControlHandler, clickGuards } from '../core/controls';
import { ops } from '../core/operations';
import { replaceState, state } from '../data/document';
import { applicationStarted, change, drawingHeld, settle } from '../data/save';
import { isOver } from '../domain/match/result/shared';
import { restartMatch, unstartMatch } from '../domain/match/taking-back/restart';
import { vq45RemoveNightLocal } from '../domain/nights/removal';
import { stageConfig } from '../domain/nights/stages/config';
import { activeNight, leavePlay, openNight, ui653ActiveMatch } from '../domain/open-play';
import { type Game, ui653IsGolf } from '../domain/sides/thrower';
import { newStagedEvent } from '../domain/tournaments/creation';
import { completeParts } from '../intake/defaults/complete';
import { DEFAULT_LEAGUE_ID } from '../intake/defaults/initial';
import { ui6521LeaveDialog } from '../match-end/leaving/leave';
import { vqHandleNativeBack } from '../page/layers';
import { aDocument, aPlayer } from '../testing/documents';
import { any, takeTurn, throwAtGolf } from '../testing/games/any-game';
import { aGolfGame } from '../testing/games/golf';
import { useSeed } from '../testing/games/matches';
import { textOf } from '../testing/markup';
import { useStorage } from '../testing/storage';
import { elementOf, type Tag, tagsOf } from '../testing/taps';
import { draftStages } from '../testing/tournaments';
import './index';
import '../competition/leagues';
import '../competition/night';
import '../competition/tournament';
import '../competition/tournament-play';
import '../domain';
import '../games/challenge';
import '../match-end';
import '../scorers';
import '../stats';
import { forgetScreens, vqSyncBrowserHistory } from './navigation/history';
import { screenOf } from './routes';

const clicks = vi.hoisted(() => new Map<string, unknown>());
const screen = vi.hoisted(() => ({ page: '', drawn: '', dialog: '' }));
vi.mock('../core/controls', async original => {
  const controls = await original<typeof import('../core/controls')>();
  const onClick: typeof controls.onClick = (control, handler) => {
    controls.onClick(control, handler);
    clicks.set(control, handler);
  };
  return { ...controls, onClick };
});
vi.mock('../page/dialog', async original => ({
  ...(await original<object>()),
  modal: (markup: unknown) => {
    screen.dialog = String(markup);
  },
  closeModal: () => {
    screen.dialog = '';
  },
}));
vi.mock('../page/toast', () => ({ toast: vi.fn() }));
applicationStarted();
vi.stubGlobal('window', Object.assign(new EventTarget(), { scrollTo() {} }));
vi.stubGlobal('document', {
  documentElement: { lang: 'en' },
  getElementById: () => null,
  querySelector: () => ({}),
  querySelectorAll: () => [],
});
vi.stubGlobal('confirm', () => true);

function draw(): void {
  if (drawingHeld()) return;
  const { page } = state.ui;
  if (page !== screen.page) screenOf(page).enter?.();
  settle();
  Object.assign(screen, { page, drawn: String(screenOf(page).render()) });
  vqSyncBrowserHistory();
}

/** No two games here share a player, so names tell whose screen is drawn. */
const roster = Array.from({ length: 60 }, (_, place) => `P${100 + place}`);
let free: string[];
const some = (count: number) => free.splice(0, count);

const STARTS = [
  () => ops.startCasualGame('2026-02-01', some(2), 'x01-custom', 1, 101),
  () => ops.startCasualGame('2026-02-01', some(2), 'cricket-standard'),
  () => ops.startCasualGame('2026-02-01', some(2), 'practice-count-up'),
  () => aGolfGame(some(2)),
];

/** A tournament and a league night; the other games are begun on the way. */
function begin(): void {
  useStorage();
  free = [...roster];
  replaceState(aDocument({ players: roster.map(id => aPlayer(id)) }));
  completeParts(state);
  Object.assign(screen, { page: 'home', dialog: '' });
  ops.renderApp = draw;
  forgetScreens();
  const [playerIds, others] = [some(4), some(3)];
  const stages = draftStages(['knockout']);
  state.tournaments = [newStagedEvent({ name: 'Cup', playerIds, seedOrder: playerIds, seeding: 'list', stages })];
  const legs = { ...stageConfig('301:1', others, 1), type: '101', roundLimit: 0 };
  ops.startNight('2026-02-01', [legs, stageConfig('golf', others, 1)], { leagueId: DEFAULT_LEAGUE_ID });
}

/** Each game as a text: a casual one, a Golf game, a night with all that is played in it, a tournament. */
function games(): Map<string, string> {
  const { nights, golfGames, tournaments = [] } = state;
  const own = golfGames.filter(game => !game.leagueNightId);
  const whole = nights.map(night => [night, golfGames.filter(game => game.leagueNightId === night.id)] as const);
  return new Map([
    ...[...own, ...tournaments].map(game => [game.id, JSON.stringify(game)] as const),
    ...whole.map(parts => [parts[0].id, JSON.stringify(parts)] as const),
  ]);
}

const gamesWith = (words: string[]) =>
  [...games()].filter(([, text]) => words.some(word => text.includes(`"${word}"`))).map(([id]) => id);
const gamesNamed = (markup: string) => gamesWith(textOf(markup).match(/\bP1\d\d\b/g) ?? []);
const gamesDrawn = () => gamesNamed(screen.drawn);

/** What opens, leaves, resumes, reopens, resets and deletes games. */
const WAYS = `
  data-nav data-page data-history-detail #history-back data-open-tournament
  data-v44-resume-night data-resume-night data-v44-resume-golf data-resume-golf data-open-match data-rc-tournament-match
  data-vq55-local-play data-vq55-local-continue data-vq55-golf-stage data-v47-abandon-tournament
  data-vq-scorer-home data-ui6511-exit-game data-ui6521-save-later data-ui6521-abandon data-close-modal
  #back-to-night #league-exit #rc-tournament-exit data-vq37-action #finish-casual
  #reopen-night #reopen-golf data-view-golf data-reopen-golf #undo-winning-action
  #reset-match #hf-confirm-restart data-ui653-restart #ui653-confirm-restart #reset-golf-game
  data-v46-abandon-night data-v46-abandon-golf data-remove-night #abandon-night data-remove-golf #delete-golf
  data-confirm-delete data-confirm-delete-golf data-cancel-match`.split(/\s+/);
/** These need a real page. */
const NOT_HERE = ['review', 'settings', 'games', 'new-night', 'new-tournament', 'players'];

interface Way {
  kind: string;
  tag: Tag;
  tags: Tag[];
}

function ways(): Way[] {
  const bar =
    '<button data-nav="home"><button data-nav="current"><button data-page="history"><button data-page="tournaments">';
  const tags = tagsOf(screen.dialog || screen.drawn + bar);
  return tags.flatMap(tag => {
    const { id, ...attributes } = tag.attributes;
    const kind = [...Object.keys(attributes), `#${id}`].find(name => clicks.has(name) && WAYS.includes(name));
    return kind && !('disabled' in attributes) && !NOT_HERE.includes(attributes[kind]!) ? { kind, tag, tags } : [];
  });
}

async function tap({ kind, tag, tags }: Way): Promise<void> {
  const control = elementOf(tag, tags);
  if (kind === 'data-close-modal') screen.dialog = '';
  else if (screen.dialog || !clickGuards.leaveMatch({} as MouseEvent, control))
    (clicks.get(kind) as ControlHandler)(tag.attributes[kind] ?? '', control, {} as never);
  // Some of what gives a game up is asynchronous.
  await new Promise(resolve => setImmediate(resolve));
}

function play(game: Game, turns: number, chance: () => number): void {
  const night = activeNight()!;
  for (let turn = 0; turn < turns && !isOver(game); turn += 1) {
    if (ui653IsGolf(game)) throwAtGolf(game, chance);
    else takeTurn(night, game, chance);
  }
}

/** What the step may change, and the step. */
type Step = [name: string, aimedAt: string[], act: () => unknown];

function chooseStep(chance: () => number): Step {
  const [game, drawn] = [ui653ActiveMatch(), gamesDrawn()];
  if (!screen.dialog && game && !isOver(game) && state.ui.page === 'current' && chance() < 0.5) {
    const turns = any([1, 5, 200], chance);
    return [`${turns} turns`, drawn, () => change(() => play(game, turns, chance))];
  }
  if (!screen.dialog && !game && free.length && chance() < 0.1) return ['a new game', [], any(STARTS, chance)];
  if (!screen.dialog && chance() < 0.05) return ['Back', [], vqHandleNativeBack];
  const all = ways();
  const kinds = [...new Set(all.map(way => way.kind))];
  const here = kinds.filter(other => !/^data-(nav|page)$/.test(other));
  const kind = any(here.length && chance() < 0.7 ? here : kinds, chance);
  const way = any(
    all.filter(other => other.kind === kind),
    chance,
  );
  const named = gamesWith(Object.values(way.tag.attributes).flatMap(value => value.match(/\w+_\w+_\w+/g) ?? []));
  return [
    `${kind} ${way.tag.attributes[kind] ?? ''}`,
    named.length ? named : drawn.length === 1 ? drawn : [],
    () => tap(way),
  ];
}

/** A seed that once failed stays here, and 132 also plays in the tournament; `WALK_SEEDS=24` adds that many. */
const MORE = Number(process.env.WALK_SEEDS ?? 0);
const SEEDS = [5, 38, 131, 132, ...Array.from({ length: MORE }, (_, place) => 100 + place)];
const STEPS = 400;

it.each(SEEDS)('a tap changes only the game that it is meant for, and what is drawn is open: seed %i', async seed => {
  const chance = useSeed(seed);
  begin();
  const trail: string[] = [];
  for (let step = 0; step < STEPS; step += 1) {
    const [before, [name, aimedAt, act]] = [games(), chooseStep(chance)];
    trail.push(`${state.ui.page}: ${name}`);
    const told = `after\n${trail.slice(-12).join('\n')}`;
    await Promise.resolve()
      .then(act)
      .catch(error => expect.fail(`${error.stack}\n${told}`));
    const after = games();
    const changed = [...before.keys()].filter(id => after.get(id) !== before.get(id));
    expect(aimedAt, told).toEqual(expect.arrayContaining(changed));
    const open = state.ui.page === 'current' && ui653ActiveMatch();
    if (open) expect(gamesDrawn(), told).toEqual(gamesWith([open.id]));
    const asksToLeave = screen.dialog.includes('data-ui6521-abandon');
    if (open && asksToLeave) expect(gamesNamed(screen.dialog), told).toEqual(gamesWith([open.id]));
  }
});

const press = (kind: string) => tap(ways().find(way => way.kind === kind)!);
const LOST = 'Giving it up deletes its recorded result, too.';

it.each([
  ['a game', STARTS[0]!, 'data-v46-abandon-night'],
  ['Golf', STARTS[3]!, 'data-v46-abandon-golf'],
])('who gives up %s that was reopened is told that its recorded result goes, too', async (_name, start, abandon) => {
  const chance = useSeed(1);
  begin();
  vq45RemoveNightLocal(state.nights[0]!);
  start();
  await press('data-ui6511-exit-game');
  expect(screen.dialog).not.toContain(LOST);
  await press('data-close-modal');
  change(() => play(ui653ActiveMatch()!, 500, chance));
  ops.vqGoHomeFromScorer();
  change(() => leavePlay({ page: 'history', historySeason: 'all' }));
  for (const step of ['data-history-detail', '#reopen-night', '#reopen-golf'])
    if (ways().some(way => way.kind === step)) await press(step);
  ui6521LeaveDialog();
  expect(textOf(screen.dialog)).toContain(LOST);
  await press('data-ui6521-save-later');
  await press(abandon);
  expect(textOf(screen.dialog)).toContain(LOST);
  expect(textOf(screen.dialog)).not.toContain('History are not affected');
  for (const { matches } of state.nights) matches.forEach(restartMatch);
  for (const golf of state.golfGames) golf.darts = [];
  await press('data-close-modal');
  await press(abandon);
  expect(textOf(screen.dialog)).toContain('History are not affected');
});

it('a game whose only match is cancelled leaves the list of what can be resumed', async () => {
  begin();
  STARTS[0]!();
  const night = state.nights.at(-1)!;
  unstartMatch(night.matches[0]!);
  change(() => openNight(night));
  await press('data-cancel-match');
  expect([night.status, textOf(screen.drawn)]).toEqual(['cancelled', expect.stringContaining('Start something new')]);
  expect(screen.drawn).not.toContain(night.id);
});
