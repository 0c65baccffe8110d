/**
 * Every way out of a match that is not over asks first, the browser's Back too. Only the device's own Back key does not:
 * it keeps the game and leads on.
 */
import { clickGuards } from '../../core/controls';
import { backToNight } from '../../match-end/leaving/home';
import { hfQuitGuard, unfinishedMatch } from '../../match-end/leaving/leave';
import { popGuards } from './history';
import { setPage } from './navigation';

/** The controls that lead away from a scorer, each with where it leads. */
const WAYS_OUT: [control: string, go: (control: HTMLElement) => void][] = [
  ['[data-vq-scorer-home]', () => setPage('home')],
  ['#back-to-night', backToNight],
  ['[data-nav], [data-page], #vq-header-home', ({ dataset }) => setPage(dataset.nav || dataset.page || 'home')],
];

clickGuards.leaveMatch = (_event, target) => {
  if (!unfinishedMatch()) return false;
  for (const [way, go] of WAYS_OUT) {
    const control = target.closest<HTMLElement>(way);
    if (control) return !hfQuitGuard(() => go(control));
  }
  return false;
};

popGuards.leaveMatch = () => unfinishedMatch() !== null && !hfQuitGuard(() => window.history.back());
