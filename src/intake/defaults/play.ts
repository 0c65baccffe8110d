/** What older stage plans and matches lack. Absent means missing, null, an empty text, zero or false. */
import { isRecord, type JsonRecord } from '../../core/json';
import type { MatchRecord } from '../../data/records';
import { cricketTargets, tacticsOptions, tacticsTargets } from '../../domain/games/cricket-targets';
import { x01RoundLimit } from '../../domain/games/labels/x01';
import { CHALLENGE_OPTIONS } from '../../domain/games/options';
import { HALF_IT_LEGACY } from '../../domain/games/tables';
import { isX01 } from '../../domain/sides/sides';

/**
 * The options are worked out from a copy in which tacticsRounds is the record's maxRounds, and
 * then written over the record itself.
 */
function settleTactics(record: JsonRecord): void {
  Object.assign(record, tacticsOptions({ ...record, tacticsRounds: record.maxRounds }));
  // Comes second because the targets are read from the record as the options have left it. It
  // replaces any earlier list, unlike the ||= for plain cricket in settleMatch.
  record.targets = tacticsTargets(record);
}

const PARTY_GAMES: Record<string, (record: JsonRecord) => void> = {
  'party-half-it': record => {
    record.halfItMode ||= 'legacy';
    // An empty list counts as absent too. The table is copied, so that a change to one record's
    // sequence cannot reach HALF_IT_LEGACY.
    const kept = Array.isArray(record.halfItSequence) && record.halfItSequence.length > 0;
    if (!kept) record.halfItSequence = [...HALF_IT_LEGACY];
  },
  'party-killer': record => {
    // These go through read even when they are set.
    for (const name of ['killerSegment', 'killerNumberMode', 'killerSelfRule'] as const)
      record[name] = CHALLENGE_OPTIONS[name].read(record[name]);
  },
};

function settleParty(record: JsonRecord): void {
  // Has to be settled before the lookup below, which picks the game's own step by this name.
  record.challengeGame ||= record.type;
  record.challengeCategory = 'party';
  // Here zero is kept, as ?? replaces missing and null alone: null becomes 20, 0 stays 0 and '15'
  // becomes 15.
  record.maxRounds = Number(record.maxRounds ?? 20);
  record.killerLives ||= CHALLENGE_OPTIONS.killerLives.usual;
  PARTY_GAMES[String(record.challengeGame)]?.(record);
}

function settleGame(record: JsonRecord): void {
  if (record.cricketVariant === 'tactics') settleTactics(record);
  if (String(record.type).startsWith('party-')) settleParty(record);
}

export function settleStagePlan(plan: unknown): void {
  if (!isRecord(plan)) return;
  plan.outMode ||= 'double';
  plan.cricketVariant ||= 'standard';
  settleGame(plan);
}

export function settleMatch(match: unknown): void {
  if (!isRecord(match)) return;
  match.outMode ||= 'double';
  match.inMode ||= 'straight';
  match.inputMode ||= 'round';
  match.cricketVariant ||= 'standard';
  // Tactics is left out because settleGame works out its targets further down.
  if (match.type === 'cricket' && match.cricketVariant !== 'tactics') match.targets ||= cricketTargets(match);
  settleGame(match);
}

/**
 * A match that goes to another device, as it is played here: the next start there would else take the rounds of other
 * games for the limit of X01.
 */
export function settleShared(match: MatchRecord): MatchRecord {
  if (isX01(match)) match.roundLimit = x01RoundLimit(match);
  settleMatch(match);
  return match;
}
