/** The parts of the live view, from one answer of the service. */
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import type { Id } from '../../data/records';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { card, listRow, rowList, table } from '../../page/kit';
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

const drawCard = (event: LiveEvent): Markup =>
  card(
    {
      title: `${say('Live draw')} · ${event.draw.revealed}/${event.draw.total}`,
      kind: isDrawing(event) ? 'is-drawing' : '',
    },
    html`
      <ol class="live-draw">${event.draw.order.map(id => html`<li>${nameIn(event, id)}</li>`)}</ol>
      ${isDrawing(event) && html`<p class="note">${say('Waiting for the host to reveal the next place.')}</p>`}`,
  );

function matchLine(event: LiveEvent, { round, a, b, winnerId, status }: Stage['matches'][number]): Markup {
  const outcome = winnerId ? html`${say('Winner')}: <strong>${nameIn(event, winnerId)}</strong>` : vq65Status(status);
  return html`
    <p class="live-match">
      ${Boolean(round) && html`<small>${say('Round')} ${round} · </small>`}${nameIn(event, a)} vs ${nameIn(event, b)}<small> · ${outcome}</small>
    </p>`;
}

function stageCard(event: LiveEvent, { number, name, groups, matches }: Stage): Markup {
  const members = (ids: Id[]) =>
    joined(
      ids.map(id => nameIn(event, id)),
      ' · ',
    );
  return card({ title: `${number}. ${name}` }, [
    groups.map(group => html`<p><strong>${group.name}</strong> · ${members(group.playerIds)}</p>`),
    matches.length
      ? rowList(matches.map(match => matchLine(event, match)))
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

export const vq65Summary = (event: LiveEvent): MarkupPart => [
  drawCard(event),
  event.stages.map(stage => stageCard(event, stage)),
  statsCard(event),
];

function mayPlay({ event, permissions, allowedPlayerIds }: LiveAnswer, match: VenueMatch): boolean {
  const { status, scoringOwnerDeviceId, participantIds = [], matchConfig } = match;
  const fixture = event.stages.flatMap(stage => stage.matches).find(({ id }) => id === matchConfig?.localMatchId);
  const allowed = !allowedPlayerIds || participantIds.some(id => allowedPlayerIds.includes(id));
  return status === 'ready' && !scoringOwnerDeviceId && allowed && Boolean(permissions?.canPlay && fixture?.canPlay);
}

const RETURNED = ['rejected', 'correcting', 'correction_pending'];

function playRow(answer: LiveAnswer, match: VenueMatch, deviceId: Id | undefined): Markup {
  const own = Boolean(deviceId) && match.scoringOwnerDeviceId === deviceId;
  const label = own && match.status === 'in_progress' ? say('RESUME') : mayPlay(answer, match) && say('PLAY HERE');
  const names = (match.participantIds ?? []).map(id => sharedNameIn(answer.event, id));
  return html`
    ${listRow({
      title: html`${joined(names, ' vs ')} <small><span class="visually-hidden">· </span>${vq65Status(match.status)}</small>`,
      trail: label && html`<button type="button" class="primary" data-live-play="${match.id}">${label}</button>`,
    })}
    ${own && RETURNED.includes(ownResultOf(match)?.approvalState ?? '') && vqBoardResultControls(match)}`;
}

export function vq65PlayList(answer: LiveAnswer, deviceId: Id | undefined): Markup {
  const open = (answer.matches ?? []).filter(({ status }) =>
    ['ready', 'in_progress', 'awaiting_approval'].includes(status),
  );
  return card(
    { title: say('Available matches'), kind: 'live-play' },
    open.length
      ? rowList(open.map(match => playRow(answer, match, deviceId)))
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
