/** `Vq.Legacy`: the host adapter's operations grouped by concern, looked up anew at every call. */
import { neighbour } from '../core/neighbours';
import { Vq } from '../core/root';
import type { StateDocument } from '../data/records';
import type { HostAdapter } from './host';

/**
 * Adds two names to the interface that `neighbour` is typed by. This is for the type checker
 * alone: it puts nothing on the page, and either name may still be absent at run time.
 */
declare module '../core/neighbours' {
  interface Neighbours {
    __VqM16BHost: HostAdapter;
    /**
     * `Partial` because the shell may lack any of the four, which is why `generate` below calls
     * with `?.`.
     */
    VqM15DR3LeagueShell: Partial<Record<'reset' | 'generate' | 'openStage' | 'planFromDraft', Call>>;
  }
}

type Call = (...args: unknown[]) => unknown;

/**
 * The one gate to the adapter for this module. It asks again at each call, so this module can load
 * before the adapter is published, and a missing adapter throws at first use instead of at import.
 */
function host(): HostAdapter {
  const adapter = neighbour('__VqM16BHost');
  if (!adapter) throw new Error('Vq legacy compatibility host is unavailable.');
  return adapter;
}

/**
 * Binds a name, not a function: the member is looked up when the call comes. Names are plain
 * strings cast to `Call`, so a misspelt one passes the type checker and fails with a TypeError at
 * the call.
 */
const forward =
  (member: string): Call =>
  (...args) =>
    (host()[member] as Call)(...args);

/** Each operation of a group with the host member it calls. */
function group(calls: Record<string, string>, replaceable: Record<string, string> = {}): Record<string, unknown> {
  const members: Record<string, unknown> = {};
  for (const [name, member] of Object.entries(calls)) members[name] = forward(member);
  for (const [name, member] of Object.entries(replaceable)) {
    // An accessor instead of a forwarder, so that assignment reaches the host:
    // `Legacy.matches.start = f` sets `startMatch` on the adapter, and reading `start` gives back
    // `f` itself. Reading needs the adapter too, so merely copying such a group throws while there
    // is none.
    Object.defineProperty(members, name, {
      enumerable: true,
      get: () => host()[member],
      set: operation => {
        host()[member] = operation;
      },
    });
  }
  return members;
}

export const Legacy = Vq.define('Legacy', {
  owner: 'single-compatibility-quarantine',
  classification: 'ADAPTER',
  host,
  state: (): StateDocument => host().state,
  clone: forward('clone') as <T>(value: T) => T,
  uid: forward('uid') as (prefix?: string) => string,
  now: forward('nowISO') as () => string,
  save: forward('save') as () => void,
  render: forward('renderApp') as () => void,
  nameOf: forward('nameOf') as (id: unknown) => string,
  matches: group(
    {
      activeNight: 'activeNight',
      activeGolf: 'activeGolf',
      byId: 'matchById',
      playMode: 'getPlayMode',
      isX01: 'isX01',
      createTeam: 'createTeamMatchRecord',
      validateSides: 'validateMatchSides',
    },
    {
      startNight: 'startNight',
      start: 'startMatch',
      startCasual: 'startCasualGame',
      complete: 'completeMatch',
      renderScorer: 'renderMatchScorer',
    },
  ),
  lifecycle: group({
    format: 'hfFormat',
    forMatch: 'hfFormatForMatch',
    init: 'hfInitLifecycle',
    recordLeg: 'hfRecordLegResult',
    advance: 'hfAdvanceLeg',
    completeWinner: 'hfCompleteWinner',
    summary: 'hfTransitionSummary',
    order: 'hfOrder',
    legOrder: 't641LegTurnOrder',
  }),
  setup: group({
    adapter: 'm14PreviewAdapter',
    validate: 'm14FinalValidation',
    movePlayer: 'm14MovePlayerToTeam',
    read: 'm14ReadSetupDraft',
    reset: 'm14ResetSetupDraft',
    render: 'm14RenderSetupPreview',
  }),
  tournament: group(
    {
      tuple: 'rcResolveTournamentTuple',
      context: 'rcTournamentContext',
      exit: 'rcExitTournamentScorer',
      continueAfter: 'rcContinueTournamentAfterMatch',
      byId: 'v35TournamentById',
      stageMatches: 'v50EventStageMatches',
      champion: 'v50EventChampion',
      finalize: 'rcFinalizeTournamentMatch',
    },
    { decorate: 'v50DecorateTournamentMatch', open: 'rcOpenTournamentMatch' },
  ),
  league: {
    // Goes to the league shell and not to the adapter. Without the shell, or without its
    // `generate`, the answer is undefined, whereas `playable` and `sync` beside it throw when the
    // adapter is missing. The spread below works at load because that group holds forwarders and
    // no accessors.
    generate: (...args: unknown[]) => neighbour('VqM15DR3LeagueShell')?.generate?.(...args),
    ...group({ playable: 'leaguePlayableFixtures', sync: 'syncNightStages' }),
  },
  correction: group({ editScoreLog: 'openEditScoreLog' }),
});

Vq.legacy.adapters.push({
  name: 'State-11 compatibility quarantine',
  owner: 'Vq.Legacy',
  classification: 'ADAPTER',
  reason: 'Single bridge for proven private M1.5/R7 implementation while public domain APIs converge.',
});
