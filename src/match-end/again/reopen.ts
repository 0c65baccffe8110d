/** A match, a night or a golf game that is over is played on, when the user says so. */

import { onClick } from '../../core/controls';
import { $ } from '../../core/dom';
import { html } from '../../core/markup';
import { neighbour } from '../../core/neighbours';
import { state } from '../../data/document';
import type { GolfGame, MatchRecord, NightRecord } from '../../data/records';
import { commit } from '../../data/save';
import { hasLeftDevice } from '../../domain/match/result/shared';
import { startSteps } from '../../domain/match/start/start';
import { mayCorrect, prepareCorrection } from '../../domain/match/taking-back/corrections';
import { canTakeBackWin, reopenLastHole, reopenRecord, takeBackWin } from '../../domain/match/taking-back/reopen';
import { isConcludedForAll } from '../../domain/nights/shared-night';
import { activeNight, nightById, openMatch } from '../../domain/open-play';
import { isX01, t641IsTeamX01 } from '../../domain/sides/sides';
import { askToConfirm } from '../../page/ask';
import { closeModal, modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import { openAgain } from './open-again';
import { refusedAsShared } from './protection';

/**
 * The noun that the texts below put into their sentences: an X01 match gives "Undo winning visit
 * and continue", any other "Undo winning dart and continue".
 */
const itemOf = (match: MatchRecord) => (isX01(match) ? 'visit' : 'dart');
/**
 * All three must hold: an X01 match, a last leg marked as decided by the Bull, and a win that can
 * still be taken back. Without the last one the match falls through to the general wording.
 */
const decidedByBull = (match: MatchRecord) =>
  isX01(match) && match.legs?.at(-1)?.decidedBy === 'bull' && canTakeBackWin(match);

/**
 * The wording of the reopen dialog and of the toasts after it. The functions receive the noun from
 * itemOf; a form that has no use for it ignores the argument.
 */
interface ReopenTexts {
  heading: string;
  text(item: string): string;
  /** How an earlier entry is corrected instead. */
  hint?: true;
  undo(item: string): string;
  done(item: string): string;
  /**
   * Replaces the general refusal toast when there is nothing to rewind; forms without it get
   * IMPOSSIBLE through the default parameter of rewindWin.
   */
  impossible?: string;
}
/**
 * The first row whose test holds wins, so the order matters: a team X01 match in a tournament gets
 * the team wording, and a tournament match decided by the Bull gets the tournament one. The last
 * row accepts everything and must stay last.
 */
const FORMS: [applies: (night: NightRecord, match: MatchRecord) => boolean, texts: ReopenTexts][] = [
  [
    (_night, match) => t641IsTeamX01(match),
    {
      heading: 'Review or reopen Team match?',
      text: () =>
        'All recorded human visits remain visible. Rewinding the winning action restores the exact Team and human throw cursor.',
      undo: () => 'Undo winning action and continue',
      done: () => 'Winning Team action rewound; continue scoring',
    },
  ],
  [
    night => night.mode === 'tournament',
    {
      heading: 'Review or reopen Tournament match?',
      text: () =>
        'The existing CompetitionMatch ID will be preserved. Only unplayed downstream placement may be rebuilt.',
      undo: item => `Undo winning ${item} and continue`,
      done: item => `Winning ${item} rewound; continue scoring`,
    },
  ],
  [
    (_night, match) => decidedByBull(match),
    {
      heading: 'Review or reopen match?',
      text: () =>
        'The winning leg was decided by the Bull tie-break after the round limit. All X01 visits remain recorded.',
      undo: () => 'Undo Bull decision and continue',
      done: () => 'Bull decision rewound; choose the Bull winner again or undo the final visit',
      impossible: 'No Bull decision is available to rewind',
    },
  ],
  [
    () => true,
    {
      heading: 'Review or reopen match?',
      text: item =>
        `All recorded ${item}s remain visible on this result screen. Nothing will be removed unless you explicitly rewind the winning action.`,
      hint: true,
      undo: item => `Undo winning ${item} and continue`,
      done: item => `Winning ${item} rewound; continue scoring`,
    },
  ],
];
/**
 * The assertion holds because the last row of FORMS applies to every match.
 */
const formOf = (night: NightRecord, match: MatchRecord) => FORMS.find(([applies]) => applies(night, match))![1];

const hint = html`
  <div class="notice">
    <strong>To correct an earlier entry</strong>
    <p>Close this message, then tap the recorded visit or dart you want to change. The scorer will explain which later entries depend on it.</p>
  </div>`;

/** Total Darts asks with one question; its last event is what is taken back. */
const isTotalDarts = (match: MatchRecord) => match.engine?.kind === 'total-darts';

/**
 * Does nothing unless there is a night and the match is completed and may be corrected. Total
 * Darts is settled by one question right away; every other game gets a dialog whose buttons are
 * handled further down, so nothing has changed when this returns.
 */
export function reopenCompletedMatch(night: NightRecord | null | undefined, match: MatchRecord | undefined): void {
  if (!night || match?.status !== 'completed' || !mayCorrect(night, match)) return;
  if (isTotalDarts(match)) {
    if (askToConfirm('Reopen this completed Total Darts game? Its winner may change.')) playOn(night, match);
    return;
  }
  const item = itemOf(match);
  const form = formOf(night, match);
  modal(html`
    <h2>${form.heading}</h2>
    <p>${form.text(item)}</p>
    ${form.hint && hint}
    <div class="button-row">
      <button type="button" id="review-recorded-actions">Review recorded ${item}s</button>
      <button type="button" class="danger" id="undo-winning-action">${form.undo(item)}</button>
      <button type="button" data-close-modal>Cancel</button>
    </div>`);
}

const IMPOSSIBLE = 'No winning action is available to rewind';

/** Leaves the match at the moment before its winning action. Tells why, when it cannot. */
function rewindWin(night: NightRecord, match: MatchRecord, impossible = IMPOSSIBLE): boolean {
  // Asked before anything is prepared. With a win to take back, prepareCorrection decides whether
  // to go on; without one, mayCorrect is enough, as only the toast below follows.
  const possible = canTakeBackWin(match);
  if (!(possible ? prepareCorrection : mayCorrect)(night, match)) return false;
  // Reached only after prepareCorrection has agreed. If takeBackWin still reports failure, the
  // user gets the same toast as for a match without a winning action.
  if (possible && takeBackWin(match)) return true;
  toast(impossible, 'bust');
  return false;
}

function playOn(night: NightRecord, match: MatchRecord): void {
  // The texts are chosen before the rewind, because the Bull form depends on the last leg and on a
  // win that can still be taken back. Chosen afterwards, a rewound Bull decision could be
  // announced with the general wording.
  const { done, impossible } = formOf(night, match);
  if (!rewindWin(night, match, impossible)) return;
  // The match is put back into play only after a successful rewind, and the commit comes after
  // both, so the saved state holds the rewound match together with its reopened night.
  openAgain(night, match);
  closeModal();
  commit();
  toast(done(itemOf(match)), 'good');
}

/** A match that is over is not started but played on. */
startSteps.reopen = (night, match) => {
  // True lets the ordinary start continue. A completed match is dealt with here and ends in false,
  // whether it was reopened or the user declined, so it is not started as well.
  if (match.status !== 'completed') return true;
  const what = t641IsTeamX01(match) ? 'Team match' : 'match';
  // The rewind runs only after a yes, since && stops at a declined question. A failed rewind has
  // told its reason, and then neither openAgain nor commit runs.
  if (askToConfirm(`This ${what} is complete. Reopen it and allow its result to change?`) && rewindWin(night, match)) {
    openAgain(night, match);
    commit();
  }
  return false;
};

onClick('#undo-winning-action', () => {
  // The dialog carries no reference to its match, so night and match are looked up at the moment
  // of the click. If either is gone, the click does nothing.
  const [night, match] = [activeNight(), openMatch()];
  if (night && match) playOn(night, match);
});

const AFTER_CLOSING = 40;
onClick('#review-recorded-actions', () => {
  closeModal();
  // The scroll waits 40 ms after the dialog is closed. When the page shows neither a running log
  // nor a score history, the optional call skips it.
  setTimeout(
    () => $('.running-log, .score-history')?.scrollIntoView({ behavior: 'smooth', block: 'start' }),
    AFTER_CLOSING,
  );
});

function playNightOn(night: NightRecord): void {
  reopenRecord(night);
  commit();
}

/** One that was concluded for all devices opens when the league says so; an error is for the user. */
export function reopenNight(night: NightRecord | null | undefined): Promise<void> | void {
  // A missing or cancelled night ends this silently, while a shared one brings up the notice from
  // refusedAsShared. The order keeps that notice away from a cancelled night.
  if (!night || night.status === 'cancelled' || refusedAsShared(Boolean(night.vqVenueProxy))) return;
  const question =
    night.mode === 'casual'
      ? 'Reopen this standalone game and allow its result to change?'
      : 'Reopen this completed night? Its frozen results will be removed until you complete it again.';
  if (!askToConfirm(question)) return;
  // A night not concluded for all is reopened and committed before this returns, with no promise.
  // The other path returns one, and its rejection is left to the caller.
  if (!isConcludedForAll(night)) return playNightOn(night);
  // Only the id is kept across the wait. The night is looked up again afterwards, so the change
  // goes to the record held then and not to one from before the call.
  const { id } = night;
  return neighbour('VqM22Sync')!.changeNightLifecycle!(id, 'resume').then(() => {
    // Nobody is called back who has gone on to something else.
    if (state.ui.historyDetail?.id === id) playNightOn(nightById(id)!);
  });
}

export function reopenGolf(game: GolfGame | null | undefined): void {
  // The second argument marks the record as golf for the check on shared results. A refusal shows
  // its notice before any question is asked.
  if (!game || refusedAsShared(hasLeftDevice(game, true))) return;
  const question =
    nightById(game.leagueNightId)?.status === 'complete'
      ? 'Reopen the final Golf hole and the completed League Night? Frozen night results will be removed.'
      : 'Reopen this completed Golf game? The final hole will be replayed for its participating players.';
  // Saved only when the user agreed and reopenLastHole reported success; otherwise nothing is
  // committed.
  if (askToConfirm(question) && reopenLastHole(game)) commit();
}
