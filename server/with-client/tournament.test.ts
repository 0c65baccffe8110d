/** A tournament of the host, whose matches the boards play. */
import { expect, it, vi } from 'vitest';
import '../../src/competition/tournament';
import { renderTournamentDetail } from '../../src/competition/tournament/detail';
import { state } from '../../src/data/document';
import { change } from '../../src/data/save';
import { offerAgain } from '../../src/domain/tournaments/event-matches';
import { DEFAULT_LEAGUE_ID } from '../../src/intake/defaults/initial';
import { syncService as sync } from '../../src/sync/service';
import { expectBackupKeeps } from '../../src/testing/backup';
import { matchesOf, stageOf } from '../../src/testing/tournaments';
import { claimAndOpen } from '../../src/venue/play/opening';
import { heldMatch } from '../../src/venue/record';
import { beginTournament, hostTournament, onOffer } from './play';
import { aVenue, playTournament } from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

it.each([
  ['a hosted', () => hostTournament('abcd')],
  ['a league’s', async () => void beginTournament('abcd', { leagueId: DEFAULT_LEAGUE_ID })],
])('a cancelled match of %s tournament is offered again, and its winner plays on', async (_whose, begin) => {
  const venue = await aVenue();
  const { host } = venue;
  host.start();
  await begin();
  await host.catchUp();
  const board = await venue.addBoard();
  await claimAndOpen(onOffer()[0]!);
  const { id, revision } = heldMatch()!;
  await sync.cancelMatch(id, revision);
  await host.catchUp();
  const event = () => state.tournaments![0]!;
  const cancelled = matchesOf(event()).find(match => match.status === 'cancelled')!;
  const button = () => /<button[^>]*data-offer-again="([^"]*)"/.exec(String(renderTournamentDetail()))?.[1];
  expect(button()).toBe([event().id, cancelled.tournamentStageId, cancelled.id].join('|'));

  change(() => offerAgain(cancelled, event(), stageOf(event(), cancelled)));
  await host.catchUp();
  expect(button()).toBeUndefined();
  await playTournament(venue, board, 3);
  expect(event().status).toBe('completed');
  expectBackupKeeps(state);
});
