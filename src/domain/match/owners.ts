/** `Vq.Competition`: who takes the result of a match, by the kind of competition it counts for. */
import { emit } from '../../core/events';
import { neighbour } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { Vq } from '../../core/root';
import { state } from '../../data/document';
import type { CompetitorId, Id, MatchRecord, NightRecord } from '../../data/records';
import { vqGameDefinition } from '../games/catalogue';
import { activeNight, currentGolf } from '../open-play';
import { Players } from '../players/module';
import { type ContextType, contextOf } from './facts';
import type { MatchResult } from './result/result';

/**
 * Adds the signature to the shared `Operations` type; no function is assigned here.
 */
declare module '../../core/operations' {
  interface Operations {
    /** Opens a match of a staged tournament in the scorer; false when it is scored elsewhere. */
    rcOpenTournamentMatch(tournamentId: Id, stageId: Id, matchId: Id, options?: OpenOptions): MatchRecord | false;
  }
}
interface OpenOptions {
  persist?: boolean;
  render?: boolean;
}

/** Ends a match, or one leg of it, for its winner. */
export type CompleteOperation = (night: NightRecord | null, match: MatchRecord, winner: CompetitorId) => unknown;

/**
 * `legacyComplete` is optional in the type, yet `complete` throws without it.
 */
interface ResultHandOver {
  night: NightRecord | null;
  match: MatchRecord;
  result: MatchResult;
  legacyComplete?: CompleteOperation;
}

/**
 * Both checks come before the hand-over, so a result that is refused here has not yet changed the
 * match. A side key is preferred to a participant id, and an empty side key falls through to the
 * participant.
 */
function complete({ night, match, result, legacyComplete }: ResultHandOver): unknown {
  if (!legacyComplete) throw new Error('Competition result adapter is unavailable.');
  const winner = result.winnerSideKey || result.winnerParticipantId;
  if (!winner) throw new Error('Canonical result has no winner.');
  // An operation that answers nothing still gives the caller the match.
  return legacyComplete(night, match, winner) ?? match;
}

/**
 * The league id is read from the night, the tournament id from the context in the result. A type
 * without an entry, such as casual, sends an event with no `competitionId` field at all.
 */
const COMPETITION_IDS: Partial<Record<ContextType, (handOver: ResultHandOver) => unknown>> = {
  league: ({ night }) => night?.leagueId,
  tournament: ({ result }) => result.competitionContext.competitionId,
};

/**
 * The match is completed before the event goes out, so listeners see it in its new state, and a
 * completion that throws announces nothing. Where the type has an entry but the id is missing,
 * `competitionId` is sent as null.
 */
const completeAndTell = (type: ContextType) => (handOver: ResultHandOver) => {
  const completed = complete(handOver);
  const competitionId = COMPETITION_IDS[type];
  emit('competition:result', {
    type,
    matchId: handOver.match.id,
    result: handOver.result,
    ...(competitionId && { competitionId: competitionId(handOver) ?? null }),
  });
  return completed;
};

interface SetupModule {
  enter(gameId: string, source: string): boolean;
  forContext(context: string): unknown;
}
/**
 * Read at each call, so `Vq.Setup` may be registered after this module has loaded.
 */
const setup = () => Vq.Setup as SetupModule | undefined;
const setupFor = (context: ContextType) => () => setup()?.forContext(context) ?? null;
/**
 * Answers undefined when the neighbour or its operation is absent, instead of throwing.
 */
const leagueShell =
  (operation: 'generate' | 'openStage' | 'planFromDraft') =>
  (...args: unknown[]) =>
    neighbour('VqM15DR3LeagueShell')?.[operation]?.(...args);

const COMMON = { apiVersion: 1, stateVersion: 11, authoritative: true };

const Casual = Object.freeze({
  ...COMMON,
  owner: 'casual-competition-orchestration',
  open: (gameId: string) => setup()?.enter(gameId, 'Vq.Competition.Casual') ?? false,
  setup: setupFor('casual'),
  // An active night of another mode is passed over, and the current golf game is answered in its
  // place.
  active() {
    const night = activeNight();
    return night?.mode === 'casual' ? night : currentGolf();
  },
  consumeResult: completeAndTell('casual'),
});

const League = Object.freeze({
  ...COMMON,
  owner: 'league-night-orchestration',
  setup: setupFor('league'),
  openStage: leagueShell('openStage'),
  planFromDraft: leagueShell('planFromDraft'),
  generate: leagueShell('generate'),
  // Either field is enough to make the night a league night.
  active() {
    const night = activeNight();
    return night?.mode === 'league' || night?.nightType === 'league' ? night : null;
  },
  consumeResult: completeAndTell('league'),
});

const Tournament = Object.freeze({
  ...COMMON,
  owner: 'tournament-competition-orchestration',
  setupOwnership: 'The tournament shell keeps entrants and bracket; it does not mount the five-step setup.',
  setup: () => ({
    owner: 'tournament-shell-match-config-adapter',
    gameRegistry: 'Vq.Games',
    matchFormat: 'Vq.MatchFormat',
    sharedSetupMounted: false,
  }),
  // Wrapped so that the operation is looked up at the call; it may be assigned after this object
  // is frozen.
  openMatch: (...args: Parameters<typeof ops.rcOpenTournamentMatch>) => ops.rcOpenTournamentMatch(...args),
  // The tournament on screen goes before the one in the competition context. An id that matches no
  // stored tournament gives null.
  current() {
    const id = state.ui.tournamentId ?? state.ui.competitionContext?.tournamentId;
    return state.tournaments?.find(tournament => tournament.id === id) ?? null;
  },
  consumeResult: completeAndTell('tournament'),
  bypasses: Object.freeze(['entrants', 'bracket construction', 'bracket advancement']),
});

/**
 * Practice hands over to plain `complete`, so a practice result sends no `competition:result`
 * event, unlike the other three owners. It also borrows the casual setup.
 */
const Practice = Object.freeze({
  ...COMMON,
  owner: 'practice-boundary-adapter',
  setup: setupFor('casual'),
  players: () => Players.all(),
  // The catalogue has the first word; the preview adapter is optional and asked after it.
  game: (gameId: string) => vqGameDefinition(gameId) ?? ops.m14PreviewAdapter?.(gameId) ?? null,
  storage: 'Vq.Storage',
  consumeResult: complete,
  bypasses: Object.freeze(['practice scorer', 'practice options']),
});

const OWNERS: Record<string, typeof Casual | typeof League | typeof Tournament | typeof Practice> = {
  league: League,
  tournament: Tournament,
  practice: Practice,
};
/**
 * Letter case does not matter: "League" finds `League`. Casual has no entry because it is the
 * fallback, also for a missing or unknown type.
 */
export const ownerFor = (type?: unknown) => OWNERS[String(type ?? '').toLowerCase()] ?? Casual;

// Extends the `Vq.Competition` object in place, so that object must exist before this module runs.
Object.assign(Vq.Competition as object, {
  Casual,
  League,
  Tournament,
  Practice,
  ownerFor,
  // The type named in the result decides. The match and its night are consulted only when the
  // result names none.
  consumeResult: (handOver: ResultHandOver) =>
    ownerFor(
      handOver.result?.competitionContext?.type ?? contextOf(handOver.match, { night: handOver.night }).type,
    ).consumeResult(handOver),
});
Vq.legacy.adapters.push(
  {
    name: 'Tournament competition implementation',
    owner: 'Vq.Competition.Tournament',
    classification: 'ADAPTER',
    reason: 'Brackets are built and advanced behind it.',
  },
  {
    name: 'Practice boundary',
    owner: 'Vq.Competition.Practice',
    classification: 'ADAPTER',
    reason: 'Practice keeps its own scorer and options.',
  },
);
