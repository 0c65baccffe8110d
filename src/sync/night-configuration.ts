/**
 * `VqNightConfiguration`: a league night's stages and matches as a configuration that every device of the league can
 * take over. It speaks of players by their shared ids and carries no score.
 */
import { nowISO, uid } from '../core/clock';
import { clone, isRecord, type JsonRecord, renamed } from '../core/json';
import type { GolfGame, Id, League, MatchRecord, NightRecord, StagePlan, StateDocument } from '../data/records';
import { type HeldOptions, sharedOptions } from '../domain/nights/options';
import { sharedLeagueKey } from '../domain/nights/shared-league';
import { eventKeyOf } from '../domain/nights/shared-night';

export interface NightConfiguration extends JsonRecord, HeldOptions {
  version: 1;
  /** The key is that of its first shared name. */
  league: { name: string; key?: string } | null;
  /** Only `league` gives season points. */
  nightType?: string;
  stagePlans: StagePlan[];
  matches: MatchRecord[];
  /** New after every reset, and with it the ids of the Golf stages. */
  eventKey: string;
  /** Set by the backend when the whole night was reset there. */
  resetOperationId?: string;
}

type Translate = (playerId: Id) => Id | null | undefined;

/** What play adds to a match; the rest is how the match was set up. */
const SCORES = {
  status: 'not-started',
  winnerId: null,
  winnerSideId: undefined,
  startedAt: null,
  completedAt: null,
  cancelledAt: null,
  notPlayed: undefined,
  legWins: {},
  setWins: undefined,
  currentSetLegWins: undefined,
  lastTransition: undefined,
  legs: [],
  engine: null,
  finishUndo: undefined,
  targetFinishUndo: undefined,
  challengeUndo: undefined,
  result: undefined,
};
/** What ties a match to one published copy of it. */
const SHARED_PLAY = [
  'venueCanonicalId',
  'venueRevision',
  'venueBoardId',
  'venueStatus',
  'venueScoringOwnerDeviceId',
  'venueAttemptRevision',
  'vqVenueRemote',
  'vqQuickConfirmed',
  'vqOfficialResultId',
  'vqOfficialResultRevision',
  'vqRemoteResultPayload',
  'vqResultReconciliationError',
];
const UNSHARED = Object.fromEntries(SHARED_PLAY.map(field => [field, undefined]));

const unplayed = (match: MatchRecord): MatchRecord => clone({ ...match, ...SCORES, ...UNSHARED } as MatchRecord);

const playersOf = (plans: StagePlan[], matches: MatchRecord[]): Id[] => [
  ...new Set([...plans.flatMap(plan => plan.participantIds ?? []), ...matches.flatMap(match => match.playerIds ?? [])]),
];

/** Every player's other id, or null when one has none. */
function translation(ids: Id[], translate: Translate): Map<Id, Id> | null {
  const names = ids.map(id => [id, translate(id)] as const);
  return names.every((pair): pair is [Id, Id] => Boolean(pair[1])) ? new Map(names) : null;
}

function capture(night: NightRecord, sharedId: Translate, leagues: League[] = []): NightConfiguration | null {
  const plans = night.stagePlans ?? [];
  const names = translation(playersOf(plans, night.matches), sharedId);
  if (!names) return null;
  const league = leagues.find(known => known.id === night.leagueId);
  return {
    version: 1,
    league: league ? { name: league.name, key: league.vqSharedLeagueKey } : null,
    nightType: night.nightType,
    stagePlans: renamed(
      plans.map(plan => ({ ...clone(plan), status: 'not-started', golfGameId: null, winnerId: null })),
      names,
    ),
    matches: renamed(night.matches.map(unplayed), names),
    ...sharedOptions(night),
    eventKey: eventKeyOf(night),
  };
}

const isConfiguration = (value: unknown): value is NightConfiguration =>
  isRecord(value) && Array.isArray(value.stagePlans) && Array.isArray(value.matches);

/** Takes back the scores of a night that was reset on the backend, once for each reset. */
function applyReset(state: StateDocument, night: NightRecord, configuration: unknown): Set<Id> | null {
  const reset = isConfiguration(configuration) ? configuration.resetOperationId : null;
  if (!reset || night.vqResetOperationId === reset) return null;
  const ofNight = (game: GolfGame) => game.leagueNightId === night.id;
  const ids = new Set([...night.matches, ...state.golfGames.filter(ofNight)].map(record => record.id));
  state.golfGames = state.golfGames.filter(game => !ofNight(game));
  night.matches = night.matches.map(unplayed);
  for (const plan of night.stagePlans ?? [])
    Object.assign(plan, { status: 'not-started', golfGameId: null, winnerId: null });
  Object.assign(night, { status: 'active', completedAt: null, currentMatchId: null, results: null, tieGroups: [] });
  night.vqResetOperationId = reset;
  return ids;
}

function restore(
  night: NightRecord,
  configuration: unknown,
  localId: Translate,
  revision: number,
  localLeague: (league: { name: string }) => League | null | undefined,
): boolean {
  if (!isConfiguration(configuration) || revision <= Number(night.vqConfigurationRevision ?? 0)) return false;
  const { stagePlans, matches, league } = configuration;
  const names = translation(playersOf(stagePlans, matches), localId);
  if (!names) return false;
  const known = new Map(night.matches.map(match => [match.id, match]));
  const begun = (night.stagePlans ?? []).filter(plan => plan.status !== 'not-started');
  const started = new Map(begun.map(plan => [plan.id, plan]));
  // The final of two groups is made in play, so it is in no configuration.
  const finals = night.matches.filter(
    ({ id, vq46Final, stage }) =>
      vq46Final && begun.some(plan => plan.number === stage) && !matches.some(match => match.id === id),
  );
  night.stagePlans = renamed(clone(stagePlans), names).map(plan => started.get(plan.id) ?? plan);
  night.matches = [...renamed(clone(matches), names).map(match => known.get(match.id) ?? match), ...finals];
  night.participantIds = [...new Set(night.stagePlans.flatMap(plan => plan.participantIds ?? []))];
  const home = league && localLeague(league);
  if (home) night.leagueId = home.id;
  const { eventKey } = configuration;
  if (eventKey) Object.assign(night, sharedOptions(configuration), { vqEventKey: eventKey });
  night.vqConfigurationRevision = revision;
  return true;
}

declare module '../data/records' {
  interface NightRecord {
    /** The reset that the night has followed last. */
    vqResetOperationId?: Id;
  }
  interface League {
    /** The organisation that shares the league, and the league's name there. */
    vqSharedLeagueKey?: string;
  }
}

/** The league of this device that a shared league stands for; made when there is none of its name. */
function resolveLeague(state: StateDocument, league: unknown, organisationId: string): League | null {
  const name = isRecord(league) ? String(league.name ?? '').trim() : '';
  if (!name) return null;
  const vqSharedLeagueKey = sharedLeagueKey(league, organisationId);
  const known =
    state.leagues.find(own => own.vqSharedLeagueKey === vqSharedLeagueKey) ??
    state.leagues.find(own => own.name.toLowerCase() === name.toLowerCase());
  if (known) {
    known.vqSharedLeagueKey ||= vqSharedLeagueKey;
    return known;
  }
  const made: League = { id: uid('league'), name, active: true, createdAt: nowISO(), vqSharedLeagueKey };
  state.leagues.push(made);
  return made;
}

export const nightConfiguration = Object.freeze({ capture, applyReset, restore, resolveLeague });

declare module '../core/neighbours' {
  interface Neighbours {
    VqNightConfiguration: typeof nightConfiguration;
  }
}
