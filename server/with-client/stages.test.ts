/** A stage of a shared night is changed, or added, while the evening goes on. */
import { describe, expect, it, vi } from 'vitest';
import { putStageEverywhere } from '../../src/competition/night/planning/team-stage';
import { nameOf } from '../../src/data/document';
import { change } from '../../src/data/save';
import { addPlayer } from '../../src/domain/players/roster';
import { signIn } from '../../src/sync/backend/sign-in';
import { syncService as sync } from '../../src/sync/service';
import { aStage, x01 } from '../../src/testing/nights';
import { m22MatchPlayersLabel } from '../../src/venue/labels';
import { noNetwork, PASSWORD } from './device';
import { aVenue, onOffer, playNext, shareNight, theNight, VenueDevice } from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

const onBoards = () => onOffer().map(m22MatchPlayersLabel);
/**
 * The version of a stage as the current device knows it. Stages count from 1 here, so `seen(2)`
 * goes with `stagePlans![1]`.
 */
const seen = (stage: number) => sync.stageVersion(theNight().id, stage);

it('somebody who has just come plays the next stage on every board', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('ab'), x01('abc')]);
  const board = await venue.addBoard();
  venue.host.start();
  const { id } = change(() => addPlayer('Ned'));
  // `x01('a')` only lends its settings; the players are replaced because Ned's id is made by
  // `addPlayer` and cannot be written as a letter.
  await putStageEverywhere(theNight(), { ...x01('a'), number: 2, participantIds: ['a', id] });
  // The match of the first stage has to be over before the second stage comes onto the boards.
  await playNext(board);
  await venue.host.catchUp();
  await board.catchUp();
  expect(onBoards()).toEqual(['a vs Ned']);
});

it('a stage whose answer was lost is there once when it is sent again', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('ab')]);
  // The request is delivered and carried out, and only then does the network fail. The service has
  // the stage while the device must take it for lost.
  venue.world.network = (deliver, name) => (name.endsWith('/stage') ? deliver().then(noNetwork) : deliver());
  const added = x01('cd', { number: 2 });
  await expect(putStageEverywhere(theNight(), added, '')).rejects.toThrow();
  venue.world.network = deliver => deliver();
  // Sent again with other players under the same number, so the check can tell a replaced stage (b
  // and c) from one added twice or left as it was (c and d).
  await putStageEverywhere(theNight(), { ...added, participantIds: [...'bc'] }, '');
  await venue.host.catchUp();
  expect(theNight().matches.map(match => [match.stage, match.playerIds.join('')])).toEqual([
    [1, 'ab'],
    [2, 'bc'],
  ]);
});

describe('two devices of the host', () => {
  it.each([
    ['fixtures', x01('abcd')],
    ['Golf', aStage('golf', 'abcd', { golfFormat: 'front9' })],
  ])('change a stage with %s: the later one is told, also when it has heard of the change', async (_kind, stage) => {
    const venue = await aVenue();
    await shareNight(venue, [x01('ab'), stage]);
    const before = seen(2);
    const second = new VenueDevice().start();
    await signIn(venue.account.email, PASSWORD);
    await second.catchUp();
    // Without its first player abcd becomes bcd.
    const participantIds = theNight().participantIds!.slice(1);
    await putStageEverywhere(theNight(), { ...theNight().stagePlans![1]!, participantIds }, seen(2));
    await venue.host.catchUp();
    const players = () => theNight().stagePlans![1]!.participantIds.join('');
    // Passes the version from before the other tablet's change. The host has heard of the newer
    // one by now, but the edit rests on the old one and must still be refused.
    const late = () => putStageEverywhere(theNight(), { ...stage, number: 2 }, before);
    await expect(late()).rejects.toThrow('changed on another device');
    // The refused change has left bcd in place, and the known version has moved on.
    expect([players(), seen(2) === before]).toEqual(['bcd', false]);
  });

  it('change two stages at the same time, and both have both', async () => {
    const venue = await aVenue();
    await shareNight(venue, [x01('ab'), x01('abc'), x01('abc')]);
    const second = new VenueDevice().start();
    await signIn(venue.account.email, PASSWORD);
    await second.catchUp();
    const shown = () => theNight().stagePlans!.map(plan => plan.participantIds.map(nameOf).join(''));
    const { id } = change(() => addPlayer('Ned'));
    // The night has a, b and c; without the first and with Ned the second stage reads 'bcNed'.
    await putStageEverywhere(theNight(), {
      ...theNight().stagePlans![1]!,
      participantIds: [...theNight().participantIds!.slice(1), id],
    });
    // The host goes on without catching up, so it knows neither Ned nor the new second stage when
    // it changes the third.
    venue.host.start();
    await putStageEverywhere(theNight(), { ...theNight().stagePlans![2]!, participantIds: [...'ab'] });
    for (const device of [venue.host, second]) {
      await device.catchUp();
      // Neither change pushes out the other, and the host can name Ned, whom only the second
      // tablet had added.
      expect(shown()).toEqual(['ab', 'bcNed', 'ab']);
    }
  });
});

it('the boards never get matches that a stage no longer has', async () => {
  const venue = await aVenue();
  await shareNight(venue, [x01('ab'), x01('abc')]);
  await playNext(await venue.addBoard());
  venue.host.start();
  let changed = false;
  venue.world.network = async (deliver, name) => {
    if (name === 'POST venue-matches' && !changed) {
      // Set before the stage is put, because the requests of that call pass through this same
      // function and must not start the change again.
      changed = true;
      await putStageEverywhere(theNight(), x01('cd', { number: 2 }));
    }
    // The matches the host had prepared are delivered only now, when their stage already has other
    // players.
    return deliver();
  };
  await venue.host.catchUp();
  // `changed` proves that the host did send matches at that moment; without it the test could pass
  // with nothing having overlapped.
  expect([changed, onBoards()]).toEqual([true, ['c vs d']]);
});
