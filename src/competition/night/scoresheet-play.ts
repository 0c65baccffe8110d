/** What a scoresheet night shows and asks while it is played. */
import { onClick } from '../../core/controls';
import { html, type Markup, personName } from '../../core/markup';
import { ops } from '../../core/operations';
import type { MatchRecord, NightRecord, StagePlan } from '../../data/records';
import { commit } from '../../data/save';
import { startSteps } from '../../domain/match/start/start';
import { wholly } from '../../domain/match/taking-back/wholly';
import type { SheetTeam } from '../../domain/nights/records';
import { SHEET_TEAMS } from '../../domain/nights/scoresheet/lineup';
import { recordBullWinner, vq46SheetTotals } from '../../domain/nights/scoresheet/scoresheet';
import { matchById, nightById } from '../../domain/open-play';
import { closeModal, modal } from '../../page/dialog';
import { card } from '../../page/kit';

/**
 * Looked up by stage number less one: stage 3 reads index 2, 'Singles round 2'. A stage past the
 * fourth has no entry and gets the Mickey Mouse line.
 */
const STAGE_LINES = [
  '1001 · everyone plays · double in / double out',
  'Singles round 1 · roster order · 501',
  'Singles round 2 · captain lineup · 501',
  'Doubles · numbered pairs · 801',
];

/**
 * Undefined for a stage that is not on a scoresheet.
 */
export const sheetStageLine = ({ number, vq46Sheet }: StagePlan): string | undefined =>
  vq46Sheet && `${STAGE_LINES[number - 1] ?? 'Mickey Mouse · everyone plays'} · ${vq46Sheet.points} point(s) per game`;

export function sheetTotalsCard(night: NightRecord): Markup | null {
  // Without totals there is no card, and the null lets the caller leave it out.
  const totals = vq46SheetTotals(night);
  if (!totals) return null;
  const { home, away, names, played, received, penalty } = totals;
  return card(
    { title: 'KTPV team scoresheet', kind: 'sheet-totals' },
    html`
      <p class="sheet-score">
        ${personName(names.home)}
        <strong class="figure">${home} — ${away}</strong>
        ${personName(names.away)}
      </p>
      <p class="note">${played} / 17 games recorded · 23 game points${received > 0 && ` · ${received} awaiting acceptance`}</p>
      ${penalty.home + penalty.away > 0 && html`<p class="note">Short-team deduction: ${penalty.home} home / ${penalty.away} away</p>`}`,
  );
}

// True lets the start go on and false holds it. Games off the scoresheet, games already begun and
// games whose Bull is known pass straight through, which is how the second start from
// `startAfterBull` gets by without asking again.
startSteps.bullWinner = (night, { id, status, vq46Sheet, vq46BullWinner }) => {
  if (!vq46Sheet || status !== 'not-started' || vq46BullWinner) return true;
  const button = (team: SheetTeam) =>
    html`<button type="button" class="primary" data-vq46-bull="${team}" data-night-id="${night.id}" data-match-id="${id}">${personName(vq46Sheet.names[team])}</button>`;
  modal(html`
    <h2>Who won the bull?</h2>
    <p>Away throws for bull first. The winner starts this game.</p>
    <div class="button-row">
      ${SHEET_TEAMS.map(button)}
      <button type="button" data-close-modal>Cancel</button>
    </div>`);
  // The start ends here for now. A press on one of the team buttons begins it anew; Cancel leaves
  // the match unstarted.
  return false;
};

/** A start that is refused forgets the Bull; a match that is handed to a board keeps it. */
export function startAfterBull(night: NightRecord, match: MatchRecord, team: SheetTeam): void {
  // The Bull has to be recorded before the start, or the start step would ask for it again. Only
  // an explicit false counts as a refusal.
  const started = wholly(match, () => {
    recordBullWinner(match, team);
    return ops.startMatch(night, match) !== false;
  });
  // A refused start is stored here.
  if (!started) commit();
}

onClick('data-vq46-bull', (team, { dataset }) => {
  const night = nightById(dataset.nightId);
  const match = matchById(night, dataset.matchId);
  // Closed before the start, so that closing cannot take away a dialog which the start itself
  // opens.
  closeModal();
  // The match is looked up again by its id and may have begun or gone while the dialog was open;
  // the answer is then dropped.
  if (night && match?.status === 'not-started') startAfterBull(night, match, team as SheetTeam);
});
