/** The fifth step: the order, or two sides and which of them begins. */
import { m14EnsureSetupDraft as draft } from '../../setup/draft/draft';
import { m14BalancedTeams, m14BuildTeams, startingKeyOf } from '../../setup/draft/teams';
import { m14TurnOrderValidation } from '../../setup/draft/turn-order';
import { firstToLegs } from '../fixtures/formats';
import { tap, textsOf } from '../fixtures/hands';
import { openDraft, sidesOf, x01Draft } from '../fixtures/open-draft';
import { each, same } from '../fixtures/records';
import { allOf, group } from '../runner';
import { noOldTeamControls } from './mode-and-players';

const lineUp = () =>
  draft()
    .teams.map(team => team.playerIds.join(' '))
    .join(' | ');
const sidesValid = (who: string, starting?: 'A' | 'B') =>
  m14TurnOrderValidation(x01Draft(sidesOf(who, starting))).valid;
const throwFirst = (key: string) => `[data-m14-starting-side="${key}"]`;

function orderHoldsEveryoneOnce(): boolean {
  const valid = (order: string) =>
    m14TurnOrderValidation(x01Draft({ players: [...'abc'], turnOrder: { kind: 'individual', playerIds: [...order] } }))
      .valid;
  return valid('cab') && !valid('aac') && !valid('ab');
}

function twoSides(): boolean {
  const valid = (teams: ReturnType<typeof m14BalancedTeams>) =>
    m14TurnOrderValidation(x01Draft({ ...sidesOf('a | b c'), teams })).valid;
  const [first, second] = m14BalancedTeams([...'abc']);
  const everyone = { ...first!, playerIds: [...'abc'] };
  return valid([first!, second!]) && !valid([everyone]) && !valid([everyone, { ...second!, playerIds: [] }]);
}

const unevenSidesValid = () => sidesValid('a | b c d e f g') && sidesValid('a | b c d e f g', 'B');

/** Moves, reorders, balances and chooses who throws first, on an open step with A1 and A2 against C1 and C2. */
export function sidesFollowControls(): boolean {
  const rest = () => ({ ...draft(), teams: null, turnOrder: null });
  const before = rest();
  const controls = [
    '[data-m14-move-other-team="0"][data-m14-order-player="A1"]',
    '[data-m14-team-member-move][data-m14-order-player="A1"][data-m14-order-delta="-1"]',
    '[data-m14-balance-teams]',
    throwFirst('B'),
  ];
  const lineUps = controls.map(control => {
    tap(control);
    return lineUp();
  });
  return (
    same(lineUps, ['A2 | C1 C2 A1', 'A2 | C1 A1 C2', 'A1 C1 | A2 C2', 'A1 C1 | A2 C2']) &&
    same(
      draft().teams.map(team => team.displayName),
      ['Alpha', 'Bravo'],
    ) &&
    startingKeyOf(draft()) === 'B' &&
    same(rest(), before)
  );
}

export function casualSidesFollowControls(): boolean {
  openDraft(x01Draft({ ...sidesOf('A1 A2 | C1 C2'), matchFormat: firstToLegs(3) }), 5);
  return sidesFollowControls();
}

export const turnOrder = group('M1.4E SMART TEAMS / TURN ORDER', {
  '01 Individual order contains every selected Player exactly once': orderHoldsEveryoneOnce,
  '02 Teams always contain exactly two non-empty sides': twoSides,
  '03 Unequal and odd Team sizes are valid': unevenSidesValid,
  '04 No Team-size control exists in M1.4 Step 5': noOldTeamControls,
  '05 Every selected Player appears exactly once across Teams': () => sidesValid('a c | b') && !sidesValid('a c | a b'),
  '06 Team moves and reorders do not alter Step 1–4 state': casualSidesFollowControls,
});

function starterKeepsSides(): boolean {
  const before = x01Draft(sidesOf('C1 A1 | C2 A2'));
  openDraft(before, 5);
  return each(['B', 'A', 'B'], key => {
    tap(throwFirst(key));
    return startingKeyOf(draft()) === key && same(draft().teams, before.teams);
  });
}

function balancesByCount(): boolean {
  const sizes = (ids: string) => m14BuildTeams([...ids], 'balance-by-count').map(team => team.playerIds.length);
  return same(['abc', 'abcde', 'abcdefg'].map(sizes), [
    [2, 1],
    [3, 2],
    [4, 3],
  ]);
}

export function previewsThrows(): boolean {
  openDraft(x01Draft(sidesOf('A1 A2 | C1', 'B')), 5);
  return same(textsOf('.m14-throws li'), ['1 C1', '2 A1', '3 C1', '4 A2']) && lineUp() === 'A1 A2 | C1';
}

export const teamBalance = group('M1.4E-R1 TEAM BALANCE + STARTING-SIDE CONTROL', {
  '01 starter change owns turnOrder only and preserves Team rosters': starterKeepsSides,
  '02 repeated starter changes preserve roster membership member order and Team names': starterKeepsSides,
  '03 Balance Teams delegates to reusable balance-by-count strategy owner': allOf(
    casualSidesFollowControls,
    balancesByCount,
  ),
  '04 balance-by-count produces source-supported approximately-even two-side drafts': balancesByCount,
  '05 uneven manual Teams remain valid after balancing': unevenSidesValid,
  '06 Team-size controls remain absent and only explicit move controls change membership': allOf(
    noOldTeamControls,
    casualSidesFollowControls,
  ),
  '07 derived Team throw preview honors startingSideKey without swapping Teams': previewsThrows,
});
