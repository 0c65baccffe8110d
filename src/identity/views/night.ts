/** One night of a player's league: its statistics, and entering it as a scoring device. */
import { html, type Markup, personName } from '../../core/markup';
import { inCurrentLanguage } from '../../core/neighbours';
import { path } from '../../core/paths';
import { askToConfirm } from '../../page/ask';
import { ask, configuration, hostAccount, isBlocked } from '../account';
import { close, guarded, sameDialogAndAccount, say, show, transition } from '../dialog';
import { button, buttonBar, entered, form, input, joined, lines, note, submit } from '../form';
import { VqWebsiteSession } from '../session';
import type { WayBack } from './visit';

/**
 * `name` may be missing or empty; the titles then use `leagueDate`.
 */
export interface ListedNight {
  id: string;
  organizationId: string;
  name?: string;
  leagueDate: string;
  status: string;
}

interface Standing {
  displayName: string;
  wins?: number;
  losses?: number;
  seasonPoints?: number;
}

interface Fixture {
  gameType: string;
  /** Those who play together have one name. */
  players?: { name: string }[];
}

interface Upcoming extends Fixture {
  stageNumber?: number;
}

/**
 * The result can come in two forms. `winnerId` takes precedence over `winnerIds`, and
 * `participantIds` serve to name the opponents when `players` is missing.
 */
interface Played extends Fixture {
  date: string;
  participantIds?: string[];
  winnerId?: string | null;
  winnerIds?: string[];
}

/**
 * Every part may be absent. `statsView` replaces missing lists with empty ones, so each section
 * can still show its own "nothing yet" text.
 */
interface NightStats {
  league?: { name?: string };
  night?: { name?: string; date?: string; status?: string };
  live?: { rows?: Standing[] };
  season?: { rows?: Standing[] };
  upcoming?: Upcoming[];
  history?: Played[];
  participants?: { id: string; displayName: string }[];
}

const NO_RESULTS = 'No accepted results yet.';
const LONGEST_DEVICE_NAME = 80;

/**
 * Missing wins or losses count as 0. The hidden dot separates the name from the figures for screen
 * readers, and entries in `more` follow the losses.
 */
function standingLine({ displayName, wins, losses }: Standing, ...more: string[]): Markup {
  const figures = joined([`${wins ?? 0} wins`, `${losses ?? 0} losses`, ...more]);
  return html`${personName(displayName)}<span class="pa-figures"><span class="visually-hidden"> · </span>${figures}</span>`;
}

/**
 * Passes the row alone. `map` also supplies the index and the array, which `standingLine` would
 * otherwise collect into `more`.
 */
const nightLine = (row: Standing): Markup => standingLine(row);

const seasonLine = (row: Standing): Markup => standingLine(row, `${row.seasonPoints ?? 0} points`);

const opponents = (players: Fixture['players'] = []): Markup =>
  joined(
    players.map(player => personName(player.name)),
    ' vs ',
  );

/**
 * `??` keeps a stage number of 0 and puts the dash only where there is none.
 */
const upcomingLine = (match: Upcoming): Markup =>
  joined([`Stage ${match.stageNumber ?? '—'}`, match.gameType, opponents(match.players)]);

function playedLine(
  { date, gameType, players, participantIds, winnerId, winnerIds }: Played,
  { participants }: NightStats,
): Markup {
  // An id that is not among the participants, or one with an empty name, is shown as "Player".
  const nameOf = (id: string) => {
    const name = participants?.find(player => player.id === id)?.displayName;
    return name ? personName(name) : 'Player';
  };
  // With no `winnerId` but two entries in `winnerIds`, the outcome reads "Winner: " and both names
  // joined by "&". With neither, the match counts as a draw.
  const winners = winnerId ? [winnerId] : (winnerIds ?? []);
  const outcome = winners.length ? ['Winner: ', joined(winners.map(nameOf), ' & ')] : 'Draw';
  const opposed = players ? opponents(players) : joined((participantIds ?? []).map(nameOf), ' vs ');
  return joined([date, gameType, opposed, outcome]);
}

function statsView(stats: NightStats): Markup {
  const { league, night, live, season, upcoming, history } = stats;
  const played = (history ?? []).map(match => playedLine(match, stats));
  return html`
    ${note(joined([personName(league?.name ?? ''), personName(night?.name ?? ''), night?.date, night?.status]))}
    ${lines('Night standings', (live?.rows ?? []).map(nightLine), NO_RESULTS)}
    ${lines('Season standings', (season?.rows ?? []).map(seasonLine), NO_RESULTS)}
    ${lines('Upcoming matches', (upcoming ?? []).map(upcomingLine), 'No upcoming matches.')}
    ${lines('Match history', played, 'No accepted match history yet.')}
    ${button('Back to my leagues', 'back')}`;
}

/**
 * The list of nights holds no statistics, so they are requested for the chosen night. A reply for
 * a dialog or account that was left meanwhile is dropped.
 */
export async function loadNightStats(night: ListedNight, back: WayBack): Promise<void> {
  const isCurrent = sameDialogAndAccount();
  const stats = await ask<NightStats>(path`/league-nights/${night.id}/dashboard`);
  if (isCurrent())
    transition(() => show('League night stats', statsView(stats), { back: guarded(() => back.reload()) }));
}

/**
 * One rule for three places: it decides whether the row has its button, whether the entry form
 * opens, and whether `enterNight` may go on. The last two ask again because the host account or
 * the configuration may have changed since the row was drawn.
 */
export const canEnter = (night: ListedNight): boolean =>
  night.status === 'open' && !hostAccount() && Boolean(configuration.activateNightSession);

async function enterNight(night: ListedNight): Promise<void> {
  const isCurrent = sameDialogAndAccount();
  // Checks everything that must hold for the device to switch: the same dialog and account, a
  // signed-in session, an open night and no block. It throws instead of returning a value, so
  // `guarded` receives the message and nothing after it runs.
  const expectMember = () => {
    if (isCurrent() && VqWebsiteSession.isSignedIn() && canEnter(night) && !isBlocked()) return;
    throw new Error('Account or device mode changed. Reopen My account.');
  };
  expectMember();
  const deviceLabel = entered('device-name');
  if (!deviceLabel || deviceLabel.length > LONGEST_DEVICE_NAME) {
    throw new Error('Enter a device name (up to 80 characters).');
  }
  // The question comes before the request, so declining leaves both the night and the device as
  // they were.
  if (!askToConfirm(`Switch this device to scoring ${night.name || 'this League Night'}?`)) return say('Cancelled.');
  const reply = await ask(path`/league-nights/${night.id}/join`, 'POST', { deviceLabel });
  // Asked a second time because the account or the mode may have changed during the request.
  // Throwing here keeps the device from being switched, even though the join was already answered.
  expectMember();
  // `canEnter` has just confirmed that this function is configured, which is what the `!` relies
  // on. If it rejects, the dialog stays open, since closing comes after it.
  await configuration.activateNightSession!(reply);
  transition(close);
}

/**
 * Returns without showing anything when the night can no longer be entered, so the current view
 * stays.
 */
export function showNightEntry(night: ListedNight, back: WayBack): void {
  if (!canEnter(night)) return;
  const view = form(
    'enter',
    html`<h3>${personName(night.name || night.leagueDate)}</h3>`,
    note('Only a linked participant can enter this night. Your device will switch to League Night scoring.'),
    input('Device name', 'device-name', 'text', inCurrentLanguage('My player device')),
    buttonBar(submit('Enter night'), button('Back', 'back')),
  );
  show('Open live night', view, { enter: guarded(() => enterNight(night)), back: guarded(() => back.reload()) });
}
