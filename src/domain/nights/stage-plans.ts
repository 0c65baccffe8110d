/** The stages of a league night. */
import { uid } from '../../core/clock';
import { recordsIn } from '../../core/json';
import type { GolfGame, MatchRecord, NightRecord, PlayerId, StagePlan } from '../../data/records';
import { CRICKET_TARGETS } from '../games/tables';
import { bestOfFormat, hfFormatForMatch } from '../match-format';

/**
 * Gives stored league nights that have no stage plans a set of plans, worked out from what the
 * night does hold. Matches are gathered by stage number, and each gathering becomes a plan: the
 * settings of its first match are laid over the defaults for its choice key. Stages without
 * matches come from the night's older stage 2 and stage 3 fields. The order counts, because the
 * golf stage takes its number from the plans collected before it. The night is changed in place
 * and returned, and nothing is saved here.
 */
declare module '../../data/records' {
  interface StagePlan {
    /**
     * The type, then a colon and one detail where the game has one: '501:3', 'cricket:1',
     * 'cricket:tactics', or plain 'golf'.
     */
    choice: string;
    scoringMode: boolean | null;
    bestOf: number;
    outMode: string;
    cricketVariant: string;
    targets: string[] | null;
    participantIds: PlayerId[];
    golfGameId: string | null;
    winnerId: PlayerId | null;
  }
  interface NightRecord {
    participantIds?: PlayerId[];
    stage2Type?: string;
    stage2Scoring?: boolean;
    stage3Status?: string;
    stage3GolfId?: string;
    stage3WinnerId?: PlayerId;
  }
}

const isX01Type = (type: string) => /^\d{2,4}$/.test(type);

/** The choice key of a stage, from the fields of its matches. */
export function stageChoice(type: string, scoring: unknown, bestOf = 1, variant = 'standard'): string {
  // These keys carry no suffix, so a best-of or scoring setting passed in with them is dropped.
  if (type === 'golf' || type.startsWith('party-') || type.startsWith('practice-')) return type;
  // The variant takes the place of the scoring flag in the key, so scoring has to be kept in a
  // field of its own.
  if (type === 'cricket' && variant !== 'standard') return `cricket:${variant}`;
  if (type === 'cricket' || type === 'mickey') return `${type}:${scoring ? 1 : 0}`;
  return `${type}:${bestOf}`;
}

/** A stage as it is when nobody chose any options. */
function plainStage(choice: string, players: readonly PlayerId[], number: number): StagePlan {
  // '501:3' gives the type '501' and the suffix '3'; 'golf' has no suffix at all.
  const [type = choice, suffix] = choice.split(':');
  const scored = type === 'cricket' || type === 'mickey';
  const x01 = isX01Type(type);
  const matchFormat = hfFormatForMatch({ bestOf: x01 ? Number(suffix) || 1 : 1 });
  // 'cricket:0' becomes the choice 'cricket:1' with `scoringMode` false, so that the field alone
  // tells whether points count. A variant such as 'cricket:tactics' is no '0', and so has scoring
  // on.
  return {
    id: uid('stage'),
    number,
    choice: scored && suffix === '0' ? `${type}:1` : choice,
    type,
    scoringMode: scored ? suffix !== '0' : null,
    bestOf: bestOfFormat(matchFormat),
    outMode: 'double',
    inMode: 'straight',
    inputMode: 'round',
    cricketVariant: type === 'cricket' && suffix && !/^[01]$/.test(suffix) ? suffix : 'standard',
    targets: type === 'cricket' ? [...CRICKET_TARGETS] : null,
    challengeGame: /^(party|practice)-/.test(type) ? type : null,
    challengeCategory: /^(party|practice)-/.exec(type)?.[1] ?? null,
    maxRounds: 20,
    killerLives: 3,
    participantIds: [...new Set(players)],
    status: 'not-started',
    golfGameId: null,
    winnerId: null,
    ...(x01 && { roundLimit: 15 }),
    ...((x01 || scored) && { matchFormat }),
    ...(type === 'golf' && { golfFormat: '18' }),
  };
}

const DONE = ['completed', 'cancelled'];
const stageStatus = (matches: MatchRecord[]) => {
  // A cancelled match holds nothing up: one completed and one cancelled make a completed stage. An
  // empty list would count as completed too, but the caller passes stages that have at least one
  // match.
  if (matches.every(match => DONE.includes(match.status))) return 'completed';
  return matches.some(match => match.status !== 'not-started') ? 'in-progress' : 'not-started';
};

/** The plan that the matches of an older night's stage must have come from. */
function stageFromMatches(number: number, matches: MatchRecord[], everyone: readonly PlayerId[]): StagePlan {
  // The first match speaks for the whole stage. The defaults fill fields that are absent, while a
  // stored null stays null.
  const {
    type,
    scoringMode = null,
    bestOf = 1,
    outMode = 'double',
    cricketVariant = 'standard',
    targets,
  } = matches[0]!;
  // The same player turns up in several matches here; `plainStage` removes the repeats. Only when
  // no match names a player does the stage get everyone of the night.
  const players = matches.flatMap(match => match.playerIds ?? []);
  const choice = stageChoice(String(type), scoringMode, bestOf, cricketVariant);
  const plan = plainStage(choice, players.length ? players : everyone, number);
  return {
    ...plan,
    choice,
    scoringMode,
    bestOf,
    outMode,
    cricketVariant,
    targets: targets ?? plan.targets,
    status: stageStatus(matches),
  };
}

function golfStage(night: NightRecord, plans: StagePlan[], golfGames: GolfGame[], everyone: readonly PlayerId[]) {
  const game = golfGames.find(golf => golf.id === night.stage3GolfId);
  const done = game?.status === 'complete' || night.stage3Status === 'completed';
  // Golf is never numbered below 3, even when fewer stages come before it: one earlier plan still
  // gives 3, and three give 4.
  return {
    ...plainStage('golf', everyone, Math.max(3, plans.length + 1)),
    golfGameId: night.stage3GolfId ?? null,
    status: done ? 'completed' : game ? 'in-progress' : 'not-started',
    winnerId: game?.winnerId ?? night.stage3WinnerId ?? null,
  };
}

/** Gives a league night from before there were stage plans the plans that it was played by. */
export function upgradeNightStages(night: NightRecord, golfGames: GolfGame[]): NightRecord {
  // A night that already has plans is returned untouched, so a second run changes nothing. An
  // empty list counts as having none.
  if (night.mode === 'casual' || (Array.isArray(night.stagePlans) && night.stagePlans.length)) return night;
  const everyone = night.participantIds ?? [];
  const matches = recordsIn<MatchRecord>(night.matches);
  const numbers = [...new Set(matches.map(match => match.stage))].sort((a, b) => a - b);
  const plans = numbers.map(number =>
    stageFromMatches(
      number,
      matches.filter(match => match.stage === number),
      everyone,
    ),
  );
  // Without any matches, three players get 301 over best of three, and other numbers from two up
  // get a single leg of 501. A lone player gets no plan here.
  if (!plans.length && everyone.length >= 2)
    plans.push(plainStage(everyone.length === 3 ? '301:3' : '501:1', everyone, 1));
  if (!plans.some(plan => plan.number === 2)) {
    // A missing `stage2Scoring` makes the key 'cricket:0', and so a plan without scoring. Where
    // only `stage3Status` is there, stage 2 is taken to be cricket with scoring.
    if (night.stage2Type) plans.push(plainStage(stageChoice(night.stage2Type, night.stage2Scoring), everyone, 2));
    else if ('stage3Status' in night) plans.push(plainStage('cricket:1', everyone, 2));
  }
  if ('stage3Status' in night || night.stage3GolfId) plans.push(golfStage(night, plans, golfGames, everyone));
  // Stage 2 may have been added behind a stage 3 that was found in the matches, so the list has to
  // be sorted at the end.
  night.stagePlans = plans.sort((a, b) => a.number - b.number);
  return night;
}
