/** The throwing order: set before a game, changed during it, and never rewriting what was thrown. */

import { clock } from '../../core/clock';
import { clone } from '../../core/json';
import { ops } from '../../core/operations';
import type { PlayerId } from '../../data/records';
import { ui653CorrectCurrentThrower } from '../../domain/match/throwing/current-thrower';
import { openMatch } from '../../domain/open-play';
import type { SideOrder } from '../../domain/sides/pending-order';
import { ui653ApplyIndividualOrder, ui653ApplyTeamConfig, ui653TeamConfig } from '../../domain/sides/pending-order';
import { x01Engine } from '../../games/x01/engine';
import { x01StatsForMatch } from '../../games/x01/history/stats';
import { undoDart } from '../../scorers/corrections/previous-player';
import { firstToLegs } from '../fixtures/formats';
import { showPickerStep } from '../fixtures/forms';
import { enterVisits, showScorer } from '../fixtures/games';
import { find, has, tap, valuesOf } from '../fixtures/hands';
import type { X01Wishes } from '../fixtures/play';
import { playX01, reloaded, throwX01, whoThrows } from '../fixtures/play';
import { each, leavesDocument, reload, same, withoutDrawing } from '../fixtures/records';
import { sideIdOf, TWO_PAIRS } from '../fixtures/sides';
import type { Size } from '../layout/frame';
import { PHONE, PHONE_SIDEWAYS, TABLET, withSafeArea } from '../layout/frame';
import { allShown, clearOfSafeAreas, every, reachable, styleOf } from '../layout/measures';
import { onScreen, optionsDrawer, pickerScreen, saying, shownText, silentOn } from '../layout/promises';
import { measured, setupScreen } from '../layout/screens';
import { allOf, group, once } from '../runner';
import { twoAgainstOneResume, twoAgainstOneRotate } from './teams/sizes';

/**
 * A1 starts, C1 is second and A2 last, so after one visit under this order C1 is at the throw.
 */
const THREE = ['A1', 'C1', 'A2'];
/**
 * One move turns THREE into this: A2 goes from last to first while A1 and C1 keep their relation.
 * The starter differs too, so whoThrows alone can tell which order is in force.
 */
const NEW_ORDER = ['A2', 'A1', 'C1'];

const showOrder = () => showPickerStep(5, { players: THREE });
/**
 * Read from the drawn list on each call, in the order of the page. The checks therefore judge what
 * is shown, not what the setup holds in memory.
 */
const listed = () => valuesOf('data-ui653-drag-id', find('#ui653-setup-order'));
const card = (id: PlayerId) => find(`#ui653-setup-order [data-ui653-drag-id="${id}"]`);
const tick = (id: PlayerId) => tap(`[data-casual-player="${id}"]`);

/**
 * Gives a check instead of running one. Dropping A2 onto A1 turns A1, C1, A2 into A2, A1, C1;
 * dropping C1 onto A2 gives A1, A2, C1.
 */
const dropping = (id: PlayerId, onto: PlayerId, order: PlayerId[]) => () => {
  showOrder();
  // One DataTransfer goes with both events, so that what the dragstart stores is still there at
  // the drop.
  const dataTransfer = new DataTransfer();
  card(id).dispatchEvent(new DragEvent('dragstart', { bubbles: true, dataTransfer }));
  card(onto).dispatchEvent(new DragEvent('drop', { bubbles: true, dataTransfer }));
  return same(listed(), order);
};
/**
 * Two rows name this constant. Results are kept by function, so a second call of dropping would
 * make a new function and run the drag again.
 */
const dropsToFront = dropping('A2', 'A1', NEW_ORDER);

/** The check's window may have any size, so what lies under the finger is given. */
function fingerDrags(): boolean {
  showOrder();
  const target = card('A1');
  const handle = find('[data-ui653-drag-handle]', card('A2'));
  const finger = { bubbles: true, pointerId: 1, pointerType: 'touch', isPrimary: true };
  // An own property on the document hides the method of its prototype. The events carry no
  // coordinates, so a real lookup would not lead to A1's card.
  document.elementFromPoint = () => target;
  try {
    // The three events go to the handle of A2 in the order of a real touch and share one
    // pointerId, which makes them one gesture.
    for (const kind of ['pointerdown', 'pointermove', 'pointerup'])
      handle.dispatchEvent(new PointerEvent(kind, finger));
  } finally {
    // Deleting the own property uncovers the browser's method again. It stands in the finally so
    // that a handler that throws cannot leave the false answer behind for later checks.
    Reflect.deleteProperty(document, 'elementFromPoint');
  }
  return same(listed(), NEW_ORDER);
}

/**
 * Looks at the handles of the first and last cards, the two ends of the list. With touch-action
 * none the browser does not take the finger's movement for scrolling.
 */
const handlesTakeTouch = every(
  '#ui653-setup-order li:is(:first-child, :last-child) [data-ui653-drag-handle]',
  handle => styleOf(handle).touchAction === 'none' && reachable(handle),
);
/**
 * Only the measurement depends on the size. The drag itself is the same function for phone and
 * tablet, so it runs once and both rows use its result.
 */
const dragsAt = (at: Size) => allOf(fingerDrags, measured(pickerScreen(5), handlesTakeTouch, [at]));

/**
 * Two legs are needed to win, so an order that has to wait has a next leg to wait for. The wishes
 * are spread last and can replace the format.
 */
const threePlay = (wishes?: X01Wishes) => playX01(THREE.join(' '), { matchFormat: firstToLegs(2), ...wishes });

/** The order is changed after the first visit. */
function reorderedInLeg() {
  const match = enterVisits(threePlay(), 60);
  // Cloned before the order changes. Without the copy, a change made in place would show on both
  // sides of the comparison and go unnoticed.
  const before = clone([x01Engine(match).visits, x01StatsForMatch(match, 'A1')]);
  const answer = ui653ApplyIndividualOrder(match, NEW_ORDER);
  return { match, answer, keepsPlay: same([x01Engine(match).visits, x01StatsForMatch(match, 'A1')], before) };
}
/**
 * The answer counts as well, because a refused change would also leave the visits and statistics
 * as they were and prove nothing.
 */
const reorderKeepsPlay = () => {
  const { answer, keepsPlay } = reorderedInLeg();
  return answer && keepsPlay;
};

/**
 * The change edits the configuration in place, and what it returns is ignored. No dart has been
 * thrown, so the answer must be 'immediate' and the first member of the first side must be at the
 * throw.
 */
const reordersSides = (change: (order: SideOrder) => unknown, sides: PlayerId[][]) => () => {
  const match = playX01(TWO_PAIRS);
  const order = ui653TeamConfig(match);
  change(order);
  return (
    ui653ApplyTeamConfig(match, order) === 'immediate' &&
    same(
      match.sides!.map(side => side.playerIds),
      sides,
    ) &&
    whoThrows(match) === sides[0]![0]
  );
};

/**
 * C1 and A2 trade sides while each side keeps two members, so the only thing wrong with the
 * request is who belongs where.
 */
function refusesOtherMembers(): boolean {
  const match = playX01(TWO_PAIRS);
  const [first, second] = [sideIdOf(match, 0), sideIdOf(match, 1)];
  const members = { [first]: ['A1', 'C1'], [second]: ['A2', 'C2'] };
  return leavesDocument(() => ui653ApplyTeamConfig(match, { sideIds: [first, second], members }));
}
/**
 * Turns round the first side only: A1, A2 becomes A2, A1. The second side is listed too, to show
 * that it stays C1, C2.
 */
const reordersMembers = reordersSides(
  ({ sideIds, members }) => members[sideIds[0]!]!.reverse(),
  [
    ['A2', 'A1'],
    ['C1', 'C2'],
  ],
);

/** By the controls of the options drawer. */
function editsMembers(): boolean {
  showScorer('x01-501', TWO_PAIRS);
  // Taken before the taps and read after them, so the drawer must change this very match and not a
  // replacement.
  const match = openMatch()!;
  const down = `[data-ui653-editor-member="${sideIdOf(match, 0)}|A1|1"]`;
  // The order of the taps matters: the drawer opens, then the order editor, then A1 moves behind
  // A2, and the last tap applies it.
  tap('.ui6512-options-button', '[data-ui653-live-order]', down, '#ui653-apply-order');
  return same(match.sides![0]!.playerIds, ['A2', 'A1']);
}

function drawerOf(choice: string): string {
  showScorer(choice);
  tap('.ui6512-options-button');
  return shownText(find('.match-tools'));
}
/**
 * Kept as one named function so that the two Cricket rows, which ask for it through once, share a
 * single drawing of the drawer.
 */
const cricketDrawer = () => drawerOf('cricket-standard');
const drawerSays = (choice: string, text: string) => () => drawerOf(choice).includes(text);

/**
 * A single dart leaves the visit unfinished, so there is evidence for A1 while A1 is still at the
 * throw.
 */
const afterDart = () => throwX01(threePlay({ inputMode: 'dart' }), 'S20');

/**
 * Rows that name the same function share its result within a run. A check written inside its row
 * stands alone and prepares its own match or screen.
 */
export const throwingOrder = group('UNIVERSAL PLAYER ORDER + IN-GAME OPTIONS', {
  '01 Starting Player control no longer appears before selection': onScreen(
    [setupScreen('x01-501', 3), pickerScreen(4, 'teams')],
    silentOn('Who starts?'),
    page =>
      has('[data-m14-participant-mode], #t641-team-setup', page) && !/starting player/i.test(shownText(page.body)),
  ),
  '02 Selected Players produce Throwing Order section': onScreen(
    pickerScreen(5),
    saying('THROWING ORDER', 'STARTER'),
    page => allShown('.ui653-order-list li', page).length === 30,
  ),
  '03 Drag Player to front changes starter': dropsToFront,
  '04 Drag middle Player changes order': dropping('C1', 'A2', ['A1', 'A2', 'C1']),
  '05 Move-up/down alternative works': () => {
    showOrder();
    // Gives C1's place after the move. Each move starts where the last one ended: from place 1 it
    // goes to 0, back to 1, then to 2.
    const moved = (by: number) => {
      tap(find(`[data-ui653-move="${by}"]`, card('C1')));
      return listed().indexOf('C1');
    };
    return same([-1, 1, 1].map(moved), [0, 1, 2]);
  },
  '06 Randomize preserves selected participants': () => {
    showOrder();
    // Fixed before the tap, because a real shuffle can now and then return the order it was given
    // and fail the row by chance.
    clock.random = () => 0;
    tap('[data-ui653-randomize]');
    // THREE is copied before sorting, since sort works in place and would change the order that
    // other checks start from.
    return !same(listed(), THREE) && same(listed().sort(), [...THREE].sort());
  },
  '07 Deselected Player disappears from order': () => {
    showPickerStep(4, { players: THREE });
    tick('C1');
    return same(listed(), ['A1', 'A2']);
  },
  '08 Added Player appears exactly once': () => {
    showPickerStep(4, { players: THREE });
    // The first tick takes C1 out and the second puts it back. It returns at the end, not in its
    // old second place.
    for (const id of ['C1', 'C1']) tick(id);
    return same(listed(), ['A1', 'A2', 'C1']);
  },
  '09 Reload setup preserves order where appropriate': () => {
    showOrder();
    tap(find('[data-ui653-move="-1"]', card('A2')));
    reload();
    // Draws from the reloaded document, so the list read next does not come from the page as it
    // was before the reload.
    ops.renderApp();
    return same(listed(), ['A1', 'A2', 'C1']);
  },
  '10 Individual Match starts with first ordered Player': () => {
    showPickerStep(5, { players: NEW_ORDER });
    withoutDrawing(() => tap('#casual-start-button'));
    return whoThrows(openMatch()!) === 'A2';
  },
  '11 Team Side order change works': reordersSides(
    order => order.sideIds.reverse(),
    [
      ['C1', 'C2'],
      ['A1', 'A2'],
    ],
  ),
  '12 Team member order change works': allOf(reordersMembers, editsMembers),
  '13 Team reorder does not change Team membership': allOf(reordersMembers, refusesOtherMembers),
  '14 Unequal Team rotation remains correct': twoAgainstOneRotate,
  '15 Options available in X01': onScreen(optionsDrawer, saying('GAME-SPECIFIC', 'Checkout guide', 'Shortcut scores')),
  '16 Options available in Cricket': () => once(cricketDrawer).includes('Cricket board'),
  '17 Options available in Mickey': drawerSays('mickey-1', 'Mickey display'),
  '18 Options available in Party': drawerSays('party-half-it', 'Party game'),
  '19 Options available in Practice': drawerSays('practice-bulls', 'Practice routine'),
  '20 Options available in Golf': drawerSays('party-golf', 'Scorecard remains available in this drawer'),
  '21 Options panel only shows valid game controls': () =>
    same(once(cricketDrawer).match(/Cricket board|Checkout guide|Shortcut scores/g), ['Cricket board']),
  '22 Pre-first-throw order change applies immediately': () => {
    const match = threePlay();
    return ui653ApplyIndividualOrder(match, NEW_ORDER) === 'immediate' && whoThrows(match) === 'A2';
  },
  '23 Mid-leg order change defaults to next leg': () => {
    const { match, answer } = reorderedInLeg();
    // C1 is second in the old order, whereas the new one would have A1 second. C1 at the throw
    // thus shows that the current leg goes on undisturbed.
    return answer === 'pending' && match.pendingThrowOrder?.applyAt === 'next-leg' && whoThrows(match) === 'C1';
  },
  '24 Completed visits retain original Player IDs': reorderKeepsPlay,
  '25 Current thrower can be corrected before evidence exists': () => {
    const match = threePlay();
    return ui653CorrectCurrentThrower(match, 'A2') && whoThrows(match) === 'A2';
  },
  '26 Current thrower cannot be silently relabelled after evidence exists': () => {
    const match = afterDart();
    return !ui653CorrectCurrentThrower(match, 'A2') && whoThrows(match) === 'A1';
  },
  '27 Undo plus correction works': () => {
    const match = afterDart();
    // With its only dart taken back the match has no evidence again, and the correction that was
    // refused after a dart is accepted.
    undoDart(match);
    return ui653CorrectCurrentThrower(match, 'C1') && whoThrows(match) === 'C1';
  },
  '28 Resume preserves current Player and order': () => {
    const match = threePlay();
    ui653ApplyIndividualOrder(match, NEW_ORDER);
    // The new order applies at once, so A2 throws the 60 and A1 is next. A reload that lost the
    // turn would give A2 again.
    const resumed = reloaded(enterVisits(match, 60));
    return same(resumed.throwOrder, NEW_ORDER) && whoThrows(resumed) === 'A1';
  },
  '29 Multi-leg starter rotation remains deterministic': () => {
    const match = threePlay({ start: 101 });
    // A visit of 101 wins each leg for its starter. A1, C1 and A2 take one leg apiece, so nobody
    // reaches two and the match lasts through all three advances.
    return each(
      ['C1', 'A2', 'A1'],
      starter => ops.hfAdvanceLeg(enterVisits(match, 101)) && whoThrows(match) === starter,
    );
  },
  '30 Team cursor remains deterministic': twoAgainstOneResume,
  '32 Phone touch drag works': dragsAt(PHONE),
  '33 Tablet touch drag works': allOf(dropsToFront, dragsAt(TABLET)),
  '34 Landscape Options panel fits safe viewport': measured(optionsDrawer, every('.match-tools', clearOfSafeAreas), [
    withSafeArea(PHONE_SIDEWAYS),
    withSafeArea(TABLET),
  ]),
  '35 Player statistics remain unchanged by reorder': reorderKeepsPlay,
});
