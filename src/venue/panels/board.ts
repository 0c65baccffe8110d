/** The card of a device that only scores: a board's tablet, or one of the kinds of phone. */
import { onClick } from '../../core/controls';
import { html, type Markup, personName } from '../../core/markup';
import { neighbour } from '../../core/neighbours';
import { isUnplayedOrRunning, type VenueMatch } from '../../domain/nights/shared-night';
import { vq65Text } from '../../page/bilingual';
import { PICTURES } from '../../page/pictures/pictures';
import { sync } from '../client';
import { ownResultOf } from '../local-records';
import { m22Board, m22BoardMatch, m22DeviceAssignment, m22Remote } from '../record';
import { vq38BoardRoundList } from './lists';
import { devicePanel, isHandedOver, matchInHand, panelFold, syncButton, waiting } from './parts';
import { vq26PhonePanel, vq27NightPhonePanel, vq37PickupPanel } from './phones';

function tournamentScorerPanel(): Markup {
  return devicePanel(
    'event',
    { title: vq65Text('Tournament scoring device', '锦标赛计分设备'), picture: PICTURES.bracket },
    html`
      <div class="button-row">
        <button type="button" class="primary" data-view-live-tournament>${vq65Text('VIEW TOURNAMENT', '查看锦标赛')}</button>
        <button type="button" data-vq26-own-app>${vq65Text('Return to my app', '返回我的应用')}</button>
      </div>`,
  );
}

/**
 * A handed over result counts as on its way while its approval state is still pending submission
 * and its retries are not paused. With no result of its own on this device the defaults apply, so
 * such a match counts as on its way, too.
 */
function isOnItsWay(match: VenueMatch): boolean {
  const { approvalState = 'pending_submission', retryPaused } = ownResultOf(match) ?? {};
  return isHandedOver(match) && approvalState === 'pending_submission' && !retryPaused;
}

const onItsWay = html`
  <div class="notice good">
    <strong>Result saved.</strong>
    <p>Sending it to the host. You can choose the next available match below as soon as the round is ready.</p>
  </div>
  <div class="button-row">${syncButton('SYNC & REFRESH')}</div>`;

/**
 * Cancelling is folded away under the match and offered only while the match is unplayed or
 * running. The refresh button stays in every state.
 */
function liveMatch(match: VenueMatch): Markup {
  const cancel = html`<button type="button" class="danger" data-vq38-cancel="${match.id}">Cancel this match</button>`;
  return html`
    ${matchInHand(match, match.gameType)}
    <div class="venue-aside">
      ${isUnplayedOrRunning(match) && panelFold('match-options', 'Match options', cancel)}
      ${syncButton('REFRESH MATCHES')}
    </div>`;
}

function tabletPanel(): Markup {
  const boardId = m22DeviceAssignment()?.boardId;
  // The client may be absent, or lack this call. `connection` is then undefined, and the texts
  // below fall back to their own words.
  const connection = sync()?.boardConnectionInfo?.();
  // The board's label in the shared record comes before the name the connection gives. With
  // neither, the title is the plain 'Board tablet'.
  const name = m22Board(boardId)?.label || connection?.name;
  const match = boardId ? m22BoardMatch(boardId) : null;
  // `main` makes the connection button the primary one. That is used where it is the only thing
  // left to do, and not beside a list of matches.
  const ways = (main: boolean) =>
    html`<button type="button" class="${main && 'primary'}" data-vq22-board-connection>Connection</button>`;
  const title = name ? personName(name) : 'Board tablet';
  // Nothing can be begun here any more. What is being played goes on.
  if (connection && sync()?.boardConnectionEnded?.() && !match) {
    return devicePanel('board', { title, note: connection.status, picture: PICTURES.code }, ways(true));
  }
  const head = {
    eyebrow: 'Scoring tablet',
    title,
    note: html`<span role="status" data-vq35-connection>${connection?.status || 'Connecting…'}</span>`,
    aside: ways(false),
  };
  // Without a board id there is nothing to list, so the tablet offers a retry. With one, its match
  // stands above the round and is also passed to the list, which leaves it out of its rows and
  // blocks the start of another.
  return devicePanel(
    'board',
    head,
    boardId
      ? [match && (isOnItsWay(match) ? onItsWay : liveMatch(match)), vq38BoardRoundList(m22Remote(), match)]
      : html`
          ${waiting('Connecting this tablet to the host…')}
          <div class="button-row">${syncButton('Retry')}</div>`,
  );
}

/**
 * The kinds of device are asked in turn, and the first yes decides. The tablet is what remains,
 * also when there is no client: each optional call then gives undefined.
 */
export function m22BoardPanel(): Markup {
  const client = sync();
  if (client?.isPickupDevice?.()) return vq37PickupPanel();
  if (client?.isEventPlayer?.()) return tournamentScorerPanel();
  if (client?.isNightPhone?.()) return vq27NightPhonePanel();
  return client?.isMatchPhone?.() ? vq26PhonePanel() : tabletPanel();
}

onClick('data-vq22-board-connection', () => sync()?.openBoardConnection?.());
onClick('data-view-live-tournament', () => neighbour('VqEventTournament')?.resume?.());
