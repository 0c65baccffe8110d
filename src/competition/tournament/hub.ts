/** The Tournament Hub: where a tournament is created or joined, and every one on this device is found. */
import { html, type Markup } from '../../core/markup';
import { ops } from '../../core/operations';
import { store } from '../../core/storage';
import { state } from '../../data/document';
import type { TournamentRecord } from '../../data/records';
import { venuePlaces } from '../../domain/nights/shared-night';
import { vq65Text } from '../../page/bilingual';
import { buttonRow, cardGrid, emptyPage, section } from '../../page/kit';
import { pageOf } from '../../page/page-head';
import { PICTURES } from '../../page/pictures/pictures';
import { activeCard, v47CompletedTournamentCard } from './cards';
import { JOINED_EVENT_KEY, livePlaces } from './live-places';

/**
 * Draws the hub, with its entrances for creating and joining and the tournaments stored on this
 * device. The stored ones are sorted by last change, split into finished and active, and the first
 * active one that is not cancelled counts as running. That one, the calls to the host and the
 * events from elsewhere together decide the order of the blocks and which of them gets the main
 * button.
 */
const TEXTS = {
  title: ['Tournaments', '锦标赛'],
  lede: ['Create an event or join one to play and follow the results.', '创建赛事，或加入赛事进行比赛并查看赛果。'],
  create: ['Create tournament', '创建锦标赛'],
  createNote: ['Host your own event', '主办自己的赛事'],
  join: ['Join tournament', '加入锦标赛'],
  joinNote: ['Scan QR or enter a code', '扫描二维码或输入代码'],
  hosted: ['Hosted tournaments', '主办赛事'],
  mine: ['My tournaments', '我的锦标赛'],
  resumeJoined: ['Resume joined event', '继续已加入赛事'],
  onDevice: ['On this device', '此设备上的赛事'],
  none: ['No active tournaments', '暂无进行中的锦标赛'],
  noneNote: [
    'Create a tournament above, or join an event with its QR code or quick code.',
    '使用上方按钮创建锦标赛，或通过二维码或快捷码加入赛事。',
  ],
  completed: ['Completed tournaments', '已完成的锦标赛'],
} satisfies Record<string, [english: string, chinese: string]>;

/**
 * The table is checked with "satisfies", which keeps its exact keys. A misspelt key or a missing
 * language is thus a type error.
 */
const text = (key: keyof typeof TEXTS) => vq65Text(...TEXTS[key]);

/**
 * A record with neither time gives an empty text, which compares lowest and so ends up last in the
 * list.
 */
const lastTouched = ({ updatedAt, createdAt }: TournamentRecord) => updatedAt || createdAt || '';

/**
 * These places have to match the list in the click handler, where an unknown one is treated as
 * joining.
 */
const liveButton = (place: 'hosted' | 'mine' | 'resumeJoined') =>
  html`<button type="button" data-live-tournaments="${place}">${text(place)}</button>`;

/**
 * The kind applies to creating alone; joining is not given one. The button to resume appears once
 * an event key is found in the storage of the device.
 */
const entrances = (kind: string): Markup => html`
  <div class="stack">
    ${cardGrid(
      [
        buttonRow({
          kind,
          marks: html`data-v47-new-tournament`,
          lead: PICTURES.bracket,
          title: text('create'),
          note: text('createNote'),
        }),
        buttonRow({
          marks: html`data-live-tournaments="join"`,
          lead: PICTURES.board,
          title: text('join'),
          note: text('joinNote'),
        }),
      ],
      'tournament-entrances',
    )}
    <div class="button-row tournament-accounts">
      ${liveButton('hosted')}
      ${liveButton('mine')}
      ${Boolean(store.getItem(JOINED_EVENT_KEY)) && liveButton('resumeJoined')}
    </div>
  </div>`;

export function renderTournaments(): Markup {
  // The sorted list is a copy, so the order in the state stays as it was. Comparing b with a puts
  // the latest first.
  const all = (state.tournaments ?? []).toSorted((a, b) => lastTouched(b).localeCompare(lastTouched(a)));
  const finished = all.filter(tournament => ops.v47TournamentComplete(tournament));
  // Whatever is not complete is active, so a cancelled tournament that does not count as complete
  // is listed here as well.
  const active = all.filter(tournament => !finished.includes(tournament));
  const calls = venuePlaces.hostCalls(true);
  // The list is already sorted, so this is the one touched last among those not cancelled.
  const running = active.find(({ status }) => status !== 'cancelled');
  // The running tournament leads the list in either case, but leaves the main button to the calls
  // when there are any.
  const onDevice = active.length
    ? cardGrid(active.map(one => activeCard(one, one === running, one === running && !calls)))
    : emptyPage(PICTURES.bracket, text('none'), text('noneNote'));
  // It is told whether the main place on the page is still free, which needs neither a running
  // tournament nor a call.
  const elsewhere = livePlaces.elsewhere(!running && !calls);
  // Three cases: something is running, there are just finished or cancelled ones, or the device
  // holds none and the empty notice may fill the page.
  const kind = running ? 'tournaments-running' : all.length ? '' : 'fills-page';
  // Events from elsewhere stand above the entrances while nothing runs here, and below them
  // otherwise. Creating is the main button when there is no running tournament, no call and
  // nothing elsewhere. The section for this device is left out if it would be empty while there is
  // something elsewhere.
  return pageOf(
    html`<div class="page-title"><div><h1>${text('title')}</h1><p class="lede">${text('lede')}</p></div></div>`,
    html`
      ${calls}
      ${!running && elsewhere}
      ${entrances(running || elsewhere || calls ? '' : 'primary')}
      ${running && elsewhere}
      ${(active.length > 0 || !elsewhere) && section({ title: text('onDevice'), kind }, onDevice)}
      ${finished.length > 0 && section({ title: text('completed') }, cardGrid(finished.map(v47CompletedTournamentCard)))}`,
  );
}
