/** The matches that are scored for a stage. They are new records; nothing is stored or changed here. */
import { clone, fieldsOf, type JsonRecord } from '../../../core/json';
import type { MatchRecord, PlayerId, StagePlan } from '../../../data/records';
import { cricketTargets, randomCricketTargets } from '../../games/cricket-targets';
import { v22RoundLimit } from '../../games/labels/x01';
import { CHALLENGE_OPTIONS, ownFields, PLANNED_FIELDS } from '../../games/options';
import { makeMatch } from '../../match/record';
import { bestOfFormat, hfFormatForMatch } from '../../match-format';
import { isTargetGame, isX01 } from '../../sides/sides';
import { createTeamMatchRecord, type SideInput } from '../../sides/validation';
import { GROUP_KEYS, vq46ValidateGroups } from '../groups';
import type { BothTeams, StageGroups } from '../records';
import { SHEET_TEAMS } from '../scoresheet/lineup';
import { isGolfStage, isPartyStage } from './plans';

/**
 * Makes the match records in which a stage plan is played. `stagePlanMatches` picks one way by the
 * plan's shape: a scoresheet, groups, single players or teams. The first two split the players and
 * come back to the same builders with fewer of them. Games in legs give a match for each pair or
 * one between two sides, while party games and drills give one match for all players together.
 * Settings that both kinds of leg match need come from `legRules`, so a new rule for legs belongs
 * there.
 */
export const M15D_R3_MILESTONE = 'M1.5D-R3-league-shell-shared-setup-integration';

type PlanField = keyof StagePlan;
/**
 * `legRules` copies these for every game in legs, so `maxRounds` reaches an X01 match as well,
 * beside its own `roundLimit`.
 */
const TACTICS_FIELDS: readonly PlanField[] = ['tacticsRange', 'tacticsMode', 'tacticsOverkill', 'maxRounds'];

/** Those of the named fields that the plan has. */
const fieldsSet = (plan: StagePlan, names: readonly PlanField[]): JsonRecord =>
  Object.fromEntries(names.filter(name => (plan[name] ?? null) !== null).map(name => [name, plan[name]]));

/**
 * Each group numbers its matches from 1. Two groups of three would both give 1 to 3; this makes
 * them 1 to 6. It writes to the matches it is given, which are new ones.
 */
const inOrder = (matches: MatchRecord[]) => matches.map((match, place) => Object.assign(match, { order: place + 1 }));

/** Everyone against everyone, the earlier of the list first; one player plays alone. */
export function roundRobin(
  ids: readonly PlayerId[],
  stage: number,
  type: string,
  scoringMode: boolean | null = null,
  bestOf: number | null = null,
  outMode = 'double',
  extra: JsonRecord = {},
): MatchRecord[] {
  // For a, b and c the pairs are a-b, a-c and b-c; four players make six. A lone player is paired
  // with themselves, and an empty list gives no match.
  const pairs = ids.flatMap((a, place) => (ids.length === 1 ? ids : ids.slice(place + 1)).map(b => [a, b] as const));
  return pairs.map(([a, b], place) => makeMatch(a, b, stage, type, scoringMode, place + 1, bestOf, outMode, extra));
}

/** One match of all the stage's players. */
function sharedMatch({ participantIds: playerIds, number, type }: StagePlan, fields: JsonRecord): MatchRecord {
  // Needs at least one player. `makeMatch` takes two, so the first is passed twice and the full
  // list goes in with the extra fields. `fields` comes last and may replace any of these.
  const legWins = Object.fromEntries(playerIds.map(id => [id, 0]));
  return makeMatch(playerIds[0]!, playerIds[0]!, number, type, null, 1, 1, 'double', { playerIds, legWins, ...fields });
}

/**
 * Random checkout gets its own fields after the planned ones, so they win over values of the same
 * name in the plan.
 */
const practiceMatch = (plan: StagePlan) =>
  sharedMatch(plan, {
    challengeGame: plan.type,
    challengeCategory: 'practice',
    maxRounds: plan.maxRounds,
    ...fieldsSet(plan, PLANNED_FIELDS),
    ...(plan.type === 'practice-random-checkout' && ownFields(plan.type, fieldsOf(plan), plan.participantIds)),
  });

/** What an older plan lacks of its game's numbers and sequences is drawn now. */
const drawnFields = ({ type, participantIds, shanghaiMode, killerNumbers }: StagePlan) =>
  type === 'party-half-it' || killerNumbers ? {} : ownFields(type, { shanghaiMode }, participantIds);

const KILLER = ['killerLives', 'killerSegment', 'killerNumberMode', 'killerSelfRule'] as const;

function partyMatch(plan: StagePlan): MatchRecord {
  // The plan's values go over the drawn ones. `fieldsSet` skips nulls, so a draw survives only
  // where the plan has nothing.
  const own = { ...drawnFields(plan), ...fieldsSet(plan, PLANNED_FIELDS) };
  const sequence = (own.shanghaiSequence ?? own.bermudaSequence) as string[] | undefined;
  // A sequence decides the length of the game: seven targets mean seven rounds, even if the plan
  // says 20. `maxRounds` stands after `own` for that reason, and the usual Killer values stand
  // before it so that the plan can replace them.
  return sharedMatch(plan, {
    inMode: plan.inMode,
    inputMode: plan.inputMode,
    challengeGame: plan.challengeGame || plan.type,
    challengeCategory: 'party',
    halfItMode: null,
    halfItSequence: null,
    ...Object.fromEntries(KILLER.map(name => [name, CHALLENGE_OPTIONS[name].usual])),
    ...own,
    maxRounds: sequence?.length ?? plan.maxRounds ?? 20,
  });
}

/** What players and sides alike take from a stage that is played in legs. */
function legRules(plan: StagePlan, milestone: string) {
  const matchFormat = hfFormatForMatch(plan);
  // A target game needs a plain yes or no, so a missing scoring mode becomes false there; for
  // other games it stays null. `extra` is kept apart because each caller adds fields of its own to
  // it.
  return {
    scoringMode: isTargetGame(plan) ? Boolean(plan.scoringMode) : (plan.scoringMode ?? null),
    bestOf: bestOfFormat(matchFormat),
    extra: {
      inMode: plan.inMode,
      inputMode: plan.inputMode,
      ...fieldsSet(plan, TACTICS_FIELDS),
      ...(isX01(plan) && { roundLimit: v22RoundLimit(plan.roundLimit) }),
      matchFormat,
      modernSetup: { milestone, context: 'league' },
    },
  };
}

function individualMatches(plan: StagePlan): MatchRecord[] {
  const { participantIds, number, type, outMode, cricketVariant, targets } = plan;
  // Golf gets no match records from a plan, so an empty list is no failure here.
  if (isGolfStage(plan)) return [];
  if (type.startsWith('practice-')) return [practiceMatch(plan)];
  if (isPartyStage(plan)) return [partyMatch(plan)];
  const { scoringMode, bestOf, extra } = legRules(plan, 'league-stage-match-format');
  const board = { cricketVariant: cricketVariant || 'standard', targets: targets ?? null };
  return roundRobin(participantIds, number, type, scoringMode, bestOf, outMode, { ...extra, ...board });
}

/** The two sides of a team stage, the one that throws first in front. */
function m15dR4LaunchSides({ number, teamSetup }: StagePlan): SideInput[] {
  const { sides = [], startingSideKey } = teamSetup ?? {};
  // With 'away' starting, the result is away, then home. A starting key that fits neither side
  // leaves the first place empty, and the check below throws.
  const both = [sides.find(side => side.key === startingSideKey), sides.find(side => side.key !== startingSideKey)];
  return both.map(side => {
    if (!side?.playerIds.length) throw new Error(`Stage ${number} needs exactly two non-empty Teams.`);
    return { playerIds: [...side.playerIds], displayName: side.displayName || null, competitionEntryId: null };
  });
}

/**
 * A random plan that already has targets does not draw again; only one without them gets new
 * numbers now.
 */
const cricketBoard = (plan: StagePlan) => ({
  cricketVariant: plan.cricketVariant || 'standard',
  targets: plan.cricketVariant === 'random' && !plan.targets?.length ? randomCricketTargets() : cricketTargets(plan),
});

/**
 * The start belongs to a side and not to a player, so `startingPlayerId` is null and
 * `startingSideKey` holds the answer. The order of the sides says the same, since
 * `m15dR4LaunchSides` puts the starting side in front.
 */
export function m15dR4TeamMatchFromPlan(plan: StagePlan): MatchRecord {
  const { number: stage, type, outMode, teamSetup } = plan;
  const { extra, ...rules } = legRules(plan, M15D_R3_MILESTONE);
  return createTeamMatchRecord({
    sides: m15dR4LaunchSides(plan),
    stage,
    type,
    outMode,
    ...rules,
    extra: {
      ...extra,
      ...(type === 'cricket' && cricketBoard(plan)),
      startPolicy: 'ordered',
      startingPlayerId: null,
      startingSideKey: teamSetup?.startingSideKey ?? null,
      entryMode: isX01(plan) ? 'visit' : 'dart',
      setWins: {},
      currentSetLegWins: {},
    },
  });
}

/**
 * Builds the match for all players first, because that settles the game's fields, and then hands
 * all of them to the team match as extras. The sides keep the order they have in the plan.
 */
function teamHalfIt(plan: StagePlan): MatchRecord {
  const single = partyMatch(plan);
  const { stage, type, scoringMode, bestOf, outMode } = single;
  const sides = (plan.teamSetup?.sides ?? []).map(({ playerIds, displayName }) => ({ playerIds, displayName }));
  return createTeamMatchRecord({ sides, stage, type, scoringMode, bestOf, outMode, extra: fieldsOf(single) });
}

/** The matches of a stage for some of its players only. */
export const matchesAmong = (plan: StagePlan, participantIds: PlayerId[]): MatchRecord[] =>
  individualMatches({ ...plan, participantIds });

function groupMatches(plan: StagePlan, groups: StageGroups): MatchRecord[] {
  vq46ValidateGroups(plan, groups);
  // A group of one is left out, since `roundRobin` would pair that player with themselves. Groups
  // of three and two give 3 + 1 matches.
  const playing = GROUP_KEYS.filter(key => groups[key].length > 1);
  return playing.flatMap(key => matchesAmong(plan, groups[key]).map(match => ({ ...match, vq46Group: key })));
}

function sheetMatch(plan: StagePlan, fixture: BothTeams<PlayerId[]>): MatchRecord {
  // The fixture's players replace the `home` and `away` of the stage's sheet. The copy keeps later
  // changes to a match's sheet out of the plan.
  const vq46Sheet = clone({ ...plan.vq46Sheet!, ...fixture });
  // These types are played side against side. Any other fixture keeps the first match made from
  // its players, home in front: with one player a team, that is the home player against the away
  // player.
  if (!['1001', '801', 'mickey'].includes(plan.type)) {
    return { ...matchesAmong(plan, [...fixture.home, ...fixture.away])[0]!, vq46Sheet };
  }
  // Home starts and therefore stands in front. The teams are then marked by place, so the order of
  // the sides has to agree with `SHEET_TEAMS`.
  const sides = SHEET_TEAMS.map(key => ({ key, displayName: vq46Sheet.names[key], playerIds: fixture[key] }));
  const match = m15dR4TeamMatchFromPlan({ ...plan, teamSetup: { sides, startingSideKey: 'home' } });
  return { ...match, sides: match.sides!.map((side, place) => ({ ...side, vq46Team: SHEET_TEAMS[place] })), vq46Sheet };
}

/** Throws what is wrong with the stage's groups or sides. */
export function stagePlanMatches(plan: StagePlan): MatchRecord[] {
  // A sheet goes before groups, and groups before teams. Only these two need numbering across the
  // stage, because `roundRobin` has already numbered a stage of single players.
  if (plan.vq46Sheet) return inOrder((plan.vq46Fixtures ?? []).map(fixture => sheetMatch(plan, fixture)));
  if (plan.vq46Groups) return inOrder(groupMatches(plan, plan.vq46Groups));
  if (plan.playMode !== 'teams') return individualMatches(plan);
  return [plan.challengeGame === 'party-half-it' ? teamHalfIt(plan) : m15dR4TeamMatchFromPlan(plan)];
}
