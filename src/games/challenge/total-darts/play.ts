/** The operations behind the buttons of Total Darts, and the buttons themselves. */
import { onClick } from '../../../core/controls';
import { html } from '../../../core/markup';
import type { Id, MatchRecord, NightRecord, PlayerId } from '../../../data/records';
import { change, holdSaving, play, saveSoon } from '../../../data/save';
import { DARTS_A_TURN, type Ring } from '../../../domain/darts';
import { mayCorrect, prepareCorrection } from '../../../domain/match/taking-back/corrections';
import { activeNight, openMatch } from '../../../domain/open-play';
import { padKeys } from '../../../page/pad-keys';
import { turnless } from '../../../page/second-tap';
import { toast } from '../../../page/toast';
import { showRing } from '../../../scorers/dart-pad';
import { v6537FillThreeDartVisit } from '../play';
import { askToRewind, confirmRewind } from '../rewind';
import { isTotalDart, type TotalDart, totalEngine } from './engine';
import { totalDartsEventLabel } from './screen';
import { recordTieWinner, recordTotalDart, recordTotalTurnEnd, rewindTotalDarts, undoTotalDarts } from './turn';

/** Tells why not, where the game goes on. */
function takesDarts(match: MatchRecord): boolean {
  // A finished match refuses without a word, while a waiting tie is explained by a toast, because
  // the player can do something about it.
  if (match.status === 'completed') return false;
  const { pendingTieIds } = totalEngine(match);
  if (pendingTieIds) toast('Choose the Bull tie-break winner first', 'bust');
  return !pendingTieIds;
}

/** A `replay` refuses nothing, and neither saves nor draws. */
export function totalDartsDart(
  _night: NightRecord | null,
  match: MatchRecord,
  ring: string,
  number: string | number,
  replay = false,
  recorded: Partial<TotalDart> | null = null,
): void {
  // The replay branch comes first and skips the checks, so recorded darts go in whatever the
  // status or the pending tie. Otherwise a fourth dart is refused here: the turn has to be ended
  // first.
  if (replay) holdSaving(() => recordTotalDart(match, ring, number, true, recorded));
  else if (!takesDarts(match)) return;
  else if (totalEngine(match).dartsInTurn >= DARTS_A_TURN) toast('This turn already has three darts', 'bust');
  else play(match, () => recordTotalDart(match, ring, number));
}

/** NEXT PLAYER. */
export function totalDartsEndTurn(match: MatchRecord): void {
  // Checked before anything is recorded, so a waiting tie adds neither misses nor a turn end.
  if (!takesDarts(match)) return;
  play(match, () => {
    // The helper gets a way to record a miss for a short turn. It runs before the turn end is
    // recorded, since the rules for the end of a turn read the darts in `currentTurn`.
    v6537FillThreeDartVisit(totalEngine(match), () => recordTotalDart(match, 'S', 'MISS'));
    recordTotalTurnEnd(match);
  });
}

export function totalDartsResolveTie(match: MatchRecord, winner: PlayerId): void {
  // Accepts just a player who is part of the waiting tie. With no tie the test is undefined, so a
  // second click on an old button does nothing.
  if (totalEngine(match).pendingTieIds?.includes(winner)) change(() => recordTieWinner(match, winner));
}

const indexOfEvent = (match: MatchRecord, id: Id) => totalEngine(match).events.findIndex(event => event.id === id);

/** Offers to correct a recorded dart. */
function editTotalDartsEvent(match: MatchRecord, id: Id): void {
  const { events } = totalEngine(match);
  // Gives -1 for an id that is gone; `events[-1]` is then undefined and the test below returns
  // early.
  const index = indexOfEvent(match, id);
  const dart = events[index];
  if (!isTotalDart(dart) || !mayCorrect(activeNight() ?? null, match)) return;
  // `later` counts the events after the dart, turn ends included: the seventh of ten events has 10
  // - 1 - 6 = 3. The mark carries the id, not the index, so the dart is looked up again when the
  // rewind is chosen.
  askToRewind({
    title: 'Correct Total Darts entry',
    playerId: dart.playerId,
    label: totalDartsEventLabel(dart),
    warning: 'Rewind dependent scoring',
    later: events.length - 1 - index,
    advice: 'Re-enter the corrected dart.',
    marks: html`data-total-rewind="${id}"`,
  });
}

const onOpenMatch = (control: string, act: (match: MatchRecord, value: string, night: NightRecord | null) => unknown) =>
  onClick(control, value => {
    // Found at the time of the click, not of the drawing. A match of another family is ignored, so
    // these handlers can stay registered throughout.
    const match = openMatch();
    if (match?.engine?.kind === 'total-darts') act(match, value, activeNight() ?? null);
  });

onOpenMatch('data-total-ring', (match, ring) => {
  // The chosen ring is kept in the match and applies to the number pressed next. `showRing`
  // updates the pad without going through `play` or `change`.
  totalEngine(match).ring = ring as Ring;
  saveSoon(match);
  showRing('total', ring);
});
onOpenMatch('data-total-number', (match, number, night) =>
  totalDartsDart(night, match, totalEngine(match).ring, number),
);
// The value of the button goes in as the number, with 'S' as ring whatever the pad shows; a miss
// is sent the same way.
onOpenMatch('data-total-special', (match, bull, night) => totalDartsDart(night, match, 'S', bull));
onOpenMatch('#total-miss', (match, _value, night) => totalDartsDart(night, match, 'S', 'MISS'));
onOpenMatch('#total-end', totalDartsEndTurn);
onOpenMatch('data-total-tie-winner', totalDartsResolveTie);
onOpenMatch('#total-undo', (match, _value, night) => {
  // The events are tested first, so an empty log does not reach `prepareCorrection`; the undo
  // itself runs only if that agrees.
  if (totalEngine(match).events.length && prepareCorrection(night, match)) change(() => undoTotalDarts(match));
});
onOpenMatch('data-edit-total', editTotalDartsEvent);
onOpenMatch('data-total-rewind', (match, id, night) => {
  const index = indexOfEvent(match, id);
  // The event may have disappeared since the dialog was drawn, hence the test before asking for
  // confirmation.
  if (index >= 0) confirmRewind(night, match, () => rewindTotalDarts(match, index));
});

// Scoring keys are registered for 'touch', but the keys that end or undo a turn for 'lift'. The
// selectors must match the controls on the scorer.
padKeys('touch', 'data-total-ring', 'data-total-number', 'data-total-special', '#total-miss');
padKeys('lift', '#total-end', '#total-undo');
turnless.add('#total-undo');
