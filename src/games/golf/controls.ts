/** What the buttons of Golf do. Each finds the game anew. */
import { onClick, onToggle } from '../../core/controls';
import { $ } from '../../core/dom';
import { state } from '../../data/document';
import { commit } from '../../data/save';
import { activeGolf, golfById } from '../../domain/open-play';
import { reopenGolf } from '../../match-end/again/reopen';
import { closeModal } from '../../page/dialog';
import { padKeys } from '../../page/pad-keys';
import { turnless } from '../../page/second-tap';
import { toast } from '../../page/toast';
import {
  applyGolfDartEdit,
  editGolfDart,
  resetGolfGame,
  resetGolfPlayer,
  selectGolfPlayer,
  undoGolfDart,
} from './corrections';
import { confirmDeleteGolf, deleteGolfGame, v46AbandonGolf } from './deletion';
import { advanceGolfHole, enterGolfDart, finishGolfPlayer } from './play';
import { golfScorecardState, showScorecard } from './screens/panel';
import { showGolfResult } from './screens/result';

onClick('data-golf-dart', type => enterGolfDart(activeGolf(), type));
// The answer to the question how many darts a finish took. The type of the dart travels on the
// button, and `completionConfirmed` marks the question as answered.
onClick('data-golf-darts-used', (darts, { dataset }) => {
  closeModal();
  enterGolfDart(activeGolf(), dataset.golfType ?? '', { completionConfirmed: true, dartsUsed: Number(darts) });
});
onClick('#golf-stop', () => finishGolfPlayer(activeGolf()));
onClick('#golf-advance', () => {
  // Kept from before the step, because advancing can finish the game and open something else;
  // asking `activeGolf` afterwards might give another game or none.
  const game = activeGolf();
  advanceGolfHole(game);
  // What is next on screen may be a night, or another game.
  if (game?.status === 'complete' && state.currentGolfId !== game.id) showGolfResult(game);
});
onClick('data-view-golf', id => {
  const game = golfById(id);
  if (game?.status === 'complete') showGolfResult(game);
});
// Reopening may be refused, so the dialog closes only once the game really is active again.
onClick('data-reopen-golf', id => {
  const game = golfById(id);
  reopenGolf(game);
  if (game?.status === 'active') closeModal();
});

onClick('#golf-undo', () => undoGolfDart(activeGolf()));
padKeys('touch', 'data-golf-dart');
padKeys('lift', '#golf-stop', '#golf-advance', '#golf-undo');
turnless.add('#golf-undo');

onClick('#golf-reset', () => resetGolfPlayer(activeGolf()));
onClick('#reset-golf-game', () => resetGolfGame(activeGolf()));
onClick('data-golf-player', playerId => selectGolfPlayer(activeGolf(), playerId));
onClick('data-edit-golf-dart', dartId => editGolfDart(activeGolf(), dartId));
// The edit itself does not save here: an unknown dart makes `applyGolfDartEdit` return false, and
// then there is neither a commit nor a message.
onClick('data-golf-edit-type', (type, { dataset }) => {
  const game = activeGolf();
  closeModal();
  if (!game || !applyGolfDartEdit(game, dataset.golfDartId ?? '', type)) return;
  commit();
  toast('Golf dart and hole total updated', 'good');
});

// A button without an id of its own stands for the game being played.
onClick('#delete-golf', (_value, { dataset }) => confirmDeleteGolf(dataset.golfId ?? activeGolf()?.id));
onClick('data-remove-golf', confirmDeleteGolf);
onClick('data-v46-abandon-golf', id => v46AbandonGolf(golfById(id)));
// By now the dialog has put the question, so `true` tells the deletion that it was answered.
onClick('data-confirm-delete-golf', id => {
  closeModal();
  deleteGolfGame(golfById(id), true);
});

/**
 * The button and the panel both end up here. Opening the panel from code makes the browser fire
 * its toggle event as well, which calls this again; the comparison with the stored state stops
 * that second round.
 */
function toggleScorecard(open: boolean): void {
  if (open === golfScorecardState().open) return;
  showScorecard(open);
  // With 'nearest' the page moves only as far as needed, and not at all if the panel is in view.
  if (open) $('[data-m15r7-golf-scorecard]')?.scrollIntoView({ block: 'nearest' });
}
// The button turns the stored state round, whereas the panel below reports the state it already
// has.
onClick('data-m15r7-golf-scorecard-toggle', () => toggleScorecard(!golfScorecardState().open));
onToggle('data-m15r7-golf-scorecard', (_mark, panel) => toggleScorecard((panel as HTMLDetailsElement).open));
