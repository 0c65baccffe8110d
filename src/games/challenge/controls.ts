/** What the buttons of the practice and party scorers do, each to the match that is open. */
import { onClick } from '../../core/controls';
import type { MatchRecord, NightRecord } from '../../data/records';
import { commit, saveSoon } from '../../data/save';
import type { Ring } from '../../domain/darts';
import { activeNight, openMatch } from '../../domain/open-play';
import { closeModal } from '../../page/dialog';
import { padKeys } from '../../page/pad-keys';
import { meanings, turnless } from '../../page/second-tap';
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

/**
 * What a control does, given the open match, the value from its mark, the night or null, and the
 * element pressed. Whatever it returns is dropped.
 */
type Act = (match: MatchRecord, value: string, night: NightRecord | null, control: HTMLElement) => unknown;

const onOpenMatch = (control: string, act: Act) =>
  onClick(control, (value, element) => {
    // The match is looked up at each press and not when the control is registered, so one
    // registration serves whichever match is open. With no open match, or one whose engine is of
    // another kind, the press does nothing.
    const match = openMatch();
    if (match?.engine?.kind === 'challenge') act(match, value, activeNight() ?? null, element);
  });

onOpenMatch('data-v45-challenge-hit', (match, hit, night) => {
  // The key carries ring and number joined by a bar: "T|20" is ring T, number 20. A value without
  // a bar, such as "D", leaves the number at MISS.
  const [ring = 'S', number = 'MISS'] = hit.split('|');
  applyChallengeDart(night, match, ring, number);
});
// These keys bring their own ring, or S where none is set; the ring chosen on the pad is not
// consulted.
onOpenMatch('data-challenge-direct-number', (match, number, night, control) =>
  applyChallengeDart(night, match, control.dataset.challengeDirectRing ?? 'S', number),
);
// The ring comes from the engine, where the last tap on a ring key left it.
onOpenMatch('data-challenge-number', (match, number, night) =>
  applyChallengeDart(night, match, challengeEngine(match).ring, number),
);
onOpenMatch('data-challenge-special', (match, bull, night) => applyChallengeDart(night, match, 'S', bull));
onOpenMatch('#challenge-miss', (match, _value, night) => applyChallengeDart(night, match, 'S', 'MISS'));

// The choice is kept in the engine because the number keys read it from there at their own press.
onOpenMatch('data-challenge-ring', (match, ring) => {
  challengeEngine(match).ring = ring as Ring;
  saveSoon();
  showRing('challenge', ring);
});

onOpenMatch('#challenge-end', endChallengeTurnAction);
onOpenMatch('data-twenties-finish', match => {
  closeModal();
  commitTurn(match);
});
onOpenMatch('#challenge-finish', finishByScores);

onOpenMatch('#challenge-undo', (match, _value, night) => undoLastEntry(night, match));
onOpenMatch('#half-it-clear-all', match => m22ClearCurrentHalfItVisit(match));
onOpenMatch('data-edit-challenge', (match, id, night) => editChallengeEvent(night, match, id));
onOpenMatch('data-challenge-rewind', (match, id, night) => rewindChallenge(night, match, id));

onOpenMatch('data-ui6520-killer-begin', match => {
  match.ui6520KillerReady = true;
  commit();
});

padKeys('touch', 'data-v45-challenge-hit', 'data-challenge-direct-number', '#challenge-miss');
padKeys('touch', 'data-challenge-ring', 'data-challenge-number', 'data-challenge-special');
padKeys('lift', '#challenge-end', '#challenge-finish', '#challenge-undo', '#half-it-clear-all');
turnless.add('#challenge-undo');
// Whoever has hit three targets in a row taps one key three times.
meanings.targetKey = key => {
  // The position among the pad's direct children counts from zero, so the third of four keys reads
  // "key 2 of 4". Outside a pad of few keys there is no such meaning.
  const pad = key.closest('.hit-pad.few');
  return pad && `key ${[...pad.children].indexOf(key)} of ${pad.childElementCount}`;
};
