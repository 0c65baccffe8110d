/*
 * Runs the real queue and publishing code against a stubbed service, session and drawing. Each
 * test chooses files, may change the mode, album or account, publishes, and then reads the row
 * states, the notice and the forms that were sent. Both service channels end in one send mock, so
 * a reply is scripted there whichever channel is used. The queue, page and workspace are shared
 * module state, so the order of choosing, changing and publishing is what is being tested.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { failure } from '../../src/identity/transport';
import { page, workspace } from '../state';
import { publishQueue } from './publishing';
import { adoptQueue, chooseFiles, invalidateQueuedForAccountChange, upload } from './queue';
import { uploadTags } from './tag-choices';

/**
 * Vitest moves vi.mock above the imports, so what the factories refer to has to be hoisted with
 * them.
 */
const { send, session } = vi.hoisted(() => ({
  send: vi.fn<(form: FormData) => Promise<object>>(),
  session: { signedIn: true },
}));

vi.mock('../draw');
vi.mock('../browse/loading', () => ({ loadPublic: async () => {}, loadMy: async () => {} }));
// The guest's and the account's channel take the form in different places; both hand it on to
// send.
vi.mock('../service', () => ({
  request: (_path: string, { body }: { body: FormData }) => send(body),
  manager: (_path: string, _method: string, body: FormData) => send(body),
}));
vi.mock('../../src/identity/session', () => ({
  VqWebsiteSession: {
    // Read at each call, so that a test can end and renew the sign-in by setting session.signedIn.
    isSignedIn: () => session.signedIn,
    info: () => (session.signedIn ? { userId: 'me', email: 'me@example.com' } : null),
  },
}));

/**
 * The fixed lastModified makes two files of the same name, size and type alike in everything,
 * which the duplicate test needs.
 */
const aFile = (name: string, size = 1, type = 'image/jpeg') =>
  new File([new Uint8Array(size)], name, { type, lastModified: 1 });

/**
 * One file for each letter: 'aba' chooses a, b and a again.
 */
const choose = (names: string) => chooseFiles([...names].map(name => aFile(name)));

const states = () => upload.uploadQueue.map(row => row.state).join(' ');

// Page and session are not reset here. Tests therefore raise accountEpoch from its present value,
// and one that signs out has to sign in again.
beforeEach(() => {
  Object.assign(upload, { uploadQueue: [], queueNotice: '', asAccount: true });
  workspace.destination = 'album';
  send.mockReset().mockResolvedValue({ photoId: 'photo' });
});

// 5,242,880 bytes is the largest size accepted and one more is refused. Refused rows cost no
// request, so send is called once.
it('a wrong, empty or oversized file is refused in its row, and the others go on', async () => {
  await chooseFiles([aFile('a', 5_242_881), aFile('b', 0), aFile('c', 1, 'image/gif'), aFile('d', 5_242_880)]);
  await publishQueue();
  expect([states(), send.mock.calls.length]).toEqual(['invalid invalid invalid success', 1]);
});

// The second a is dropped, leaving 2. Of the next 23 files 18 fit, which makes 20.
it('the queue takes a file once, and twenty in all', async () => {
  await choose('aba');
  expect([upload.uploadQueue.length, upload.queueNotice]).toEqual([2, 'duplicate']);
  await choose('cdefghijklmnopqrstuvwxy');
  expect([upload.uploadQueue.length, upload.queueNotice]).toEqual([20, 'queueLimit']);
});

// Only the first reply fails; any later one succeeds. A second row at 'success' thus means that
// the queue went on, and 'queued' that it stopped. 'unknown' marks a photo that may have arrived:
// with 429 and 'upload_conflict' the row is unknown although its message is still about the limit.
it.each([
  ['guest', 429, undefined, 'failed success', 'uploadLimit'],
  ['guest', 429, 'upload_conflict', 'unknown queued', 'uploadLimit'],
  ['guest', 409, 'upload_in_progress', 'failed queued', 'uploadPending'],
  ['guest', undefined, 'invalid_response', 'failed success', 'uploadRetry'],
  ['account', 409, 'upload_conflict', 'unknown queued', 'uploadConflict'],
  ['account', 500, 'upload_status_unknown', 'unknown queued', 'uploadUnknown'],
  ['account', undefined, undefined, 'failed queued', 'uploadRetry'],
  ['account', 500, 'photo_decode_failed', 'failed queued', 'uploadRetry'],
  ['account', 403, undefined, 'failed queued', 'uploadRetry'],
  ['account', 413, 'photo_too_large', 'failed success', 'photoInvalid'],
])('as %s, a first reply of %s %s leaves "%s"', async (mode, status, code, left, message) => {
  upload.asAccount = mode === 'account';
  send.mockRejectedValueOnce(failure('', code, status));
  await choose('ab');
  await publishQueue();
  expect([states(), upload.uploadQueue[0]!.error]).toEqual([left, message]);
  // Of these failures, only 403 puts a notice on the whole queue; the others stay with their row.
  expect(upload.queueNotice).toBe(status === 403 ? 'accountChanged' : '');
});

it('a retry sends what the first attempt sent', async () => {
  send.mockRejectedValueOnce(failure(''));
  await choose('a');
  upload.uploadQueue[0]!.captionDraft = ' Final ';
  uploadTags.selected = new Set(['year:2026']);
  await publishQueue();
  // The selection is cleared between the attempts, so the retry can match only if the row kept the
  // tags from its first sending.
  uploadTags.selected.clear();
  await publishQueue(true);
  // The first entry of each form is left out of the comparison.
  const [first, second] = send.mock.calls.map(([form]) => [...form].slice(1));
  expect(second).toEqual(first);
  expect(Object.fromEntries(first!)).toMatchObject({ caption: 'Final', tagKeys: '["year:2026"]', albumId: 'album' });
});

// With no album at the time of choosing, or chosen as a guest, a photo is not yet tied to a
// destination. It follows the mode and album in force when publishing starts, and a guest's form
// has no album at all.
it.each([
  ['without an album', { asAccount: true }, { asAccount: true }, 'album'],
  ['without an album', { asAccount: true }, { asAccount: false }, null],
  ['as a guest', { asAccount: false }, { asAccount: true }, 'album'],
])('what was chosen %s goes with its caption to where the page publishes now', async (_how, before, now, albumId) => {
  workspace.destination = '';
  Object.assign(upload, before);
  await choose('ab');
  upload.uploadQueue[0]!.captionDraft = 'Kept';
  Object.assign(upload, now);
  workspace.destination = 'album';
  send.mockRejectedValueOnce(failure('', 'photo_invalid', 422));
  await publishQueue();
  const [form] = send.mock.calls[0]!;
  expect([form.get('caption'), form.get('albumId'), states()]).toEqual(['Kept', albumId, 'failed success']);

  // What has been sent once is the same request wherever the page publishes later.
  upload.asAccount = !upload.asAccount;
  // The failed photo was first sent in the other mode, so the retry is held back and the count
  // stays at the two calls made before.
  await publishQueue(true);
  expect([upload.queueNotice, send.mock.calls.length]).toEqual(['accountChanged', 2]);
});

// Here an account and an album were already set when the photo was chosen, so a change of either
// holds it back. The row stays queued instead of failing.
it.each([
  ['mode', () => Object.assign(upload, { asAccount: false })],
  ['album', () => Object.assign(workspace, { destination: 'other' })],
])('nothing is sent after a change of %s', async (_what, change) => {
  await choose('a');
  change();
  await publishQueue();
  expect([states(), upload.queueNotice, send.mock.calls]).toEqual(['queued', 'accountChanged', []]);
});

it('photos chosen before and after a sign-in has run out are published together once it is renewed', async () => {
  await choose('a');
  session.signedIn = false;
  // Running out counts as a new epoch, and awaited names the user whose rows are to be kept.
  Object.assign(page, { accountEpoch: page.accountEpoch + 1, awaited: 'me' });
  await choose('b');
  await publishQueue();
  expect([states(), upload.queueNotice]).toEqual(['queued queued', 'expiredKept']);
  session.signedIn = true;
  Object.assign(page, { accountEpoch: page.accountEpoch + 1, awaited: '' });
  // Called once the renewed epoch is in place; after it, both photos go to the album, including
  // the one chosen while signed out.
  adoptQueue();
  await publishQueue();
  expect([states(), send.mock.calls.map(([form]) => form.get('albumId'))]).toEqual([
    'success success',
    ['album', 'album'],
  ]);
});

it('a change of account empties every row, and the reply on its way does not land', async () => {
  await choose('abc');
  upload.uploadQueue[2]!.captionDraft = 'Private';
  // The second reply changes the account itself before it answers, which places the change between
  // sending and receiving. So a has succeeded, b is unknown and c, never sent, becomes invalid.
  send.mockResolvedValueOnce({ photoId: 'first' }).mockImplementationOnce(async () => {
    page.accountEpoch += 1;
    invalidateQueuedForAccountChange();
    return { photoId: 'late' };
  });
  await publishQueue();
  expect([states(), upload.queueNotice]).toEqual(['success unknown invalid', 'uploadUnknown']);
  // Searches the whole queue as text, so a caption, address, album, file name or late photo id
  // left in any field would show up.
  expect(JSON.stringify(upload.uploadQueue)).not.toMatch(/Private|example\.com|album|late|"name":"/);
});
