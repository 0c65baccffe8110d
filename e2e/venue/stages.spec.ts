/** The host changes and adds stages while the evening goes on. */
import { expect } from '@playwright/test';
import { aDocument } from '../../src/testing/documents';
import { expectSoon, test } from '../support/devices';
import { answer, back, dialog, enter, expectAccessible, press } from '../support/hands';
import { ANN } from '../support/night-roster';
import { checkOut, confirmResult, hostOf, pairBoard, panel, takeMatch } from '../support/shared-play';

test('while the boards play, the host changes the next stage, and adds one for two teams', async ({
  devices,
  league,
}) => {
  // Stage 1 is for Ann and Ben, stage 2 for all four. The board takes the match of stage 1 before
  // the host edits, so one stage is already with the devices and the other can still be changed.
  const host = await hostOf(devices, ['301:1', 'ab'], ['301:1', 'abcd']);
  const board = await pairBoard(devices, league);
  await takeMatch(board, `${ANN} vs Ben`);
  await press(host, 'View night', 'Edit stages');
  await expect(dialog(host).getByText('This stage is already published to scoring devices.')).toHaveCount(1);
  await press(host, 'Edit stage');
  // Ann and Dan go and Ned comes, which leaves Ben, Cat and Ned. Three players make three pairs,
  // and those are the matches the board is given further down.
  for (const gone of [ANN, 'Dan']) await dialog(host).getByRole('checkbox', { name: gone }).uncheck();
  await host.getByLabel('Add late arrival').fill('Ned');
  await answer(host, 'Add').click();
  // The first save is cut off in the network, and the route then removes itself after that one
  // call. The second press sends what the dialog still holds, without anything being entered
  // again.
  await host.route('**/configuration/stage', call => call.abort(), { times: 1 });
  await press(host, 'Save Stage');
  await expect(host.locator('#edit-stage-error')).toContainText('Connect the host device to the internet');
  await expectAccessible(host);
  await press(host, 'Save Stage');
  await expect(host.locator('#toast')).toHaveText('Stage 2 updated');

  // The form is opened, left with Back and opened afresh, so that an abandoned stage is shown not
  // to get in the way of the one that is saved.
  const add = () => press(host, 'View night', 'Edit stages', 'Add another stage');
  await add();
  await back(host);
  await add();
  await dialog(host).getByRole('checkbox', { name: 'Dan' }).check();
  await press(host, 'Singles / Teams');
  await host.getByLabel('Format').selectOption('teams');
  await expectAccessible(host);
  await press(host, 'Save stage');
  await expect(dialog(host)).toBeHidden();

  await checkOut(board);
  await confirmResult(board);
  for (const players of ['Ben vs Cat', 'Ben vs Ned', 'Cat vs Ned']) {
    await takeMatch(board, players);
    // What is edited is a 301 again.
    await enter(board, 180, 0, 121);
    // The first player scores 180 and 121, which is 301, with the opponent's 0 in between. A leg
    // of 101 would have been over sooner.
    await answer(board, '3 darts').click();
    await confirmResult(board);
  }
  await expectSoon(board, panel(board), 'Stage 3');
  // Two teams meet once, so stage 3 offers a single match.
  await expect(panel(board).getByRole('button', { name: 'PLAY HERE' })).toHaveCount(1);
});

test('of two tablets of the host that change one stage, the later is shown what the first has done', async ({
  devices,
}) => {
  const host = await hostOf(devices, ['301:1', 'ab'], ['301:1', 'abc']);
  // The second tablet starts with an empty document and gets the night by resuming it, so both
  // tablets work on the same one.
  const second = await devices.host(aDocument({}));
  await press(second, 'Resume');
  // Both forms are open before either is saved. The host's form therefore rests on the stage as it
  // was before Cat was taken out, and its save has to be refused.
  for (const page of [host, second]) await press(page, 'View night', 'Edit stages', 'Edit stage');
  await dialog(second).getByRole('checkbox', { name: 'Cat' }).uncheck();
  await press(second, 'Save Stage');
  await expect(second.locator('#toast')).toHaveText('Stage 2 updated');
  await press(host, 'Save Stage');
  await expect(host.locator('#edit-stage-error')).toContainText('This stage was changed on another device.');
  // The form now shows the other tablet's choice: three players less Cat are two.
  await expect(host.locator('#edit-stage-count')).toHaveText('2 selected');
  await press(host, 'Cancel');

  // Again both forms are open before a save, so each tablet is about to add stage 3. The second
  // gets there first.
  for (const page of [second, host]) await press(page, 'View night', 'Edit stages', 'Add another stage');
  await press(second, 'Save Stage');
  await expect(dialog(second)).toBeHidden();
  await host.getByLabel('Game & match length').selectOption('cricket:1');
  await press(host, 'Save Stage');
  await expect(host.locator('#edit-stage-error')).toContainText('Stage 3 was added on another device.');
  // The refusal keeps the choice of cricket in the form. Saving again adds it behind the other
  // tablet's stage, as stage 4.
  await press(host, 'Save Stage', 'View night', 'Edit stages');
  await expect(dialog(host)).toContainText('Stage 4 · Standard Cricket');
});
