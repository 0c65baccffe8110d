/** The whole match from its first dart again, under the same id. */

import { onClick } from '../../core/controls';
import { html } from '../../core/markup';
import { Vq } from '../../core/root';
import type { MatchRecord, NightRecord } from '../../data/records';
import { commit } from '../../data/save';
import { matchTitle } from '../../domain/games/labels/match';
import { vq37ProtectedResult } from '../../domain/match/result/shared';
import { mayCorrect, prepareCorrection } from '../../domain/match/taking-back/corrections';
import { restartMatch } from '../../domain/match/taking-back/restart';
import { activeNight, openMatch } from '../../domain/open-play';
import { t641IsTeamX01 } from '../../domain/sides/sides';
import { askToConfirm } from '../../page/ask';
import { closeModal, modal } from '../../page/dialog';
import { toast } from '../../page/toast';
import { openAgain } from './open-again';
import { refusedAsShared } from './protection';

interface ResetTexts {
  question(title: string): string;
  done: string;
}
/**
 * The first row that applies is used, so a team X01 match in a tournament gets the team wording,
 * and Total Darts in a tournament gets the tournament wording. The last row takes every match,
 * which is what the assertion in resetMatch relies on.
 */
const TEXTS: [applies: (night: NightRecord, match: MatchRecord) => boolean, texts: ResetTexts][] = [
  [
    (_night, match) => t641IsTeamX01(match),
    {
      question: title =>
        `Reset this entire ${title} Team match? All visits, darts, legs and the recorded Team winner will be removed.`,
      done: 'Team match reset and ready to score',
    },
  ],
  [
    night => night.mode === 'tournament',
    {
      question: title => `Reset this entire ${title} Tournament match? The same match ID will be kept.`,
      done: 'Tournament match reset and ready to score',
    },
  ],
  [
    (_night, match) => match.challengeGame === 'party-total-darts',
    {
      question: () => 'Reset Total Darts? Every discipline, dart and winner will be removed.',
      done: 'Total Darts reset',
    },
  ],
  [
    () => true,
    {
      question: title =>
        `Reset this entire ${title} match? All visits, darts, legs and the recorded winner for this match will be removed.`,
      done: 'Match reset and ready to score',
    },
  ],
];

/**
 * The part of the engine registry that is needed here: resolve gives the owner of a match's game
 * or null, and only the presence of create is looked at.
 */
interface EngineOwners {
  resolve(match: MatchRecord): { create?: unknown } | null;
}

/** A tournament's match has its engine from the owner of its game; without one nothing is given up. */
function requireOwner(match: MatchRecord): void {
  // Throws when there is no owner or when the owner cannot create an engine.
  const owner = (Vq.GameEngines as EngineOwners).resolve(match);
  if (!owner?.create) throw new Error(`Tournament scorer does not support ${matchTitle(match)}.`);
}

export function resetMatch(night: NightRecord | null | undefined, match: MatchRecord | undefined): void {
  if (!night || !match) return;
  // Both checks come before the question, and refusedAsShared explains itself in a dialog when it
  // stops the reset.
  if (!mayCorrect(night, match) || refusedAsShared(vq37ProtectedResult(match))) return;
  // Must come before the question and restartMatch: an error thrown here leaves the old score as
  // it was.
  if (night.mode === 'tournament') requireOwner(match);
  const { question, done } = TEXTS.find(([applies]) => applies(night, match))![1];
  // prepareCorrection runs only after the user has agreed, so a declined question leaves it
  // uncalled. If it gives false, the match is not restarted.
  if (!askToConfirm(question(matchTitle(match))) || !prepareCorrection(night, match)) return;
  restartMatch(match);
  // Follows the restart, so the night is opened on the emptied match; the single commit below then
  // saves both changes together.
  openAgain(night, match);
  commit();
  toast(done, 'good');
}

onClick('#reset-match', () => {
  const [night, match] = [activeNight(), openMatch()];
  // A completed match goes straight to resetMatch and its one question. A match still in play gets
  // the dialog below first, and after RESTART GAME the question of resetMatch follows as a second
  // confirmation.
  if (match?.status === 'completed') resetMatch(night, match);
  else if (match) {
    modal(html`
      <h2>Restart current game?</h2>
      <p>This clears the active game's scoring evidence and cannot be undone after confirmation.</p>
      <div class="button-row">
        <button type="button" data-close-modal>CANCEL</button>
        <button type="button" class="danger" id="hf-confirm-restart">RESTART GAME</button>
      </div>`);
  }
});

onClick('#hf-confirm-restart', () => {
  closeModal();
  // Takes night and match as they are now, not as they were when the dialog opened; resetMatch
  // returns quietly if either is missing.
  resetMatch(activeNight(), openMatch());
});
