/** The record of a casual game: who plays what, by which rules. All of it is decided before anything is stored. */
import { enteredDay, nowISO, seasonFor, shuffled, today, uid } from '../../core/clock';
import { type JsonRecord, oneOf } from '../../core/json';
import type { CompetitorId, MatchFormat, MatchRecord, NightRecord, PlayerId } from '../../data/records';
import { cricketTargets, randomCricketTargets, tacticsOptions } from '../../domain/games/cricket-targets';
import { type GameFamilyId, vqGameFamilyFor } from '../../domain/games/families';
import { v22RoundLimit } from '../../domain/games/labels/x01';
import { challengeFields } from '../../domain/games/options';
import { makeMatch, ruleOr } from '../../domain/match/record';
import { bestOfFormat, hfFormat } from '../../domain/match-format';
import { createTeamMatchRecord, createTeamMatchSides, type SideInput } from '../../domain/sides/validation';

/** What was chosen for the game; each game reads its own. */
export interface CasualOptions extends JsonRecord {
  /** Rounds a leg of X01 may take; 0 means any number. */
  x01Rounds?: unknown;
  /** Cricket and Mickey: whether marks beyond the third give points. */
  scoringMode?: boolean;
  /** Play goes on until everyone has finished. */
  continueAllPlacements?: unknown;
  /** The older name of the same choice. */
  atcContinueAll?: unknown;
  /** X01 and standard Cricket take theirs from the setup when they start. */
  matchFormat?: MatchFormat;
}

export interface CasualGame {
  /** Today when there is none. */
  date?: string;
  choice: string;
  /** In throwing order. */
  playerIds?: readonly PlayerId[];
  /** In place of players; the first one throws first. */
  sides?: readonly SideInput[];
  bestOf?: unknown;
  customScore?: unknown;
  outMode?: unknown;
  randomize?: boolean;
  options?: CasualOptions;
}

interface Rules extends CasualGame {
  options: CasualOptions;
  /** The players, or the two sides. */
  competitors: readonly CompetitorId[];
}
type MatchFields = JsonRecord &
  Pick<MatchRecord, 'type'> &
  Partial<Pick<MatchRecord, 'scoringMode' | 'bestOf' | 'outMode' | 'matchFormat'>>;

function x01Fields({ choice, customScore, bestOf, outMode, sides, options }: Rules): MatchFields {
  const start = Number(choice === 'x01-custom' ? customScore : choice.replace('x01-', ''));
  if (!Number.isInteger(start) || start < 101 || start > 1501) {
    throw new Error('Custom X01 must be a whole number from 101 to 1501.');
  }
  return {
    type: String(start),
    bestOf: oneOf(Number(bestOf), [1, 3, 5, 7, 9], 1),
    outMode: ruleOr(outMode, 'double'),
    inMode: options.inMode,
    inputMode: options.inputMode,
    roundLimit: v22RoundLimit(options.x01Rounds),
    ...(sides && { entryMode: 'visit' }),
  };
}

function targetFields({ choice, sides, options }: Rules): MatchFields {
  const [, type = '', form = ''] = /^(\w+)-(.+)$/.exec(choice)!;
  const every = { type, ...(sides && { entryMode: 'dart', continueAllPlacements: false }) };
  if (type === 'mickey') return { ...every, scoringMode: options.scoringMode ?? form === '1' };
  const closesOnly = form === 'standard' && options.cricketScoringMode === 'no-score';
  const cricketVariant = closesOnly ? 'no-score' : form;
  const rules = { cricketVariant, ...(form === 'tactics' && tacticsOptions(options)) };
  return {
    ...every,
    scoringMode: options.scoringMode ?? cricketVariant !== 'no-score',
    ...rules,
    targets: form === 'random' ? randomCricketTargets() : cricketTargets(rules),
  };
}

const challengeMatch = ({ choice, options, competitors, sides }: Rules): MatchFields => ({
  type: choice,
  ...challengeFields(choice, { ...options, accuracyPenalty: false }, competitors, Boolean(sides)),
  ...(sides && choice.startsWith('practice-') && { atcContinueAll: false }),
});

const FAMILIES: Record<GameFamilyId, (rules: Rules) => MatchFields> = {
  x01: x01Fields,
  cricket: targetFields,
  practice: challengeMatch,
  party: challengeMatch,
};

function matchFields(
  game: CasualGame,
  competitors: readonly CompetitorId[],
): MatchFields & Pick<MatchRecord, 'scoringMode' | 'bestOf'> {
  const { choice, options = {} } = game;
  const fields = FAMILIES[vqGameFamilyFor(choice)!]({ ...game, options, competitors });
  const matchFormat = options.matchFormat && hfFormat(options.matchFormat);
  return {
    scoringMode: null,
    bestOf: 1,
    ...fields,
    ...(matchFormat && { matchFormat, bestOf: bestOfFormat(matchFormat) }),
  };
}

function matchOfSides(game: CasualGame, assigned: readonly SideInput[]): MatchRecord {
  const sides = createTeamMatchSides(assigned);
  const { type, scoringMode, bestOf, outMode, ...extra } = matchFields(
    game,
    sides.map(side => side.id),
  );
  return createTeamMatchRecord({ sides, stage: 0, type, scoringMode, bestOf, outMode, extra });
}

/** Whether play goes on until everyone has finished; two players or one leave nothing to play on for. */
function finishAll({ choice, options = {} }: CasualGame, players: number): boolean {
  if (players < 3 || !(options.continueAllPlacements || options.atcContinueAll)) return false;
  if (choice === 'party-gotcha' && v22RoundLimit(options.partyRounds, 1)) {
    throw new Error('Choose Unlimited rounds for Gotcha Finish All.');
  }
  return true;
}

function matchOfPlayers(game: CasualGame): MatchRecord {
  const chosen = [...new Set(game.playerIds)];
  if (game.choice === 'party-killer' && chosen.length < 2) throw new Error('Killer requires at least two Players.');
  const continueAllPlacements = finishAll(game, chosen.length);
  const playerIds = game.randomize ? shuffled(chosen) : chosen;
  const [first, second = first] = playerIds;
  if (!first || !second) throw new Error('Choose at least one player.');

  const { type, scoringMode, bestOf, outMode, ...fields } = matchFields(game, playerIds);
  return makeMatch(first, second, 0, type, scoringMode, 1, bestOf, outMode, {
    ...fields,
    playerIds,
    legWins: Object.fromEntries(playerIds.map(id => [id, 0])),
    continueAllPlacements,
    ...(fields.challengeCategory === 'practice' && { atcContinueAll: continueAllPlacements }),
  });
}

/** A new record with its one match, not yet stored or started. Throws what the user has to change. */
export function casualGameRecord(game: CasualGame): NightRecord {
  if (!vqGameFamilyFor(game.choice)) throw new Error('Choose a valid game.');
  const match = game.sides ? matchOfSides(game, game.sides) : matchOfPlayers(game);
  const date = enteredDay(game.date || today());
  return {
    id: uid('game'),
    mode: 'casual',
    date,
    season: seasonFor(date),
    boardNumber: 1,
    participantIds: [...match.playerIds],
    participants: match.playerIds.map((playerId, seat) => ({
      id: uid('gameplayer'),
      playerId,
      seatNumber: seat + 1,
      boardNumber: 1,
    })),
    status: 'active',
    stage: 0,
    matches: [match],
    results: null,
    createdAt: nowISO(),
    completedAt: null,
  };
}
