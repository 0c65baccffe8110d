/** From the choice of a game, its players and its options to the plan of a stage. Every screen builds plans here. */
import { uid } from '../../../core/clock';
import { type JsonRecord, oneOf } from '../../../core/json';
import type { PlayerId, StagePlan } from '../../../data/records';
import { challengeDefinition, USUAL_ROUNDS, usualDrillRounds } from '../../games/challenge-games';
import { cricketTargets, randomCricketTargets, tacticsOptions } from '../../games/cricket-targets';
import { v22RoundLimit } from '../../games/labels/x01';
import { CHALLENGE_OPTIONS, challengeFields, chosenOptions, ownFields } from '../../games/options';
import { ruleOr } from '../../match/record';
import { bestOfFormat, hfFormat } from '../../match-format';
import { m15dReadUiSettings, type StageOptions } from './settings';

/**
 * Turns a choice key, the players and the options into a complete stage plan, or throws a message
 * for the user. `stageConfig` checks the players, splits the key and looks up the first row of
 * `GAMES` that takes the type. It then lays that game's fields over a set of neutral defaults. The
 * field builders share one `Chosen` value and return only what differs for their game, so a field
 * that a builder leaves out keeps its default.
 */
const M15D_CRICKET_VARIANTS = ['standard', 'random', 'tactics', 'cutthroat'];

interface Chosen {
  type: string;
  /** What follows the colon of the choice key. */
  form: string;
  /**
   * Without repeats, and in throwing order.
   */
  players: PlayerId[];
  options: ReturnType<typeof m15dReadUiSettings> & JsonRecord;
}

function formatFields({ options }: Chosen) {
  // `bestOf` is read back from the format instead of from the options, so the two cannot disagree
  // in a plan.
  const matchFormat = hfFormat(options.matchFormat);
  return { matchFormat, bestOf: bestOfFormat(matchFormat) };
}

const x01Fields = (chosen: Chosen) => ({
  ...formatFields(chosen),
  roundLimit: v22RoundLimit(chosen.options.x01Rounds ?? chosen.options.maxRounds),
});

/**
 * The choice ends in ':1' whether or not points count; 'cricket:0' is stored as 'cricket:1' too.
 * Only `scoringMode` tells the difference.
 */
const scoredFields = (chosen: Chosen) => ({
  ...formatFields(chosen),
  choice: `${chosen.type}:1`,
  scoringMode: chosen.options.scoringModeKey === 'scoring',
});

function cricketFields(chosen: Chosen) {
  // A form that is no variant, such as the '1' of 'cricket:1', means standard cricket.
  const cricketVariant = oneOf(chosen.form, M15D_CRICKET_VARIANTS, 'standard');
  const rules = { cricketVariant, ...(cricketVariant === 'tactics' && tacticsOptions(chosen.options)) };
  // The variant's choice has to follow `scoredFields`, whose 'cricket:1' it replaces. Random
  // targets are drawn here, once for the plan; the other variants get theirs from the rules.
  return {
    ...scoredFields(chosen),
    ...(cricketVariant !== 'standard' && { choice: `cricket:${cricketVariant}` }),
    ...rules,
    targets: cricketVariant === 'random' ? randomCricketTargets() : cricketTargets(rules),
  };
}

/** For a stage, a number of none was never chosen. */
const withoutNone = (options: StageOptions): StageOptions =>
  Object.fromEntries(Object.entries(options).filter(([, value]) => Number(value) !== 0 || value === false));

const partyFields = ({ type, players, options }: Chosen) => ({
  challengeGame: type,
  challengeCategory: 'party',
  ...ownFields(type, withoutNone(options), players),
});

function practiceFields({ type, players, options }: Chosen) {
  // Bob's 27 is given 0 rounds. Other drills take their own option, then the general one, with the
  // drill's usual number as the fallback.
  const challengeRounds =
    type === 'practice-bobs-27'
      ? 0
      : v22RoundLimit(options.practiceRounds ?? options.maxRounds, usualDrillRounds(type));
  // Zeros, nulls and empty strings drop out here, while false stays. `challengeRounds` is added
  // after this filter, or the 0 of Bob's 27 would be lost.
  const chosen = withoutNone(options);
  const {
    killerLives: _lives,
    randomTargets: _drawnForTheMatch,
    ...drill
  }: JsonRecord = challengeFields(type, { ...chosen, challengeRounds }, players);
  // Later lines win: the fields of this drill replace the options kept for all drills, and those
  // replace the fixed values on top. The start is 81 or, for anything else, 121.
  return {
    outMode: 'double',
    inMode: 'straight',
    inputMode: 'dart',
    atcSequence: null,
    // A drill's plan holds the options of every drill.
    ...chosenOptions(chosen, of => of.startsWith('practice-')),
    ...drill,
    practiceStart: oneOf(drill.practiceStart, [81], 121),
  };
}

const isDrill = (type: string) => challengeDefinition(type)?.category === 'practice';

/**
 * The first row that takes the type wins. Drills have a challenge definition as well, so their row
 * must stay in front of the last one, which would otherwise build them as party games.
 */
const GAMES: [takes: (type: string) => boolean, fields: (chosen: Chosen) => JsonRecord][] = [
  [type => ['301', '501', '701', '1001'].includes(type), x01Fields],
  [type => type === 'cricket', cricketFields],
  [type => type === 'mickey', scoredFields],
  [type => type === 'golf', ({ options }) => ({ golfFormat: oneOf(options.golfFormat, ['front9', 'back9'], '18') })],
  [isDrill, practiceFields],
  [type => type === 'party-total-darts' || Boolean(challengeDefinition(type)), partyFields],
];

/** What every plan but a drill's has, whether its game uses it or not. */
const partyDefaults = (options: StageOptions) => ({
  killerLives: CHALLENGE_OPTIONS.killerLives.read(options.killerLives),
  halfItMode: null,
  halfItSequence: null,
  killerSegment: null,
  killerNumberMode: null,
  killerNumbers: null,
  killerSelfRule: null,
});

/** A new plan, stored nowhere. `ids` are the players in throwing order. Throws what the user has to change. */
export function stageConfig(
  choice: string,
  ids: readonly PlayerId[],
  number: number,
  outMode = 'double',
  options: StageOptions = {},
): StagePlan {
  const players = [...new Set(ids)];
  // Stands before the check for no players, so that an empty Killer stage names its real minimum
  // of two.
  if (choice === 'party-killer' && players.length < 2) throw new Error('Killer requires at least two Players.');
  if (!players.length) throw new Error(`Stage ${number} needs at least one player.`);
  const [type = '', form = ''] = choice.split(':');
  const gameFields = GAMES.find(([takes]) => takes(type))?.[1];
  if (!gameFields) throw new Error(`Choose a valid game for Stage ${number}.`);
  // The game's fields are spread last and so replace the defaults above them, such as the null
  // `targets` for cricket. A drill goes without the party defaults.
  return {
    id: uid('stage'),
    number,
    choice,
    type,
    scoringMode: null,
    bestOf: 1,
    outMode: ruleOr(outMode, 'double'),
    inMode: ruleOr(options.inMode, 'straight'),
    inputMode: options.inputMode === 'dart' ? 'dart' : 'round',
    cricketVariant: 'standard',
    targets: null,
    challengeGame: null,
    challengeCategory: null,
    maxRounds: v22RoundLimit(options.maxRounds, USUAL_ROUNDS),
    ...(!isDrill(type) && partyDefaults(options)),
    participantIds: players,
    status: 'not-started',
    golfGameId: null,
    winnerId: null,
    ...gameFields({ type, form, players, options: m15dReadUiSettings(number, choice, options) }),
  };
}
