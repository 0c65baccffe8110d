import { change } from '../../data/save';
import { resetNewGameWorkflow } from '../../domain/fresh-setup';

/** Shows the game picker at its first step. Whatever is unfinished stays resumable. */
export function ui6511ExitToPlay(): void {
  change(resetNewGameWorkflow);
  window.scrollTo(0, 0);
}
