/** What somebody at a device does with a match, without a screen. */
import { liveStandings } from '../../src/competition/night/standings/standings';
import '../../src/competition/night';
import { nameOf, state } from '../../src/data/document';
import type { GolfGame, MatchRecord, NightRecord, PlayerId, TournamentRecord } from '../../src/data/records';
import { change } from '../../src/data/save';
import { isOver, type Played, sharedPlay } from '../../src/domain/match/result/shared';
import type { VenueMatch } from '../../src/domain/nights/shared-night';
import { activeNight, golfById, openMatch } from '../../src/domain/open-play';
import '../../src/scorers';
import { newStagedEvent } from '../../src/domain/tournaments/creation';
import { leaveCopy } from '../../src/match-end/leaving/continue';
import { syncService } from '../../src/sync/service';
import { takeTurn, throwAtGolf } from '../../src/testing/games/any-game';
import { seeded } from '../../src/testing/games/matches';
import { draftStages } from '../../src/testing/tournaments';
import '../../src/venue';
import { playersIn } from '../../src/domain/players/player-ids';
import { vq65SaveHost } from '../../src/domain/tournaments/host-map';
import { isDrawing } from '../../src/venue/live/cards';
import { vq65Publish } from '../../src/venue/live/hosting/publishing';
import { vq37RoundMatches, vq51PlayerConflict } from '../../src/venue/panels/rounds';
import { isFree, m22Remote } from '../../src/venue/record';

export const theNight = (): NightRecord => state.nights.find(night => !night.vqVenueProxy)!;

/** What the device's list offers. */
export const onOffer = (): VenueMatch[] =>
  vq37RoundMatches(m22Remote()).filter(match => isFree(match) && !vq51PlayerConflict(m22Remote(), match));

export const inScorer = (): Played | undefined => golfById(state.currentGolfId) ?? openMatch();

/** Each player has another one, which stays when they are renamed. */
const initialOf = (id: PlayerId) => nameOf(id)[0]!;

const numberOf = (text: string) => [...text].reduce((number, letter) => number * 31 + letter.charCodeAt(0), 7) | 0;

/**
 * Throws up to `turns` turns. The darts follow from who plays and from how much chance the match has had, so they are the
 * same on any device, however often it is interrupted.
 */
export function throwDarts(record: Played & { draws?: number }, turns = 2000): void {
  const names = playersIn(record).map(initialOf).join('');
  const chance = () => {
    record.draws = (record.draws ?? 0) + 1;
    return seeded(numberOf(`${names} ${record.draws}`))();
  };
  const night = activeNight()!;
  change(() => {
    for (let thrown = 0; thrown < turns && !isOver(record); thrown += 1) {
      if ('holeResults' in record) throwAtGolf(record as GolfGame, chance);
      else takeTurn(night, record as MatchRecord, chance);
    }
  });
}

/** "Confirm result & finish", and back to the list. */
export function confirmResult(record = inScorer()!): void {
  const proxy = activeNight();
  sharedPlay.vq27Confirm(record, 'holeResults' in record);
  change(() => leaveCopy(proxy));
}

/** By name, as every device has its own ids. */
export const standings = (night = theNight()) =>
  liveStandings(night).map(({ playerId, ...row }) => ({ name: initialOf(playerId), ...row }));

/** Its page is shown. */
export function beginTournament(
  players: Iterable<PlayerId>,
  more: Partial<TournamentRecord> = {},
  types = ['knockout'],
): TournamentRecord {
  const stages = draftStages(types.map(type => ({ type, gameChoice: 'cricket:0' })));
  const [playerIds, seedOrder] = [[...players], [...players]];
  const tournament = { ...newStagedEvent({ name: 'Cup', playerIds, seedOrder, seeding: 'list', stages }), ...more };
  change(() => {
    state.tournaments!.push(tournament);
    Object.assign(state.ui, { page: 'tournament-detail', tournamentId: tournament.id });
  });
  return tournament;
}

/** "VIEW TOURNAMENT" of one that is not on the service yet, and "REVEAL NEXT PLACE" until all are known. */
export async function hostTournament(players: string, tournament = beginTournament(players)): Promise<void> {
  let answer = await vq65Publish(tournament);
  while (isDrawing(answer.event)) {
    const { eventId, revision } = answer.event;
    answer = await syncService.tournamentRequest(`${eventId}/reveal`, 'POST', { expectedRevision: revision });
  }
  vq65SaveHost(tournament, answer, true);
}
