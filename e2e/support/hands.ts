/** What a person does with the page, and what the walks look at afterwards. */
import { AxeBuilder } from '@axe-core/playwright';
import { expect, type Locator, type Page } from '@playwright/test';

export const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
export const press = async (page: Page, ...names: (string | RegExp)[]): Promise<void> => {
  for (const name of names) await button(page, name).click();
};

/** For what is refused while the device happens to be syncing: a person taps again. */
export const pressUntil = (page: Page, name: string, outcome: Locator): Promise<void> =>
  expect(async () => {
    if (!(await outcome.isVisible())) await button(page, name).click({ timeout: 2000 });
    await expect(outcome).toBeVisible({ timeout: 3000 });
  }).toPass();

export const dialog = (page: Page) => page.locator('#modal-root [role="dialog"]');
export const answer = (page: Page, name: string) => dialog(page).getByRole('button', { name, exact: true });

/** The native Back key; true when the page handled it. */
export const back = (page: Page) =>
  page.evaluate(() => (window as unknown as { vqHandleNativeBack(): boolean }).vqHandleNativeBack());

/** What a restart would find. Reading it through the application writes what still waits. */
export const stored = <Document>(page: Page): Promise<Document> =>
  page.evaluate(() => (window as unknown as { Vq: { Storage: { readJson(): Document } } }).Vq.Storage.readJson());

/** Types visit totals, one after the other. */
export async function enter(page: Page, ...totals: number[]): Promise<void> {
  for (const total of totals) await press(page, ...String(total), 'ENTER SCORE');
}

/** Every error that a walk leaves behind: there must be none. */
export function watchErrors(page: Page): string[] {
  const errors: string[] = [];
  page.on('pageerror', error => errors.push(error.message));
  page.on('console', message => message.type() === 'error' && errors.push(message.text()));
  return errors;
}

/** What is on screen meets WCAG 2.1 A and AA. */
export async function expectAccessible(page: Page): Promise<void> {
  const { violations } = await new AxeBuilder({ page })
    .withTags(['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'])
    // A message that is fading in or out has no contrast of its own.
    .exclude('#toast')
    .setLegacyMode()
    .analyze();
  const found = violations.flatMap(({ id, nodes }) => nodes.map(node => `${id}: ${node.html} ${node.failureSummary}`));
  expect(found).toEqual([]);
}

/** From Home into a 501 of the first two players. */
export async function start501(page: Page): Promise<void> {
  await press(page, 'SELECT A GAME', '501 X01', 'CONTINUE', 'CONTINUE');
  for (const place of [0, 1]) await page.locator('[data-m14-player-id]').nth(place).click();
  await press(page, 'CONTINUE', 'START GAME');
}

/** For getting somewhere quickly, where the way there is not what is tested. */
export const tapAtOnce = (page: Page, ...controls: string[]) =>
  page.evaluate(all => {
    for (const control of all) document.querySelector<HTMLElement>(control)!.click();
  }, controls);

export const chooseLanguage = (page: Page, language: string) =>
  page.evaluate(
    code =>
      (window as unknown as { VqLocalization: { setLanguage(code: string): void } }).VqLocalization.setLanguage(code),
    language,
  );
