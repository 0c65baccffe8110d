/** Reading a score: a whole match as its device stored it, under that device's own ids for the players. */
import { deflateRawSync } from 'node:zlib';
import { isRecord, type JsonRecord, listOf, recordsIn, renamed, stableText } from '../../src/core/json';
import type { MatchRecord } from '../../src/data/records';
import { x01RoundLimit } from '../../src/domain/games/labels/x01';
import { keepsAssignedOptions } from '../../src/domain/match/result/assignment';
import { hfFormatForMatch } from '../../src/domain/match-format';
import { isTargetGame, isX01 } from '../../src/domain/sides/sides';
import { challengeLimit } from '../../src/games/challenge/rules';
import { roundLimitOf } from '../../src/games/cricket/winning';
import { v44GolfFormatInfo } from '../../src/games/golf/rules/courses';
import type { Match, PlayerFigures } from '../store/records';
import { templateOf } from '../venue/matches';

export interface Score {
  /** Never the winner of the payload's `outcome`: a correction still carries the first. */
  winnerId: string | null;
  payload: JsonRecord;
}

function mostLegs(template: MatchRecord): number {
  const { mode, legsToWin, setsToWin, legsPerSetToWin } = hfFormatForMatch(template);
  if (mode === 'sets') return (2 * setsToWin - 1) * (2 * legsPerSetToWin - 1);
  return mode === 'legs' ? 2 * legsToWin - 1 : 1;
}

/** The rounds of a leg that nobody has limited, between players who hit little. */
const ENDLESS = 80;
const endlessX01 = (start: number) => 15 + start / 25;
/** A hole of Golf is a round; those who lead level play on. */
const PLAYOFF = 6;

/** How many rounds a leg may come to, and what one competitor's turn takes of the compressed text, in bytes. */
function lengthOf(template: MatchRecord): { rounds: number; turn: number } {
  if (isX01(template)) {
    const rounds = x01RoundLimit(template) || endlessX01(Number(template.type));
    if (template.inputMode !== 'dart') return { rounds, turn: 180 };
    // What can be taken back holds all visits again, which compresses well only while they are few.
    return { rounds, turn: mostLegs(template) === 1 ? 580 : 750 };
  }
  if (template.type === 'golf') return { rounds: v44GolfFormatInfo(template).holes.length + PLAYOFF, turn: 320 };
  const rounds = isTargetGame(template) ? roundLimitOf(template) : challengeLimit(template);
  return { rounds: rounds || ENDLESS, turn: 190 };
}

const KB = 1024;

/** What the longest such match comes to, compressed. `length.test.ts` plays every game to find out. */
export function longestScore(match: Match): number {
  const template = templateOf(match) as unknown as MatchRecord;
  const { rounds, turn } = lengthOf(template);
  const competitors = template.sides?.length ?? match.participantIds.length;
  return 2 * KB + mostLegs(template) * competitors * Math.min(rounds, ENDLESS) * turn;
}

/** Before it is compressed, the longest score is up to eight times as long. Of a deleted match nothing is known. */
export const largestScore = (match: Match | undefined): number => 2048 * KB + (match ? 16 * longestScore(match) : 0);

/**
 * Every host and board keeps every result in a few megabytes, and writes them with each save. What is more than twice as
 * long as the longest match may be no score at all, and is for the host to see.
 */
export function isOfUsualLength(match: Match, text: string): boolean {
  const most = 2 * longestScore(match);
  if (text.length > 8 * most) return false;
  return text.length < most || deflateRawSync(text, { level: 1 }).length < most;
}

export const playedIn = ({ match, golf }: JsonRecord): JsonRecord | undefined => [match, golf].find(isRecord);

const localIdsOf = (record: JsonRecord): string[] => listOf(record.playerIds ?? record.participantIds).map(String);

const byPosition = (record: JsonRecord, { participantIds }: Match) =>
  localIdsOf(record).map((id, place): [string, string] => [id, participantIds[place] ?? '']);

/** The league's id for each of the record's. A host's own record has no map, and the ids that it published. */
export function identities(match: Match, played: JsonRecord): Map<string, string> {
  const mapped = recordsIn(played.vqParticipantMap).map((entry): [string, string] => [
    String(entry.localPlayerId),
    String(entry.canonicalPlayerId),
  ]);
  return new Map([...byPosition(match.published ? templateOf(match) : played, match), ...mapped]);
}

const sameMembers = (a: unknown[], b: unknown[]) => stableText(a.toSorted()) === stableText(b.toSorted());

const isTeamPlay = (record: JsonRecord) => record.playMode === 'teams';

/** Sides and rules name players, and are compared under the league's ids. */
function lineUp(record: JsonRecord, ids: Map<string, string>, withRules: boolean): string {
  const sides = isTeamPlay(record) && recordsIn(record.sides).map(side => [String(side.id), side.playerIds]);
  return stableText(renamed([sides && Object.fromEntries(sides), withRules && record.rules], ids));
}

/** The score is of the players and the game that the match was published with. */
export function keepsAssignment(match: Match, { winnerId, payload }: Score): boolean {
  if (winnerId && !match.participantIds.includes(winnerId)) return false;
  if (!match.published) return true;
  const [template, played] = [templateOf(match), playedIn(payload)];
  if (!played) return false;
  const ids = identities(match, played);
  const course = (record: JsonRecord) => String(record.golfFormat ?? 18);
  const withRules = Boolean(template.rules);
  return (
    sameMembers(
      localIdsOf(played).map(id => ids.get(id)),
      match.participantIds,
    ) &&
    keepsAssignedOptions(template, played) &&
    (template.type !== 'golf' || course(template) === course(played)) &&
    lineUp(template, new Map(byPosition(template, match)), withRules) === lineUp(played, ids, withRules)
  );
}

/** Every member of a winning side wins. */
function winnersOf(match: Match, { winnerId, payload }: Score): unknown[] {
  const played = playedIn(payload) ?? {};
  const side = isTeamPlay(played) && recordsIn(played.sides).find(({ id }) => id === played.winnerSideId);
  return side ? renamed(listOf(side.playerIds), identities(match, played)) : [winnerId];
}

const amount = (value: unknown): number => (typeof value === 'number' && value > 0 && value <= 180 ? value : 0);

/** What tables and statistics count. Only X01 has darts and points. */
export function figuresOf(match: Match, score: Score): PlayerFigures[] {
  const played = playedIn(score.payload) ?? {};
  const ids = identities(match, played);
  const winners = winnersOf(match, score);
  const visits = isRecord(played.engine) && played.engine.kind === 'x01' ? recordsIn(played.engine.visits) : [];
  return match.participantIds.map(playerId => {
    const figures = {
      playerId,
      won: winners.includes(playerId),
      darts: 0,
      points: 0,
      scores180: 0,
      highestCheckout: 0,
    };
    for (const visit of visits.filter(one => ids.get(String(one.playerId)) === playerId)) {
      const points = visit.bust ? 0 : amount(visit.pointsScored ?? visit.score);
      figures.darts += amount(visit.darts);
      figures.points += points;
      if (points === 180) figures.scores180 += 1;
      figures.highestCheckout = Math.max(figures.highestCheckout, amount(visit.checkout));
    }
    return figures;
  });
}

export const haveSameWinners = (a: PlayerFigures[], b: PlayerFigures[]): boolean =>
  a.every((figures, place) => figures.won === b[place]?.won);

/** A match that the host played alone tells its stage only in its score. */
export function stageOf(match: Match, { night, golf }: JsonRecord): number {
  const told = isRecord(golf) ? golf.leagueStageNumber : isRecord(night) && night.stage;
  return match.stageNumber ?? (Number.isSafeInteger(told) ? Number(told) : 1);
}
