/** A season whose every match one board has scored, as host and board store it. Both end with a match in the scorer. */
import { replaceState, state } from '../src/data/document';
import type { StateDocument } from '../src/data/records';
import { holdSaving } from '../src/data/save';
import { enterVisit } from '../src/games/x01/entry';
import { aLeagueNight, aStage } from '../src/testing/nights';
import { aVenueDevice, hear, offered, official, type Role, take } from '../src/testing/venue';
import { m22ApplyRemoteResults } from '../src/venue/results/official';
import { NIGHTS, throwVisit } from './season';

type Devices = Record<Role, StateDocument>;

function publishNight({ host }: Devices) {
  replaceState(host);
  return { night: aLeagueNight([aStage('501:1', 'abcd')]), matches: offered() };
}

function playNight(devices: Devices): void {
  const { night, matches } = publishNight(devices);
  replaceState(devices.board);
  const results = matches.map(shared => {
    const copy = take('board', shared);
    while (copy.match.status !== 'completed') throwVisit(copy.night, copy.match);
    return official(copy.match);
  });
  const over = matches.map(match => ({ ...match, status: 'completed', revision: 3 }));
  for (const role of ['board', 'host'] as const) {
    replaceState(devices[role]);
    hear(role, over, results);
  }
  // The board is left without them: its page then queues every result, as its side document would have kept them.
  m22ApplyRemoteResults(results);
  night.status = 'complete';
}

export function sharedSeason(): Record<Role, string> {
  const devices = { host: aVenueDevice('host'), board: aVenueDevice('board') };
  return holdSaving(() => {
    for (let nights = 0; nights < NIGHTS; nights += 1) playNight(devices);
    const { matches } = publishNight(devices);
    const scoring = (role: Role) => {
      replaceState(devices[role]);
      hear(role, matches);
      const { match } = take(role, matches[0]!);
      for (let visit = 0; visit < 6; visit += 1) enterVisit(match, 45);
      return JSON.stringify(state);
    };
    return { host: scoring('host'), board: scoring('board') };
  });
}
