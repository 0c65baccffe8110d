/** `Vq.Setup` and `Vq.Shell.Setup`: the setup as other modules reach it. */
import { neighbour } from '../core/neighbours';
import { ops } from '../core/operations';
import { Vq } from '../core/root';
import type { Validation } from './adapters';
import { m14ReadSetupDraft, m14ResetSetupDraft } from './draft/draft';
import { m14FinalValidation } from './launch/launch';
import { SETUP_ROOT } from './leaving';
import { m14EnterCasualX01 } from './picker/routing';
import { M14_STEPS } from './steps/steps';

/** Who owns what in the setup of a casual game. */
export const VqM14ASetupLock = Object.freeze({
  stateVersion: 11,
  setupShell: 'm14RenderSetupShell',
  draftOwner: 'm14SetupUi.draft',
  navigationOwner: 'm14GoToStep',
  invalidationOwner: 'm14InvalidateSetupDraftFrom',
  stepContentOwner: 'm14RenderSetupStep',
  gameCardOwner: 'm14RenderGameStep',
  adapterContract: 'm14GameAdapterContract',
  capabilityContract: 'm14CapabilityContract',
  summarySlot: 'm14SummarySlot',
  normalLaunchIntercepted: true,
  startMatch: 'START is connected for X01, Standard Cricket, Mickey Mouse, Half-It Custom and Golf.',
});

interface OwnerLock {
  sharedOwners?: unknown;
}
declare module '../core/neighbours' {
  interface Neighbours {
    VqM15DR4LeagueTeams: OwnerLock;
  }
}

/** What a league night publishes of its setup of stages. */
const leagueSetup = (): OwnerLock | null =>
  (neighbour('VqM15DR3LeagueShell') as OwnerLock | undefined) ?? neighbour('VqM15DR4LeagueTeams') ?? null;

interface TournamentSetup {
  setup(): unknown;
  setupOwnership: string;
}
/**
 * Looked up at every call, and undefined as long as no Tournament is there, which is why each use
 * has a fallback.
 */
const tournament = () => (Vq.Competition as { Tournament?: TournamentSetup }).Tournament;

/**
 * Holds functions, not values, so that each answer reflects what is published when it is asked
 * for.
 */
const CONTEXTS = new Map<unknown, () => unknown>([
  ['league', leagueSetup],
  ['tournament', () => tournament()?.setup() ?? null],
]);
/**
 * An unknown or absent context gets the casual lock. A known one with nothing published gets null
 * instead, so a caller can tell the two apart.
 */
const forContext = (context?: unknown): unknown => (CONTEXTS.get(context) ?? (() => VqM14ASetupLock))();

/**
 * Checks the current draft. Callers always get a result: an error thrown on the way becomes an
 * invalid one with a general message.
 */
function validate(): Validation {
  try {
    return m14FinalValidation();
  } catch {
    return { valid: false, errors: ['Shared setup unavailable.'] };
  }
}

const steps = Object.freeze(M14_STEPS.map(step => step.label));
/**
 * Wrapped so that the operation is looked up when called; a direct reference would keep whatever
 * was assigned when this module loaded.
 */
const render = () => ops.m14RenderSetupPreview();

Vq.define('Setup', {
  owner: 'shared-five-step-setup',
  steps,
  reset: m14ResetSetupDraft,
  read: m14ReadSetupDraft,
  render,
  enter: (gameId: string, source = 'vq-setup') => m14EnterCasualX01(gameId, source),
  forContext,
  // The second look at VqM15DR4LeagueTeams matters when the league shell is there but names no
  // shared owners, since leagueSetup then stops at the shell.
  owners: () => ({
    casual: VqM14ASetupLock.setupShell,
    league: leagueSetup()?.sharedOwners ?? neighbour('VqM15DR4LeagueTeams')?.sharedOwners ?? null,
    tournament: tournament()?.setupOwnership ?? 'quarantined Tournament match-config adapter',
  }),
  validate,
});

// Extends the existing Vq.Shell in place. The steps and the render function are the same ones that
// Vq.Setup hands out.
Object.assign(Vq.Shell as object, {
  Setup: Object.freeze({
    apiVersion: 1,
    stateVersion: 11,
    authoritative: true,
    owner: 'shared-setup-shell',
    root: `#${SETUP_ROOT}`,
    steps,
    render,
    context: forContext,
  }),
});

Vq.legacy.adapters.push({
  name: 'M14 shared setup runtime',
  owner: 'Vq.Setup',
  classification: 'ADAPTER',
  reason: 'Casual play and league stages share the five-step setup; tournament match configuration stays outside it.',
});
