/** Every route under `/api/v1/`, with who may call it. A handler still holds a device to its own records. */
import { myOrganizations } from './accounts/accounts';
import type { Role } from './accounts/callers';
import type { Call, LeagueCall, PublicCall } from './http/call';
import { readConfiguration, replaceStage, storeConfiguration } from './league/configuration';
import { deleteNight, deletePracticeNight, listDeletions } from './league/deletions';
import { listNights, setParticipants, setResultPolicy, uploadNight } from './league/nights';
import { listPlayers, setPlayerStatus, updatePlayer, uploadPlayer } from './league/players';
import { registerDevice } from './venue/devices';

const HOST: Role[] = ['account'];
const HOST_OR_BOARD: Role[] = ['account', 'board'];
const ANY_DEVICE: Role[] = ['account', 'board', 'night', 'pickup', 'event'];

/** Without a token: the code in the body is the right. */
export const CODE_ROUTES: [route: string, handle: (call: PublicCall) => object][] = [];

export const ACCOUNT_ROUTES: [route: string, roles: Role[], handle: (call: Call) => object][] = [
  ['GET me/organizations', ANY_DEVICE, myOrganizations],
  ['POST devices/register', ANY_DEVICE, registerDevice],
];

/** Under `organizations/:org/`. */
export const LEAGUE_ROUTES: [route: string, roles: Role[], handle: (call: LeagueCall) => object][] = [
  ['GET sync/players', ANY_DEVICE, listPlayers],
  ['PUT sync/players/:player', HOST, uploadPlayer],
  ['PATCH sync/players/:player', HOST, updatePlayer],
  ['POST sync/players/:player/status', HOST, setPlayerStatus],
  ['GET sync/deletions', HOST_OR_BOARD, listDeletions],

  ['GET league-nights', HOST_OR_BOARD, listNights],
  ['PUT league-nights/by-client/:client', HOST, uploadNight],
  ['PUT league-nights/:night/participants', HOST, setParticipants],
  ['POST league-nights/:night/result-policy', HOST, setResultPolicy],
  ['GET league-nights/:night/configuration', HOST, readConfiguration],
  ['PUT league-nights/:night/configuration', HOST, storeConfiguration],
  ['PUT league-nights/:night/configuration/stage', HOST, replaceStage],
  ['DELETE league-nights/:night/delete', HOST, deleteNight],
  ['DELETE league-nights/:night/practice', HOST, deletePracticeNight],
];
