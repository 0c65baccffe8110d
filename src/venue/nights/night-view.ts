/** All of a night that is kept on this device, in one dialog: its stages, their matches, and what can be done to it. */
import { resultActions } from '../../competition/night/closing/results-file';
import { vq116NightControls } from '../../competition/night/night-controls';
import { groupBadge } from '../../competition/night/standings/group-tables';
import { liveStandings } from '../../competition/night/standings/standings';
import { fmtDate } from '../../core/clock';
import { onClick } from '../../core/controls';
import { $, $$, byData } from '../../core/dom';
import { flag, html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { state } from '../../data/document';
import type { Id, MatchRecord, NightRecord, StagePlan } from '../../data/records';
import { change } from '../../data/save';
import { leagueNameOf } from '../../domain/leagues';
import { ensureStagePlans, isGolfStage, stageMatches } from '../../domain/nights/stages/plans';
import { activeNight, matchById, openNight } from '../../domain/open-play';
import { askToCancelMatch, matchCard, mayBeCancelled } from '../../match-end/match-card';
import { closeModal, modal } from '../../page/dialog';
import { cardGrid, fold, section } from '../../page/kit';
import { countsLine, editStagesButton, mayBeChanged, stageSummary, standingsSection } from './stage-cards';

/** No match is started from here, for only Tonight knows which stage is open. A scoresheet needs every game. */
function matchButton(plan: StagePlan, match: MatchRecord): MarkupPart {
  // Completed matches are settled here, so mayBeCancelled is not asked about them and they get
  // View, never Cancel.
  if (match.status === 'completed')
    return html`<button type="button" data-night-view-match="${match.id}">View</button>`;
  // Both conditions must hold. If either fails, the function returns a falsy value instead of
  // markup, and the card gets no button from here.
  const cancellable = mayBeCancelled(match) && !plan.vq46Sheet;
  return cancellable && html`<button type="button" data-night-cancel-match="${match.id}">Cancel</button>`;
}

/**
 * `unfolded` holds stage numbers as strings, because cancelMatch reads them back from data
 * attributes. The number of the plan is therefore turned into a string before the lookup: with
 * ['2'], stage 2 is drawn open and stage 1 closed.
 */
function stageCard(night: NightRecord, plan: StagePlan, unfolded: readonly string[]): Markup {
  // A golf stage returns early with its summary alone, so it has no fold of match cards and never
  // appears among the unfolded stages.
  if (isGolfStage(plan)) return stageSummary(night, plan);
  const cards = stageMatches(night, plan).map(match =>
    matchCard(match, true, [groupBadge(match), matchButton(plan, match)]),
  );
  // These attributes are also how the open folds are found again: cancelMatch selects on
  // data-stage-matches together with open, and takes the stage number from the value. Renaming
  // either here would make a redraw lose the folds.
  const marks = html`data-stage-matches="${plan.number}"${flag('open', unfolded.includes(String(plan.number)))}`;
  return stageSummary(
    night,
    plan,
    html`
      ${mayBeChanged(night, plan) && html`<button type="button" data-vq116-team-stage="${plan.number}" data-night-id="${night.id}">Singles / Teams</button>`}
      ${fold('Matches', cardGrid(cards, 'match-cards'), marks)}`,
  );
}

/**
 * Both the result actions and the deletion sit in a fold that is given no open mark, unlike the
 * folds of the stages. The button carries just the id of the night.
 */
const nightActions = (night: NightRecord) => html`
  <div class="stack night-view">
    ${resultActions(night)}
    <p class="note">Permanent actions are kept here so they cannot be tapped during normal scoring.</p>
    <button type="button" class="danger" data-remove-night="${night.id}">Delete League Night</button>
  </div>`;

/** `unfolded` are the numbers of the stages whose matches show. */
export function vq55OpenLocalNightView(night: NightRecord, unfolded: readonly string[] = []): true {
  const stages = ensureStagePlans(night).map(plan => stageCard(night, plan, unfolded));
  modal(html`
    <h2>View League Night</h2>
    <div class="stack night-view">
      ${vq116NightControls(night)}
      <div>
        <strong>${night.leagueId ? personName(leagueNameOf(night.leagueId) || 'Wenlo & Darts') : leagueNameOf(null)}</strong>
        <p class="note">Local mode · saved on this device</p>
      </div>
      <div class="notice venue-attention">
        <div>
          <strong>${fmtDate(night.date)}</strong>
          <p>${countsLine(night.matches, ['not-started', 'in-progress'])}</p>
        </div>
        <button type="button" data-share-night="${night.id}">JOIN CODE / QR</button>
      </div>
      <div class="button-row">
        <button type="button" class="primary" id="night-view-play">PLAY TONIGHT</button>
        <button type="button" id="night-view-roster">PLAYERS / ROSTER</button>
      </div>
    </div>
    ${section({ eyebrow: 'League Night', title: 'Stages', aside: editStagesButton(night) }, stages)}
    ${standingsSection(liveStandings(night))}
    <p class="note">Signing in is optional for local scoring. Sign in only when you want to share this night to other devices.</p>
    ${fold('Night actions', nightActions(night))}
    <div class="button-row"><button type="button" data-close-modal>Done</button></div>`);
  return true;
}

/** Closes the dialog and shows the night, or one of its matches. */
function showNight(matchOf: (night: NightRecord) => MatchRecord | undefined): void {
  // Without an active night the dialog still closes, but no change is made.
  const night = activeNight();
  closeModal();
  if (!night) return;
  // The match is looked up inside the change, just before the night is opened. An undefined match
  // is passed on as it is, so the night opens with no particular match.
  change(() => {
    openNight(night, matchOf(night));
  });
}

/** The dialog is drawn anew, and stays where it was. */
function cancelMatch(id: Id): void {
  const night = activeNight();
  const match = matchById(night, id);
  // The order matters: the host is asked last, so no question appears when the night or the match
  // is gone.
  if (!night || !match || !askToCancelMatch(match)) return;
  // The scroll position has to be read before the redraw. Afterwards the dialog element is looked
  // up again, since the old one may no longer be on the page.
  const { scrollTop } = $('#modal-root .modal')!;
  // The open folds are collected while the arguments are evaluated, so before the old dialog is
  // replaced. With stages 1 and 3 open, the list is ['1', '3'].
  vq55OpenLocalNightView(
    night,
    $$('[data-stage-matches][open]').map(stage => stage.dataset.stageMatches!),
  );
  // Focus goes to the heading of the stage the match belonged to, as the pressed button is gone
  // after the redraw. The scroll position is set after it, because focusing can itself scroll the
  // dialog.
  $('summary', byData('data-stage-matches', String(match.stage)))?.focus();
  $('#modal-root .modal')!.scrollTop = scrollTop;
}

// The first match in progress is taken. If none is running, find gives undefined and just the
// night is opened.
onClick('#night-view-play', () => showNight(night => night.matches.find(match => match.status === 'in-progress')));
onClick('data-night-view-match', id => showNight(night => matchById(night, id)));
onClick('data-night-cancel-match', cancelMatch);
onClick('#night-view-roster', () => {
  closeModal();
  change(() => Object.assign(state.ui, { page: 'players' }));
});
