/** The host changes a shared night: on the service first, and here by what comes back. */
import type { JsonRecord } from '../../core/json';
import { path } from '../../core/paths';
import type { Id, MatchRecord, NightRecord, StagePlan } from '../../data/records';
import { deviceOnline } from '../../device/connectivity';
import type { NightAction } from '../../domain/nights/shared-night';
import { isGolfStage } from '../../domain/nights/stages/plans';
import { nightById } from '../../domain/open-play';
import { factsOf, isTransportFailure } from '../backend/failure';
import { get, send } from '../backend/request';
import { activeOrg, isHostSession } from '../backend/session';
import { client } from '../memory';
import type { NightConfiguration } from '../night-configuration';
import { pullPlayerDeletions } from '../pull/deletions';
import { endPull } from '../pull/pull';
import { nightAdminPending } from '../queue/rows';
import { localNightIdForCanonical, sharedNightId, sharedPlayerId } from '../side';
import { configurationOf, storeConfiguration } from './publish';
import { forThisAccount, keepNight, type NightAnswer, refreshChanged, refreshRecovery } from './recovery';
import { uploadPlayers } from './share';
import { pullVenueState } from './state';

function requireHost(refusal: string): void {
  if (!isHostSession() || !deviceOnline()) throw new Error(refusal);
}

const NO_NETWORK = 'Connect the host device to the internet, then try again.';

/** Throws a failure in plain words, a refusal in those for its code; `not_found` stands for a route that is lacking. */
function explained(sentences: Record<string, string>) {
  return (error: unknown): never => {
    const { code, status } = factsOf(error);
    if (!code && isTransportFailure(error)) throw new Error(NO_NETWORK);
    const key = status === 404 ? 'not_found' : code;
    throw Object.hasOwn(sentences, key) ? new Error(sentences[key]) : error;
  };
}

async function sendLifecycle(id: Id, action: NightAction): Promise<NightAnswer> {
  const route = path`league-nights/${id}/lifecycle`;
  const { leagueNight } = await forThisAccount(get<NightAnswer>(route));
  const heard = client.side.remote.leagueNights.find(night => night.id === id);
  if (action === 'resume' && leagueNight.concluded && !heard?.concluded) {
    // Somebody would end a pause, and does not know that the night is over.
    keepNight(id, leagueNight);
    throw new Error('This night has concluded.');
  }
  const body = { action, expectedRevision: leagueNight.revision };
  const answer = await forThisAccount(send<NightAnswer>('POST', route, body));
  keepNight(id, answer.leagueNight);
  // Whoever ends a night is led to its results, and whoever takes it up again into it, though the connection drops now.
  await (leagueNight.concluded || action === 'conclude' ? refreshChanged() : refreshRecovery());
  return answer;
}

export async function changeNightLifecycle(nightId: Id, action: NightAction): Promise<NightAnswer> {
  requireHost('Sign in as the host and connect before changing this shared night.');
  if (nightAdminPending()) {
    throw new Error(
      'Saved scores are still waiting to sync. Wait for results to finish syncing before changing this night.',
    );
  }
  const id = sharedNightId(nightId);
  if (!id) throw new Error('Shared night identity is missing. Refresh first.');
  return sendLifecycle(id, action).catch(
    explained({
      not_found: 'The night-controls backend update is not installed. Nothing was changed.',
      finish_or_release_active_matches_first:
        'Finish and sync active matches, and release unused board assignments, before changing this night.',
      resolve_pending_results_first: 'Review pending or rejected results before changing this night.',
    }),
  );
}

const storedConfiguration = (id: Id | null) =>
  forThisAccount(
    get<{ revision: number; configuration: NightConfiguration | null }>(path`league-nights/${id}/configuration`),
  );

/** Every change of a stage gives it new fixtures. Golf has none, so there it is who plays. */
function versionOf({ stagePlans, matches }: Stages, number: number, sharedId = (id: Id): Id | null => id): string {
  const fixtures = matches.filter(match => match.stage === number).map(match => match.id);
  const golf = stagePlans?.find(plan => plan.number === number && isGolfStage(plan));
  return [...fixtures.sort(), ...(golf ? [golf.golfFormat, ...golf.participantIds.map(sharedId)] : [])].join();
}
type Stages = Pick<NightRecord, 'stagePlans' | 'matches'>;

/** What a stage is compared by, before somebody begins to change it. Empty for one that is still to come. */
export function stageVersion(nightId: Id, number: number): string {
  const night = nightById(nightId);
  return night ? versionOf(night, number, sharedPlayerId) : '';
}

/**
 * Also adds a stage that is new, and sends a player first whom the league does not know yet. `seen` is the version that
 * the change was made from.
 */
export async function replaceUpcomingStage(
  nightId: Id,
  stageNumber: number,
  plan: StagePlan,
  matches: MatchRecord[],
  seen = stageVersion(nightId, stageNumber),
) {
  requireHost('Sign in as the host and connect before changing a shared stage.');
  if (nightAdminPending()) throw new Error('Wait for saved scores to finish syncing before editing stages.');
  await uploadPlayers(plan.participantIds);
  const { configuration: stored, revision: expectedRevision } = await storedConfiguration(sharedNightId(nightId)).catch(
    explained({}),
  );
  if (!stored) throw new Error('The shared night setup is unavailable. No stage was changed.');
  // The answer will count as all that is new, so what others have made of the other stages has to be here before.
  if (expectedRevision > (nightById(nightId)?.vqConfigurationRevision ?? 0)) await refreshRecovery();
  // An earlier attempt may have arrived although its answer was lost.
  if (!['', seen, ...client.sentStages].includes(versionOf(stored, stageNumber))) {
    throw new Error('This stage was changed on another device. Look at it again; nothing was changed here.');
  }
  const night = nightById(nightId);
  const stage = configurationOf(night && { ...night, vqRemoteOnly: false, stagePlans: [plan], matches });
  if (!stage) throw new Error('Sync all selected players before editing this stage.');
  const configuration = {
    ...stored,
    stagePlans: [...stored.stagePlans.filter(held => held.number !== stageNumber), ...stage.stagePlans].sort(
      (one, other) => one.number - other.number,
    ),
    matches: [...stored.matches.filter(match => match.stage !== stageNumber), ...stage.matches],
  };
  client.sentStages.add(versionOf(configuration, stageNumber));
  return storeConfiguration(nightId, { expectedRevision, stageNumber, configuration }, '/stage').catch(
    explained({
      not_found: 'The stage-edit backend update is not installed. No stage was changed.',
      stage_already_published:
        'This stage is already published to scoring devices. Only an upcoming unpublished stage can be changed safely.',
    }),
  );
}

const RESET_NEEDS_HOST = 'Sign in as the host and connect before resetting a night.';

export interface ResetPreview {
  name: string;
  matches: number;
  results: number;
  inProgress: number;
  /** Names the state that was looked at; a reset of any other is refused. */
  fingerprint: string;
  backup: unknown;
}

export async function previewNightReset(id: Id): Promise<ResetPreview> {
  requireHost(RESET_NEEDS_HOST);
  const stored = await storedConfiguration(id);
  if (!stored.configuration) {
    const night = nightById(localNightIdForCanonical(id));
    const configuration = night && !night.vqVenueProxy && !night.vqRemoteOnly && configurationOf(night);
    if (!configuration) {
      throw new Error(
        'Open Reset on the host device that created this night. Its saved stage setup is needed to replay all stages. You can still delete the night instead.',
      );
    }
    await storeConfiguration(night.id, { expectedRevision: stored.revision, configuration });
  }
  return get(path`league-nights/${id}/reset/preview`);
}

export async function resetSharedNight(id: Id, confirmation: JsonRecord): Promise<JsonRecord> {
  requireHost(RESET_NEEDS_HOST);
  const answer = await send('POST', path`league-nights/${id}/reset`, confirmation);
  await pullPlayerDeletions();
  await refreshRecovery();
  return answer;
}

function requireOrganization(): void {
  if (!activeOrg()) throw new Error('Sign in as the host first.');
}

async function deleteNight(id: Id, route: string, expectedRevision: number | null | undefined): Promise<JsonRecord> {
  const answer = await send('DELETE', path`league-nights/${id}/${route}`, { expectedRevision });
  endPull();
  await pullPlayerDeletions();
  await pullVenueState();
  return answer;
}

export async function deleteLeagueNight(id: Id, revision?: number | null): Promise<JsonRecord> {
  requireOrganization();
  await pullVenueState();
  const newest = client.side.entities.nights[localNightIdForCanonical(id) ?? '']?.revision ?? revision;
  if (!newest) throw new Error('Could not load this night. Check the connection and try again.');
  return deleteNight(id, 'delete', newest);
}

export async function deletePracticeNight(id: Id, revision: number | null | undefined): Promise<JsonRecord> {
  requireOrganization();
  return deleteNight(id, 'practice', revision);
}
