// Makes the two pictures of README.md from the present sources: `npm run pictures`.
import { mkdirSync } from 'node:fs';
import sharp from 'sharp';
import { closeTools, load, openWith } from '../bench/tools.mjs';

/**
 * The exact name keeps '1' from also matching a button such as '100'; `first` settles it when
 * several buttons bear the same name.
 */
const press = (page, name) => page.getByRole('button', { name, exact: true }).first().click();

async function takePicture(page, name, width, height) {
  await page.setViewportSize({ width, height });
  await page.mouse.move(0, 0);
  // The state must be 'attached', because Playwright otherwise waits for a visible element, and a
  // toast that is not shown may never be one.
  await page.waitForSelector('#toast:not(.show)', { state: 'attached' });
  const picture = await page.screenshot({ animations: 'disabled' });
  await sharp(picture).png({ palette: true }).toFile(`docs/${name}.png`);
}

try {
  mkdirSync('docs', { recursive: true });
  const { clubDocument } = await load('/src/testing/club.ts');
  const page = await openWith(clubDocument());
  // Without a listener Playwright dismisses each dialog, which would answer no to a question of
  // the page.
  page.on('dialog', question => question.accept());
  await press(page, 'Resume League Night');
  await takePicture(page, 'tablet', 1280, 800);

  await press(page, 'PLAY HERE');
  // Each total is typed digit by digit: '100' presses 1, 0, 0 and then ENTER SCORE.
  for (const total of ['100', '60', '140', '85', '140', '45']) {
    for (const key of [...total, 'ENTER SCORE']) await press(page, key);
  }
  await takePicture(page, 'phone', 390, 844);
} finally {
  await closeTools();
}
