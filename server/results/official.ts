/** A match has one official result. It points at the score that holds now; earlier ones stay as they came. */
import { nowISO } from '../../src/core/clock';
import { isRecord, type JsonRecord } from '../../src/core/json';
import { playersIn } from '../../src/domain/players/player-ids';
import type { LeagueCall } from '../http/call';
import { Packed, Part, upTo } from '../http/packed';
import { configurationOf } from '../league/configuration';
import { currentMatches } from '../league/current';
import type { Db } from '../store/database';
import type { Match, Result, Submission } from '../store/records';
import { revise } from '../store/revisions';
import { isReserved } from '../venue/availability';
import { cancel, changeMatch, marked } from '../venue/matches';
import { figuresOf, haveSameWinners, identities, playedIn, type Score, stageOf } from './score';

export const payloadOf = (db: Db, submissionId: string): JsonRecord => db.payloads.find({ id: submissionId })!.payload;

/**
 * A Golf stage that the host played alone may also be on offer to the venue, and would hold up the next stage for ever.
 * What was played takes its place, so that the host's other devices hear of the result.
 */
function takeGolfOffer(db: Db, match: Match, { nightId, stageNumber }: Result, { golf }: JsonRecord): void {
  const offered = db.matches.find({ nightId, stageNumber, gameType: 'golf', status: 'ready' });
  if (!offered || isReserved(offered)) return;
  cancel(db, offered);
  const { eventKey, eventType, participantIds, matchConfig } = offered;
  const localMatchId = isRecord(golf) ? String(golf.id) : null;
  changeMatch(db, match, {
    ...{ published: true, eventKey, eventType, stageNumber, participantIds, localMatchId },
    matchConfig: { ...matchConfig, localMatchId },
  });
}

const OF_PLAY =
  /^(engine|legs|\w*wins|.*undo.*|lastTransition|(final)?results?|vq(Quick|Official|Remote)\w*|darts|holeResults)$/i;

/** A match that its host scored alone was never on offer. It is shown as one that was, so that other devices take its result. */
export function asOffered(db: Db, match: Match, payload: JsonRecord): Partial<Match> {
  const played = playedIn(payload);
  if (!played || !match.nightId) return {};
  const type = match.gameType === 'golf' ? 'golf' : played.type;
  const template = Object.fromEntries(Object.entries({ ...played, type }).filter(([name]) => !OF_PLAY.test(name)));
  const [localMatchId, stageNumber] = [String(played.id), stageOf(match, payload)];
  const ids = identities(match, played);
  const { eventKey = `league:${payload.localNightId}` } = configurationOf(db, match.nightId) ?? {};
  return {
    ...{ published: true, eventType: 'league', eventKey: String(eventKey), stageNumber, localMatchId },
    matchConfig: {
      ...{ localMatchId, stageNumber, contextType: 'league', playedAlone: true, template },
      canonicalParticipantIds: playersIn(played).map(id => ids.get(id)),
    },
  };
}

/** What becomes of a score that does not count: it waits for a host while its match has no result. */
export function evidenceState(db: Db, match: Match | undefined, score: Score): Submission['deliveryState'] {
  const official = match && db.results.find({ matchId: match.id });
  if (!official) return 'superseded';
  return haveSameWinners(official.players, figuresOf(match, score)) ? 'matched' : 'conflict';
}

function compareLateScores(db: Db, match: Match): void {
  for (const late of db.submissions.all({ matchId: match.id, deliveryState: 'superseded' })) {
    const score = { winnerId: late.winnerId, payload: payloadOf(db, late.id) };
    db.submissions.update(late, { deliveryState: evidenceState(db, match, score) });
  }
}

/** Makes the score official, in place of an earlier one if there is one. */
export function accept(db: Db, match: Match, submission: Submission, kept: Partial<Result> = {}): Result {
  const { organizationId, nightId } = match;
  const payload = payloadOf(db, submission.id);
  const counted = {
    submissionId: submission.id,
    players: figuresOf(match, { winnerId: submission.winnerId, payload }),
  };
  const earlier = db.results.find({ matchId: match.id });
  const result = earlier
    ? revise(db.results, earlier, { ...counted, ...kept })
    : db.results.insert({
        organizationId,
        matchId: match.id,
        nightId,
        stageNumber: stageOf(match, payload),
        ...counted,
        ...kept,
      });
  db.submissions.update(submission, { approvalState: 'accepted', resultId: result.id, reviewedAt: nowISO() });
  const wasAlone = !match.published;
  changeMatch(db, match, {
    status: 'completed',
    completedAt: submission.completedAt,
    matchConfig: match.matchConfig && marked(match),
    progressPayload: null,
    ...(wasAlone && asOffered(db, match, payload)),
  });
  compareLateScores(db, match);
  if (wasAlone && match.gameType === 'golf') takeGolfOffer(db, match, result, payload);
  return result;
}

const summaryOf = ({ id, matchId, revision }: Result) => ({ id, matchId, revision });

export function resultPart(db: Db, result: Result): Part {
  const { winnerId, completedAt } = db.submissions.find({ id: result.submissionId })!;
  const view = { ...summaryOf(result), approvalState: 'accepted', winnerOrganizationPlayerId: winnerId, completedAt };
  return new Part(`${upTo(view, 'resultPayload')}${db.payloads.textOf(result.submissionId, 'payload')}}`);
}

interface Listed {
  summary: string;
  parts: Map<string, Part>;
  answer: Packed;
}

/** Of each league, the results that were last listed. Every accepted one makes all boards ask for them again. */
const listed = new WeakMap<Db, Map<string, Listed>>();

const COMMA = new Part(',');

export const listOfParts = (parts: Part[]): (string | Part)[] => [
  '[',
  ...parts.flatMap(part => [COMMA, part]).slice(1),
  ']',
];

export function listResults({ db, organizationId, query }: LeagueCall): Packed {
  const { results, summary } = db.kept(organizationId, 'results', () => {
    const ids = currentMatches(db, organizationId).map(match => match.id);
    const found = db.results.select('matchId IN (SELECT value FROM json_each(?))', JSON.stringify(ids));
    const ofMatch = new Map(found.map(result => [result.matchId, result]));
    const results = ids.flatMap(id => ofMatch.get(id) ?? []);
    return { results, summary: new Packed(JSON.stringify({ summary: true, results: results.map(summaryOf) })) };
  });
  if (query.summary) return summary;
  const ofLeagues = listed.get(db) ?? new Map<string, Listed>();
  listed.set(db, ofLeagues);
  const last = ofLeagues.get(organizationId);
  if (last?.summary === summary.headers.ETag) return last.answer;
  const keyOf = ({ id, revision }: Result) => `${id} ${revision}`;
  const parts = new Map(results.map(one => [keyOf(one), last?.parts.get(keyOf(one)) ?? resultPart(db, one)]));
  const answer = new Packed('{"results":', ...listOfParts([...parts.values()]), '}');
  ofLeagues.set(organizationId, { summary: summary.headers.ETag, parts, answer });
  return answer;
}
