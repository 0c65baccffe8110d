/** The published modules are the application's own: each is asked, and what it does is found in the document. */

import { today } from '../../core/clock';
import { $$ } from '../../core/dom';
import { ops } from '../../core/operations';
import { Vq } from '../../core/root';
import { state } from '../../data/document';
import type { MatchRecord } from '../../data/records';
import { nightOf, startGame, startGolf } from '../fixtures/games';
import { m15dLeagueFixture, useLeagueFixture } from '../fixtures/league';
import { type Published, published } from '../fixtures/published';
import { callsOf, each, same, storedDocument, versionIsCurrent } from '../fixtures/records';
import { real } from '../harness/isolation';
import { group } from '../runner';

/**
 * Puts the application's published modules to work and checks what they return or leave in the
 * data document. Small functions each try one part of the system and answer with a boolean, and
 * the table at the end ties them to the rules K01 to K20, next to the shorter checks written in
 * place. Most of the functions start a real game through the fixtures first, so that the modules
 * act on records the document holds. The cast gives the kernel the fixture's type and tests
 * nothing at run time, so a module that is absent shows up only when a check reaches for it.
 */
const modules = Vq as Published;

/**
 * A match in the older shape, with `type` and `playerIds` where the canonical one has `gameId` and
 * `participantIds`. It is made anew on each call, so one check cannot pass its changes on to
 * another, and it is never put in the document.
 */
const aMatch = () => ({
  id: 'm16b-test',
  type: '501',
  playerIds: ['p1', 'p2'],
  status: 'not-started',
  inMode: 'straight',
  outMode: 'double',
  bestOf: 1,
  engine: null,
});

/**
 * Only a strict `true` counts. A name the holder lacks gives undefined and fails the check instead
 * of throwing, while a call without names would pass, since `every` is true of an empty list.
 */
const authoritative = (holder: Record<string, { authoritative?: unknown }>, ...names: string[]) =>
  names.every(name => holder[name]?.authoritative === true);

/**
 * Looks up, validates and normalizes a started match, then completes it for C1. The winner is read
 * from the started record itself, so completion has to write to that object and not to a copy.
 */
function matchModule(): boolean {
  const { Match, Result } = modules;
  const match = startGame('x01-501');
  // This second match serves only to show that the turn order begins as the participants were
  // given.
  const made = Match.create({ gameId: 'x01-501', participantIds: ['A1', 'C1'] });
  // These answers are taken before the completion below, while the match is still in play. `get`
  // must return the very same object; for `normalize` an equal id is enough.
  const asks = Match.get(match.id) === match && Match.validate(match).valid && Match.normalize(match).id === match.id;
  Match.complete(match, Result.forMatch(match, 'C1'), { night: nightOf(match), legacyComplete: ops.hfCompleteWinner });
  return asks && same(made.currentTurnOrder, ['A1', 'C1']) && match.winnerId === 'C1';
}

/**
 * Type '501' has to come out as game 'x01-501' and `playerIds` as `participantIds`. The context is
 * not in the record at all: it comes from the second argument.
 */
function normalizes(): boolean {
  const { context, gameId, participantIds, status } = modules.Match.normalize(aMatch(), { type: 'casual' });
  return same([context.type, gameId, participantIds, status], ['casual', 'x01-501', ['p1', 'p2'], 'not-started']);
}

/**
 * The result is made from bare fields, with no match behind it, and the three values must come
 * back unchanged.
 */
function makesResult(): boolean {
  const given = { matchId: 'x', winnerParticipantId: 'p1', competitionContext: { type: 'league' } };
  const { matchId, winnerParticipantId, competitionContext } = modules.Result.create(given);
  return same([matchId, winnerParticipantId, competitionContext.type], ['x', 'p1', 'league']);
}

/**
 * The keys are property names in the engine registry and the values are games that belong to them.
 * Golf is left out because it starts through a fixture of its own. The order matters as well:
 * `sharesScorer` pairs these games with its adapters by position.
 */
const ONE_OF_EACH = { X01: 'x01-501', Target: 'cricket-standard', HalfIt: 'party-half-it' };

/**
 * Resolution is tried on a bare older record, on a golf game and on one started game of each other
 * family. Each must give the registered engine object itself, not one that merely resembles it.
 */
function resolvesEngines(): boolean {
  const { GameEngines } = modules;
  return (
    authoritative(GameEngines, 'X01', 'Target', 'Golf', 'HalfIt') &&
    GameEngines.resolve(aMatch()) === GameEngines.X01 &&
    GameEngines.resolve(startGolf()) === GameEngines.Golf &&
    Object.entries(ONE_OF_EACH).every(([owner, game]) => GameEngines.resolve(startGame(game)) === GameEngines[owner])
  );
}

function sharesScorer(): boolean {
  const { Scorer } = modules;
  // The order is X01, Target, Half-It and then Golf, the same as in the list of adapter names
  // below. A new game needs its adapter at the same place.
  const games = [...Object.values(ONE_OF_EACH).map(game => startGame(game)), startGolf()];
  const adapters = ['x01', 'target', 'half-it', 'golf'].map(name => Scorer.adapters[name]);
  useLeagueFixture();
  const { night, match } = m15dLeagueFixture('501:1');
  // Each adapter is first asked to exist. Without that, an unknown name and an unresolved game
  // would both be undefined and compare as equal.
  return (
    Scorer.authoritative === true &&
    each(games, (game, place) => adapters[place] && Scorer.adapterFor(game) === adapters[place]) &&
    Scorer.render(match, { night }).includes('data-m13b-shared-scorer-shell')
  );
}

/**
 * Takes a match through one leg, on to the next and then to its end. With two legs needed, the
 * first leg for A1 makes it 1 of 2, so the match must still be open when leg 2 begins.
 */
function playsLegs(): boolean {
  const { Lifecycle } = modules;
  const matchFormat = { mode: 'legs', legsToWin: 2, setsToWin: 1, legsPerSetToWin: 1 } as const;
  const match = startGame('x01-501', 'A1 C1', { options: { matchFormat } });
  Lifecycle.init(match);
  Lifecycle.recordLegResult(match, 'A1');
  Lifecycle.advanceLeg(match);
  // Read between the two legs, before `completeWinner` ends the match, so the values describe the
  // start of leg 2 and not the finished record.
  const secondLeg = match.legWins.A1 === 1 && match.engine?.legNumber === 2;
  Lifecycle.completeWinner(nightOf(match), match, 'A1');
  return Lifecycle.authoritative === true && secondLeg && match.winnerId === 'A1';
}

/**
 * The steps are compared as a list, so a changed order fails just as a missing step does. For the
 * two contexts any truthy answer will do.
 */
function sharesSetup(): boolean {
  const { Setup } = modules;
  const steps = ['GAME', 'OPTIONS', 'MODE', 'PLAYERS', 'TURN ORDER'];
  return Setup.forContext('casual') && Setup.forContext('league') && same(Setup.steps, steps);
}

/**
 * Beyond the flag, both published objects must hold the same function, so that opening a
 * tournament match takes one path whichever of them is called.
 */
function opensTournamentMatches(): boolean {
  const { VqM16BConvergence: convergence, VqRC } = published;
  return convergence.productionBindings().tournamentOpen && VqRC.openTournamentMatch === convergence.openTournament;
}

/**
 * Sends one result for each kind of competition to its owner and checks two things: the owner
 * hands back the won match, and the event for it carries the kind as its type.
 */
function dispatchesResults(): boolean {
  const { Competition, Events, Result } = modules;
  const told: string[] = [];
  Events.on('competition:result', ({ type }: { type: string }) => told.push(type));
  const kinds = ['casual', 'league', 'tournament'];
  // Each kind gets a match of its own, so a winner written for one cannot make the next one pass.
  const ends = (kind: string) => {
    const match = startGame('x01-501');
    const result = Result.forMatch(match, 'A1');
    // Stands in for the real completion: it writes the winner on the match it is given and returns
    // that same object, which is where the owner's answer can take its `winnerId` from.
    const legacyComplete = (_night: unknown, ended: MatchRecord, winnerId: string) =>
      Object.assign(ended, { winnerId });
    return Competition.ownerFor(kind).consumeResult({ night: null, match, result, legacyComplete }).winnerId === 'A1';
  };
  // The owners have to run first, because they fill `told`. If one of them fails, `every` stops
  // there and the events are not compared.
  return kinds.every(ends) && same(told, kinds);
}

/**
 * The match is started first so that there is one to find, and it must be found as the same
 * object. The other repositories are compared with the live state through `same`.
 */
function repositoriesRead(): boolean {
  const { Players, Matches, Competitions, Settings, Stats } = modules.Repositories;
  const match = startGame('x01-501');
  return (
    same(Players.all(), state.players) &&
    Matches.get(match.id) === match &&
    same(Competitions.leagues(), state.leagues) &&
    same(Settings.get(), state.settings) &&
    same(Stats.snapshot().nights, state.nights)
  );
}

/**
 * Saving comes first, so that the stored text is up to date with the state. It is then read twice,
 * through the gateway and through the fixture, and both readings must equal the state.
 */
function storesThroughGateway(): boolean {
  const { Storage } = modules;
  ops.save();
  return (
    Storage.key === 'wenloAndDarts.v1' &&
    Storage.owner === 'state-11-persistence-gateway' &&
    same(Storage.readJson(), state) &&
    same(storedDocument(), state)
  );
}

function bindingsInPlace(): boolean {
  const bindings = published.VqM16BConvergence.productionBindings();
  // Has to stand before the casual start. The list is taken now and its length is read at the end,
  // so it must gain exactly one entry from the start in between.
  const starts = callsOf('startMatch');
  ops.startCasualGame(today(), [state.players[0]!.id], 'x01-501');
  const names = ['startMatch', 'startCasual', 'complete', 'render', 'tournamentOpen'];
  return names.every(name => bindings[name] === true) && starts.length === 1;
}

function needsNoOtherSite(): boolean {
  // Collects scripts and stylesheets from head and body. `~=` finds the word among several in
  // `rel`, and `i` ignores its case. An element has either `src` or `href`, and one with neither
  // gives an empty text, which counts as local.
  const addresses = [document.head, real().body]
    .flatMap(part => $$('script[src], link[rel~="stylesheet" i]', part))
    .map(element => (element.getAttribute('src') ?? element.getAttribute('href') ?? '').trim());
  // Only addresses that begin with http:, https: or a bare double slash are compared by origin; a
  // path such as /app.js is the site's own and stops at the pattern. The page's address is the
  // base that gives a double-slash address its protocol.
  const foreign = (address: string) =>
    /^(https?:)?\/\//i.test(address) && new URL(address, location.href).origin !== location.origin;
  return !addresses.some(foreign) && modules.Build.runtimeDependencies === 0;
}

/**
 * The checks are functions, so nothing runs while the table is built. K06 looks at the names of
 * the owners' members and not at what they do: a member called `scoreMatch` would fail it. K20
 * sets a lower bound, so further adapters do not break it, but dropping below five does.
 */
export const architecture = group(
  'M1.6B Architecture',
  {
    'K01 Vq kernel is M1.6B / State 11': () =>
      Vq.milestone === 'M1.6B-domain-competition-convergence' && Vq.stateVersion === 11,
    'K02 Vq.Match exposes canonical factory/normalization/completion APIs': matchModule,
    'K03 legacy Match normalizes to canonical context/game/participants': normalizes,
    'K04 canonical Result supports participant/side winners and competition context': makesResult,
    'K05 competition owners are Casual League Tournament Practice': () =>
      authoritative(modules.Competition, 'Casual', 'League', 'Tournament', 'Practice'),
    'K06 competition owners do not expose scoring/lifecycle engines': () =>
      each(
        ['Casual', 'League', 'Tournament'].flatMap(owner => Object.keys(modules.Competition[owner])),
        member => !/score|engine|lifecycle/i.test(member),
      ),
    'K07 game-engine registry resolves X01 Target Golf Half-It families': resolvesEngines,
    'K08 scorer entry is shared across competition contexts': sharesScorer,
    'K09 Vq.Lifecycle is the public Legs/Sets owner': playsLegs,
    'K10 Teams and TurnOrder are shared owners': () =>
      authoritative(modules, 'Teams', 'TurnOrder') &&
      modules.Teams.sideCount === 2 &&
      modules.TurnOrder.owner === 'general-throwing-order',
    'K11 Player IDs remain canonical through Vq.Players': () =>
      authoritative(modules, 'Players') &&
      modules.Players.owner === 'state.players' &&
      same(modules.Players.all(), state.players),
    'K12 Casual and League use the shared five-step setup': sharesSetup,
    'K13 Tournament gameplay convergence binding is installed': opensTournamentMatches,
    'K14 Casual/League/Tournament result dispatch resolves through Competition': dispatchesResults,
    'K15 repository-facing State-11 contracts exist': repositoriesRead,
    'K16 raw persistence is behind the Vq.Storage gateway': storesThroughGateway,
    'K17 State-11 adapter remains active': () =>
      modules.State11.current() === 11 && modules.App.stateVersion() === 11 && versionIsCurrent(),
    'K18 convergence runtime owns production start/complete/render bindings': bindingsInPlace,
    'K19 no external runtime dependency': needsNoOtherSite,
    'K20 compatibility code is explicitly quarantined': () =>
      modules.Legacy.classification === 'ADAPTER' && Vq.legacy.adapters.length >= 5,
  },
  true,
);
