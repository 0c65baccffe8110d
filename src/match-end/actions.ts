/** The three things to do after a match: read it, throw it again, or go on. */
import { onClick } from '../core/controls';
import { messageOf } from '../core/errors';
import { html, type Markup, trusted } from '../core/markup';
import { neighbour } from '../core/neighbours';
import { ops } from '../core/operations';
import { state } from '../data/document';
import type { GolfGame, MatchRecord, NightRecord } from '../data/records';
import { change } from '../data/save';
import { golfPlaces } from '../domain/match/golf-places';
import { ui6511SealCasual } from '../domain/match/result/casual';
import { type Played, receiptOf, sharedPlay, vq27Unconfirmed } from '../domain/match/result/shared';
import { activeNight, golfById, matchById, nightById, openNight } from '../domain/open-play';
import { toast } from '../page/toast';
import { reopenCompletedMatch, reopenGolf } from './again/reopen';
import { resetMatch } from './again/reset';
import { vq112WaitForResult } from './delivery';
import { continueAtBoard, m22ContinueCompleted } from './leaving/continue';
import { ui6511ExitToPlay } from './leaving/exit';
import { vq37Review } from './review';

/** What the three buttons do to the record that is shown. */
interface Shown {
  record: Played;
  golf: boolean;
  /** Throws it again from the start. */
  reset(): void;
  /** Takes back how it ended, to put that right. */
  correct(): void;
  leave(): void;
}

const currentNight = () => activeNight() ?? nightById(state.currentNightId);
const currentMatch = () => matchById(currentNight(), state.ui.nightMatchId);

/** A casual game becomes history on the way out. */
function leaveMatch(): void {
  change(() => {
    const match = currentMatch();
    if (match?.status === 'completed') ui6511SealCasual(currentNight(), match);
    m22ContinueCompleted();
  });
}

function shownMatch(): Shown | null {
  const [night, record]: [NightRecord | undefined, MatchRecord | undefined] = [currentNight(), currentMatch()];
  return record
    ? {
        record,
        golf: false,
        reset: () => resetMatch(night, record),
        correct: () => reopenCompletedMatch(night, record),
        leave: leaveMatch,
      }
    : null;
}

function leaveGolf(game: GolfGame): void {
  const night = nightById(game.leagueNightId);
  if (night) change(() => (night.vqVenueProxy ? continueAtBoard : openNight)(night));
  else ui6511ExitToPlay();
}

function shownGolf(game: GolfGame | undefined): Shown | null {
  return game
    ? {
        record: game,
        golf: true,
        reset: () => golfPlaces.reset(game),
        correct: () => reopenGolf(game),
        leave: () => leaveGolf(game),
      }
    : null;
}

const approvalOf = (record: Played, golf: boolean) => receiptOf(record, golf)?.approvalState;

const button = (action: string, label: string, main = false): Markup =>
  html`<button type="button" class="${main && 'primary'}" data-vq37-action="${action}">${label}</button>`;

/** The large one does what the result waits for. */
function waysOn(record: Played | undefined, golf: boolean): Markup[] {
  const approval = record && approvalOf(record, golf);
  if (record && vq27Unconfirmed(record, golf)) {
    return [button('reset', 'Edit score'), button('continue', 'Confirm result & finish', true)];
  }
  if (approval === 'rejected' && record?.venueCanonicalId) {
    const correct = html`<button type="button" class="primary" data-vq-correct-result="${record.venueCanonicalId}">Begin score correction</button>`;
    return [button('continue', 'Continue'), correct];
  }
  return [
    button('reset', 'Reset'),
    button('continue', approval === 'correcting' ? 'Submit corrected result' : 'Continue', true),
  ];
}

/** Puts the row above a completed screen, or above the page of a golf game, which need not be the current one. */
export function vq37CompletionHtml(
  markup: string | Markup,
  golf = false,
  game = golfById(state.currentGolfId),
): Markup {
  return html`
    <nav class="foot-bar match-actions" aria-label="After this match" data-vq37-kind="${golf ? 'golf' : 'match'}" ${golf && html`data-golf-id="${game?.id}"`}>
      ${button('review', 'Review')}
      ${waysOn(golf ? game : currentMatch(), golf)}
    </nav>
    ${trusted(String(markup))}`;
}

/** Gives the result to the sync client, unless that has it already. */
function handIn(record: Played, golf: boolean): void {
  if (vq27Unconfirmed(record, golf)) sharedPlay.vq27Confirm(record, golf);
  else if (approvalOf(record, golf) === 'correcting') neighbour('VqM22Sync')?.submitResultCorrection?.(record.id, golf);
  else return;
  // Whoever closes the dialog that follows is not asked again.
  ops.renderApp();
}

function goOn({ record, golf, leave }: Shown): void {
  try {
    handIn(record, golf);
  } catch (error) {
    toast(messageOf(error), 'bust');
    return;
  }
  vq112WaitForResult(record, golf, leave);
}

const ACTIONS: Record<string, (shown: Shown) => void> = {
  review: ({ record, golf }) => vq37Review(record, golf),
  reset: shown => (vq27Unconfirmed(shown.record, shown.golf) ? shown.correct() : shown.reset()),
  continue: goOn,
};

const OVER = ['completed', 'complete'];

onClick('data-vq37-action', (action, button) => {
  const golfRow = button.closest<HTMLElement>('[data-vq37-kind="golf"]');
  const shown = golfRow ? shownGolf(golfById(golfRow.dataset.golfId)) : shownMatch();
  if (shown && OVER.includes(shown.record.status)) ACTIONS[action]?.(shown);
});
