/** The page of a running night: what can be played now, the standings, and at last the review. */

import { fmtDate } from '../../core/clock';
import { html, type Markup } from '../../core/markup';
import type { NightRecord } from '../../data/records';
import { finalIsDue } from '../../domain/nights/groups';
import { allNightDone, currentStage } from '../../domain/nights/progress';
import { venuePlaces } from '../../domain/nights/shared-night';
import { ensureStagePlans } from '../../domain/nights/stages/plans';
import { card } from '../../page/kit';
import { pageHeading } from '../../page/page-head';
import { vantorCompletePanel } from './closing/complete-panel';
import { renderNightReview } from './closing/review';
import { nightLine } from './labels';
import { sheetTotalsCard } from './scoresheet-play';
import { groupTables } from './standings/group-tables';
import { liveStandings } from './standings/standings';
import { standingsTable } from './standings/table';

/**
 * While the night runs, the live standings are shown; once all is done, the review takes their
 * place. The closing panel is there in both cases.
 */
export function renderLeagueNight(night: NightRecord): Markup {
  const plans = ensureStagePlans(night);
  const [stage, over] = [currentStage(night), allNightDone(night)];
  // With a current stage 2 among three plans this reads "Stage 2 of 3". Without a current stage it
  // says that all are complete.
  const progress = stage ? `Stage ${stage.number} of ${plans.length}` : 'All stages complete';
  const grouped = plans.filter(plan => plan.vq46Groups);
  // Stages whose final is due but not settled need the host's choice, so their tables move out of
  // the ordinary tables into the block of questions below the heading. Each grouped stage is drawn
  // in one of the two places, never in both. When the night is over, nothing is asked and they all
  // return to the tables.
  const tied = over ? [] : grouped.filter(plan => finalIsDue(night, plan));
  return html`
    <section class="ui657-generic-stage league-night ${over && 'is-over'}">
      ${venuePlaces.nightPanel(night)}
      <div class="stack night-tables">
        ${!over && card({ title: 'Live standings' }, standingsTable(liveStandings(night)))}
        ${sheetTotalsCard(night)}
        ${grouped.filter(plan => !tied.includes(plan)).map(plan => groupTables(night, plan))}
      </div>
      ${pageHeading(progress, fmtDate(night.date), nightLine(night))}
      ${over && renderNightReview(night)}
      ${tied.length > 0 && html`<div class="stack night-asks">${tied.map(plan => groupTables(night, plan))}</div>`}
      ${vantorCompletePanel(night, true)}
    </section>`;
}
