/** Every route under `/api/v1/`, with who may call it. A handler still holds a device to its own records. */
import { myOrganizations } from './accounts/accounts';
import type { Role } from './accounts/callers';
import {
  claimPickup,
  joinNight,
  lookUpMatch,
  lookUpNight,
  nightJoinCode,
  offerMatch,
  pairBoard,
  pickUp,
} from './codes/joining';
import { closeLink, createLink, lookUpSignup, readRegistration, reviewSignup, signUp } from './codes/registration';
import type { Call, LeagueCall, PublicCall } from './http/call';
import { readConfiguration, replaceStage, storeConfiguration, storeNightType } from './league/configuration';
import { deleteNight, deletePracticeNight, listDeletions } from './league/deletions';
import { cancelNight, changeLifecycle, clearNight, readLifecycle } from './league/lifecycle';
import { meet, readWholeNight, tellNight } from './league/meeting';
import { listNights, setParticipants, setResultPolicy, uploadNight } from './league/nights';
import { listPlayers, setPlayerStatus, tellPlayer, updatePlayer, uploadPlayer } from './league/players';
import { recogniseMatches } from './league/recognition';
import { previewReset, resetNight } from './league/reset';
import { leagueDashboard, playerStatistics } from './league/tables';
import { acceptInvitation, invitePlayer, linkSelf, readPlayerLink, revokeInvitation } from './members/linking';
import { enterNight, listOwnNights, nightStatistics } from './members/nights';
import { editOwnProfile, readAccount } from './members/profile';
import { askToJoin } from './members/requests';
import { enterTournament, listOwnTournaments, readOwnTournament } from './members/tournaments';
import { amendResult, finalizeMatch, submitManualResult } from './results/by-hand';
import { submitCorrection, submitResult } from './results/delivery';
import { listResults } from './results/official';
import { listConflicts, listSubmissions, readSubmission, resolveConflict, reviewSubmission } from './results/review';
import { largestScore } from './results/score';
import { eventJoinCode, joinEvent, lookUpEvent, revokeAccess } from './tournaments/access';
import {
  cancelTournament,
  listTournaments,
  publishTournament,
  readRecord,
  readTournament,
  revealPlace,
} from './tournaments/hosting';
import { scorersView } from './tournaments/view';
import {
  assignDevice,
  createBoard,
  disconnectDevice,
  disconnectPhone,
  registerForNight,
  updateBoard,
} from './venue/boards';
import {
  cancelMatch,
  claimMatch,
  dispatchMatch,
  freeBoard,
  putOnBoard,
  releaseMatch,
  reportProgress,
  takeOverMatch,
} from './venue/claims';
import { registerDevice } from './venue/devices';
import { listMatches, publishMatch, reportMatch } from './venue/publishing';
import { venueState } from './venue/venue-state';

/**
 * Ties each route to the roles that may call it and to its handler, and sets how long a body it
 * may send. Three tables divide the routes by what the caller shows: a code in the body, a token
 * alone, or a token within a league. The role arrays do double duty, since `largestBody` compares
 * them with `===`: a route gets a host's or a scorer's limit only if it holds the very array
 * `HOST` or `SCORER`, not another with the same roles in it.
 */
const HOST: Role[] = ['account'];
/** Outside a league's routes, where nobody is a host. */
const ANY_ACCOUNT: Role[] = ['account'];
/**
 * Not `HOST` itself, so a route with this array gets the small default limit of 16 KB, even when a
 * host calls it. Spreading it, as the route that disconnects a device does to add `disconnected`,
 * makes a new array with that same default.
 */
const HOST_OR_BOARD: Role[] = ['account', 'board'];
/**
 * The host's `account` is among these, so such routes serve hosts as well. `member` and
 * `disconnected` are not: the first is added for `GET sync/players` alone, the second for
 * disconnecting a device and in `SCORER`. Since `SCORER` is spread from this array, a role added
 * here may also send progress, results and corrections.
 */
const ANY_DEVICE: Role[] = ['account', 'board', 'night', 'pickup', 'event'];
/** What was played before a board was disconnected is still taken, as evidence. */
const SCORER: Role[] = [...ANY_DEVICE, 'disconnected'];

/** Without a token: the code in the body is the right. */
export const CODE_ROUTES: [route: string, handle: (call: PublicCall) => object][] = [
  ['POST registration/pair', pairBoard],
  ['POST registration/night-lookup', lookUpNight],
  ['POST registration/night-join', joinNight],
  ['POST registration/match-lookup', lookUpMatch],
  ['POST registration/pickup-claim', claimPickup],
  ['POST registration/lookup', lookUpSignup],
  ['POST registration/submit', signUp],
  ['POST registration/event-lookup', lookUpEvent],
  ['POST registration/event-join', joinEvent],
];

/**
 * These paths name no organization, and their handlers take a `Call` where those of a league take
 * a `LeagueCall`. Where a path holds `:night` or `:event`, the handler therefore has to find out
 * by itself whether the account has a part in that record. `ANY_ACCOUNT` lists the same role as
 * `HOST` but is another array, so `PATCH player-account/:player` may send 16 KB and not the 8 MB
 * of a host's route.
 */
export const ACCOUNT_ROUTES: [route: string, roles: Role[], handle: (call: Call) => object][] = [
  ['GET me/organizations', ANY_DEVICE, myOrganizations],
  ['POST devices/register', ANY_DEVICE, registerDevice],
  ['GET event-access/view', ['event'], scorersView],

  ['GET player-account', ANY_ACCOUNT, readAccount],
  ['PATCH player-account/:player', ANY_ACCOUNT, editOwnProfile],
  ['POST player-account/register', ANY_ACCOUNT, askToJoin],
  ['POST player-account/accept', ANY_ACCOUNT, acceptInvitation],
  ['GET player-account/league-nights', ANY_ACCOUNT, listOwnNights],
  ['GET player-account/league-nights/:night/dashboard', ANY_ACCOUNT, nightStatistics],
  ['POST player-account/league-nights/:night/join', ANY_ACCOUNT, enterNight],
  ['GET player-account/tournaments', ANY_ACCOUNT, listOwnTournaments],
  ['GET player-account/tournaments/:event', ANY_ACCOUNT, readOwnTournament],
  ['POST player-account/tournaments/:event/join', ANY_ACCOUNT, enterTournament],
];

/** Under `organizations/:org/`. */
export const LEAGUE_ROUTES: [route: string, roles: Role[], handle: (call: LeagueCall) => object][] = [
  ['GET sync/players', [...ANY_DEVICE, 'member'], listPlayers],
  ['PUT sync/players/:player', HOST, uploadPlayer],
  ['PATCH sync/players/:player', HOST, updatePlayer],
  ['POST sync/players/:player/status', HOST, setPlayerStatus],
  ['GET sync/deletions', HOST_OR_BOARD, listDeletions],
  ['POST sync/recognised-matches', HOST, recogniseMatches],
  ['POST sync/meeting', HOST, meet],
  ['POST sync/meeting/player', HOST, tellPlayer],
  ['POST sync/meeting/night', HOST, tellNight],

  ['GET player-accounts/:player', HOST, readPlayerLink],
  ['POST player-accounts/:player/link-self', HOST, linkSelf],
  ['POST community/invitations', HOST, invitePlayer],
  ['POST community/invitations/:invitation/revoke', HOST, revokeInvitation],

  ['GET league-nights', HOST_OR_BOARD, listNights],
  ['GET league-nights/:night/whole', HOST, readWholeNight],
  ['PUT league-nights/by-client/:client', HOST, uploadNight],
  ['PUT league-nights/:night/participants', HOST, setParticipants],
  ['POST league-nights/:night/result-policy', HOST, setResultPolicy],
  ['GET league-nights/:night/configuration', HOST, readConfiguration],
  ['PUT league-nights/:night/configuration', HOST, storeConfiguration],
  ['PUT league-nights/:night/configuration/stage', HOST, replaceStage],
  ['PUT league-nights/:night/configuration/type', HOST, storeNightType],
  ['DELETE league-nights/:night/delete', HOST, deleteNight],
  ['DELETE league-nights/:night/practice', HOST, deletePracticeNight],
  ['GET league-nights/:night/lifecycle', HOST, readLifecycle],
  ['POST league-nights/:night/lifecycle', HOST, changeLifecycle],
  ['POST league-nights/:night/cancel', HOST, cancelNight],
  ['POST league-nights/:night/clear', HOST, clearNight],
  ['GET league-nights/:night/reset/preview', HOST, previewReset],
  ['POST league-nights/:night/reset', HOST, resetNight],
  ['POST league-nights/:night/join-qr', HOST, nightJoinCode],
  ['PUT league-nights/:night/devices/:device', HOST, registerForNight],
  ['POST league-nights/:night/phones/:device/disconnect', HOST, disconnectPhone],

  ['GET venue-state', ANY_DEVICE, venueState],
  ['POST boards', HOST, createBoard],
  ['PATCH boards/:board', HOST, updateBoard],
  ['PUT devices/:device/assignment', HOST, assignDevice],
  ['POST devices/:device/disconnect', [...HOST_OR_BOARD, 'disconnected'], disconnectDevice],

  ['GET matches', HOST_OR_BOARD, listMatches],
  ['POST matches', HOST, reportMatch],
  ['POST venue-matches', HOST, publishMatch],
  ['POST matches/:match/claim', ANY_DEVICE, claimMatch],
  ['POST matches/:match/progress', SCORER, reportProgress],
  ['POST matches/:match/release', ANY_DEVICE, releaseMatch],
  ['POST matches/:match/cancel', HOST_OR_BOARD, cancelMatch],
  ['POST matches/:match/dispatch', HOST, dispatchMatch],
  ['POST matches/:match/takeover', HOST, takeOverMatch],
  ['POST matches/:match/free-board', HOST, freeBoard],
  ['PATCH matches/:match/board', HOST, putOnBoard],
  ['POST matches/:match/player-qr', HOST, offerMatch],
  ['POST pickup', ['pickup'], pickUp],

  ['POST matches/:match/submissions', SCORER, submitResult],
  ['POST matches/:match/corrections', SCORER, submitCorrection],
  ['POST matches/:match/manual-result', HOST, submitManualResult],
  ['POST matches/:match/finalize', HOST, finalizeMatch],
  ['POST matches/:match/amend', HOST, amendResult],
  ['GET result-submissions', ANY_DEVICE, listSubmissions],
  ['GET result-submissions/:submission', ANY_DEVICE, readSubmission],
  ['POST result-submissions/:submission/review', HOST, reviewSubmission],
  ['GET result-conflicts', HOST, listConflicts],
  ['POST result-conflicts/:submission/resolve', HOST, resolveConflict],
  ['GET results', HOST_OR_BOARD, listResults],
  ['GET statistics/players', HOST_OR_BOARD, playerStatistics],
  ['GET league-dashboard', [...HOST, 'night'], leagueDashboard],

  ['GET registration', HOST, readRegistration],
  ['POST registration/links', HOST, createLink],
  ['POST registration/links/:link/close', HOST, closeLink],
  ['POST registration/requests/:request/review', HOST, reviewSignup],

  ['GET tournaments', HOST, listTournaments],
  ['POST tournaments', HOST, publishTournament],
  ['GET tournaments/:event', HOST, readTournament],
  ['GET tournaments/:event/record', HOST, readRecord],
  ['POST tournaments/:event/reveal', HOST, revealPlace],
  ['POST tournaments/:event/cancel', HOST, cancelTournament],
  ['POST tournaments/:event/join-access', HOST, eventJoinCode],
  ['POST tournaments/:event/revoke-access', HOST, revokeAccess],
];

/**
 * Counted in steps of 1024, as in `score.ts`, whose figure `largestBody` compares with these
 * limits.
 */
const KB = 1024;
const MB = 1024 * KB;
/**
 * 16,777,216 bytes. For the host's routes that carry a result this is the limit whatever the
 * match; for `submissions` and `corrections` it is only the ceiling over a limit worked out from
 * the match itself. The oversized text in `routes.test.ts` has 17,000,000 bytes and must be
 * lengthened if this grows past it.
 */
const RESULT = 16 * MB;

/** Twice what the longest match carries that can be set up, scored dart by dart. */
const LARGEST_BODIES: Record<string, number> = {
  'POST matches/:match/progress': 40 * KB,
  'POST matches/:match/submissions': RESULT,
  'POST matches/:match/corrections': RESULT,
  'POST matches/:match/manual-result': RESULT,
  'POST matches/:match/finalize': RESULT,
  'POST matches/:match/amend': RESULT,
};

/** A host sends whole nights, tournaments and photos; a device says which match it means, and may send its score. */
export function largestBody(route: string, roles: Role[]): (request: Pick<PublicCall, 'db' | 'params'>) => number {
  // A route's own entry wins over what its roles would give: `finalize` gets 16 MB, though `HOST`
  // alone means 8 MB. Without an entry, `POST tournaments` may send 8 MB and `POST
  // matches/:match/claim`, open to devices, 16 KB. The key must equal the route's text, method and
  // parameter name included. If `submissions` were renamed in the table only, it would drop to 16
  // KB without any error, and longer scores would be refused.
  const largest = LARGEST_BODIES[route] ?? (roles === HOST ? 8 * MB : 16 * KB);
  // For all other routes the limit is settled here and no request costs a search for its match.
  // The routes that go on to the next line, `progress`, `submissions` and `corrections`, all have
  // `:match` in their path, and another route given `SCORER` needs it too.
  if (roles !== SCORER) return () => largest;
  // The match is looked up with each request, since its game, legs and players decide the length.
  // One leg of 501 without a round limit, entered dart by dart by two players, has a
  // `longestScore` of 2048 + 2 * 35.04 * 580, about 42,694 bytes; 16 times that plus 2 MB allows
  // some 2,780,000. From a `longestScore` of 896 KB on, the 16 MB hold instead. An unknown match
  // still gets 2 MB, and `progress` stays at 40 KB, as the other figure is never below 2 MB.
  return ({ db, params }) => Math.min(largest, largestScore(db.matches.find({ id: params.match })));
}
