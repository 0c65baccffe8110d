/** Reading a score: a whole match as its device stored it, under that device's own ids for the players. */
import { deflateRawSync } from 'node:zlib';
import { isRecord, type JsonRecord, listOf, recordsIn, renamed, stableText } from '../../src/core/json';
import { hfFormatForMatch } from '../../src/domain/match-format';
import type { Match, PlayerFigures } from '../store/records';
import { templateOf } from '../venue/matches';

export interface Score {
  /** Never the winner of the payload's `outcome`: a correction still carries the first. */
  winnerId: string | null;
  payload: JsonRecord;
}

const ASSIGNED_OPTIONS = ['type', 'startScore', 'inMode', 'outMode', 'cricketVariant', 'scoringMode', 'matchFormat'];

function mostLegs(match: Match | undefined): number {
  const { mode, legsToWin, setsToWin, legsPerSetToWin } = hfFormatForMatch(match ? templateOf(match) : {});
  if (mode === 'sets') return (2 * setsToWin - 1) * (2 * legsPerSetToWin - 1);
  return mode === 'legs' ? 2 * legsToWin - 1 : 1;
}

const KB = 1024;

/** More than twice what such a match carries, scored dart by dart. Of a deleted one nothing is known. */
export const largestScore = (match: Match | undefined): number => (2048 + 50 * mostLegs(match)) * KB;

/**
 * Every host and board keeps every result in a few megabytes, and writes them with each save. Darts make a tenth of these
 * lengths, and repeat themselves; what is longer may be no score at all, and is for the host to see.
 */
export function isOfUsualLength(match: Match, text: string): boolean {
  const compressed = (32 + 3 * mostLegs(match)) * KB;
  if (text.length > 8 * compressed) return false;
  return text.length < compressed || deflateRawSync(text, { level: 1 }).length < compressed;
}

const playedIn = ({ match, golf }: JsonRecord): JsonRecord | undefined => [match, golf].find(isRecord);

const localIdsOf = (record: JsonRecord): string[] => listOf(record.playerIds ?? record.participantIds).map(String);

const byPosition = (record: JsonRecord, { participantIds }: Match) =>
  localIdsOf(record).map((id, place): [string, string] => [id, participantIds[place] ?? '']);

/** The league's id for each of the record's. A host's own record has no map, and the ids that it published. */
function identities(match: Match, played: JsonRecord): Map<string, string> {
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
  const keeps = (name: string) =>
    template[name] === undefined || JSON.stringify(template[name]) === JSON.stringify(played[name]);
  const course = (record: JsonRecord) => String(record.golfFormat ?? 18);
  const withRules = Boolean(template.rules);
  return (
    sameMembers(
      localIdsOf(played).map(id => ids.get(id)),
      match.participantIds,
    ) &&
    ASSIGNED_OPTIONS.every(keeps) &&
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
