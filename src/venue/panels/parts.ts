/** What the cards of every kind of device are made of. */

import { groupBadge } from '../../competition/night/standings/group-tables';
import { flag, html, type Markup, type MarkupPart, nameMark, personName } from '../../core/markup';
import type { Id } from '../../data/records';
import { deviceOnline } from '../../device/connectivity';
import { isOver, type Played, vq27Unconfirmed } from '../../domain/match/result/shared';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { opponentsOf } from '../../domain/sides/sides';
import { hfWinnerName } from '../../match-end/body';
import { badge, card, emptyPage, fold, listRow, longestWord, nextStep } from '../../page/kit';
import { PICTURES } from '../../page/pictures/pictures';
import { sync } from '../client';
import { m22CurrentEventKey } from '../events';
import { opposingNames, vqReceiptLabel } from '../labels';
import { isGolfMatch, ownResultOf, vq114ScoredMatch } from '../local-records';
import { m22DeviceAssignment, m22Remote, matchesOfEvent, type VenueView } from '../record';
import { vqBoardResultControls } from '../results/board-controls';

export const PANEL = 'm22-venue-panel';

export const statusLine = (text: MarkupPart, kind = ''): Markup =>
  html`<p class="notice ${kind}" role="status">${text}</p>`;

/** All that a scoring device has to say while it has nothing to play. */
export const waiting = (text: string, more?: string): Markup =>
  html`<div role="status">${emptyPage(PICTURES.clock, text, more)}</div>`;

export const syncButton = (label: string): Markup => html`<button type="button" data-m34-sync>${label}</button>`;

/** It stays open when its card is drawn anew. */
export const panelFold = (name: string, title: MarkupPart, content: MarkupPart, open = false): Markup =>
  fold(title, html`<div class="stack">${content}</div>`, html`data-fold="${name}"${flag('open', open)}`);

const LONG = 16;

/** How a name is laid out: a long one in two lines, if it can be parted. */
function layoutOf(name: string): { lines: number; letters: number } {
  const breaks = name.length > LONG ? [...name.matchAll(/ |-/g)] : [];
  const widths = breaks.map(({ index, 0: sign }) =>
    Math.max(name.trimEnd().length - index - 1, index + sign.trim().length),
  );
  return { lines: widths.length ? 2 : 1, letters: Math.min(name.length, ...widths) };
}

/** "Ann vs Ben" in a row: a line ends between two names, and the longest has one to itself. */
export function opponents(title: string): Markup {
  const names = title.split(' vs ');
  const letters = Math.max(...names.map(name => name.length));
  return html`<span class="opponents" style="--letters:${letters}"${nameMark(title)}>${names.map((name, place) => html`${place > 0 && ' vs '}<span>${name}</span>`)}</span>`;
}

/** A match that is over: who won comes first. `action` is what a tap on the row does. */
export const resultRow = (match: Played, action: Markup, kind = ''): Markup =>
  listRow({
    kind: `is-one-button ${kind}`,
    title: html`${hfWinnerName(match)} won`,
    note: html`${personName(opponentsOf(match))} ${'vq46Final' in match && groupBadge(match)}`,
    trail: action,
  });

/** Who plays next, and what has to be tapped for it. */
export const nextMatchStep = (title: string, note: MarkupPart, action: MarkupPart): Markup =>
  nextStep({
    title: opponents(title),
    letters: title.length,
    note,
    action,
    marks: html`style="--word:${longestWord(title)}"`,
  });

/** On the wall beside the oche: a name a line, as large as the longest allows. */
export function onBoard(match: VenueMatch, note: MarkupPart, action: MarkupPart): Markup {
  const sides = opposingNames(match);
  const names = sides.flat();
  const layouts = names.map(layoutOf);
  const lines = layouts.reduce((sum, layout) => sum + layout.lines, 0);
  return nextStep({
    kind: 'on-board',
    title: sides.map((side, place) => html`${place > 0 && html`<small> vs </small>`}${personName(side.join(' & '))}`),
    letters: Math.max(...layouts.map(({ letters }) => letters)),
    note,
    action,
    marks: html`style="--lines:${lines};--word:${longestWord(...names)}"`,
  });
}

/** The final of two groups is announced as one. */
export const finalBadge = ({ matchConfig }: VenueMatch): MarkupPart =>
  Boolean(matchConfig?.template?.vq46Final) && groupBadge({ vq46Final: true });

/** The match that this device plays, or has played, with what is to be done about it. */
export const matchInHand = (match: VenueMatch, line: MarkupPart): Markup =>
  onBoard(
    match,
    html`${badge(vqReceiptLabel(match.status), 'accent')} ${finalBadge(match)} <span>${line}</span>`,
    vqBoardResultControls(match),
  );

/** This device has played the match to its end, and its scorer has confirmed the result. */
export function isHandedOver(match: VenueMatch): boolean {
  const record = vq114ScoredMatch(match);
  return record !== null && isOver(record) && !vq27Unconfirmed(record, isGolfMatch(match));
}

/** The result goes nowhere until its scorer has done something about it. */
export function needsAttention(match: VenueMatch): boolean {
  const { retryPaused, approvalState } = ownResultOf(match) ?? {};
  return Boolean(retryPaused) || approvalState === 'rejected' || approvalState === 'correcting';
}

/** The score has arrived, but its attempt was over: nobody has to wait for it. */
export const isEvidence = (match: VenueMatch) => ownResultOf(match)?.approvalState === 'reconciled';

function syncNoticeText(matches: VenueMatch[]): string {
  const open = matches.filter(({ status }) => status !== 'completed' && status !== 'cancelled');
  const sending = open.filter(
    match => match.status !== 'awaiting_approval' && isHandedOver(match) && !isEvidence(match),
  );
  if (sending.some(needsAttention)) return 'A saved result needs attention. Review it before replaying those players.';
  if (open.some(match => match.status === 'awaiting_approval')) {
    return 'Results awaiting host approval. Wait before replaying those players.';
  }
  if (!sending.length) return '';
  return (sync()?.networkOnline?.() ?? deviceOnline())
    ? 'Results syncing—wait before replaying those players. You can keep viewing the night.'
    : 'Results saved here—waiting for a connection. Wait before replaying those players.';
}

/** Those of the event that is shown; at a board, of its nights, and what is played there. */
function matchesShown(view: VenueView): VenueMatch[] {
  const boardId = m22DeviceAssignment()?.boardId;
  if (!boardId) return matchesOfEvent(view, m22CurrentEventKey());
  const nights = (view.nightDevices ?? []).filter(row => row.boardId === boardId).map(row => row.leagueNightId);
  return view.matches.filter(match => match.boardId === boardId || nights.includes(match.leagueNightId ?? ''));
}

/** Of one shared night, or of what the card is about. */
export function vq113NightSyncNotice(view: VenueView, nightId?: Id | null): Markup {
  const text = syncNoticeText(
    nightId ? view.matches.filter(match => match.leagueNightId === nightId) : matchesShown(view),
  );
  return html`${text && statusLine(text, 'warning venue-sync-note')}`;
}

interface Head {
  title: MarkupPart;
  eyebrow?: MarkupPart;
  note?: MarkupPart;
  aside?: MarkupPart;
  /** For a card with little on it, which then fills its page. */
  picture?: MarkupPart;
  kind?: string;
}

/** One section, whose markup is the same as long as nothing has changed. */
export const devicePanel = (name: string, head: Head, content: MarkupPart): Markup =>
  card(
    {
      ...head,
      kind: [PANEL, head.picture && 'fills-page', head.kind].filter(Boolean).join(' '),
      marks: html`data-m22-panel="${name}"`,
      above: [vq113NightSyncNotice(m22Remote()), head.picture],
    },
    content,
  );
