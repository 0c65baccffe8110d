/** The host's card of a shared night: what needs attention, and what may be played now. */
import { vq116NightControls } from '../../competition/night/night-controls';
import { onClick } from '../../core/controls';
import { html, type Markup } from '../../core/markup';
import { neighbour } from '../../core/neighbours';
import { ops } from '../../core/operations';
import type { Id, NightRecord } from '../../data/records';
import { deviceOnline } from '../../device/connectivity';
import { allNightDone } from '../../domain/nights/progress';
import type { VenueMatch } from '../../domain/nights/shared-night';
import { onAction } from '../actions';
import { client } from '../client';
import { m22CurrentEventKey } from '../events';
import { countedAs, isOnline, isUnheard } from '../labels';
import { joinedPhones, olderNightsLine, vq20HostOverdue } from '../nights/overdue';
import { m22Publishables } from '../publishables';
import { m22Remote, matchesOfEvent, type VenueView } from '../record';
import { awaitsFinalists, elsewhereLines, lostTask, reviewTask, type Task } from './elsewhere';
import { isInHand, lastAccepted, vq36BoardList } from './lists';
import { nightTools } from './night-tools';
import { devicePanel, statusLine, syncButton } from './parts';
import { isInRound } from './rounds';

/** Null while no sign-up link of the night is known. */
function waitingSignups(night: NightRecord | undefined): number | null {
  // The registration module may not be there or may have no data. Both lists are then empty, and
  // the result is null.
  const { links = [], registrations = [] } = neighbour('VqRegistration')?.getData?.() ?? {};
  // The first test matters: without it, a link that has no scope key would match a night that has
  // none, as undefined equals undefined.
  const own = links.filter(link => link.scopeKey && link.scopeKey === night?.registrationScopeKey).map(link => link.id);
  // Null and 0 mean different things to `attention`. With 0 the links are known and nobody waits;
  // with null nothing is known, and the host is asked to refresh the signups.
  return own.length ? registrations.filter(one => one.status === 'pending' && own.includes(one.linkId)).length : null;
}

/** The phones and boards of the night; without one, of every event. */
function scoringDevices(view: VenueView, nightId: unknown): Id[] {
  // For one night the devices registered for it count. Without a night, every assignment that
  // names a board does.
  const boards = nightId
    ? (view.nightDevices ?? []).filter(row => row.leagueNightId === nightId)
    : view.assignments.filter(({ boardId }) => boardId);
  return [...joinedPhones(view, nightId), ...boards].map(({ deviceId }) => deviceId);
}

/** What the card says first. */
interface Attention extends Partial<Task> {
  line: string;
  /** It can wait until the next match has begun. */
  canWait?: boolean;
}

/**
 * The checks run from most to least pressing, and the first that applies is the whole message.
 * With one result to approve and two signups waiting, the card speaks of the result alone; the
 * signups come up once it is dealt with.
 */
function attention(view: VenueView, matches: VenueMatch[], night: NightRecord | undefined): Attention {
  if (!deviceOnline())
    return {
      line: 'Host offline. Saved work is retained.',
      label: 'Retry connection',
      marks: html`data-vq22-check-boards`,
    };
  const having = (status: string) => matches.filter(match => match.status === status);
  // The first two are lists, the third is only a number.
  const [ready, playing, review] = [having('ready'), having('in_progress'), having('awaiting_approval').length];
  // Only a match being played can fall silent here. The first one found is named, and the next
  // follows when that one is settled.
  const lost = playing.find(match => isUnheard(view, match));
  if (lost) return lostTask(view, lost);
  if (review) return reviewTask(review);
  const overdue = vq20HostOverdue();
  if (overdue[0]) {
    // Without its id, tonight would open, and be concluded in its place.
    const marks = html`data-vq17-manage="${overdue[0].id}"`;
    // The button opens the first of the overdue nights, while the line speaks of all of them.
    return { line: olderNightsLine(overdue.length), label: 'Review old nights', marks };
  }

  // Whoever was not approved before the night was made cannot be any more.
  const [signups, marks] = [waitingSignups(night), html`data-vq22-signups`];
  if (signups) {
    const line = countedAs(signups, 'player signup is waiting', 'player signups are waiting');
    return { line, label: 'Review players', marks, canWait: true };
  }
  // A night without a list of players counts as having none. A tournament has no night here and
  // passes by.
  if (night && (night.participantIds?.length ?? 0) < 2) {
    return { line: 'Choose at least two players before starting', label: 'Review players', marks };
  }
  // A ready match is available when no device has taken it and it belongs to the current round. Of
  // four ready matches with one taken and one of a later round, two are available.
  const waiting = ready.filter(match => !match.scoringOwnerDeviceId && isInRound(view, match)).length;
  if (waiting) {
    // There is at least one match at this point, and its night decides whose devices are counted.
    // If it names no night, the boards and phones of every event are.
    const online = scoringDevices(view, matches[0]?.leagueNightId).filter(id => isOnline(view, id)).length;
    const devices = countedAs(online, 'scoring device online', 'scoring devices online');
    return { line: `${countedAs(waiting, 'match is available', 'matches are available')} · ${devices}` };
  }
  // Reached only when no match can be begun, so it does not hide the number of those available.
  if (night?.registrationScopeKey && signups === null) {
    return { line: 'Check the latest player signups', label: 'Refresh signups', marks, canWait: true };
  }
  // The plain tally for when nothing calls. It has no label and therefore no button.
  return { line: `${ready.length} ready · ${playing.length} playing · ${review} results to review` };
}

/**
 * A message calls when it has a button and cannot wait. Available matches have no label and
 * signups may wait, so neither takes the main button from the next match.
 */
const callsFirst = ({ label, canWait }: Attention): boolean => Boolean(label) && !canWait;

function attentionLine(attention: Attention, main = false): Markup {
  const { line, label, marks } = attention;
  return html`
    <p class="notice venue-attention ${callsFirst(attention) && 'warning'}" role="status" data-vq23-attention>
      <strong>${line}</strong>
      ${label && html`<button type="button" class="${main && 'primary'}" ${marks}>${label}</button>`}
    </p>`;
}

/**
 * For use outside the host's card. `main` is left at false, so the button here is not the primary
 * one.
 */
export const vq22Tonight = (view: VenueView, matches: VenueMatch[], night?: NightRecord): Markup =>
  attentionLine(attention(view, matches, night));

/** The first matches of an event take some seconds to the boards. */
const isBeingPublished = (eventKey: string | null, matches: VenueMatch[]): boolean =>
  !matches.length && deviceOnline() && m22Publishables().some(offer => offer.eventKey === eventKey);

/** A tournament's card has no night. */
export function m22HostPanel(night: NightRecord | undefined): Markup {
  // The lines below settle who gets the page's one main button: first the message, then a night
  // whose finalists are undecided, then another event, and last the next match. If a result waits
  // and no match is in hand, `calls` and `asked` are true and both `elsewhereLines` and the board
  // list get false. With a match in hand, it is the other way round and the match keeps the
  // button.
  const [view, eventKey] = [m22Remote(), m22CurrentEventKey()];
  const matches = matchesOfEvent(view, eventKey);
  const tonight = attention(view, matches, night);
  // What waits for the host comes before another match, but not before the one in its hands.
  const idle = !matches.some(isInHand);
  const calls = idle && callsFirst(tonight);
  // Level finalists ask for the host without a message in `attention`, so they count in `asked`
  // but do not make the attention line primary.
  const asked = calls || (idle && night && awaitsFinalists(night));
  // Without a key, what is listed is of every event.
  const elsewhere = eventKey ? elsewhereLines(view, eventKey, idle && !asked) : [];
  // With a match in hand `idle` is false, so lines from other events do not take the main button
  // from it.
  const main = !asked && !(idle && elsewhere.length);
  const aside = html`
    <div class="button-row">
      ${syncButton('Refresh')}
      <button type="button" data-vq17-manage>View night</button>
    </div>`;
  // The last accepted result is shown while the night still has something to play. While first
  // matches are being published, a status line takes the place of a list that would be empty.
  return devicePanel('host', { title: 'Tonight', aside, kind: 'tonight' }, [
    nightTools(night),
    vq116NightControls(night),
    attentionLine(tonight, calls),
    elsewhere,
    night && !allNightDone(night) && lastAccepted(matches),
    night && isBeingPublished(eventKey, matches)
      ? statusLine('Publishing this League Night…')
      : vq36BoardList(view, eventKey, main),
  ]);
}

onAction('data-vq22-check-boards', async () => {
  // The redraw waits for the refresh, so the card is drawn from what it brought.
  await client().refreshRecovery();
  ops.renderApp();
});
onClick('data-vq22-signups', () => neighbour('VqRegistration')?.open?.('players'));
