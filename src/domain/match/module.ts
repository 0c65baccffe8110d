/** `Vq.MatchFormat`, `Vq.Lifecycle`, `Vq.Result` and `Vq.Match`: the life of a match as other modules ask for it. */

import { nowISO, uid } from '../../core/clock';
import { clone, type JsonRecord } from '../../core/json';
import { ops } from '../../core/operations';
import { Vq } from '../../core/root';
import { state } from '../../data/document';
import type { CompetitorId, MatchFormat, MatchRecord, NightRecord } from '../../data/records';
import { hfFormat, hfFormatForMatch, SINGLE_LEG } from '../match-format';
import { activeNight, currentGolf, matchById } from '../open-play';
import type { Contested } from '../sides/sides';
import { allMatches } from './all-matches';
import {
  CONTRACT,
  completeWithResult,
  hydrate,
  participantIdsOf,
  playModeOf,
  sidesOf,
  validateMatch,
  viewOf,
} from './contract';
import { createResult, resultFor } from './result/result';

/**
 * `hfFormat` settles the mode before this table is read, and the `Record` type makes a mode
 * without its own line a compile error. For sets with `setsToWin` 3 and `legsPerSetToWin` 2 the
 * text is "FIRST TO 3 SETS · FIRST TO 2 LEGS PER SET".
 */
const SUMMARIES: Record<MatchFormat['mode'], (format: MatchFormat) => string> = {
  off: () => 'SINGLE LEG',
  legs: ({ legsToWin }) => `FIRST TO ${legsToWin} LEGS`,
  sets: ({ setsToWin, legsPerSetToWin }) => `FIRST TO ${setsToWin} SETS · FIRST TO ${legsPerSetToWin} LEGS PER SET`,
};

Vq.define('MatchFormat', {
  owner: 'single-legs-sets-format',
  Single: SINGLE_LEG,
  Legs: Object.freeze({ mode: 'legs' }),
  Sets: Object.freeze({ mode: 'sets' }),
  normalize: hfFormat,
  forMatch: hfFormatForMatch,
  // Normalizes first, so a raw or partial format can be asked about as well as a finished one; a
  // single leg has the mode `off`.
  isSingle: (value: unknown) => hfFormat(value).mode === 'off',
  summary(value: unknown) {
    const format = hfFormat(value);
    return SUMMARIES[format.mode](format);
  },
});

// The entries that go through `ops` are wrapped in functions, so the operation is looked up when
// it is called. Passing `ops.hfAdvanceLeg` itself would fix whatever was registered when this
// module loaded.
Vq.define('Lifecycle', {
  owner: 'shared-match-format-lifecycle',
  init: (match: MatchRecord) => ops.hfInitLifecycle(match),
  recordLegResult: (match: MatchRecord, winner: CompetitorId) => ops.hfRecordLegResult(match, winner),
  advanceLeg: (match: MatchRecord) => ops.hfAdvanceLeg(match),
  completeWinner: (night: NightRecord | null, match: MatchRecord, winner: CompetitorId) =>
    ops.hfCompleteWinner(night, match, winner),
  format: hfFormatForMatch,
  summary: (night: NightRecord | null, match: MatchRecord) => ops.hfTransitionSummary(night, match),
  // `hfInitLifecycle` has to run before the fields are read, and its answer is not used: it is
  // called for what it does to the match. So asking for the state is not a pure read. The counts
  // are cloned, which lets a caller change them without touching the match.
  state(match: MatchRecord) {
    ops.hfInitLifecycle(match);
    const { engine, legWins, setWins = {}, currentSetLegWins = {}, status } = match;
    const { legNumber = 1, setNumber = 1 } = engine ?? {};
    return { legNumber, setNumber, ...clone({ legWins, setWins, currentSetLegWins }), status };
  },
});
Vq.legacy.adapters.push({
  name: 'M1.5A lifecycle implementation',
  owner: 'Vq.Lifecycle',
  classification: 'ADAPTER',
  reason: 'Each family of games resets its own legs.',
});

Vq.define('Result', { owner: 'canonical-match-result', create: createResult, forMatch: resultFor });

type MatchConfig = JsonRecord & { existingRecord?: JsonRecord; context?: unknown };

/** Takes an existing record into the contract, or makes a canonical match that nothing stores. */
function create(config: MatchConfig = {}): JsonRecord {
  // An existing record wins over the other settings, which are then ignored. Without a `context`,
  // the whole config is passed as the context.
  if (config.existingRecord) return hydrate(config.existingRecord, config.context ?? config);
  const participantIds = clone(config.participantIds ?? []);
  // Cloned again even when it falls back to the participants, so that the lists stay separate.
  // With participants `a` and `b` and no orders given, the match gets three equal arrays, and
  // reordering one leaves the other two alone.
  const initialTurnOrder = clone(config.initialTurnOrder ?? participantIds);
  // `||` also replaces an empty string, as for an id, while `??` keeps whatever was given unless
  // it is null or undefined.
  return {
    id: config.id || uid('match'),
    context: clone(config.context ?? { type: 'casual' }),
    gameId: config.gameId || null,
    gameOptions: clone(config.gameOptions ?? {}),
    matchFormat: hfFormat(config.matchFormat),
    playMode: config.playMode || 'individual',
    participantIds,
    sides: clone(config.sides ?? []),
    startingSideKey: config.startingSideKey || null,
    initialTurnOrder,
    currentTurnOrder: clone(config.currentTurnOrder ?? initialTurnOrder),
    lifecycle: clone(config.lifecycle ?? {}),
    gameState: clone(config.gameState ?? null),
    events: clone(config.events ?? []),
    status: config.status || 'not-started',
    result: clone(config.result ?? null),
    createdAt: config.createdAt || nowISO(),
    updatedAt: config.updatedAt || nowISO(),
    vqContract: CONTRACT,
  };
}

/** What a record without a context tells of it. */
function hintOf({ id, tournamentId, tournamentStageId, leagueId, leagueNightId }: Contested) {
  // Tested before the league, so a record that carries both kinds of id counts as a tournament
  // match. Its own id then serves as the bracket match id.
  if (tournamentId) {
    return { type: 'tournament', competitionId: tournamentId, stageId: tournamentStageId, bracketMatchId: id };
  }
  return leagueId || leagueNightId ? { type: 'league' } : undefined;
}

function get(id: unknown): object | null {
  // Ids are compared as text, so 7 finds a match stored under "7". The active night is searched
  // after the document's matches have given nothing.
  const found = allMatches(state).find(match => String(match.id) === String(id));
  if (found) return hydrate(found, hintOf(found));
  const night = activeNight();
  return hydrate(matchById(night, id) ?? null, { night });
}

Vq.define('Match', {
  owner: 'canonical-application-match-contract',
  contractVersion: 1,
  create,
  get,
  byId: (night: NightRecord, id: unknown) => hydrate(matchById(night, id) ?? null, { night }),
  activeNight: () => activeNight() ?? null,
  activeGolf: () => currentGolf() ?? null,
  active() {
    const night = activeNight();
    // The match selected on the active night comes first, and a golf game is tried when that gives
    // nothing. The final `null` spares callers from telling it apart from undefined.
    return hydrate(matchById(night, state.ui.nightMatchId), { night }) ?? currentGolf() ?? null;
  },
  normalize: viewOf,
  view: viewOf,
  hydrate,
  validate: validateMatch,
  participantIds: participantIdsOf,
  sides: sidesOf,
  playMode: playModeOf,
  complete: completeWithResult,
});
