/** What waits for the host in the events whose page is not shown. Until it is done, other events lack players, too. */
import { fmtDate } from '../../core/clock';
import { html, type Markup, personName } from '../../core/markup';
import { state } from '../../data/document';
import type { NightRecord } from '../../data/records';
import { finalIsDue } from '../../domain/nights/groups';
import { eventKeyOf, type VenueMatch, venuePlaces } from '../../domain/nights/shared-night';
import { ensureStagePlans } from '../../domain/nights/stages/plans';
import { v35TournamentById } from '../../domain/tournaments/records';
import type { HostedTournament } from '../../sync/backend/answers';
import { countedAs, isUnheard, unheardLine } from '../labels';
import { tournamentsElsewhere } from '../live/hosting/meeting';
import { nightOf } from '../local-records';
import { sharedNights } from '../nights/overdue';
import { isRunForBoards } from '../publishables';
import { actsAsHost, m22Remote, m22Terminal, matchesOfEvent, type VenueView } from '../record';

/**
 * A task is only words and a mark. The click is handled by whichever module listens for the
 * attribute in `marks`, so the task itself carries no function.
 */
export interface Task {
  line: string;
  /** Of its button, which is found by the marks. */
  label: string;
  marks: Markup;
}

/**
 * Shared with the host's card, so a match that has gone silent has the same words and the same
 * button wherever it is shown.
 */
export const lostTask = (view: VenueView, match: VenueMatch): Task => ({
  line: unheardLine(view, match),
  label: 'Finish match manually',
  marks: html`data-vq27-finalize="${match.id}"`,
});

export const reviewTask = (count: number): Task => ({
  line: countedAs(count, 'result needs approval', 'results need approval'),
  label: 'Review results',
  marks: html`data-vq-review-results`,
});

const nightNameOf = ({ name, date }: NightRecord) => name || fmtDate(date);

/**
 * The night on this device is asked first, then the shared nights, then the tournaments here, and
 * last those hosted on other devices. If none of them knows the match the name is undefined, and
 * the line is drawn without it.
 */
function eventNameOf(match: VenueMatch): string | undefined {
  const night = nightOf(match);
  if (night) return nightNameOf(night);
  const shared = sharedNights().find(({ id }) => id === match.leagueNightId);
  // Tournaments are sought by the id in the match's configuration, which for those elsewhere is
  // compared with `localId`.
  const id = match.matchConfig?.tournamentId;
  return (shared ?? v35TournamentById(id) ?? tournamentsElsewhere().find(({ localId }) => localId === id))?.name;
}

/** The leaders of a group are level, and only the host can say who plays the final. */
export const awaitsFinalists = (night: NightRecord): boolean =>
  ensureStagePlans(night).some(plan => finalIsDue(night, plan));

/**
 * `events` has one entry for each match behind the task, so a name can stand in it twice or be
 * missing. `elsewhereLines` tidies that up.
 */
interface Waiting {
  events: (string | undefined)[];
  task: Task;
}

/** Its next matches can only come from a device of the host that has it, and none of them is there. */
function isStalled(view: VenueView, eventKey: string, { localId, hostConnected }: HostedTournament): boolean {
  // A tournament with `localId` t1 has the key `tournament:t1`. One without any match in the view
  // also counts as stalled, because `every` holds for an empty list.
  const own = `tournament:${localId}`;
  return !hostConnected && own !== eventKey && matchesOfEvent(view, own).every(({ status }) => m22Terminal(status));
}

function waitingElsewhere(view: VenueView, eventKey: string): Waiting[] {
  // Other devices could do none of this, so they get an empty list.
  if (!actsAsHost()) return [];
  // The event on show is left out, as its own card already says what it needs.
  const others = view.matches.filter(match => match.eventKey !== eventKey);
  const lost = others.filter(match => isUnheard(view, match));
  // Each silent match gets its own line, because it is finished by its own id.
  const waiting: Waiting[] = lost.map(match => ({
    events: [eventNameOf(match)],
    task: lostTask(view, match),
  }));
  const review = others.filter(({ status }) => status === 'awaiting_approval');
  // Results to approve share one line and one button: three of them from two nights give a count
  // of 3 and the names of both nights.
  if (review.length) waiting.push({ events: review.map(eventNameOf), task: reviewTask(review.length) });
  for (const night of state.nights) {
    // Skipped are the night on show, nights not run for the boards, and those whose finalists are
    // settled or not yet due.
    if (eventKeyOf(night) === eventKey || !isRunForBoards(night) || !awaitsFinalists(night)) continue;
    // The label says it all here, so the line is empty and only the night's name is drawn beside
    // the button.
    const task = { line: '', label: 'Resolve tied group winners', marks: html`data-resume-night="${night.id}"` };
    waiting.push({ events: [nightNameOf(night)], task });
  }
  // The list of tournaments has them already.
  const stalled = state.ui.page === 'tournaments' ? [] : tournamentsElsewhere();
  for (const event of stalled.filter(one => isStalled(view, eventKey, one))) {
    // The button needs both ids, so they travel in one attribute with a bar between them.
    const marks = html`data-live-elsewhere="${event.eventId}|${event.localId}"`;
    const task = { line: 'Its host’s device is not connected.', label: 'VIEW TOURNAMENT', marks };
    waiting.push({ events: [event.name], task });
  }
  return waiting;
}

/** `main`: nothing else on the page calls. */
export const elsewhereLines = (view: VenueView, eventKey: string, main: boolean): Markup[] =>
  waitingElsewhere(view, eventKey).map(({ events, task: { line, label, marks } }, place) => {
    // Doubles go while the names are still plain text, since a set could not tell two equal pieces
    // of markup apart. Missing names are dropped in the same pass.
    const known = [...new Set(events)].flatMap(name => (name ? personName(name) : []));
    const words = line ? [...known, html`<span>${line}</span>`] : known;
    // Only the first line may have the primary button, and only when the caller says that nothing
    // else on the page calls.
    return html`
      <p class="notice venue-attention warning" role="status">
        <strong>${words.map((word, at) => [at > 0 && ' · ', word])}</strong>
        <button type="button" class="${main && !place && 'primary'}" ${marks}>${label}</button>
      </p>`;
  });

venuePlaces.hostCalls = main => {
  // With no lines the place gets false, so no empty box is left on the page.
  const lines = elsewhereLines(m22Remote(), '', main);
  return lines.length > 0 && html`<div class="host-calls stack">${lines}</div>`;
};
// Asks the same list that draws the lines, so this answer and what is shown cannot disagree.
venuePlaces.waitsElsewhere = eventKey => waitingElsewhere(m22Remote(), eventKey).length > 0;
