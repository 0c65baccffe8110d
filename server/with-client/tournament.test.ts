/** A tournament of the host, whose matches the boards play. */
import { expect, it, vi } from 'vitest';
import '../../src/competition/tournament';
import { resumeNightCard } from '../../src/competition/session-cards';
import { renderTournamentDetail } from '../../src/competition/tournament/detail';
import { renderTournaments } from '../../src/competition/tournament/hub';
import { uuid } from '../../src/core/clock';
import { html } from '../../src/core/markup';
import { ops } from '../../src/core/operations';
import { state } from '../../src/data/document';
import type { MatchRecord, NightRecord } from '../../src/data/records';
import { change } from '../../src/data/save';
import { venuePlaces } from '../../src/domain/nights/shared-night';
import { activeNight, activeSessions, openNight } from '../../src/domain/open-play';
import { newStagedEvent } from '../../src/domain/tournaments/creation';
import { offerAgain } from '../../src/domain/tournaments/event-matches';
import { DEFAULT_LEAGUE_ID } from '../../src/intake/defaults/initial';
import { rcParseAndValidateImportText } from '../../src/intake/import/import';
import { rcInstallValidatedCandidate } from '../../src/intake/import/install';
import { vq37CompletionHtml } from '../../src/match-end/actions';
import { m22DiscardLeagueMatch } from '../../src/match-end/leaving/discard';
import { renderHome } from '../../src/shell/hubs/home';
import { signIn } from '../../src/sync/backend/sign-in';
import { queueRows } from '../../src/sync/queue/rows';
import { syncService as sync } from '../../src/sync/service';
import { expectBackupKeeps } from '../../src/testing/backup';
import { textOf } from '../../src/testing/markup';
import { x01 } from '../../src/testing/nights';
import { draftStages, matchesOf, stageOf } from '../../src/testing/tournaments';
import '../../src/venue/live';
import { hostEntry } from '../../src/domain/tournaments/host-map';
import { m22MatchPlayersLabel } from '../../src/venue/labels';
import type { LiveAnswer } from '../../src/venue/live/answers';
import { hostTasks, vq65PlayList } from '../../src/venue/live/cards';
import { readEvent } from '../../src/venue/live/hosting/hosting';
import { claimAndOpen } from '../../src/venue/play/opening';
import { heldMatch } from '../../src/venue/record';
import { MINUTE } from '../store/times';
import { type Answer, wait } from '../testing/client';
import { names, PASSWORD, pass, settle } from './device';
import { beginTournament, confirmResult, hostTournament, inScorer, onOffer, throwDarts } from './play';
import {
  aVenue,
  enterByHand,
  playNext,
  playTournament,
  sharedNightId,
  shareNight,
  type Venue,
  VenueDevice,
} from './venue';

vi.mock('../../src/page/dialog');
vi.mock('../../src/page/toast');

// The second tournament belongs to the league and is begun without hosting. Both must end the same
// way, so the steps below take no notice of which one was begun.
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
  // The id and the revision are read while the board still holds the match; the cancellation names
  // both, and after it heldMatch can no longer be relied on for them.
  const { id, revision } = heldMatch()!;
  await sync.cancelMatch(id, revision);
  await host.catchUp();
  const event = () => state.tournaments![0]!;
  const cancelled = matchesOf(event()).find(match => match.status === 'cancelled')!;
  // Renders the page anew at each call and gives the value of the button's attribute, or undefined
  // when the page has no such button.
  const button = () => /<button[^>]*data-offer-again="([^"]*)"/.exec(String(renderTournamentDetail()))?.[1];
  // The order of the three ids matters: event, stage, match. The same three things are what
  // offerAgain is given below.
  expect(button()).toBe([event().id, cancelled.tournamentStageId, cancelled.id].join('|'));

  change(() => offerAgain(cancelled, event(), stageOf(event(), cancelled)));
  await host.catchUp();
  expect(button()).toBeUndefined();
  // Four players make two first matches and a final, so three matches remain to be played. The
  // cancelled one counts among them because it was offered again; without that the event could not
  // be completed.
  await playTournament(venue, board, 3);
  expect(event().status).toBe('completed');
  expectBackupKeeps(state);
});

it('another tablet of the host offers its match again while there is something to do about it', async () => {
  const venue = await aVenue();
  venue.host.start();
  await hostTournament('abcd');
  await venue.host.catchUp();
  const second = new VenueDevice().start();
  // The second tablet signs in with the same account as the first, so it is a host too and not a
  // scorer that joined by a code.
  await signIn(venue.account.email, PASSWORD);
  await second.catchUp();
  await claimAndOpen(onOffer()[0]!);
  const offers = () => activeSessions().map(night => textOf(resumeNightCard(night)));
  // The lookahead at the start refuses the word League anywhere in the card, since this match
  // belongs to a tournament and must not be announced as part of a league night.
  expect(offers()).toEqual([expect.stringMatching(/^(?!.*League).*SAVED SHARED MATCH.*Resume Match/)]);
  throwDarts(inScorer()!);
  // The darts are all thrown but the result is not confirmed, so there is still something to do
  // and the card stays. Only the confirmation and the catch-up after it take the card away.
  expect(offers()).toHaveLength(1);
  confirmResult();
  await second.catchUp();
  expect([heldMatch()?.status, offers()]).toEqual([undefined, []]);

  // There is just this one submission. Its revision goes along with the decision as the one that
  // the review expects to find.
  const [sent] = (await venue.account.ok('GET result-submissions')).submissions;
  const decision = { operationId: uuid(), expectedRevision: sent.revision, decision: 'rejected', reason: 'Who won?' };
  await venue.account.ok(`POST result-submissions/${sent.id}/review`, decision);
  // The rejection reaches the tablet only by this catch-up, and makes the finished match something
  // to attend to again.
  await second.catchUp();
  expect(offers()).toHaveLength(1);
  const [night] = activeSessions() as [NightRecord];
  const [match] = night.matches as [MatchRecord];
  change(() => openNight(night, match));
  // Gives the label of the first primary button on the completion screen, rendered anew at each
  // call. The three checks below follow it from beginning the correction to submitting it and then
  // to Continue.
  const largest = () => /class="primary"[^>]*>([^<]*)/.exec(String(vq37CompletionHtml('')))?.[1];
  expect(largest()).toBe('Begin score correction');
  await sync.beginResultCorrection(match.id, false, 'It was right');
  expect(largest()).toBe('Submit corrected result');
  sync.submitResultCorrection(match.id);
  // The submission is not awaited, so this sees what the tablet shows at once: the offer goes as
  // soon as the correction is handed in, before the work behind it has settled.
  expect([largest(), offers()]).toEqual(['Continue', []]);
  // It answers the review, not the claim in which the match was played.
  const { revision } = sync.venueState().matches.find(({ status }) => status === 'in_progress')!;
  // The queue is read only after the pending work has settled; its last row is then the
  // correction. The revision it must carry was taken from the match as it stood after the review.
  await settle();
  expect(queueRows().at(-1)!.resultRequest!.expectedRevision).toBe(revision);
});

it('a device falls silent in the middle of a match, and the host’s page leads to finishing that by hand', async () => {
  const venue = await aVenue();
  const { host } = venue;
  host.start();
  await hostTournament('abcd');
  await host.catchUp();
  await venue.addBoard();
  await claimAndOpen(onOffer()[0]!);
  // The id is kept now, while the board holds the match, because all later steps on the host's
  // side name the match by it.
  const { id } = heldMatch()!;
  await host.catchUp();
  const page = () => String(renderTournamentDetail());
  // Takes the whole opening tag together with the label, so that the same function can be asked
  // for a label such as PLAY MATCH and for an attribute such as data-vq27-finalize.
  const leading = () => /<button[^>]*class="primary"[^>]*>[^<]*/.exec(page())?.[0];
  expect(leading()).toContain('PLAY MATCH');
  // Both first matches can be finished by hand from the start, but neither is the primary button
  // as long as the board is heard of.
  expect(page().match(/data-vq27-finalize/g)).toHaveLength(2);

  // The spy replaces nothing: the real refresh still runs, and the test only learns whether it was
  // called.
  const refresh = vi.spyOn(ops, 'm22RefreshRemoteView');
  // Moves the clock without any request. The page must not call the board silent merely because
  // its own last answer has grown old, so the leading button changes only after the catch-up
  // below.
  wait(4 * MINUTE);
  // Nor has the host heard of itself.
  expect(leading()).toContain('PLAY MATCH');
  await host.catchUp();
  expect(refresh).toHaveBeenCalled();
  expect(leading()).toContain(`data-vq27-finalize="${id}"`);
  // The way to finish by hand takes the place of the button that led before; it is not a second
  // primary one beside it.
  expect(page().match(/class="primary"/g)).toHaveLength(1);
  expect(page()).toContain('offline, match in progress');
  // The service knows the event by another id than the host's own record, and hostEntry leads from
  // the one to the other. The tasks drawn from the live answer must point to the same match as the
  // page.
  const answer = await readEvent(hostEntry(state.tournaments![0]!.id)!.eventId);
  expect(String(html`${hostTasks(answer)}`)).toContain(`data-vq27-finalize="${id}"`);

  await enterByHand(venue, id, 0);
  expect(leading()).toContain('PLAY MATCH');
  // The host's record is found by the id that the service gave the match, which it keeps in
  // venueCanonicalId. The winner is looked up anew at each call, so the value before the amendment
  // can be compared with the one after it.
  const winner = () => matchesOf(state.tournaments![0]!).find(match => match.venueCanonicalId === id)!.winnerId;
  const wrong = winner();
  expect(page()).toContain(`data-vq27-amend="${id}"`);
  // The first entry named side 0 and this one names side 1, so the winner must change.
  await enterByHand(venue, id, 1, 'amend');
  expect(winner()).not.toBe(wrong);
  // One of the three matches was entered by hand, which leaves the other first match and the
  // final. The final can only be right if it took the amended winner.
  await playTournament(venue, await venue.addBoard(), 2);
  expect(state.tournaments![0]!.status).toBe('completed');
});

// Each way of joining is a function, because the scorer needs the id of a tournament that exists
// only once it is hosted in the test.
it.each([
  ['phone in a league night', (venue: Venue) => venue.addPhone()],
  ['phone in a tournament', (venue: Venue) => venue.addScorer(state.tournaments![0]!.id)],
  ['board', (venue: Venue) => venue.addBoard()],
])('a %s has the new name of a player soon after the host', async (_device, join) => {
  const venue = await aVenue('ab');
  // Night and tournament have the same two players, so each kind of device has a match of theirs
  // to offer, whichever of the two it joined.
  await shareNight(venue, [x01('ab')]);
  await hostTournament('ab');
  await venue.host.catchUp();
  await join(venue);
  const matches = async () => {
    await pass();
    // The set folds equal labels into one: a device that is offered the match of the night and
    // that of the tournament still gives a single "a vs b".
    return [...new Set(onOffer().map(m22MatchPlayersLabel))];
  };
  expect(await matches()).toEqual(['a vs b']);
  const [player] = (await venue.account.ok('GET sync/players')).players;
  const body = { displayName: 'Ann', expectedRevision: player.revision };
  await venue.account.ok(`PATCH sync/players/${player.organizationPlayerId}`, body);
  expect(await matches()).toEqual(['Ann vs b']);
  expect(names()).toEqual(['Ann', 'b']);
  // Empties the list of requests in place, so that only the next pass is looked at. With no new
  // name since, that pass must not ask for the players again.
  venue.world.requests.length = 0;
  await matches();
  expect(venue.world.requests).not.toContain('GET sync/players');

  const { events } = await venue.account.ok('GET tournaments');
  const { event } = await venue.account.ok(`GET tournaments/${events[0].eventId}`);
  // The roster that the service keeps for the event must follow the new name as well. It is sorted
  // because its order is of no interest here.
  expect(event.roster.map((entry: Answer) => entry.displayName).sort()).toEqual(['Ann', 'b']);
});

it('a phone that reads the players just when one has a name by mistake has the right one soon', async () => {
  const venue = await aVenue('ab');
  await shareNight(venue, [x01('ab')]);
  await venue.addPhone();
  const call = async (displayName: string) => {
    // The player is read before every renaming, since each change needs the current revision and
    // the one before has moved it on.
    const [player] = (await venue.account.ok('GET sync/players')).players;
    const body = { displayName, expectedRevision: player.revision };
    await venue.account.ok(`PATCH sync/players/${player.organizationPlayerId}`, body);
  };
  await call('Ann');
  venue.world.network = async (deliver, name) => {
    if (name !== 'GET sync/players') return deliver();
    await call('Bob');
    // The name goes back to Ann once the answer with Bob is made but before the phone receives it.
    // The phone thus takes in a name that is already out of date.
    return deliver().finally(() => call('Ann'));
  };
  await pass();
  expect(names()).toEqual(['Bob', 'b']);
  venue.world.network = deliver => deliver();
  // This pass must read the players again although the phone has only just done so; otherwise Bob
  // would stay.
  await pass();
  expect(names()).toEqual(['Ann', 'b']);
});

it('two players whose names the host has exchanged have the right ones on a phone', async () => {
  const venue = await aVenue('ab');
  await shareNight(venue, [x01('ab')]);
  await venue.addPhone();
  const called = () => state.players.map(player => player.displayName);
  const before = called();
  // The names are changed one after the other, so for a moment two players have the same one. A
  // phone that told players apart by name would mix them up.
  for (const { organizationPlayerId, displayName, revision } of (await venue.account.ok('GET sync/players')).players) {
    const body = { displayName: displayName === 'a' ? 'b' : 'a', expectedRevision: revision };
    await venue.account.ok(`PATCH sync/players/${organizationPlayerId}`, body);
  }
  await pass();
  // The players keep their places and only the names change sides, so the list of names is exactly
  // the earlier one turned round.
  expect(called()).toEqual(before.reverse());
});

it('a result of the league night that waits is said first on the page of a tournament, on Home and among the tournaments', async () => {
  const venue = await aVenue('abcd');
  const { host, account } = venue;
  await shareNight(venue, [x01('ab')], { name: 'Club night' });
  // Under this policy a result waits for the host's approval, which is what the pages have to
  // point out.
  await account.ok(`POST league-nights/${sharedNightId()}/result-policy`, { policy: 'host_review' });
  await hostTournament('abcd');
  const phone = await venue.addPhone();
  const leading = async () => {
    await host.catchUp();
    // The count makes sure that there is one primary button, so the label taken from the first
    // match is the only one that leads.
    const page = String(renderTournamentDetail());
    expect(page.match(/class="primary"/g)).toHaveLength(1);
    return /class="primary"[^>]*>([^<]*)/.exec(page)?.[1];
  };
  expect(await leading()).toBe('PLAY MATCH');
  await playNext(phone);
  expect(await leading()).toBe('Review results');
  for (const [render, next] of [
    [renderTournamentDetail, 'Review results'],
    [renderTournaments, 'Review results'],
    [renderHome, 'Resume League Night'],
  ] as const) {
    expect(textOf(render())).toContain('Club night · 1 result needs approval Review results');
    // Home says the same words about the waiting result but leads to the night instead. Comparing
    // with a list of one also shows that no page has a second primary button.
    expect(String(render()).match(/(?<=class="primary"[^>]*>)[^<]*/g)).toEqual([next]);
  }
});

it('a phone that gives up its match is back at the tournament', async () => {
  const venue = await aVenue('ab');
  venue.host.start();
  await hostTournament('ab');
  await venue.host.catchUp();
  await venue.addScorer(state.tournaments![0]!.id);
  // The page of the event is not really opened; only the call matters. The real function is back
  // before the rest of the work settles.
  const showLiveEvent = vi.spyOn(venuePlaces, 'showLiveEvent').mockReturnValue();
  await claimAndOpen(onOffer()[0]!);
  await m22DiscardLeagueMatch(activeNight(), inScorer() as MatchRecord);
  expect(showLiveEvent).toHaveBeenCalledOnce();
  showLiveEvent.mockRestore();
  await settle();
  // The match given up is free again, and there is just one between two players.
  expect(onOffer()).toHaveLength(1);
});

it('two tablets of the host make the same next stage', async () => {
  const venue = await aVenue('abc');
  const { host, account } = venue;
  host.start();
  const gameChoice = 'cricket:0';
  const stages = draftStages([
    { type: 'round-robin', gameChoice },
    { type: 'final', gameChoice },
  ]);
  const playerIds = ['a', 'b', 'c'];
  // The list order a, b, c serves as the seeding. A round robin of three has three matches, and
  // the final can be made only when all of them are over.
  const cup = newStagedEvent({ name: 'Cup', playerIds, seedOrder: playerIds, seeding: 'list', stages });
  const showPage = () => change(() => Object.assign(state.ui, { page: 'tournament-detail', tournamentId: cup.id }));
  change(() => state.tournaments!.push(cup));
  showPage();
  await hostTournament('abc', cup);
  await host.catchUp();
  // Taken before any match is played. The second tablet installs it below, so both know the same
  // event with the same ids and each can make the final from the same results.
  const backup = JSON.stringify(state);

  const second = new VenueDevice().start();
  rcInstallValidatedCandidate(rcParseAndValidateImportText(backup));
  await signIn(account.email, PASSWORD);
  await second.catchUp();
  showPage();
  await playTournament(venue, await venue.addBoard(), 3);
  // Both tablets now learn that the first stage is over, one after the other. If each made a final
  // of its own, the service would have two ready matches instead of one.
  await second.catchUp();
  await host.catchUp();
  const { matches }: Answer = await account.ok('GET venue-state');
  expect(matches.filter((match: Answer) => match.status === 'ready')).toHaveLength(1);
});

it('what a phone offers first can be played, also while another event of the host holds one of its players', async () => {
  const venue = await aVenue('abcde');
  await shareNight(venue, [x01('ae')]);
  await venue.addPhone();
  // The phone's match of the night holds player a, who also has a first match in the tournament
  // that is hosted next.
  await claimAndOpen(onOffer()[0]!);
  venue.host.start();
  await hostTournament('abcd');
  await venue.host.catchUp();
  await venue.addScorer(state.tournaments![0]!.id);
  const answer = (await sync.eventView()) as unknown as LiveAnswer;
  // The pair c and d comes first with the button to play, while a vs b stays in the list with the
  // reason why it cannot begin.
  expect(textOf(html`${vq65PlayList(answer, undefined)}`)).toBe(
    'Available matches c vs d · Ready PLAY HERE a vs b · Ready a is currently in a match.',
  );
});
