/** The short ways to a shared night or a tournament, and to the devices that take part in it. */
import { expect, type Page } from '@playwright/test';
import type { StagePlan, StateDocument } from '../../src/data/records';
import type { WorkspaceService } from '../../src/data/workspace-service';
import type { venueNames } from '../../src/legacy/league/venue';
import type { registrationService } from '../../src/sync/service';
import { aDocument, aPlayer } from '../../src/testing/documents';
import { asIfTyped } from './collector';
import { type Devices, expectSoon } from './devices';
import { answer, button, dialog, enter, expectAccessible, press } from './hands';
import type { League } from './league';
import { ANN } from './night-roster';

/**
 * Describes what the page's own scripts put on `window`. The imports behind it are types only, so
 * the functions handed to `evaluate` carry nothing of them into the page.
 */
type Published = typeof venueNames & {
  __VqM16BHost: { state: StateDocument };
  VqRegistrationSync: typeof registrationService;
  VqMatchWorkspace: WorkspaceService;
};
/**
 * `players` holds one letter for each player id and is split into letters later: 'ab' means the
 * players `a` and `b`. `change` overrides single fields of the plan.
 */
export type Stage = [choice: string, players: string, change?: Partial<StagePlan>];

export const panel = (page: Page) => page.locator('.m22-venue-panel');

const NAMES = [ANN, 'Ben', 'Cat', 'Dan'];
/**
 * The ids follow the order of the names, so `a` is ANN and `d` is Dan. The letters in a `Stage`
 * rely on this.
 */
export const roster = () =>
  aDocument({ players: NAMES.map((name, place) => aPlayer('abcd'[place]!, { realName: name, displayName: name })) });

/**
 * Finds a row by a part of its text, whatever the case. The text must fit one row only, since a
 * click on a locator that matches several fails.
 */
export const row = (page: Page, players: string) =>
  panel(page).locator(':is(.next-step, .list-row)', { hasText: players });
export const wins = (page: Page) => page.locator('.league-night .standings td > strong');

/** Its X01 is thrown from 101, so that one visit wins. */
export async function startNight(host: Page, stages: Stage[], options = {}, date = ''): Promise<void> {
  // A dialog can be answered only once. Removing the earlier listeners keeps a second night on the
  // same page, or a device that already has a listener, from answering twice.
  host.removeAllListeners('dialog').on('dialog', question => question.accept());
  await host.evaluate(
    ([planned, given, day]) => {
      const { VqM22Runtime: runtime, __VqM16BHost } = window as unknown as Published;
      // Later spreads win: first the runtime's plan, then 101 for the choice '301:1', then the
      // caller's `change`. For other choices `false` is spread, which adds nothing.
      const plans = planned.map(([choice, players, change]) => ({
        ...runtime.stageConfig(choice, [...players], 1),
        ...(choice === '301:1' && { type: '101' }),
        ...change,
      }));
      // `given` comes last, so a walk can replace the name or the league. `joinNight` looks for
      // the default name.
      const night = { name: 'Club night', leagueId: __VqM16BHost.state.leagues[0]!.id, ...given };
      // An empty date means today by the page's clock and time zone. The Swedish locale writes it
      // as year-month-day, such as 2026-03-05.
      runtime.startNight(day || new Date().toLocaleDateString('sv'), plans, night);
      runtime.render();
    },
    [stages, options, date] as const,
  );
}

export async function hostOf(devices: Devices, ...stages: Stage[]): Promise<Page> {
  const host = await devices.host(roster());
  await startNight(host, stages);
  // Until it is shared, the night has a card of its own with a PLAY HERE too.
  await expectSoon(host, panel(host), /(is|are) available ·/);
  return host;
}

export async function takeMatch(page: Page, players: string): Promise<void> {
  // Looked for within the row, because other matches offer the same button. The locator is
  // resolved at the click, after the wait on the next line.
  const play = row(page, players).getByRole('button', { name: 'PLAY HERE' });
  await expectSoon(page, row(page, players), 'PLAY HERE');
  await play.click();
  await press(page, 'Start match');
}

/** The second to throw wins when the first has a visit of nothing. */
export async function checkOut(page: Page, ...before: number[]): Promise<void> {
  // Visits go to the two sides in turn. Without `before`, the first to throw takes 101 and wins;
  // with a single 0, that visit is the first side's and 101 falls to the second.
  await enter(page, ...before, 101);
  await answer(page, '3 darts').click();
}

export async function confirmResult(page: Page): Promise<void> {
  await press(page, 'Confirm result & finish', 'View Tonight');
  await expect(panel(page)).toBeVisible();
}

export async function manageNight(host: Page): Promise<void> {
  await press(host, 'View night');
  // Waits for the night's state to be loaded before the recovery part is opened, and ends with the
  // reset button ready but not pressed.
  await expect(host.locator('#manage-status')).toHaveText('Up to date.');
  await dialog(host).getByText('Advanced / recovery').click();
  await expect(button(host, 'Reset all matches and stats')).toBeEnabled();
}

/** The tablet may have been at a board before. */
export async function pairTablet(tablet: Page, league: League, place = 0): Promise<void> {
  // `place` counts from 0 in the order in which the service lists the boards, so the league needs
  // at least `place` + 1 of them.
  const { boards } = await league.ask<{ boards: { id: string }[] }>('GET', 'venue-state');
  const link = { kind: 'board_pair', scopeType: 'board', scopeKey: boards[place]!.id, label: 'Board' };
  const { code } = await league.ask<{ code: string }>('POST', 'registration/links', link);
  asIfTyped('Bar tablet');
  // The code is handed over as an argument, because the function runs in the page and cannot see
  // the variables of the walk.
  await tablet.evaluate(known => (window as unknown as Published).VqRegistrationSync.pair(known, 'Bar tablet'), code);
  await tablet.reload();
}

export async function pairBoard(devices: Devices, league: League, place = 0): Promise<Page> {
  // `place` chooses the device as well as the board: 0 is a tablet held upright, any other number
  // one on its side.
  const board = await devices.open(place ? 'landscape' : 'portrait');
  // Set before pairing, since Playwright dismisses a dialog that nobody listens for, which would
  // answer no.
  board.on('dialog', question => question.accept());
  await pairTablet(board, league, place);
  await expectSoon(board, panel(board), 'PLAY HERE');
  return board;
}

export async function joinNight(devices: Devices, code: string): Promise<Page> {
  const phone = await devices.open('phone');
  await phone.evaluate(known => (window as unknown as Published).VqMatchWorkspace.enter(known, 'night'), code);
  await expect(dialog(phone)).toContainText('Club night · No account needed.');
  await expectAccessible(phone);
  await press(phone, 'JOIN NIGHT');
  await expectSoon(phone, panel(phone), 'PLAY HERE');
  return phone;
}

export async function nightCode(league: League): Promise<string> {
  const { leagueNights } = await league.ask<{ leagueNights: { id: string }[] }>('GET', 'league-nights');
  // Takes the first night that the service lists, so the league should have just the one that is
  // meant.
  return (await league.ask<{ code: string }>('POST', `league-nights/${leagueNights[0]!.id}/join-qr`, {})).code;
}

/** A knockout of single legs of 301, seeded as the players are listed. */
export async function createCup(host: Page, name: string): Promise<void> {
  await host.locator('[data-nav="tournaments"]').click();
  // `exact` has no effect on a regular expression, so this finds the button by how its name
  // begins, whatever follows.
  await press(host, /^Create tournament/);
  await host.getByLabel('Tournament name').fill(name);
  // Three steps are left as they are offered; only the name, the format and the seeding are set.
  await press(host, 'NEXT →', 'NEXT →', 'NEXT →');
  await host.getByLabel('Game & match format').selectOption('301:1');
  await press(host, 'NEXT →');
  await host.getByLabel('Placement / seeding').selectOption('list');
  await press(host, 'NEXT →', 'Start Tournament');
}
