/*
 * Drives the photo gallery page through Playwright, from publishing, tagging and editing to
 * signing out, losing the service and going back. Walks that need an account take the `league`
 * fixture and often start from `openAlbum`; others answer the listing request themselves or work
 * as a guest. The small helpers at the top act on a page handed to them and keep no state, so a
 * walk depends on its own steps and on what the server holds. Failures are staged with
 * `page.route` or a replaced `fetch`, and these, like the dialog handlers, have to be in place
 * before the press that sets them off. Within a walk the order matters, because later counts and
 * captions build on earlier steps.
 */
import { execFileSync } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, type Page } from '@playwright/test';
import { DATA_DIR } from '../../playwright.config';
import { button, expectAccessible, press, watchErrors } from '../support/hands';
import { test } from '../support/league';
import { aPhoto, aWord, captions, openAlbum, openPhoto, part, playANight, search, signIn } from '../support/photos';

/**
 * The button's label in English, so it finds nothing once the page has been switched to another
 * language.
 */
const EDIT = 'Edit caption, tags & date';
/**
 * Matches only where the query follows the slash directly, so requests under `vq-gallery/photos`
 * pass by a route set on it.
 */
const LISTING = /vq-gallery\/\?/;

/**
 * Passed as a string because the name exists in the page and not in the types here. The answer
 * tells whether there was something to handle: with one panel open, two calls in a row give true
 * and then false.
 */
const nativeBack = (page: Page) => page.evaluate<boolean>('VqGalleryMetadata.dismissOverlay()');
/**
 * The exact match and the limit to the editor keep out the upload fields, whose labels also begin
 * with "Caption".
 */
const captionField = (page: Page) => part(page, 'editor').getByLabel('Caption', { exact: true });

/** As a web view before Chromium 119 sees it. */
function askedBeforeLeaving(): string {
  // Runs inside the page, so it can use nothing from the surrounding module. `returnValue` is a
  // string on this kind of event, which is why callers compare with 'true' and not with a boolean.
  // Dispatching is synchronous, so the page's handlers have finished by the time it is read.
  const event = document.createEvent('BeforeUnloadEvent');
  event.initEvent('beforeunload', false, true);
  window.dispatchEvent(event);
  return (event as BeforeUnloadEvent).returnValue;
}

/**
 * A negative `dx` goes to the next photo and a positive one to the previous: -100 moves the finger
 * from 200 to 100. The height stays at 300, so the movement is purely horizontal. The end point
 * travels in `changedTouches`, since a lifted finger is no longer among `touches`.
 */
async function swipe(page: Page, dx: number): Promise<void> {
  const finger = (clientX: number) => [{ identifier: 0, clientX, clientY: 300 }];
  await part(page, 'viewer-image').dispatchEvent('touchstart', { touches: finger(200) });
  await part(page, 'viewer-image').dispatchEvent('touchend', { changedTouches: finger(200 + dx) });
}

/**
 * Files are named from 1.jpg upwards and each caption ends in the first character of its name, so
 * captions are distinct only up to nine photos; 10.jpg gets a 1 again. The `<i>` has to come back
 * as plain text, and a page that took it for markup would fail the caption checks. The last
 * caption field keeps the focus afterwards.
 */
async function choosePhotos(page: Page, word: string, count: number): Promise<void> {
  const names = Array.from({ length: count }, (_, index) => `${index + 1}.jpg`);
  await part(page, 'files').setInputFiles(names.map(aPhoto));
  for (const name of names) await page.getByLabel(`Caption (optional) ${name}`).fill(`${word} <i>${name[0]}`);
}

test('from Home a guest publishes three photos, one of them twice, finds them and swipes through', async ({
  page: home,
  context,
}) => {
  // Runs before the page's own scripts, so Home finds the role already stored when it starts.
  await home.addInitScript(() => localStorage.setItem('vq.device-role', 'local'));
  await home.goto('/');
  // The wait for the new tab starts together with the click; begun afterwards, it could miss the
  // event.
  const [page] = await Promise.all([context.waitForEvent('page'), home.getByText('View and share photos').click()]);
  const word = aWord();
  await press(page, 'Upload photos');
  const handedOver = () => [window.opener, localStorage.getItem('vq.theme')];
  // The new tab must have no handle on the page that opened it, yet already find the theme setting
  // in storage.
  expect(await page.evaluate(handedOver)).toEqual([null, 'system']);

  await choosePhotos(page, word, 3);
  await expect(page.locator('.upload-preview img')).toHaveCount(3);
  // A caption that is being typed is not disturbed by what arrives.
  await page.keyboard.press('ArrowLeft');
  // A video is refused on arrival and counts as failed beside the three ready photos. The caret
  // stands just before the 3 of the last caption, so the typing that follows yields "no. 3" only
  // if the list kept both focus and caret.
  await part(page, 'files').setInputFiles([{ name: 'clip.mp4', mimeType: 'video/mp4', buffer: Buffer.from('x') }]);
  await expect(part(page, 'upload-status')).toHaveText('0 published - 1 failed - 3 ready.');
  await page.keyboard.type('no. ');
  expect(await page.evaluate(askedBeforeLeaving)).toBe('true');
  await expectAccessible(page);

  // The first photo arrives, but its reply does not.
  await page.evaluate(() => {
    // The replacement puts the real `fetch` back before doing anything else, so just one call is
    // hit. That call waits for the server to answer and then throws as a lost connection would,
    // leaving the photo stored while the page counts it as failed.
    const { fetch } = window;
    window.fetch = async (...call) => {
      window.fetch = fetch;
      await fetch(...call);
      throw new TypeError('Failed to fetch');
    };
  });
  await press(page, 'Publish selected photos');
  // The two failures are the video and the photo whose reply was lost. The retry sends the photo a
  // second time and leaves the video failed, giving 3 and 1.
  await expect(part(page, 'upload-status')).toHaveText('2 published - 2 failed - 0 ready.');
  await press(page, 'Retry failed photos');
  await expect(part(page, 'upload-status')).toHaveText('3 published - 1 failed - 0 ready.');
  await press(page, '‹ Back to gallery');

  await search(page, word.toUpperCase());
  // Three entries and not four: the photo sent twice is listed once. The newest comes first, and
  // the upper-case search shows that case is ignored.
  await expect(captions(page)).toHaveText([`${word} <i>no. 3`, `${word} <i>2`, `${word} <i>1`]);
  await openPhoto(page, 'no. 3');
  await expect(part(page, 'viewer-image')).toHaveJSProperty('naturalWidth', 400);
  await expect(part(page, 'viewer-attribution')).toContainText('Uploaded by Guest - ');
  // The viewer opens on the first of three, the swipe leads to the second and the arrow key to the
  // third, where there is no next one.
  await swipe(page, -100);
  await page.keyboard.press('ArrowRight');
  await expect(part(page, 'viewer-count')).toHaveText('3 / 3');
  await expect(button(page, 'Next photo')).toBeDisabled();
  await swipe(page, 100);
  await expect(part(page, 'viewer-caption')).toHaveText(`${word} <i>2`);
  await page.keyboard.press('Escape');
  // Focus goes back to the tile the viewer was opened from, although the second photo was the last
  // one shown.
  await expect(button(page, `${word} <i>no. 3`)).toBeFocused();
});

test('a member makes an album, publishes to it, tags the batch, edits, filters and removes', async ({
  page,
  league,
}) => {
  const [errors, word] = [watchErrors(page), aWord()];
  // Other walks remove their photos at any moment, so none of theirs may be listed: its thumbnail would be missing.
  await page.goto(`/gallery.html?album=${randomUUID()}#upload`);
  await signIn(page, league, 'This league has no synced league-night season yet.');
  await expect(button(page, 'Create / select album')).toBeDisabled();
  await expect(part(page, 'destination')).toContainText('Albums begin with a league’s first night.');
  await playANight(league);
  // The season exists only since the night was played, so the page has to load again to learn of
  // it.
  await page.reload();
  await press(page, '‹ Back to gallery');
  await search(page, word);
  await press(page, 'Upload photos');
  await page.getByText('Add and manage photos').click();
  await expect(part(page, 'destination')).toContainText('No authorized album is available.');
  await choosePhotos(page, word, 2);
  await press(page, 'Publish selected photos');
  // The refused attempt keeps the chosen files and captions; the same two are published further
  // down once an album is there.
  await expect(part(page, 'upload-status')).toContainText('Choose an album before publishing.');
  await press(page, 'Create / select album');
  await expect(part(page, 'destination')).toHaveText(`Publishing as ${league.email} · Test League · 2026 Spring`);
  await part(page, 'upload-tags').getByLabel('Alex <b>').check();
  await expectAccessible(page);
  await press(page, 'Publish selected photos', 'Add tags to 2 photos');

  // The tag ticked for the batch is already set in the editor, while the caption field is hidden
  // because the two photos have different captions.
  await expect(button(page, 'Clear Alex <b>')).toBeVisible();
  await expect(captionField(page)).toBeHidden();
  await page.getByText('Make a new tag').click();
  await page.getByLabel('Type').selectOption('location');
  await page.getByPlaceholder('Tag name').fill(`Inn ${word}`);
  await press(page, 'Add tag', 'Save');
  await expect(part(page, 'tag-prompt')).toBeHidden();
  await press(page, 'Close', '‹ Back to gallery', 'Tags');
  await page.getByRole('checkbox', { name: `Inn ${word}` }).check();
  // The first call closes the tag panel and the second finds nothing left to close.
  expect([await nativeBack(page), await nativeBack(page)]).toEqual([true, false]);
  // The word and the tag select the same two photos, so the caption check would also pass on the
  // old list. Waiting for a response whose query begins with the tag makes sure the list without
  // the word has arrived.
  await Promise.all([page.waitForResponse(/\?tag=/), page.getByLabel('Search photos').clear()]);
  await expect(captions(page)).toHaveText([`${word} <i>2`, `${word} <i>1`]);
  await expect(button(page, `Location: Inn ${word} ×`)).toBeVisible();

  await openPhoto(page, '<i>2');
  await press(page, EDIT);
  await captionField(page).fill('The winner');
  await press(page, 'Save & Next');
  // The list runs from newest to oldest, so the photo after 2 is 1, and the editor stays open on
  // it.
  await expect(captionField(page)).toHaveValue(`${word} <i>1`);
  // A picture that is still on its way would be missing too.
  await expect.poll(() => page.evaluate(() => [...document.images].every(image => image.complete))).toBe(true);
  // Playwright dismisses a dialog that nobody listens for, which would cancel the removal, so the
  // listener comes first.
  page.once('dialog', question => question.accept());
  await press(page, 'Remove photo');
  await expect(part(page, 'viewer')).toBeHidden();
  await expect(captions(page)).toHaveText(['The winner']);
  await expect(part(page, 'count')).toHaveText('1 photo');
  expect(errors).toEqual([]);
});

test('no way of leaving a photo drops unsaved changes, and a second editor overwrites nothing', async ({
  page,
  league,
}) => {
  const { ids, send } = await openAlbum(page, league, 'First', 'Second');
  await openPhoto(page, 'First');
  // Only the first request for the tags fails. The editor must then open on a second press without
  // a reload.
  await page.route(/tag-options/, route => route.abort(), { times: 1 });
  await press(page, EDIT);
  await expect(part(page, 'editor-status')).toHaveText('Tags could not load. Check the connection and try again.');
  await press(page, EDIT);
  await captionField(page).fill('Changed');
  // Each entry is a function, so nothing happens until the loop calls it.
  const ways = [
    ...['Close', 'Next photo', 'Hide editor', 'Remove photo'].map(name => () => press(page, name)),
    () => page.keyboard.press('Escape'),
    () => swipe(page, -100),
    () => page.evaluate('history.back()'),
    () => page.evaluate('VqGallery.openUpload()'),
    () => nativeBack(page),
    // As a browser does when its Back gesture is repeated.
    () => part(page, 'viewer').evaluate((dialog: HTMLDialogElement) => dialog.close()),
  ];
  // After each attempt the question must be up with the focus on the harmless answer, and the
  // typed caption must survive. The next attempt then starts from the same state.
  for (const leave of ways) {
    await leave();
    await expect(button(page, 'Keep editing')).toBeFocused();
    await press(page, 'Keep editing');
    await expect(captionField(page)).toHaveValue('Changed');
  }
  await page.evaluate('history.back()');
  await expect(button(page, 'Keep editing')).toBeFocused();
  // Going back a second time while the question is up counts as "Keep editing": the question goes
  // and the caption stays.
  await page.evaluate('history.back()');
  await expect(button(page, 'Keep editing')).toBeHidden();
  await expect(captionField(page)).toHaveValue('Changed');
  expect(await page.evaluate(askedBeforeLeaving)).toBe('true');
  // Saving from the question also completes the move that raised it, so the editor now shows the
  // second photo.
  await press(page, 'Next photo', 'Save & continue');
  await expect(captionField(page)).toHaveValue('Second');

  const theirs = { expectedRevision: 1, caption: 'Theirs', tagKeys: [], newTags: [] };
  // Written straight to the server while the editor is open, so the revision the page holds is out
  // of date and its own save has to be refused.
  await send('PUT', `/photos/${ids[1]}/tags`, { data: theirs });
  await captionField(page).fill('Mine');
  await press(page, 'Save');
  await expect(part(page, 'editor-status')).toHaveText('Tags changed elsewhere. Close and reopen before retrying.');
  await press(page, 'Close', 'Discard changes');
  await page.reload();
  await expect(captions(page)).toHaveText(['Changed', 'Theirs']);
});

test('the count and the filters follow the list in view, and a reload keeps its depth', async ({ page, league }) => {
  await openAlbum(page, league, 'Special', ...Array.from({ length: 25 }, (_, index) => `Plain ${index}`));
  const [count, scope] = [part(page, 'count'), page.getByLabel('Show')];
  await press(page, 'Load more');
  await expect(captions(page)).toHaveCount(26);
  // Twenty-six photos take more than one request, so the reload has to fetch as many pages as were
  // open before.
  await page.evaluate('VqGallery.reload(true)');
  await expect(captions(page)).toHaveCount(26);
  // Here the follow-up page fails during the reload. The 26 photos already shown must stay, with a
  // way to try again.
  await page.route(/cursor=/, route => route.abort(), { times: 1 });
  await page.evaluate('VqGallery.reload(true)');
  await expect(button(page, 'Retry loading photos')).toBeVisible();
  await expect(captions(page)).toHaveCount(26);
  await press(page, 'Retry loading photos');
  await expect(part(page, 'status')).toBeEmpty();

  await scope.selectOption('mine');
  await expect(count).toHaveText('24 photos');
  page.once('dialog', question => question.accept());
  // With 24 of 26 shown, one removal leaves 23 shown and 25 in all. Asking for what comes after
  // position 24 would bring one photo and skip another, ending at 24; the expected 25 proves that
  // none is lost.
  await button(page, 'Delete').nth(1).click();
  await expect(count).toHaveText('23 photos');
  await press(page, 'Load more');
  await expect(count).toHaveText('25 photos');
  await scope.selectOption('all');
  await expect(count).toHaveText('25 photos');

  await scope.selectOption('mine');
  // The search does not narrow the own photos, so the count stays at a full 24. The word is kept,
  // though, and takes effect as soon as the scope is all photos again.
  await page.getByLabel('Search photos').fill('special');
  await expect(count).toHaveText('24 photos');
  await page.evaluate('VqI18n.setLanguage("zh")');
  await expect(count).toHaveText('24 张照片');
  // The label is translated by now, so the `scope` locator, which looks for "Show", no longer
  // finds the field.
  await page.getByLabel('显示').selectOption('all');
  await expect(captions(page)).toHaveText(['Special']);
  await expect(count).toHaveText('1 张照片');
});

test('a sign-out in another tab leaves nothing of the account, and no late reply lands', async ({
  page,
  context,
  league,
}) => {
  await openAlbum(page, league, 'First');
  await press(page, 'Upload photos');
  await choosePhotos(page, 'Private', 1);
  await press(page, '‹ Back to gallery');
  await openPhoto(page, 'First');
  // Resolves when the page asks for the tags, handing over a function that lets the held request
  // go on. The reply can thus be timed to land after the sign-out.
  const asked = new Promise<() => Promise<void>>(held =>
    page.route(/tag-options/, route => held(() => route.continue())),
  );
  await press(page, EDIT);
  const answer = await asked;

  // A second tab of the same context shares its storage, so signing out there also concerns the
  // first tab.
  const other = await context.newPage();
  await other.goto('/gallery.html');
  await other.getByText('Add and manage photos').click();
  await press(other, 'Sign out');
  await expect(part(page, 'viewer')).toBeHidden();
  // The wait is set up before the request is released, and the checks below run only after the
  // late reply has come in.
  await Promise.all([page.waitForEvent('requestfinished'), answer()]);
  await expect(page.getByRole('link', { name: 'Signed out · Sign in' })).toBeVisible();
  await expect(button(page, 'Delete')).toHaveCount(0);
  await expect(page.getByLabel('Account email')).toHaveValue('');
  // Searches the whole markup, hidden parts included, for the address, the private caption, a file
  // name and the album's entry in a chooser.
  expect(await page.locator('body').innerHTML()).not.toMatch(/example\.com|Private|1\.jpg|2026 Spring<\/option/);
});

test('a refusal comes to where the person is, on the longest page', async ({ page, league }) => {
  await openAlbum(page, league, ...Array.from({ length: 25 }, (_, index) => `Photo ${index}`));
  // A ratio of 1 demands that the entire line is on screen; being somewhere on the page is not
  // enough.
  const expectSeen = async (line: string, text: string) => {
    await expect(part(page, line)).toContainText(text);
    await expect(part(page, line)).toBeInViewport({ ratio: 1 });
  };
  await page.route(/cursor=/, route => route.abort());
  await press(page, 'Load more');
  await expectSeen('status', 'Gallery is unavailable. Please try again.');
  // Own photos are fetched by page number and not by cursor, so the route above, which stays in
  // force, does not touch them.
  await page.getByLabel('Show').selectOption('mine');
  await page.route(/page=1/, route => route.abort(), { times: 1 });
  await press(page, 'Load more');
  await expectSeen('status', 'Request failed. Please try again.');
  await press(page, 'Load more');
  await expect(part(page, 'status')).toBeEmpty();

  await press(page, 'Upload photos');
  // Leaves the chooser without an album. Setting a value from script fires no change event, so one
  // is dispatched for the page to notice.
  await part(page, 'album').evaluate((chooser: HTMLSelectElement) => {
    chooser.add(new Option('', ''));
    chooser.value = '';
    chooser.dispatchEvent(new Event('change', { bubbles: true }));
  });
  await choosePhotos(page, 'Kept', 20);
  // The twenty-first photo goes over the limit of 20. The message must be visible even with twenty
  // previews on the page.
  await part(page, 'files').setInputFiles([aPhoto('one too many.jpg')]);
  await expectSeen('upload-status', 'Maximum 20 photos in the selection.');
  await press(page, 'Publish selected photos');
  await expectSeen('upload-status', 'Choose an album before publishing.');
});

test('who signs in again after the sign-in has run out goes on with the caption and the upload', async ({
  page,
  league,
}) => {
  // Ends the session on the server alone. The page still holds its token and believes it is signed
  // in until its next request is refused.
  const runOut = async () => {
    const key = 'vq.player-account.session.v1';
    const { token } = JSON.parse((await page.evaluate(name => localStorage.getItem(name), key))!);
    await page.request.post('/auth/v1/logout', { headers: { Authorization: `Bearer ${token}` } });
  };
  // The password is typed on the keyboard without touching the field, so this works only if the
  // page has put the focus there itself.
  const signInAgain = async () => {
    await expect(part(page, 'login-status')).toBeInViewport({ ratio: 1 });
    await expect(part(page, 'login-status')).toContainText('what you entered is kept');
    await expect(page.getByLabel('Account email')).toHaveValue(league.email);
    await expect(page.getByLabel('Password')).toBeFocused();
    await page.keyboard.type(league.password);
    await page.keyboard.press('Enter');
  };
  await openAlbum(page, league, 'First', ...Array.from({ length: 12 }, (_, index) => `Photo ${index}`));
  await openPhoto(page, 'First');
  await press(page, EDIT);
  await captionField(page).fill('Typed');
  // The thirty-first of February.
  await part(page, 'editor-date').focus();
  // Typed key by key because `fill` rejects a date that does not exist, and month first, as the
  // field expects in this locale.
  await page.keyboard.type('02312026');
  await press(page, 'Save');
  await expect(part(page, 'editor-status')).toContainText('Enter a day from the calendar');
  await part(page, 'editor-date').fill('2026-02-28');
  await runOut();
  await press(page, 'Save');
  await signInAgain();
  // Signing in does not repeat the refused save; the editor is still open with its text, and
  // "Save" has to be pressed again.
  await expect(captionField(page)).toHaveValue('Typed');
  await press(page, 'Save', 'Close');
  await expect(captions(page).first()).toHaveText('Typed');

  await press(page, 'Upload photos');
  await choosePhotos(page, 'Mine', 2);
  await runOut();
  await press(page, 'Publish selected photos');
  await signInAgain();
  await expect(part(page, 'destination')).toContainText('Publishing as');
  await press(page, 'Retry failed photos');
  // The refusal stopped the batch at the first photo and left the second ready. The retry sends
  // only the failed one, hence 1 and 1, and publishing then takes the rest.
  await expect(part(page, 'upload-status')).toHaveText('1 published - 0 failed - 1 ready.');
  await press(page, 'Publish selected photos');
  await expect(part(page, 'upload-status')).toHaveText('2 published - 0 failed - 0 ready.');
});

test('an administrator manages all photos, and an expired sign-in is told', async ({ page, league }) => {
  // Runs to its end before the walk goes on and throws if the script fails. `DATA_DIR` points it
  // at the data directory from the Playwright configuration.
  execFileSync(process.execPath, ['.cache/service/gallery-admin.js', league.email], {
    env: { ...process.env, DATA_DIR },
  });
  await openAlbum(page, league, 'First');
  await expect(page.getByLabel('Show').locator('option')).toHaveText(['All photos', 'My photos', 'Manage all']);
  page.on('dialog', question => question.accept());
  await page.route(/vq-gallery\/photos/, route => route.fulfill({ status: 401, json: {} }));
  // Playwright asks the route added last first, so the first removal gets a 500. This one is then
  // used up and the second removal falls through to the 401.
  await page.route(/vq-gallery\/photos/, route => route.fulfill({ status: 500, json: {} }), { times: 1 });
  await press(page, 'Delete');
  await expect(part(page, 'status')).toHaveText('Photo could not be removed. Try again.');
  await press(page, 'Delete');
  await expect(part(page, 'login-status')).toHaveText('Your photo session expired. Sign in again.');
  // The expired session is told at the sign-in, and the message from the failed attempt before it
  // must be gone. The photo stays listed, as nothing was removed.
  await expect(part(page, 'status')).toBeEmpty();
  await expect(captions(page)).toHaveText(['First']);
});

test('with the service down the page says so; it shows no picture from elsewhere', async ({ page, baseURL }) => {
  // Both thumbnails lie on the page's own address, so the foreign entry can be left out only on
  // account of its `imageUrl`.
  const photo = (id: string, imageUrl: string) => ({ id, caption: id, imageUrl, thumbnailUrl: `${baseURL}own.jpg` });
  const items = [photo('own', `${baseURL}own.jpg`), photo('foreign', 'https://elsewhere.example/a.jpg')];
  await page.route(LISTING, route => route.fulfill({ json: { items } }));
  // Added last and good for one request, so the listing fails first and the retry gets the items.
  await page.route(LISTING, route => route.abort(), { times: 1 });
  await page.goto('/gallery.html');
  await expect(part(page, 'status')).toHaveText('Gallery is unavailable. Please try again.');
  await press(page, 'Retry loading photos');
  await expect(captions(page)).toHaveText(['own']);
  await press(page, 'own');
  await expect(part(page, 'viewer-caption')).toHaveText('This photo could not load. Close it and try again.');
});

test('Back closes what lies over the photos before it leaves them', async ({ page, baseURL }) => {
  const address = `${baseURL}own.jpg`;
  const items = [{ id: 'own', caption: 'own', imageUrl: address, thumbnailUrl: address }];
  await page.route(LISTING, route => route.fulfill({ json: { items } }));
  // Visited first so that the history holds a page for the last step to return to.
  await page.goto('/');
  await page.goto('/gallery.html');
  // The viewer comes twice, to show that opening and closing the other layers leaves its handling
  // of Back intact.
  for (const [opener, layer] of [
    ['own', part(page, 'viewer')],
    ['Tags', page.locator('#gallery-tag-panel.is-open')],
    ['Upload photos', part(page, 'upload-view')],
    ['own', part(page, 'viewer')],
  ] as const) {
    await press(page, opener);
    await expect(layer).toBeVisible();
    await page.goBack();
    await expect(layer).toBeHidden();
    await expect(captions(page)).toBeVisible();
  }
  await page.getByRole('link', { name: 'Sign in' }).click();
  await expect(page.locator('#pa-dialog')).toBeVisible();
  await page.goBack();
  await expect(page.locator('#pa-dialog')).toBeHidden();
  // A page that was loaded anew has nothing open, and one closed by its button leaves nothing to go back through.
  await press(page, 'own');
  await page.reload();
  await press(page, 'own', 'Close');
  // Closing by the button goes back in the history, which finishes a little later, so the state is
  // polled. Were an entry left over, the next Back would stay on the gallery instead of reaching
  // Home.
  await expect.poll(() => page.evaluate('history.state')).toBeNull();
  await page.goBack();
  await expect(page).toHaveURL('/');
});

test('over plain HTTP from another device, neither photos nor uploads are offered', async ({ page }) => {
  // Browsers count localhost as secure even over http, so a network address is needed, answered
  // here from the built page. The `#upload` in the address asks for the upload view, which must
  // stay closed all the same.
  await page.route('http://192.168.1.9/**', route => route.fulfill({ path: 'dist/gallery.html' }));
  await page.goto('http://192.168.1.9/gallery.html#upload');
  await expect(part(page, 'status')).toHaveText('Photos need a secure (https) connection.');
  await expect(button(page, 'Upload photos')).toBeHidden();
  await expect(part(page, 'upload-view')).toBeHidden();
});

test('opened as a file, the tile asks the native screen or says what is missing', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('vq.device-role', 'local'));
  await page.goto(pathToFileURL(resolve('dist/index.html')).href);
  await press(page, 'Gallery');
  await expect(page.locator('#toast')).toHaveText('The gallery needs the league’s website.');
  // Stands in for the native side and keeps whatever it is called with in `given`, so the number
  // and order of the arguments are checked as well as their values.
  await page.evaluate('window.VqNative = { openGallery: (...given) => (window.given = given) }');
  await page.evaluate('window.VqLocalization = { preference: () => "system" }');
  await press(page, 'Gallery');
  expect(await page.evaluate('given')).toEqual(['system', 'system', false, '', '', 'home']);
});

test('the page and its editor are whole in both languages and themes', { tag: '@sizes' }, async ({ page, league }) => {
  // Fifteen characters repeated 19 times make 285, enough to push a layout that does not wrap out
  // of its box.
  await openAlbum(page, league, 'A long caption '.repeat(19));
  // Counts the boxes whose content is wider than they are. It runs in the page, and 0 means
  // nothing has to be scrolled sideways.
  const overflow = () =>
    [...document.querySelectorAll('main, dialog[open], dialog[open] form')].filter(
      box => box.scrollWidth > box.clientWidth,
    ).length;
  for (const [language, colorScheme, save] of [
    ['en', 'dark', 'Save'],
    ['zh', 'light', '保存'],
  ] as const) {
    await page.emulateMedia({ colorScheme });
    await page.evaluate(`VqI18n.setLanguage("${language}")`);
    await expect(page.locator('html')).toHaveAttribute('data-theme', colorScheme);
    await expectAccessible(page);
    await openPhoto(page, 'A long caption');
    // Found by its part and not by its label, because the label changes with the language.
    await part(page, 'viewer-edit').click();
    await expect(button(page, save)).toBeEnabled();
    await expect(button(page, save)).toBeInViewport({ ratio: 1 });
    expect(await page.evaluate(overflow)).toBe(0);
    await expectAccessible(page);
    // Nothing was edited, so going back closes the viewer without a question, and the next round
    // starts from the plain list.
    await page.evaluate('history.back()');
    await expect(part(page, 'viewer')).toBeHidden();
  }
});
