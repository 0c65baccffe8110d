/** What a harness or the console finds of the start, the legs and the end of matches on `window`. */
import { m15dR3Generate } from '../../competition/night-setup/generate';
import { ops } from '../../core/operations';
import { MILESTONE, STATE_VERSION } from '../../core/root';
import type { MatchRecord, NightRecord } from '../../data/records';
import { adopt } from '../../domain/match/contract';
import { contextOf } from '../../domain/match/facts';
import { type EngineFamily, familyIdOf, familyRules } from '../../domain/match/families';

/**
 * Boolean() folds a null id, a family without rules and a family without legs into one false. The
 * two adapter members below share this test, so the list and the single answer cannot disagree.
 */
const playsLegs = (id: EngineFamily | null) => Boolean(id && familyRules[id]?.legs);

const lifecycle = {
  milestone: 'M1.5A-shared-legs-sets-lifecycle',
  stateVersion: STATE_VERSION,
  adapterIds: () => (Object.keys(familyRules) as EngineFamily[]).filter(playsLegs),
  // Null stands both for no match and for a match whose family does not play legs; a caller cannot
  // tell the two apart from the answer.
  adapterFor(match?: MatchRecord | null) {
    const id = match ? familyIdOf(match) : null;
    return playsLegs(id) ? id : null;
  },
  // The arrow looks the operation up in ops at the moment of the call. Handing out
  // ops.hfAdvanceLeg itself would fix whichever function was there when this module loaded, and a
  // later replacement through the host adapter would be missed.
  advanceLeg: (match: MatchRecord) => ops.hfAdvanceLeg(match),
  init: (match: MatchRecord) => ops.hfInitLifecycle(match),
};

/** The operations that every competition shares, by the names of the record below. */
const SHARED = {
  startNight: 'startNight',
  start: 'startMatch',
  startCasual: 'startCasualGame',
  complete: 'completeMatch',
  render: 'renderMatchScorer',
  decorate: 'v50DecorateTournamentMatch',
  tournamentOpen: 'rcOpenTournamentMatch',
};
/**
 * Each call reads ops afresh and gives a new object under the record's own names: what ops holds
 * as startCasualGame comes back as startCasual. Calling it twice and comparing the answers
 * therefore shows what changed in between.
 */
const sharedOperations = () => {
  const current = ops as unknown as Record<string, unknown>;
  return Object.fromEntries(Object.entries(SHARED).map(([name, operation]) => [name, current[operation]]));
};

export const openTournament: typeof ops.rcOpenTournamentMatch = (...args) => ops.rcOpenTournamentMatch(...args);

/** Made once every operation is in place; its bindings then tell which of them have been replaced since. */
export function matchLifeNames() {
  // This snapshot is what productionBindings compares with later. A second call of matchLifeNames
  // would take a new one, and operations replaced before it would then count as being in place.
  const prior: Record<string, unknown> = Object.freeze({ ...sharedOperations(), generate: m15dR3Generate });
  const convergence = {
    milestone: MILESTONE,
    stateVersion: STATE_VERSION,
    prior,
    adopt: (match?: MatchRecord | null, night?: NightRecord, context?: unknown) =>
      match ? adopt(match, night, context) : null,
    // The context is blanked on a shallow copy, so contextOf works without the stored one while
    // the caller's match keeps its own.
    contextFor: (night: NightRecord | null, match: MatchRecord) => contextOf({ ...match, context: null }, { night }),
    openTournament,
    productionBindings() {
      const current = sharedOperations();
      // The first test keeps an operation that was missing from the start from passing, since
      // undefined equals undefined. After host.startMatch is assigned another function, startMatch
      // answers false and the others stay true.
      const inPlace = (name: keyof typeof SHARED) => Boolean(prior[name]) && prior[name] === current[name];
      return {
        startNight: inPlace('startNight'),
        startMatch: inPlace('start'),
        startCasual: inPlace('startCasual'),
        complete: inPlace('complete'),
        render: inPlace('render'),
        tournamentOpen: inPlace('tournamentOpen'),
      };
    },
    remainingBypasses: {
      tournament: [
        'Tournament shell does not yet mount shared five-step Match configuration',
        'legacy bracket construction/advancement executes behind Vq.Competition.Tournament',
      ],
      practice: ['challenge engine/scorer remains Practice-specific', 'legacy Practice option UI remains'],
    },
  };
  return { VqM15ALifecycle: lifecycle, VqM16BConvergence: Object.freeze(convergence) };
}
