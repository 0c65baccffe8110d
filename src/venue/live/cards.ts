/** The parts of the live view, from one answer of the service. */
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import type { Id } from '../../data/records';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { card, fold, listRow, rowList, table } from '../../page/kit';
import { ownResultOf } from '../local-records';
import { vqBoardResultControls } from '../results/board-controls';
import type { LiveAnswer, LiveEvent } from './answers';
import { say, vq65Status } from './texts';

type Stage = LiveEvent['stages'][number];

const joined = (parts: MarkupPart[], between: string): MarkupPart =>
  parts.map((part, place) => [place > 0 && between, part]);

function nameIn({ roster }: LiveEvent, localId: unknown): MarkupPart {
  const name = roster.find(({ id }) => id === localId)?.displayName;
  return name ? personName(name) : html`<span class="note">${say('To be decided')}</span>`;
}

const sharedNameIn = ({ roster }: LiveEvent, sharedId: unknown): Markup =>
  personName((Boolean(sharedId) && roster.find(entry => entry.organizationPlayerId === sharedId)?.displayName) || '—');

export const isDrawing = ({ draw }: LiveEvent): boolean => draw.revealed < draw.total;

export const liveHead = ({ name, status }: LiveEvent): Markup => html`
  <h2>${personName(name ?? '')}</h2>
  <p>${say('Standalone tournament')} · ${vq65Status(status ?? '')}</p>`;

/** Once all places are known, it is folded away. */
function drawCard(event: LiveEvent): Markup {
  const title = `${say('Live draw')} · ${event.draw.revealed}/${event.draw.total}`;
  const places = html`<ol class="live-draw">${event.draw.order.map(id => html`<li>${nameIn(event, id)}</li>`)}</ol>`;
  if (!isDrawing(event)) return fold(title, places);
  const note = html`<p class="note">${say('Waiting for the host to reveal the next place.')}</p>`;
  return card({ title, kind: 'is-drawing' }, [places, note]);
}

/** The venue knows of a match that is being played, before the host's next word. What it came to stands between the two. */
function matchLine(event: LiveEvent, open: VenueMatch[], match: Stage['matches'][number], first: boolean): Markup {
  const { id, round, a, b, winnerId } = match;
  const status = open.find(({ matchConfig }) => matchConfig?.localMatchId === id)?.status ?? match.status;
  const outcome = winnerId ? html`${say('Winner')}: <strong>${nameIn(event, winnerId)}</strong>` : vq65Status(status);
  const side = (player: unknown) =>
    html`<span class="live-side ${Boolean(player) && player === winnerId && 'winner'}">${nameIn(event, player)}</span>`;
  return html`
    <p class="live-match ${winnerId ? 'decided' : status}">
      ${Boolean(round) && html`<small class="live-round ${!first && 'visually-hidden'}">${say('Round')} ${round} <span class="visually-hidden">· </span></small>`}
      ${side(a)} <span class="live-versus ${!winnerId && 'visually-hidden'}">vs</span> ${side(b)}<small class="live-outcome ${winnerId && 'visually-hidden'}"><span class="visually-hidden"> · </span>${outcome}</small>
    </p>`;
}

function stageCard(event: LiveEvent, open: VenueMatch[], { number, name, groups, matches }: Stage): Markup {
  const members = (ids: Id[]) =>
    joined(
      ids.map(id => nameIn(event, id)),
      ' · ',
    );
  return card({ title: `${number}. ${name}` }, [
    groups.map(group => html`<p><strong>${group.name}</strong> · ${members(group.playerIds)}</p>`),
    matches.length
      ? html`<div class="live-rounds">${matches.map((match, place) => matchLine(event, open, match, match.round !== matches[place - 1]?.round))}</div>`
      : html`<p class="note">${say('Waiting for qualifiers.')}</p>`,
  ]);
}

const statsCard = (event: LiveEvent): Markup =>
  card(
    {
      title: say('Tournament stats'),
      kind: 'live-stats',
      note: say('Wins count approved matches only. Averages include provisional live X01 scores; byes do not count.'),
    },
    event.stats.length > 0 &&
      table({
        label: say('Tournament stats'),
        head: [say('Player'), say('Played'), say('Wins'), say('Losses'), say('Average'), '180', say('Checkout')],
        rows: event.stats.map(({ id, played, wins, losses, average, scores180, highestCheckout }) => [
          nameIn(event, id),
          played,
          wins,
          losses,
          average?.toFixed(2) ?? '—',
          scores180,
          highestCheckout || '—',
        ]),
      }),
  );

export function vq65Summary(event: LiveEvent, open: VenueMatch[] = []): MarkupPart {
  const rest = [event.stages.map(stage => stageCard(event, open, stage)), statsCard(event)];
  return isDrawing(event) ? [drawCard(event), rest] : [rest, drawCard(event)];
}

function mayPlay({ event, permissions, allowedPlayerIds }: LiveAnswer, match: VenueMatch): boolean {
  const { status, scoringOwnerDeviceId, participantIds = [], matchConfig } = match;
  const fixture = event.stages.flatMap(stage => stage.matches).find(({ id }) => id === matchConfig?.localMatchId);
  const allowed = !allowedPlayerIds || participantIds.some(id => allowedPlayerIds.includes(id));
  return status === 'ready' && !scoringOwnerDeviceId && allowed && Boolean(permissions?.canPlay && fixture?.canPlay);
}

const RETURNED = ['rejected', 'correcting', 'correction_pending'];

function playRow(answer: LiveAnswer, match: VenueMatch, deviceId: Id | undefined, main: boolean): Markup {
  const own = Boolean(deviceId) && match.scoringOwnerDeviceId === deviceId;
  const label = own && match.status === 'in_progress' ? say('RESUME') : mayPlay(answer, match) && say('PLAY HERE');
  const names = (match.participantIds ?? []).map(id => sharedNameIn(answer.event, id));
  return html`
    ${listRow({
      kind: `is-${match.status}`,
      title: html`${joined(names, ' vs ')} <small><span class="visually-hidden">· </span>${vq65Status(match.status)}</small>`,
      trail:
        label &&
        html`<button type="button" class="${main && 'primary'}" data-live-play="${match.id}">${label}</button>`,
    })}
    ${own && RETURNED.includes(ownResultOf(match)?.approvalState ?? '') && vqBoardResultControls(match)}`;
}

/** What can be watched now comes first. */
const STANDING = ['in_progress', 'ready', 'awaiting_approval'];

export function vq65PlayList(answer: LiveAnswer, deviceId: Id | undefined): Markup {
  const open = STANDING.flatMap(standing => (answer.matches ?? []).filter(({ status }) => status === standing));
  const next = open.find(match => mayPlay(answer, match) || match.scoringOwnerDeviceId === deviceId);
  return card(
    { title: say('Available matches'), kind: 'live-play' },
    open.length
      ? rowList(open.map(match => playRow(answer, match, deviceId, match === next)))
      : html`<p class="note">${say('Waiting for the host to publish an unlocked match.')}</p>`,
  );
}

/** What waits for the host. */
export function hostTasks({ event, submissions = [] }: LiveAnswer): MarkupPart {
  const reviews = submissions
    .filter(({ approvalState }) => approvalState === 'awaiting_approval')
    .map(({ id, winnerOrganizationPlayerId }) =>
      listRow({
        title: html`${sharedNameIn(event, winnerOrganizationPlayerId)} · ${say('Winner')}`,
        trail: html`
          <button type="button" class="primary" data-live-review="${id}">${say('Approve')}</button>
          <button type="button" data-live-review="${id}">${say('Return for correction')}</button>`,
      }),
    );
  return [
    reviews.length > 0 && card({ title: say('Review results') }, rowList(reviews)),
    isDrawing(event) &&
      html`<button type="button" class="primary" id="live-reveal">${say('REVEAL NEXT PLACE')}</button>`,
  ];
}

export const cancelButton = ({ event }: LiveAnswer): MarkupPart =>
  event.status === 'open' &&
  html`<button type="button" class="danger" id="live-cancel">${say('Cancel tournament')}</button>`;
