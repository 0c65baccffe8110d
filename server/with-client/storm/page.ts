/** The application as a device of the storm runs it: all but its screens. Built into one script that runs at each start. */
import { vq116ChangeNight } from '../../../src/competition/night/administration';
import { putStageEverywhere, setStageTeams } from '../../../src/competition/night/planning/team-stage';
import { uuid } from '../../../src/core/clock';
import { ops } from '../../../src/core/operations';
import { deviceTexts, openStorage, openWorkspace, startSaving, workspaceService } from '../../../src/data';
import { nameOf, state } from '../../../src/data/document';
import type { Id, MatchRecord, NightRecord, StagePlan } from '../../../src/data/records';
import { change, settle } from '../../../src/data/save';
import { currentWorkspace } from '../../../src/data/workspace';
import { isOver, type Played, vq27Unconfirmed } from '../../../src/domain/match/result/shared';
import { allNightDone } from '../../../src/domain/nights/progress';
import type { NightAction } from '../../../src/domain/nights/shared-night';
import { mayPlayInTeams } from '../../../src/domain/nights/stages/changes';
import { stageConfig } from '../../../src/domain/nights/stages/config';
import { isGolfStage, stageMatches, stageStarted } from '../../../src/domain/nights/stages/plans';
import type { NightOptions } from '../../../src/domain/nights/start-night';
import { activeNight, nightById, openNight } from '../../../src/domain/open-play';
import { startGolfStage } from '../../../src/games/golf/start';
import { loadDocument } from '../../../src/intake';
import { leaveCopy } from '../../../src/match-end/leaving/continue';
import { m22DiscardLeagueMatch } from '../../../src/match-end/leaving/discard';
import { playersOnDevice } from '../../../src/roster/list/rows';
import { openSync, startSync } from '../../../src/sync';
import { hasRunOut } from '../../../src/sync/backend/session';
import { retrySignInSetup, signIn } from '../../../src/sync/backend/sign-in';
import { client } from '../../../src/sync/memory';
import { nightConfiguration } from '../../../src/sync/night-configuration';
import { unsentRows } from '../../../src/sync/queue/rows';
import { registrationService, syncService } from '../../../src/sync/service';
import { sharedPlayerId } from '../../../src/sync/side';
import { aLeagueNight } from '../../../src/testing/nights';
import { startVenue } from '../../../src/venue';
import '../../../src/competition/tournament-play';
import { isUnplayedOrRunning } from '../../../src/domain/nights/shared-night';
import { withPlayerIds } from '../../../src/domain/players/player-ids';
import { offerAgain } from '../../../src/domain/tournaments/event-matches';
import { eventFacts } from '../../../src/domain/tournaments/match-states';
import { v47TournamentMatches } from '../../../src/domain/tournaments/matches';
import { isCalledOff, v35TournamentById } from '../../../src/domain/tournaments/records';
import { telling } from '../../../src/venue/actions';
import { freshMatch } from '../../../src/venue/client';
import type { LiveAnswer } from '../../../src/venue/live/answers';
import { vq65PlayList } from '../../../src/venue/live/cards';
import { startPublisher, tournamentsElsewhere } from '../../../src/venue/live/hosting/meeting';
import { leadOn } from '../../../src/venue/live/hosting/taking-up';
import { joinAsScorer } from '../../../src/venue/live/joining';
import { watch } from '../../../src/venue/live/watching';
import { isGolfMatch } from '../../../src/venue/local-records';
import { countLateScore } from '../../../src/venue/panels/night-tools';
import { m22VenuePanel } from '../../../src/venue/panels/panel';
import { claimAndOpen, m22OpenRemote, m22OpenRemoteMatch } from '../../../src/venue/play/opening';
import { sharedMatch } from '../../../src/venue/record';
import { vqSendBoardCorrection } from '../../../src/venue/results/board-controls';
import { templateOf, vq27ManualPayload } from '../../../src/venue/results/manual-payload';
import { documentRuntime, venueRuntime } from '../../../src/venue/runtime';
import {
  beginTournament,
  confirmResult,
  hostTournament,
  inScorer,
  standings as standingsOf,
  throwDarts,
} from '../play';

ops.renderApp = settle;
ops.m22RefreshRemoteView = () => {
  settle();
  return true;
};
// Who asks for a longer rest waits to open a dialog, and there are none.
ops.m22ScrollBusy = (rest = 0) => rest > 0;

/** In the order of the application's own start. */
export function start(): void {
  openStorage();
  openWorkspace(deviceTexts);
  Object.assign(globalThis, {
    VqMatchWorkspace: workspaceService(),
    VqNightConfiguration: nightConfiguration,
    VqM22Runtime: { ...documentRuntime, ...venueRuntime },
  });
  startSaving();
  if (!loadDocument() || !openSync()) throw new Error('The stored data cannot be read.');
  Object.assign(globalThis, { VqM22Sync: syncService, VqRegistrationSync: registrationService });
  // A phone that has to join, or to join again, would ask for it in a dialog, and a tournament's scorer always starts with one.
  if (!currentWorkspace() || (syncService.isNightPhone() && !hasRunOut())) startVenue();
  startSync();
  startPublisher();
  if (syncService.isEventPlayer()) followTournament();
}

/** Or "Retry connection", when the password has been taken already. */
export const connectAsHost = (email: string, password: string) =>
  client.session?.setupPending ? retrySignInSetup() : signIn(email, password);
/** Or the connection is unfinished. */
export const isSignedOut = () => !syncService.sessionInfo() || Boolean(client.session?.setupPending);
export const pairBoard = (code: string) => registrationService.pair(code, 'Tablet');
/** The page starts anew. */
export const enterNight = (code: string) => workspaceService().enter(code, 'night');
export const joinNight = (code: string) => syncService.joinMatchPhone(code, 'Phone');

export const enterTournament = (code: string) => workspaceService().enter(code, 'event');
export { joinAsScorer };

/** What a tournament's scorer sees of it. */
let followed: LiveAnswer | undefined;
function followTournament(): void {
  const show = (answer: LiveAnswer) => {
    followed = answer;
  };
  watch({ load: () => syncService.eventView() as Promise<never>, isShown: () => true, show, fail: () => {} });
}

export interface PlannedNight extends NightOptions {
  stages: StagePlan[];
}

const idsByInitial = () => new Map(state.players.map(({ id, displayName }) => [displayName[0]!, id]));

/** Planned for players who are known by the first letter of their names. */
function begin({ stages, ...options }: PlannedNight, more: NightOptions = {}): NightRecord {
  return aLeagueNight(withPlayerIds(stages, idsByInitial()), { name: 'Night', ...options, ...more });
}

export const beginNight = (planned: PlannedNight): void => void change(() => begin(planned));

const theNights = () => state.nights.filter(night => !night.vqVenueProxy);
const theTournaments = () => state.tournaments ?? [];

export function beginCup(players: string, stages: string[]): Promise<void> {
  const ids = idsByInitial();
  return hostTournament(
    '',
    beginTournament(
      [...players].map(initial => ids.get(initial)!),
      {},
      stages,
    ),
  );
}

/** "LEAD IT ON HERE". Answers whether the league has one that this device lacks. */
export function leadTournamentOn(): boolean {
  const [live] = tournamentsElsewhere();
  if (live) void telling(() => leadOn(live.eventId));
  return Boolean(live);
}

/** As the league knows them. */
export const players = () =>
  playersOnDevice()
    .map(({ id, displayName, countryFrom }) => [sharedPlayerId(id), displayName, countryFrom])
    .filter(([id]) => id)
    .sort();

/** "Remove from this tablet" hides them, and they take part in nothing new there. */
export const hiddenPlayers = () =>
  state.players.flatMap(({ id, hiddenOnDevice }) => (hiddenOnDevice ? sharedPlayerId(id) : []));
export const hasAll = (initials: string) =>
  [...initials].every(initial => playersOnDevice().some(({ displayName }) => displayName[0] === initial));

/** What every host has of them alike. */
export const stages = () =>
  theNights()
    .map(({ name, vqPaused, stagePlans, matches }) => [
      name,
      Boolean(vqPaused),
      stagePlans!.map(({ number, playMode }) => [number, playMode]),
      matches.flatMap(({ id, vq46Final }) => (vq46Final ? [] : [id])).sort(),
    ])
    .sort();

/** "Refresh". */
export const refresh = () => registrationService.refresh();

export const events = () => [...theNights(), ...theTournaments()].map(({ id }) => id);

/** The host stands on the page of an event, from which its matches are published. */
export function showEvent(id: Id | undefined): void {
  const [{ page, tournamentId }, night] = [state.ui, nightById(id)];
  if (v35TournamentById(id)) {
    if (page !== 'tournament-detail' || tournamentId !== id) {
      change(() => Object.assign(state.ui, { page: 'tournament-detail', tournamentId: id, currentKind: null }));
    }
  } else if (night && (page !== 'current' || state.currentNightId !== id)) change(() => openNight(night));
}

/** "Conclude night", for all that have been played: at first by mistake. */
export async function concludeNights(): Promise<void> {
  for (const { id } of theNights()) {
    const night = () => theNights().find(one => one.id === id)!;
    if (night().vqConcluded) continue;
    for (const action of ['conclude', 'resume', 'conclude'] as const) await vq116ChangeNight(night(), action);
  }
}

export const deviceId = () => syncService.recoveryState().currentDeviceId;

/** Frees the match that a device will never finish, and the board at which it stood. */
export async function freeMatchesOf(device: Id | null): Promise<void> {
  const { matches } = await syncService.refreshRecovery();
  const held = matches.filter(match => match.scoringOwnerDeviceId === device && isUnplayedOrRunning(match));
  for (const { id, revision } of held) await syncService.recoverMatch(id, revision, true);
}

export async function giveUp(device: Id | null): Promise<void> {
  await freeMatchesOf(device);
  const { assignments } = await syncService.refreshRecovery();
  const assignment = assignments.find(({ deviceId, mode }) => deviceId === device && mode === 'board');
  if (assignment) await syncService.disconnectDevice(device!, assignment.revision);
}

/** The same night on this device alone. */
export function playAlone(planned: PlannedNight): void {
  const night = change(() => begin(planned, { scoringLocation: 'device' }));
  for (const plan of night.stagePlans!) {
    if (isGolfStage(plan)) throwDarts(startGolfStage(night, plan.number)!);
    for (let match: MatchRecord | undefined; ; throwDarts(match)) {
      match = stageMatches(night, plan).find(({ status }) => status === 'not-started');
      if (!match) break;
      ops.startMatch(night, match);
    }
  }
}

/** Who has won each match of the tournament, by their letters. */
export const bracket = (id: Id) =>
  v47TournamentMatches(v35TournamentById(id)!).map(({ id, winnerId }) => [id, winnerId ? nameOf(winnerId)[0] : null]);

/** "OFFER MATCH AGAIN". Answers whether there was any. */
export function offerCancelledAgain(): boolean {
  for (const event of theTournaments()) {
    const { stage, match } = eventFacts(event).next ?? {};
    if (!stage || !match || !isCalledOff(match)) continue;
    change(() => offerAgain(match, event, stage));
    return true;
  }
  return false;
}

export const standings = () =>
  theNights()
    .map(night => [night.name, standingsOf(night)])
    .sort();

const isOneOf = (chances: number) => Math.random() * chances < 1;

/** The host looks at what waits, and returns some of it, unless it is calm. */
async function reviewResults(calm: boolean): Promise<void> {
  const { submissions } = await syncService.listSubmissions({ state: 'awaiting_approval' });
  for (const { id, revision } of submissions) {
    const decision = !calm && isOneOf(4) ? 'rejected' : 'accepted';
    await syncService.reviewSubmission(id, {
      operationId: uuid(),
      expectedRevision: revision,
      decision,
      reason: 'Seen',
    });
  }
}

function correctResult(id: string): Promise<unknown> {
  const match = sharedMatch(id)!;
  return syncService.beginResultCorrection(match.matchConfig!.localMatchId!, isGolfMatch(match), 'Looked at again');
}

/** "Finish match manually", for a match whose device is out of reach. */
async function enterResult(id: string): Promise<void> {
  await syncService.refreshRecovery();
  const match = freshMatch(id)!;
  const ids = (templateOf(match) as unknown as MatchRecord).sides?.map(side => side.id) ?? match.participantIds!;
  const rows = ids.map((player, place) => ({ id: player, place: place + 1, score: place ? '0' : '1' }));
  const resultPayload = vq27ManualPayload(match, rows, ids[0]!);
  await syncService.quickCall(`matches/${id}/finalize`, {
    operationId: uuid(),
    expectedRevision: match.revision,
    winnerOrganizationPlayerId: resultPayload.outcome.winner,
    completedAt: resultPayload.result.completedAt,
    resultPayload,
    reason: 'Its tablet is gone',
  });
}

/** "Cancel this match": nobody plays it. */
export function cancel(record: Played): void {
  const id = record.venueCanonicalId as Id;
  void telling(async () => syncService.cancelMatch(id, sharedMatch(id)!.revision));
}

/** The buttons of a device's card, and what each of them does. */
const BUTTONS: Record<string, (id: string, calm: boolean) => unknown> = {
  'data-vq54-continue-match': id => m22OpenRemoteMatch(freshMatch(id)),
  'data-m22-open-remote': m22OpenRemote,
  'data-live-play': id => syncService.syncNow().then(() => m22OpenRemote(id)),
  'data-vq107-retry-result': id => syncService.retryRejectedOperations(id),
  'data-vq-correct-result': correctResult,
  'data-vq-send-correction': vqSendBoardCorrection,
  'data-vq-review-results': (_id, calm) => reviewResults(calm),
  'data-vq27-finalize': enterResult,
  'data-vq38-claim': id => claimAndOpen(freshMatch(id)!),
  'data-vq48-play-here': id => claimAndOpen(freshMatch(id)!),
};

const BUTTON = /<button[^>]*? (data-[\w-]+)(?:="([^"]*)")?[^>]*>([^<]*)/g;

const card = () => (followed ? vq65PlayList(followed, deviceId() ?? undefined) : m22VenuePanel());

export const buttons = () =>
  [...String(card()).matchAll(BUTTON)].flatMap(([tag, control = '', value = '', label = '']) =>
    control in BUTTONS && !/ disabled/.test(tag) ? [{ control, value, takes: label === 'PLAY HERE' }] : [],
  );

export const tap = (control: string, value: string, calm = false): void =>
  void telling(async () => BUTTONS[control]!(value, calm));

/** "Review score conflicts": the host uses what its matches still lack. */
export const useLateScores = () =>
  void telling(async () => {
    const { conflicts } = await syncService.quickCall<{ conflicts: { id: Id; matchId: Id }[] }>('result-conflicts');
    for (const { id, matchId } of conflicts) if (isUnplayedOrRunning(sharedMatch(matchId)!)) await countLateScore(id);
  });

const pick = <T>(things: readonly T[]) => things[Math.floor(Math.random() * things.length)];

/** The host corrects a name, or where somebody is from. False while the device knows of nobody. */
export function editPlayer(): boolean {
  // The same two again and again, so that one change meets the next.
  const player = pick(state.players.slice(0, 2));
  if (!player) return false;
  const name = `${player.displayName[0]} ${pick(['Smith', 'Jones', 'Brown'])}`;
  const edit = isOneOf(2) ? { displayName: name, realName: name } : { countryFrom: pick(['GB', 'NL', 'DE']) };
  change(() => Object.assign(player, edit));
  return true;
}

async function editStagesOf(night: NightRecord): Promise<void> {
  const plans = night.stagePlans!;
  const open = plans.filter(plan => !stageStarted(night, plan) && mayPlayInTeams(plan) && !plan.vq46Groups);
  if (open.length && isOneOf(2)) {
    const { number, playMode, participantIds } = pick(open)!;
    const [first, ...others] = participantIds;
    await setStageTeams(night.id, number, playMode === 'teams' ? null : [[first!], others]);
  } else if (plans.length < 4) {
    const { number, participantIds } = plans.at(-1)!;
    const plan = { ...stageConfig('301:1', participantIds.slice(0, 3), number + 1), roundLimit: 0 };
    await putStageEverywhere(night, plan);
  }
}
/** "Add stage", or "Singles / Teams". */
export const editStages = () => void telling(() => editStagesOf(shownNight()!));

const shownNight = () => (state.ui.page === 'current' ? nightById(state.currentNightId) : undefined);
export const showsNight = () => Boolean(shownNight());
export const isPaused = () => Boolean(shownNight()?.vqPaused);
export const changeNight = (action: NightAction) => void telling(() => vq116ChangeNight(shownNight()!, action));

/** "Discard score": another will play the match. */
export const giveBack = (record: Played) =>
  void telling(async () => m22DiscardLeagueMatch(activeNight(), record as MatchRecord));

/** Leaves a match whose result has been confirmed. */
export const leave = () => change(() => leaveCopy(activeNight()));

export const isDone = (): boolean =>
  theNights().every(allNightDone) &&
  theTournaments().every(({ status }) => status === 'completed') &&
  !tournamentsElsewhere().length;

export const unsent = () => unsentRows().map(({ key, state, error }) => [key, state, error?.code]);

export * from './places';
export { confirmResult, hasRunOut, inScorer, isOver, throwDarts, vq27Unconfirmed };
