/** What the host's dialog of a shared night shows: the service's view of it, beside this device's stages and standings. */

import { namesOf } from '../../competition/night/labels';
import { vq116NightControls } from '../../competition/night/night-controls';
import { liveStandings } from '../../competition/night/standings/standings';
import { fmtDate } from '../../core/clock';
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { inCurrentLanguage } from '../../core/neighbours';
import type { Id, NightRecord } from '../../data/records';
import type { StandingsRow } from '../../domain/nights/records';
import { isUnplayedOrRunning, type VenueMatch } from '../../domain/nights/shared-night';
import { ensureStagePlans, stageMatches } from '../../domain/nights/stages/plans';
import { nightById } from '../../domain/open-play';
import { cardGrid, field, listRow, type Option, options, rowList, section, tickBox } from '../../page/kit';
import type { Assignment, PhoneSession, RemoteNight } from '../../sync/backend/answers';
import type { SharedRecoveryView } from '../../sync/venue/recovery';
import { sync } from '../client';
import {
  deviceOf,
  isDefaultLabel,
  m22BoardLabel,
  m22MatchPlayersLabel,
  ownerLabel,
  vq22DeviceSeen,
  vqReceiptLabel,
} from '../labels';
import { acceptedRow } from '../panels/lists';
import { panelFold } from '../panels/parts';
import { isFree, m22Terminal } from '../record';
import {
  joinedPhones,
  matchesOfNight,
  olderNightsLine,
  vq20Open,
  vq20Overdue,
  vq20Sorted,
  vq22NightProtected,
} from './overdue';
import { countsLine, editStagesButton, stageSummary, standingsSection } from './stage-cards';

/**
 * What manageBody draws from, and nothing else of the dialog. The dialog in manage.ts extends it
 * and changes it in place between two drawings, so a drawing here should read these fields and
 * leave them as they are.
 */
export interface Managing {
  view: SharedRecoveryView;
  selected: Id | null;
  showClosed: boolean;
  /** How the last closing of overdue nights went. */
  bulkSummary: string;
  /** The service has confirmed it since the last failure. */
  fresh: boolean;
}

/**
 * Closed nights are left out unless they are asked for. The dialog also takes its selection from
 * this list, so a night that drops out of it cannot stay selected.
 */
export const listedNights = ({ view, showClosed }: Managing): RemoteNight[] =>
  vq20Sorted(view.nights.filter(night => showClosed || vq20Open(night)));

/**
 * Looks through the whole view and not just the listed nights, so the tick box for closed nights
 * does not change the number.
 */
export const overdueNights = ({ view }: Managing): RemoteNight[] =>
  view.nights.filter(night => vq20Overdue(night, view));

export const titleOf = ({ name, leagueDate }: RemoteNight): string => name || leagueDate;

export const unfinishedMatches = (view: SharedRecoveryView, { id }: RemoteNight): VenueMatch[] =>
  matchesOfNight(view, id).filter(match => !m22Terminal(match.status));

/**
 * The sync entries are keyed by the local night's id and carry the shared id as canonicalId. An
 * entry whose night is no longer on this device is passed over, so that it cannot hide a later
 * entry whose night is still here.
 */
function localNightOf(sharedId: Id): NightRecord | undefined {
  const entries = Object.entries(sync()?.nightSyncEntries?.() ?? {});
  return nightById(entries.find(([id, entry]) => entry.canonicalId === sharedId && nightById(id))?.[0]);
}

/**
 * The date of the night comes first, then the one in the match's own configuration. An empty date
 * counts as none, so a golf match without either begins 'Other event · golf'.
 */
export function matchLabel(view: SharedRecoveryView, match: VenueMatch): string {
  const date = view.nights.find(night => night.id === match.leagueNightId)?.leagueDate || match.matchConfig?.date;
  return `${date || 'Other event'} · ${match.gameType} · ${m22MatchPlayersLabel(match)}`;
}

/**
 * The device that scores the match is named before the board it is assigned to; 'Available' means
 * that neither is known.
 */
export const holderOf = (view: SharedRecoveryView, match: VenueMatch): string =>
  ownerLabel(view, match) || (match.boardId ? m22BoardLabel(match.boardId) : 'Available');

/**
 * The control is the name of the attribute by which a click handler finds the button, and the
 * value is what that handler receives. Buttons made here are disabled while the dialog is locked,
 * because they lack the mark that freeButton sets.
 */
const button = (label: string, control: string, value = '', kind = ''): Markup =>
  html`<button type="button" class="${kind}" ${control}="${value}">${label}</button>`;

/** Changes nothing that is shared, so it needs no fresh view. */
const freeButton = (label: string, control: string, value = '', kind = ''): Markup =>
  html`<button type="button" class="${kind}" ${control}="${value}" data-always-usable>${label}</button>`;

const noneLine = (text: string) => html`<p class="note">${text}</p>`;

function matchCard(view: SharedRecoveryView, match: VenueMatch, isHost: boolean): Markup {
  const { id, status, scoringOwnerDeviceId: owner } = match;
  const [open, running] = [isUnplayedOrRunning(match), status === 'in_progress'];
  // There must be something to release, a board or a scoring device. A host may release either;
  // another device may release only what it scores itself. An open match with no board and no
  // owner therefore has no such button, even for the host.
  const mayRelease = open && (match.boardId || owner) && (isHost || owner === view.currentDeviceId);
  return listRow({
    title: matchLabel(view, match),
    note: `${holderOf(view, match)} · ${vqReceiptLabel(status)}`,
    trail: [
      isHost && open && button('Finish match manually', 'data-vq27-finalize', id),
      isHost && status === 'completed' && button('Correct result', 'data-vq27-amend', id),
      status === 'awaiting_approval' && button('Review result', 'data-manage-review', id, 'primary'),
      running && button('Resume', 'data-manage-resume', id),
      mayRelease && button('Release match', 'data-manage-release', id, running ? 'danger' : ''),
    ],
  });
}

function phoneRow(view: SharedRecoveryView, night: RemoteNight, { deviceId }: PhoneSession): Markup {
  const device = deviceOf(view, deviceId);
  // Only the first unfinished match that this phone scores is named; a phone that scores none is
  // listed with just when it was seen.
  const match = unfinishedMatches(view, night).find(one => one.scoringOwnerDeviceId === deviceId);
  const given = device?.deviceLabel;
  const label = given && !isDefaultLabel(given) ? given : 'Scoring device';
  return listRow({
    title: personName(label),
    note: html`<span>${vq22DeviceSeen(device)}</span>${match && [' · ', personName(m22MatchPlayersLabel(match))]}`,
    trail: button('Remove', 'data-manage-remove-phone', deviceId),
  });
}

/**
 * An assignment belongs to a device and a board, not to a night, so the same pairings are listed
 * whichever night is selected.
 */
function pairingRow(view: SharedRecoveryView, { deviceId, boardId }: Assignment): Markup {
  const device = deviceOf(view, deviceId);
  return listRow({
    title: device?.deviceLabel ? personName(device.deviceLabel) : 'Tablet',
    note: `${view.boards.find(board => board.id === boardId)?.label || 'Board'} · ${vq22DeviceSeen(device)}`,
    trail: button('Disconnect legacy pairing', 'data-manage-unpair', deviceId),
  });
}

function stages(local: NightRecord | undefined): MarkupPart {
  if (!local) return noneLine('Stage details will appear after this League Night is available on this device.');
  const cards = ensureStagePlans(local).map(plan => {
    // Cancelled matches are counted from this device's own record of the night and not from the
    // service's view.
    const cancelled = stageMatches(local, plan).filter(match => match.status === 'cancelled').length;
    return stageSummary(local, plan, null, cancelled);
  });
  return [cards, vq116NightControls(local)];
}

function inFigures(local: NightRecord | undefined, rows: StandingsRow[], phones: number, counts: string): Markup {
  const tile = (title: string, line: string, more?: string) => html`
    <div class="notice">
      <h4>${title}</h4>
      <p>${line}</p>
      ${more && html`<p class="note" data-vq-no-translate>${more}</p>`}
    </div>`;
  // Adds up the wins of the standings rows: rows with 3, 2 and 1 give 6. Without a local night
  // there are no rows, and the tile shows 0.
  const wins = rows.reduce((sum, row) => sum + row.totalMatchWins, 0);
  return cardGrid(
    [
      tile('Players', `${local?.participantIds?.length ?? 0} in this night`, namesOf(local?.participantIds)),
      tile('Scoring devices', `${phones} joined`),
      tile('Matches', counts),
      tile('Stats', `${wins} recorded match wins`),
    ],
    'venue-figures',
  );
}

function nightChooser(managing: Managing): MarkupPart {
  const { view, selected, showClosed, bulkSummary } = managing;
  const choice = (night: RemoteNight): Option => [
    night.id,
    `${titleOf(night)} · ${inCurrentLanguage(vq20Overdue(night, view) ? `Overdue · ${night.status}` : night.status)}`,
  ];
  const nights = listedNights(managing).map(choice);
  // Counted over the whole view, so the offer to close overdue nights does not depend on what the
  // select lists.
  const overdue = overdueNights(managing).length;
  return [
    nights.length > 0 &&
      field('League night', html`<select id="manage-night">${options(nights, selected, { names: true })}</select>`),
    tickBox('Show closed nights', showClosed, html`id="manage-show-closed"`),
    overdue > 0 && [
      html`<p class="notice warning">${olderNightsLine(overdue)}.</p>`,
      button('Close eligible overdue nights', 'data-manage-close-overdue'),
    ],
    bulkSummary && html`<p class="notice" role="status">${bulkSummary}</p>`,
  ];
}

/** By who won. The same two may have met in several stages. */
function corrections(view: SharedRecoveryView, matches: VenueMatch[]): MarkupPart {
  // A match without a stage number, or with 0, is put under stage 1.
  const stageOf = ({ stageNumber }: VenueMatch) => stageNumber || 1;
  // Compared as numbers, since the default sort compares text and would put stage 10 before stage
  // 2.
  const stages = [...new Set(matches.map(stageOf))].sort((one, other) => one - other);
  return stages.map(stage => {
    // Never empty, because the stage numbers were collected from these same matches; the heading
    // below relies on that when it reads the first one. It shows that match's game type for the
    // whole stage.
    const played = matches.filter(match => stageOf(match) === stage);
    return html`
      <h4>Stage ${stage} · ${played[0]!.gameType}</h4>
      ${rowList(played.map(match => acceptedRow(match) ?? matchCard(view, match, true)))}`;
  });
}

/** What a host needs every week comes first, and last what destroys something. */
function recovery(managing: Managing, night: RemoteNight, local: NightRecord | undefined): Markup {
  const { view } = managing;
  const cards = (matches: VenueMatch[]) => rowList(matches.map(match => matchCard(view, match, true)));
  // A match that waits for a device which never comes is stuck as well.
  const problems = unfinishedMatches(view, night).filter(match => !isFree(match));
  // Kept apart from the problems above: these are finished, and their cards offer a correction of
  // the result.
  const completed = matchesOfNight(view, night.id).filter(match => match.status === 'completed');
  const pairings = view.assignments.filter(one => one.mode === 'board').map(one => pairingRow(view, one));
  // The sync button is a free one because a failed change locks the plain buttons, and a
  // successful sync is what unlocks them. Closing is offered only for an open night that is not
  // protected, and deleting only where this device has a record, since that button carries the
  // local id and not the shared one.
  return html`
    ${problems.length > 0 && html`<h3>Matches needing attention</h3>${cards(problems)}`}
    <h3>Completed matches · corrections</h3>
    ${completed.length ? corrections(view, completed) : noneLine('No completed matches.')}
    ${freeButton('Sync latest state', 'data-manage-sync')}
    ${nightChooser(managing)}
    <h3>Legacy board connections</h3>
    ${noneLine('Compatibility only. Normal League Night play does not require a physical-board assignment.')}
    ${pairings.length ? rowList(pairings) : noneLine('No legacy board pairings.')}
    ${vq20Open(night) && !vq22NightProtected(night, view) && button('Close night', 'data-manage-close')}
    <hr>
    <h3>Permanent night removal</h3>
    ${button('Reset all matches and stats', 'data-manage-reset', '', 'danger')}
    ${local && button('Delete League Night', 'data-remove-night', local.id, 'danger')}`;
}

/**
 * Both uses share the fold's key 'recovery', with a night selected or without one.
 */
const advanced = (content: MarkupPart) => panelFold('recovery', 'Advanced / recovery', content);

/**
 * Puts the service's view and this device's record side by side. Matches, phones and counts come
 * from the view; stages, standings and players come from the local night, which may be absent. The
 * caller settles the selection beforehand, so a missing night here means that none is listed.
 */
export function manageBody(managing: Managing): Markup {
  const { view, selected } = managing;
  const night = view.nights.find(({ id }) => id === selected);
  // A device registered as a board or acting as a match phone is no host. Otherwise canManage must
  // be false to take the role away; an absent value, or no night at all, leaves it in place.
  const isHost = !view.registeredBoard && !sync()?.isMatchPhone?.() && night?.canManage !== false;
  if (!night) {
    // The chooser is still needed without a night: its tick box brings back the closed ones. That
    // there are no open nights is said only of a fresh view, as a saved one may be behind the
    // service.
    const others = [freeButton('Sync latest state', 'data-manage-sync'), nightChooser(managing)];
    return html`${managing.fresh && noneLine('No open league nights.')}${isHost && advanced(others)}`;
  }
  const local = localNightOf(night.id);
  const rows = local ? liveStandings(local) : [];
  const counts = countsLine(matchesOfNight(view, night.id), ['ready', 'in_progress']);
  const phones = joinedPhones(view, night.id).map(phone => phoneRow(view, night, phone));
  // Tests the beginning of the status, so 'complete' and 'completed' both hide the button.
  const mayClear = isHost && !night.status.startsWith('complete');
  return html`
    <div class="notice">
      <strong>${night.name ? personName(night.name) : night.leagueDate || 'League Night'}</strong>
      <p>${fmtDate(night.leagueDate)} · ${counts}</p>
    </div>
    <div class="button-row">
      ${freeButton('ADD SCORING DEVICE', 'data-share-night', night.id, 'primary')}
      ${freeButton('PLAYERS / ROSTER', 'data-vq22-signups')}
    </div>
    ${section({ eyebrow: 'League Night', title: 'Stages', aside: local && editStagesButton(local) }, stages(local))}
    ${standingsSection(rows)}
    ${inFigures(local, rows, phones.length, counts)}
    ${phones.length > 0 && section({ title: 'Devices joined tonight' }, rowList(phones))}
    ${isHost && advanced(recovery(managing, night, local))}
    ${mayClear && button('CLEAR THIS NIGHT', 'data-manage-clear', '', 'danger')}`;
}
