/** The practice and party games take their place in the life of a match. */
import { nowISO, uid } from '../../core/clock';
import { clone } from '../../core/json';
import { Vq } from '../../core/root';
import type { MatchRecord, PlayerId } from '../../data/records';
import { type FamilyRules, familyRules } from '../../domain/match/families';
import { challengeRules } from '../../domain/match/result/ranking';
import { addEngineOwner } from '../../domain/match/start/engine-owners';
import { relayRules } from '../../domain/sides/cursor';
import { getSideForPlayer, isTeamPlay } from '../../domain/sides/sides';
import { challengeEngine, standingOf } from './engine';
import { HALF_IT_RULE_TYPES } from './half-it/rule-types';
import { HALF_IT } from './half-it/tokens';
import { challengeRanking, challengeTarget, newChallengeEngine } from './rules';
import { m15cHalfOptionsRenderer } from './setup/half-it-step';
import { takeBackWin, trimUndo } from './undo';

const everyGame: Omit<FamilyRules, 'serves'> = {
  newEngine: newChallengeEngine,
  // Sets the same flag that a finished game leaves, and that `isOut` reads.
  retire(match, playerId) {
    standingOf(match, playerId).finished = true;
  },
  // A player in a side is out as soon as that side's standing is finished; a player without one is
  // looked up by his own id. A match without an engine, or without a standing for that id, counts
  // as still in.
  isOut(match, playerId) {
    const owner = getSideForPlayer(match, playerId)?.id ?? playerId;
    return Boolean(match.engine && challengeEngine(match).player?.[owner]?.finished);
  },
  takeBackWin,
  trimUndo,
};

/**
 * Wraps round the list of players: of three, index 2 is followed by (2 + 1) % 3 = 0. A match with
 * no index yet counts as begun by player 0, so player 1 is next.
 */
const nextStarterIndex = ({ challengeStarterIndex = 0, playerIds }: MatchRecord) =>
  (challengeStarterIndex + 1) % playerIds.length;

/**
 * Has to run before `resetLeg`, which replaces the engine whose events, standings and finishing
 * order are stored here. An engine without a leg number counts as leg 1.
 */
function recordLeg(match: MatchRecord, winnerId: PlayerId): void {
  const { legNumber = 1, events, player, completedOrder = [] } = challengeEngine(match);
  const played = clone({ events, scores: player, completedOrder });
  const leg = { id: uid('leg'), number: legNumber, winnerId, winnerSideId: null, ...played, completedAt: nowISO() };
  match.legs = [...(match.legs ?? []), leg];
}

function resetLeg(match: MatchRecord): void {
  // The starter moves on first, because the new engine takes its `activeIndex` from it. Each call
  // moves it one further, so a second reset for the same leg would skip a player. For the same
  // reason `nextStarter` names the coming leg's starter just until this has run.
  match.challengeStarterIndex = nextStarterIndex(match);
  match.engine = { ...newChallengeEngine(match), activeIndex: match.challengeStarterIndex };
}

const isHalfIt = (match: MatchRecord) => match.challengeGame === HALF_IT;

/** Only a sequence of one's own is played over legs and sets, and only by players. */
familyRules['half-it-custom'] = {
  ...everyGame,
  // A match that passes here passes the broader test of 'half-it' below as well; this entry
  // differs from that one by its `legs`.
  serves: match => isHalfIt(match) && match.halfItMode === 'custom' && !isTeamPlay(match),
  legs: { record: recordLeg, reset: resetLeg, nextStarter: match => match.playerIds[nextStarterIndex(match)] },
};
familyRules['half-it'] = { ...everyGame, serves: isHalfIt };
familyRules.challenge = { ...everyGame, serves: match => Boolean(match.challengeGame) };

challengeRules.ranking = challengeRanking;
// In a relay the standings are kept under the id of the side, so that id is looked up directly.
relayRules.finished = (match, sideId) => standingOf(match, sideId).finished;

addEngineOwner('HalfIt', {
  owner: 'existing-half-it-engine',
  create: newChallengeEngine,
  target: (match: MatchRecord) => challengeTarget(match),
  // Hands out a new array at each call, so a caller that sorts or cuts it leaves the shared list
  // alone.
  ruleCatalog: () => [...HALF_IT_RULE_TYPES],
  builder: () => m15cHalfOptionsRenderer,
});
Vq.legacy.adapters.push({
  name: 'Half-It custom engine',
  owner: 'Vq.GameEngines.HalfIt',
  classification: 'ADAPTER',
  reason: 'Half It is scored by the engine of the practice and party games.',
});
