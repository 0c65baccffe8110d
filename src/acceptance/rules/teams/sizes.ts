/** Sides of any size: they alternate, and each goes round its own members. */

import type { MatchRecord, PlayerId } from '../../../data/records';
import { t641ValidateTeamX01EngineRecord } from '../../../domain/sides/engine-records';
import { isTargetGame, isX01 } from '../../../domain/sides/sides';
import { createMatchSide, createTeamMatchRecord, validateMatchSides } from '../../../domain/sides/validation';
import { endTargetTurn } from '../../../games/cricket/play';
import { undoX01Action } from '../../../games/x01/history/undo';
import { v25RoundInfo } from '../../../games/x01/screens/keypad';
import { enterVisits } from '../../fixtures/games';
import { playGame, playX01, reloaded, throwVisits, whoThrows } from '../../fixtures/play';
import { addPlayers, each, exportAndImport, refuses, same } from '../../fixtures/records';
import { FOUR, sized, TWO_PAIRS, turnOrderOf } from '../../fixtures/sides';
import type { Size } from '../../layout/frame';
import { PHONE, PHONE_SIDEWAYS, TABLET } from '../../layout/frame';
import { allShown, apart, every, highEnough, together } from '../../layout/measures';
import { fixedFrame, inColumns, pickerScreen, usable } from '../../layout/promises';
import type { Measure } from '../../layout/screens';
import { measured } from '../../layout/screens';
import type { Check } from '../../runner';
import { group } from '../../runner';
import { afterResizing, playersHaveNoTeamSetup, sizeFollowsRoster } from './setup';
import { createsNoPlayer } from './x01';

const isValid = (first: number, second: number) => () => {
  const match = playX01(sized(first, second));
  return (
    validateMatchSides(match) &&
    same(
      match.sides!.map(side => side.playerIds.length),
      [first, second],
    )
  );
};

/**
 * X01 gets a visit of 1, which keeps the scores far from zero; a target game just ends its turn,
 * and other games get a S20. What matters here is that the turn passes on.
 */
function endVisit(match: MatchRecord): void {
  if (isX01(match)) enterVisits(match, 1);
  else if (isTargetGame(match)) endTargetTurn(match);
  else throwVisits(match, 'S20');
}

/** Played visit by visit, until the first thrower of the cycle is up again. */
export const rotates =
  (choice: string, who: string, cycle: string): Check =>
  () => {
    const match = playGame(choice, who);
    const thrown = cycle.split(' ').map(() => {
      // Asked before the visit ends, because endVisit passes the turn to the next player.
      const thrower = whoThrows(match);
      endVisit(match);
      return thrower;
    });
    // The cycle is compared twice, with who really threw and with the order the match keeps. A
    // cursor of 0 shows that the cycle is complete and not just its first part.
    return thrown.join(' ') === cycle && turnOrderOf(match) === cycle && match.engine!.turnCursor === 0;
  };

export const twoAgainstOneRotate = rotates('x01-501', sized(2, 1), 'A1 C1 A2 C1');
/**
 * The sides alternate while each goes round its own members, so the order repeats once both rounds
 * end together. Three and two members meet after 6 turns a side, which makes 12 visits: the first
 * side goes round twice, the second three times.
 */
export const THREE_AGAINST_TWO = 'A1 C1 A2 C2 A3 C1 A1 C2 A2 C1 A3 C2';

const resumesAfter =
  (visits: number, who: string, thrower: PlayerId): Check =>
  () => {
    // One place of the cursor is used up per visit. It equals the number of visits just while that
    // number is below the length of the cycle, as with 3 of 4 or 7 of 12; after a full cycle it is
    // back at 0.
    const match = reloaded(enterVisits(playX01(who), ...Array<number>(visits).fill(1)));
    return (
      t641ValidateTeamX01EngineRecord(match) && match.engine!.turnCursor === visits && whoThrows(match) === thrower
    );
  };
export const twoAgainstOneResume = resumesAfter(3, sized(2, 1), 'C1');

const SIZES = [1, 2, 3];
/**
 * Nine pairs take the numbers 04 to 12 between the written checks. The second size changes
 * fastest: 1v1 is place 0 and gets 04, 2v3 is place 5 and gets 09, 3v3 gets 12. A fourth size
 * would run into the 13 that follows.
 */
const everyPair = Object.fromEntries(
  SIZES.flatMap(first => SIZES.map(second => [first, second] as const)).map(([first, second], place) => [
    `${String(place + 4).padStart(2, '0')} ${first}v${second} valid`,
    isValid(first, second),
  ]),
);

const CARDS = '.t641-team-card';
const cardsAt = (at: Size, measure: Measure) =>
  measured(pickerScreen(4, 'teams'), together(fixedFrame, usable(`${CARDS} :is(button, select)`), measure), [at]);

/**
 * The checks made with afterResizing mostly look at the second side, whose size is 3, then 2,
 * still 2 while the question is open, and 1 once it is confirmed.
 */
export const teamSizes = group('UNIVERSAL UNEVEN TEAM SIZE SELECTOR', {
  // A size is set by a pair of buttons.
  '01 Team slider expands to available Player pool': sizeFollowsRoster,
  '02 Team 2 slider displays 1–3': afterResizing(({ larger, smaller, confirmed }) =>
    same(
      [larger, smaller, confirmed].map(({ sizes }) => sizes[1]),
      [3, 2, 1],
    ),
  ),
  '03 Sliders operate independently': afterResizing(({ larger, confirmed }) =>
    same(
      [larger.sizes, confirmed.sizes],
      [
        [2, 3],
        [2, 1],
      ],
    ),
  ),
  ...everyPair,
  '13 Selected slider value controls visible slots': afterResizing(seen =>
    each(Object.values(seen), ({ sizes, slots }) => slots.length === sizes[1]),
  ),
  '14 Increasing creates an empty slot': afterResizing(({ larger }) => same(larger.slots, ['C1', 'C2', ''])),
  '15 Reducing an empty slot works immediately': afterResizing(
    ({ smaller }) => !smaller.asked && same(smaller.slots, ['C1', 'C2']),
  ),
  '16 Reducing an occupied slot asks confirmation': afterResizing(
    ({ questioned, confirmed }) =>
      questioned.question.includes('Remove C2 from Team 2?') &&
      same([questioned.slots, confirmed.slots], [['C1', 'C2'], ['C1']]),
  ),
  '17 Duplicate Player is blocked': () =>
    addPlayers(...FOUR) &&
    refuses(
      () =>
        createTeamMatchRecord({
          sidePlayerIds: [
            ['A1', 'A2'],
            ['A1', 'C2'],
          ],
        }),
      'more than one MatchSide',
    ),
  '18 Team names are unaffected by size': afterResizing(seen =>
    each(Object.values(seen), ({ name }) => name === 'Vantor Crew'),
  ),
  '19 No synthetic Players are created': () => createsNoPlayer('x01-501', sized(3, 3)),
  '20 X01 uneven rotation is correct': twoAgainstOneRotate,
  '21 Cricket uneven rotation is correct': rotates('cricket-standard', sized(3, 2), THREE_AGAINST_TWO),
  '22 Mickey uneven rotation is correct': rotates('mickey-1', sized(1, 3), 'A1 C1 A1 C2 A1 C3'),
  '23 Party uneven rotation is correct': rotates('party-shanghai', sized(2, 3), 'A1 C1 A2 C2 A1 C3 A2 C1 A1 C2 A2 C3'),
  '24 Practice Relay uneven rotation is correct': rotates('practice-countup', sized(3, 1), 'A1 C1 A2 C1 A3 C1'),
  '25 Side and member cursor survives reload': resumesAfter(7, sized(3, 2), 'C2'),
  '26 Undo preserves the correct next human': () => {
    const match = enterVisits(playX01(sized(2, 1)), 60, 45);
    // C1 threw the 45, so undoing it puts C1 up again, and throwing it once more leads to A2. The
    // undo changes the match itself, which is why it has to come first.
    return undoX01Action(match) && whoThrows(match) === 'C1' && whoThrows(enterVisits(match, 45)) === 'A2';
  },
  '27 Team round calculation remains Side-based': () => {
    const match = playX01(sized(3, 1));
    // One more visit is entered for each number, on the same match. A round is one visit per side:
    // after 1 visit it is round 1, after 2 and 3 round 2, after 6 round 4, although one side has
    // three members.
    return each([1, 2, 2, 3, 3, 4], round => v25RoundInfo(enterVisits(match, 1)).round === round);
  },
  '28 Historical 2v2 reload is unchanged': resumesAfter(3, TWO_PAIRS, 'C2'),
  '29 v11 import accepts valid uneven Team': () => {
    // playX01 has to run first: the export is given no match and takes what the data holds.
    const { sides } = playX01(sized(3, 2));
    const { version, nights } = exportAndImport();
    return version === 11 && same(nights[0]!.matches[0]!.sides, sides);
  },
  '30 Invalid zero-member Side rejects': () =>
    refuses(() => createMatchSide({ playerIds: [] }), 'at least one real Player'),
  '31 Four-member Side is valid when Players are unique': () =>
    playX01('A1 A2 A3 C1 | C2').sides![0]!.playerIds.length === 4,
  '32 Individual mode remains unchanged': playersHaveNoTeamSetup,
  '33 Phone layout passes': cardsAt(PHONE, inColumns(CARDS, 1)),
  '34 Tablet layout passes': cardsAt(TABLET, every('.side-size button', highEnough)),
  '35 Landscape layout passes': cardsAt(PHONE_SIDEWAYS, page => apart(allShown(CARDS, page))),
});
