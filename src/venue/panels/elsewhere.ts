/** What waits for the host in the events whose page is not shown. Until it is done, other events lack players, too. */
import { html, type Markup, personName } from '../../core/markup';
import { state } from '../../data/document';
import type { NightRecord } from '../../data/records';
import { finalIsDue } from '../../domain/nights/groups';
import { eventKeyOf, type VenueMatch, venuePlaces } from '../../domain/nights/shared-night';
import { ensureStagePlans } from '../../domain/nights/stages/plans';
import { v35TournamentById } from '../../domain/tournaments/records';
import { countedAs, isUnheard, unheardLine } from '../labels';
import { nightOf } from '../local-records';
import { sharedNights } from '../nights/overdue';
import { isRunForBoards } from '../publishables';
import { actsAsHost, m22Remote, type VenueView } from '../record';

interface Waiting {
  /** Of the events; one that another device runs may have none here. */
  names: (string | undefined)[];
  line?: string;
  label: string;
  marks: Markup;
}

const eventNameOf = (match: VenueMatch): string | undefined =>
  sharedNights().find(({ id }) => id === match.leagueNightId)?.name ||
  (nightOf(match) ?? v35TournamentById(match.matchConfig?.tournamentId))?.name;

/** The leaders of a group are level, and only the host can say who plays the final. */
export const awaitsFinalists = (night: NightRecord): boolean =>
  ensureStagePlans(night).some(plan => finalIsDue(night, plan));

function waitingElsewhere(view: VenueView, eventKey: string | null): Waiting[] {
  if (!actsAsHost()) return [];
  const others = view.matches.filter(match => match.eventKey !== eventKey);
  const review = others.filter(({ status }) => status === 'awaiting_approval');
  const tied = state.nights.filter(
    night => isRunForBoards(night) && eventKeyOf(night) !== eventKey && awaitsFinalists(night),
  );
  return [
    ...others
      .filter(match => isUnheard(view, match))
      .map(match => ({
        names: [eventNameOf(match)],
        line: unheardLine(view, match),
        label: 'Finish match manually',
        marks: html`data-vq27-finalize="${match.id}"`,
      })),
    ...review.slice(0, 1).map(() => ({
      names: review.map(eventNameOf),
      line: countedAs(review.length, 'result needs approval', 'results need approval'),
      label: 'Review results',
      marks: html`data-vq-review-results`,
    })),
    ...tied.map(({ id, name }) => ({
      names: [name],
      label: 'Resolve tied group winners',
      marks: html`data-resume-night="${id}"`,
    })),
  ];
}

/** `main`: nothing else on the page calls. */
export const elsewhereLines = (view: VenueView, eventKey: string | null, main: boolean): Markup[] =>
  waitingElsewhere(view, eventKey).map(({ names, line, label, marks }, place) => {
    const known = [...new Set(names)].flatMap(name => (name ? personName(name) : []));
    const words = [...known, ...(line ? [html`<span>${line}</span>`] : [])];
    return html`
      <p class="notice venue-attention warning" role="status">
        <strong>${words.map((word, at) => [at > 0 && ' · ', word])}</strong>
        <button type="button" class="${main && !place && 'primary'}" ${marks}>${label}</button>
      </p>`;
  });

venuePlaces.waitsElsewhere = eventKey => waitingElsewhere(m22Remote(), eventKey).length > 0;
