/** From the draft of the shared setup to the plan of a stage, and back. */
import { clone, listOf, oneOf } from '../../core/json';
import type { PlayerId, StagePlan } from '../../data/records';
import { type GameFamilyId, vqGameFamilyFor } from '../../domain/games/families';
import { v22RoundLimit } from '../../domain/games/labels/x01';
import { HALF_IT_DEFAULT } from '../../domain/games/tables';
import { hfFormatForMatch, SINGLE_LEG } from '../../domain/match-format';
import type { StageTeamSetup } from '../../domain/nights/records';
import { stageConfig } from '../../domain/nights/stages/config';
import { m15dScoringKey, type StageOptions } from '../../domain/nights/stages/settings';
import { hfOrder } from '../../domain/sides/order';
import { isX01 } from '../../domain/sides/sides';
import { m15bBuildTargetLaunchConfig } from '../../games/cricket/setup/launch';
import { USUAL_TACTICS } from '../../games/cricket/setup/options';
import { m14BuildX01LaunchConfig } from '../../games/x01/setup/launch';
import { m14X01DefaultOptions } from '../../games/x01/setup/options';
import { type GameOptions, m14CreateSetupDraft, type SetupDraft, type SideKey } from '../../setup/draft/draft';
import { startingKeyOf } from '../../setup/draft/teams';
import { listedOrder } from '../../setup/draft/turn-order';
import { m15cBuildIndividualLaunchConfig } from '../../setup/individual';
import { m14FinalValidation } from '../../setup/launch/launch';
import { refuseStageStart } from '../../setup/stage-policy';
import { playedInLegs } from './readiness';

/**
 * The common form into which each family's launch settings are brought before stageConfig makes a
 * plan of them. `outMode` is filled for x01 alone.
 */
interface Chosen {
  choice: string;
  outMode?: string;
  options: StageOptions;
}

function x01Stage(draft: SetupDraft): Chosen {
  const { startingScore, outMode, inMode, inputMode, roundLimit, matchFormat } = m14BuildX01LaunchConfig(draft);
  // A starting score that a stage may not have comes back as a reason, which is thrown for the
  // user to read.
  const refusal = refuseStageStart(startingScore);
  if (refusal) throw new Error(refusal);
  // The `:1` is fixed, as in `501:1`; the length that was really chosen travels in `matchFormat`.
  // The round limit changes its name to `x01Rounds` on the way.
  return { choice: `${startingScore}:1`, outMode, options: { inMode, inputMode, x01Rounds: roundLimit, matchFormat } };
}

function cricketStage(draft: SetupDraft): Chosen {
  const config = m15bBuildTargetLaunchConfig(draft);
  const { gameType, variant, scoringModeKey, matchFormat } = config;
  const { tacticsRange, tacticsMode, tacticsRounds, tacticsOverkill } = config;
  // A special variant becomes the second half of the key, so cutthroat gives `cricket:cutthroat`.
  // The standard one, or none, gives `cricket:1`. That 1 does not tell the scoring chosen, which
  // goes along as `scoringModeKey`.
  return {
    choice: `${gameType}:${variant && variant !== 'standard' ? variant : 1}`,
    options: { scoringModeKey, matchFormat, tacticsRange, tacticsMode, tacticsRounds, tacticsOverkill },
  };
}

/**
 * Golf is `party-golf` in the shared setup but `golf` as a stage; GAME_IDS turns it back. The
 * Half-It targets are joined into one text with commas, and stay undefined if there is no
 * sequence.
 */
function partyStage(draft: SetupDraft): Chosen {
  const { gameId, golfFormat, halfItMode, halfItSequence } = m15cBuildIndividualLaunchConfig(draft);
  return gameId === 'party-golf'
    ? { choice: 'golf', options: { golfFormat } }
    : { choice: gameId, options: { halfItMode, halfItCustom: halfItSequence?.join(',') } };
}

/**
 * A family without an entry, such as practice, cannot become a stage here: m15dR3PlanFromDraft
 * then throws.
 */
const STAGES: Partial<Record<GameFamilyId, (draft: SetupDraft) => Chosen>> = {
  x01: x01Stage,
  cricket: cricketStage,
  party: partyStage,
};

const keyAt = (place: number): SideKey => (place ? 'B' : 'A');

export function m15dR4TeamSetupFromDraft(draft: SetupDraft): StageTeamSetup {
  // The player lists are copied, so a later change to the draft's lists does not reach the plan. A
  // name of nothing but spaces becomes null.
  const sides = draft.teams.map(({ key, displayName, playerIds }, place) => ({
    key: key || keyAt(place),
    displayName: displayName?.trim() || null,
    playerIds: [...playerIds],
  }));
  const startingSideKey = startingKeyOf(draft) ?? sides[0]?.key ?? 'A';
  // hfOrder is given the starting side first. Turning the list round does that for two sides, the
  // number that playedBy insists on. The copy is needed because `reverse` works in place and would
  // also turn the `sides` that are returned.
  const inTurn = sides[0]?.key === startingSideKey ? sides : [...sides].reverse();
  // The side's key goes in as `id` and comes back as `sideId`, from which it gets its name
  // `sideKey` in the plan.
  const turnOrder = hfOrder({ sides: inTurn.map(side => ({ ...side, id: side.key, competitionEntryId: null })) }).map(
    ({ sideId, playerId, memberIndex }) => ({ sideKey: sideId, playerId, memberIndex }),
  );
  return { sides, startingSideKey, turnOrder };
}

function playedBy(draft: SetupDraft): Pick<StagePlan, 'playMode' | 'teamSetup'> {
  if (draft.mode !== 'teams') return { playMode: 'individual' };
  const teamSetup = m15dR4TeamSetupFromDraft(draft);
  if (teamSetup.sides.length !== 2 || teamSetup.sides.some(side => !side.playerIds.length)) {
    throw new Error('Exactly two non-empty Teams are required.');
  }
  return { playMode: 'teams', teamSetup };
}

/**
 * The order listed for throwing comes first; if it is empty, the players stand in the order of the
 * draft.
 */
const playersOf = (draft: SetupDraft): PlayerId[] => (listedOrder(draft).length ? listedOrder(draft) : draft.players);

const isRandomCricket = (plan: StagePlan) => plan.type === 'cricket' && plan.cricketVariant === 'random';

/** Throws what the user has to change. Random Cricket keeps the targets that `previous` has drawn. */
export function m15dR3PlanFromDraft(draft: SetupDraft, number: number, previous: StagePlan | null = null): StagePlan {
  // The check runs before any family's builder, and of several errors the user gets the first.
  const { valid, errors } = m14FinalValidation(draft);
  if (!valid) throw new Error(errors[0] ?? 'Complete the Stage setup.');
  const stageOf = draft.gameFamily && STAGES[draft.gameFamily];
  if (!stageOf) throw new Error('Choose a League-supported game.');
  const { choice, outMode, options } = stageOf(draft);
  // What playedBy gives is spread last, so its play mode replaces one that stageConfig may have
  // set.
  const plan = { ...stageConfig(choice, playersOf(draft), number, outMode, options), ...playedBy(draft) };
  // Both plans have to be Random Cricket. On a change from it to another game the old targets are
  // dropped, and on a change to it the new plan keeps its own. The list is copied so that the two
  // plans do not share it.
  if (previous?.targets?.length && isRandomCricket(previous) && isRandomCricket(plan)) {
    plan.targets = [...previous.targets];
  }
  return plan;
}

const GAME_IDS = new Map([
  ['mickey', 'mickey-1'],
  ['golf', 'party-golf'],
  ['party-half-it', 'party-half-it'],
]);

/**
 * The reverse of the choices made above: a plan of type `501` gives `x01-501`, and a cutthroat one
 * gives `cricket-cutthroat`. Types other than x01 and cricket are looked up in GAME_IDS, and one
 * that is missing there gives null.
 */
function m15dR3GameIdFromPlan(plan: StagePlan): string | null {
  if (isX01(plan)) return `x01-${plan.type}`;
  if (plan.type !== 'cricket') return GAME_IDS.get(plan.type) ?? null;
  return `cricket-${oneOf(plan.cricketVariant, ['random', 'tactics', 'cutthroat'], 'standard')}`;
}

/**
 * The plan holds the rounds of Tactics as `maxRounds`, while the setup calls them `tacticsRounds`.
 * Values missing from an older or partial plan are filled with the usual ones.
 */
const tacticsOf = (plan: StagePlan) => ({
  tacticsRange: plan.tacticsRange ?? USUAL_TACTICS.tacticsRange,
  tacticsMode: plan.tacticsMode ?? USUAL_TACTICS.tacticsMode,
  tacticsRounds: plan.maxRounds ?? USUAL_TACTICS.tacticsRounds,
  tacticsOverkill: Boolean(plan.tacticsOverkill),
});

function optionsOf(plan: StagePlan, game: string): GameOptions {
  if (game === 'party-golf') return { golfFormat: plan.golfFormat || '18' };
  if (game === 'party-half-it') {
    const sequence = listOf<string>(plan.halfItSequence);
    // The sequence is spelled out as a custom one whatever mode it was planned with, so the draft
    // shows the very targets of the plan. An empty list gives the default targets.
    return { halfItMode: 'custom', halfItSequence: [...(sequence.length ? sequence : HALF_IT_DEFAULT)] };
  }
  if (!isX01(plan)) {
    return { scoringMode: m15dScoringKey(plan.scoringMode), ...(game === 'cricket-tactics' && tacticsOf(plan)) };
  }
  // The defaults come first, so that the plan's own values, written after them, win.
  return {
    ...m14X01DefaultOptions(game),
    startingScore: Number(plan.type),
    inMode: plan.inMode || 'straight',
    outMode: plan.outMode || 'double',
    inputMode: plan.inputMode === 'dart' ? 'dart' : 'round',
    roundLimit: v22RoundLimit(plan.roundLimit),
  };
}

/**
 * A plan counts as one for teams if it has both the mode and the team setup. With either missing
 * it opens for individuals, who throw in the order of `participantIds`.
 */
function sidesOf({ playMode, teamSetup, participantIds }: StagePlan): Partial<SetupDraft> {
  if (playMode !== 'teams' || !teamSetup) {
    return { mode: 'individual', turnOrder: { kind: 'individual', playerIds: participantIds } };
  }
  const teams = teamSetup.sides.map(({ displayName, playerIds }, place) => ({
    key: keyAt(place),
    displayName: displayName ?? '',
    playerIds,
  }));
  // The sides get new keys by place, so the starting side has to be carried over by place too.
  // With sides stored as B, A and A starting, A is found at place 1 and its new key is B. If no
  // side matches, -1 is raised to 0 and the first side starts.
  const starts = teamSetup.sides.findIndex(side => side.key === teamSetup.startingSideKey);
  const startingSideKey = keyAt(Math.max(0, starts));
  return { mode: 'teams', teams, turnOrder: { kind: 'teams', model: 'ordered-sides', startingSideKey } };
}

/** Null for a game that the shared setup does not know. */
export function m15dR3DraftFromPlan(plan: StagePlan): SetupDraft | null {
  const game = m15dR3GameIdFromPlan(plan);
  if (!game) return null;
  // sidesOf comes last so that its mode and turn order replace those of the fresh draft. The parts
  // still refer to the plan's own lists, which is why the whole passes through `clone` before it
  // is handed out for editing.
  return clone({
    ...m14CreateSetupDraft('league-stage'),
    game,
    gameFamily: vqGameFamilyFor(game),
    gameOptions: optionsOf(plan, game),
    matchFormat: playedInLegs(plan) ? hfFormatForMatch(plan) : SINGLE_LEG,
    players: plan.participantIds,
    ...sidesOf(plan),
  });
}
