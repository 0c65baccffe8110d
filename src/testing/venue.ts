/** A host and a board without a service between them: what it would pass on is handed over here. */
import { clone } from '../core/json';
import { ops } from '../core/operations';
import { replaceState } from '../data/document';
import type { MatchRecord, NightRecord, StateDocument } from '../data/records';
import { sharedPlay } from '../domain/match/result/shared';
import type { VenueMatch } from '../domain/nights/shared-night';
import { activeNight, openMatch } from '../domain/open-play';
import { completeParts } from '../intake/defaults/complete';
import type { OfficialResult } from '../sync/backend/answers';
import type { ResultPayload } from '../sync/results/payloads';
import type { Publishable } from '../sync/runtime';
import '../venue/play/confirmation';
import { m22OpenRemoteMatch } from '../venue/play/opening';
import { m22Publishables } from '../venue/publishables';
import { m22Remote } from '../venue/record';
import { m22ApplyRemoteVenueState } from '../venue/remote-state';
import { aDocument, aPlayer } from './documents';
import { useStorage } from './storage';

export type Role = 'host' | 'board';

/** Player `a` is `shared-a` in the league, and `board-a` on the board. It becomes the live document. */
export function aVenueDevice(role: Role, players = 'abcd'): StateDocument {
  const player = (name: string) =>
    aPlayer(role === 'host' ? name : `board-${name}`, {
      realName: name,
      displayName: name,
      vqOrganizationPlayerId: `shared-${name}`,
    });
  const document = aDocument({ players: [...players].map(player) });
  completeParts(document);
  useStorage();
  replaceState(document);
  ops.renderApp = () => {};
  ops.m22RefreshRemoteView = () => true;
  return document;
}

function published({ localMatchId, localPlayerIds, matchConfig, ...offer }: Publishable): VenueMatch {
  const participantIds = localPlayerIds.map(id => `shared-${id}`);
  return { ...offer, id: `shared-${localMatchId}`, status: 'ready', revision: 1, participantIds, matchConfig };
}

/** What the live document offers, as the service would list it. */
export const offered = (): VenueMatch[] => m22Publishables().map(published);

export const claimedBy = (role: Role, match: VenueMatch, revision = 2): VenueMatch => ({
  ...match,
  status: 'in_progress',
  revision,
  scoringOwnerDeviceId: role,
  boardId: role === 'board' ? 'board-1' : null,
});

/** Tells the live document, as the device of that role, of these matches. */
export const hear = (role: Role, matches: VenueMatch[], results?: OfficialResult[]) =>
  m22ApplyRemoteVenueState({
    currentDeviceId: role,
    boards: [{ id: 'board-1', label: 'Board A', status: 'active' }],
    assignments: [
      { deviceId: 'host', mode: 'host', boardId: null },
      { deviceId: 'board', mode: 'board', boardId: 'board-1' },
    ],
    matches,
    results,
  });

export function take(role: Role, match: VenueMatch): { night: NightRecord; match: MatchRecord } {
  const claimed = claimedBy(role, match);
  hear(role, [...m22Remote().matches.filter(({ id }) => id !== match.id), claimed]);
  m22OpenRemoteMatch(claimed, { newClaim: true });
  return { night: activeNight()!, match: openMatch()! };
}

/** Confirms a match that is over, and answers the result that the league makes of it. */
export function official(match: MatchRecord): OfficialResult {
  sharedPlay.vq27Confirm(match, false);
  const resultPayload = { schema: 'vq-result-v1', match: clone(match) } as unknown as ResultPayload;
  return { id: `result-${match.id}`, matchId: match.venueCanonicalId!, revision: 1, resultPayload };
}
