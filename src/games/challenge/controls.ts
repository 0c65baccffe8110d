/** What the buttons of the practice and party scorers do, each to the match that is open. */
import { onClick } from '../../core/controls';
import type { MatchRecord, NightRecord } from '../../data/records';
import { commit, saveSoon } from '../../data/save';
import type { Ring } from '../../domain/darts';
import { activeNight, openMatch } from '../../domain/open-play';
import { closeModal } from '../../page/dialog';
import { ignoreSecondTap } from '../../page/second-tap';
import { showRing } from '../../scorers/dart-pad';
import { challengeEngine } from './engine';
import {
  applyChallengeDart,
  commitTurn,
  editChallengeEvent,
  endChallengeTurnAction,
  finishByScores,
  m22ClearCurrentHalfItVisit,
  rewindChallenge,
  undoLastEntry,
} from './play';

type Act = (match: MatchRecord, value: string, night: NightRecord | null, control: HTMLElement) => unknown;

const onOpenMatch = (control: string, act: Act) =>
  onClick(control, (value, element) => {
    const match = openMatch();
    if (match?.engine?.kind === 'challenge') act(match, value, activeNight() ?? null, element);
  });

/** Two quick taps on one key are two darts, unless the first has ended the turn or the game. */
function enter(night: NightRecord | null, match: MatchRecord, ring: string, number: string): void {
  const dart = applyChallengeDart(night, match, ring, number);
  if (dart && (match.status === 'completed' || !challengeEngine(match).dartsInTurn)) ignoreSecondTap();
}

onOpenMatch('data-v45-challenge-hit', (match, hit, night) => {
  const [ring = 'S', number = 'MISS'] = hit.split('|');
  enter(night, match, ring, number);
});
onOpenMatch('data-challenge-direct-number', (match, number, night, control) =>
  enter(night, match, control.dataset.challengeDirectRing ?? 'S', number),
);
onOpenMatch('data-challenge-number', (match, number, night) =>
  enter(night, match, challengeEngine(match).ring, number),
);
onOpenMatch('data-challenge-special', (match, bull, night) => enter(night, match, 'S', bull));
onOpenMatch('#challenge-miss', (match, _value, night) => enter(night, match, 'S', 'MISS'));

onOpenMatch('data-challenge-ring', (match, ring) => {
  challengeEngine(match).ring = ring as Ring;
  saveSoon();
  showRing('challenge', ring);
});

// The second touch of a double tap would book three misses for the next player.
onOpenMatch('#challenge-end', match => endChallengeTurnAction(match) && ignoreSecondTap());
onOpenMatch('data-twenties-finish', match => {
  closeModal();
  commitTurn(match);
  ignoreSecondTap();
});
onOpenMatch('#challenge-finish', finishByScores);

onOpenMatch('#challenge-undo', (match, _value, night) => undoLastEntry(night, match));
onOpenMatch('#half-it-clear-all', match => m22ClearCurrentHalfItVisit(match));
onOpenMatch('data-edit-challenge', (match, id, night) => editChallengeEvent(night, match, id));
onOpenMatch('data-challenge-rewind', (match, id, night) => rewindChallenge(night, match, id));

onOpenMatch('data-ui6520-killer-begin', match => {
  match.ui6520KillerReady = true;
  commit();
  ignoreSecondTap();
});
