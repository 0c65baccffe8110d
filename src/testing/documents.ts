/** Small documents and records for tests. What a test does not say takes the value that play would give it. */
import { seasonFor } from '../core/clock';
import type {
  GolfGame,
  MatchRecord,
  NightRecord,
  PlayerRecord,
  StateDocument,
  TournamentRecord,
} from '../data/records';
import { makeMatch } from '../domain/match/record';
import { upgradeNightStages } from '../domain/nights/stages/plans';
import { createGuestPlayer } from '../domain/players/record';
import { createTeamMatchRecord } from '../domain/sides/validation';
import { completeParts } from '../intake/defaults/complete';
import { initialState } from '../intake/defaults/initial';

/**
 * Builds records for tests, from a single player up to a season whose parts refer to one another.
 * The small builders share this one fixed day, and most spread the caller's changes last, so that
 * these win over the defaults. Nights and tournaments take their players from the matches they are
 * given. aSeason puts the pieces together and then runs the application's own upgrade and
 * completion over them.
 */
const DAY = '2026-02-01';

/**
 * The id doubles as the display name. The record is made as a guest and then turned into a full
 * player, unless `change` says otherwise.
 */
export const aPlayer = (id: string, change: Partial<PlayerRecord> = {}): PlayerRecord => ({
  ...createGuestPlayer({ displayName: id }, { id, createdAt: `${DAY}T18:00:00.000Z` }),
  playerType: 'full',
  ...change,
});

/** A match of `a` against `b`. */
export const aMatch = (id: string, change: Partial<MatchRecord> = {}): MatchRecord => ({
  ...makeMatch('a', 'b', 1, '501', null, 1),
  id,
  ...change,
});

/** `a` and `b` against `c`, not started. */
export const aTeamMatch = (id: string): MatchRecord => {
  const sides = [
    { id: 'home', playerIds: ['a', 'b'] },
    { id: 'away', playerIds: ['c'] },
  ];
  const players = ['a', 'b', 'c'].map(name => aPlayer(name));
  // The id comes last, to replace whatever id the new record brought along.
  return { ...createTeamMatchRecord({ sides }, { players }), id };
};

/** The record around one casual game, or with `mode` league a league night. */
export const aNight = (id: string, matches: MatchRecord[], change: Partial<NightRecord> = {}): NightRecord => ({
  id,
  mode: 'casual',
  date: DAY,
  season: seasonFor(DAY),
  status: 'active',
  createdAt: `${DAY}T18:00:00.000Z`,
  completedAt: null,
  participantIds: [...new Set(matches.flatMap(match => match.playerIds))],
  matches,
  ...change,
});

/** A document whose roster is `a` to `f`. */
export const aDocument = (parts: Partial<StateDocument> = {}): StateDocument => ({
  ...initialState(),
  players: ['a', 'b', 'c', 'd', 'e', 'f'].map(id => aPlayer(id)),
  tournaments: [],
  ...parts,
});

/** A staged tournament of one stage, whose matches become its own. */
export const aTournament = (id: string, matches: MatchRecord[]): TournamentRecord => {
  // A set keeps the order of first appearance: matches a–b and c–a give a, b, c, which is also the
  // seed order.
  const players = [...new Set(matches.flatMap(match => match.playerIds))];
  // The entrants are a copy, as the seed order is below, so changing one list leaves the others
  // alone. The matches are not copied.
  const stage = { id: `${id}-stage`, entrants: [...players], matches };
  for (const match of matches) {
    const [a, b] = match.playerIds;
    // The caller's own match records are changed in place. Only the first two players become `a`
    // and `b`.
    Object.assign(match, { a, b, tournamentId: id, tournamentStageId: stage.id });
  }
  return { id, eventVersion: 1, status: 'active', playerIds: players, seedOrder: [...players], eventStages: [stage] };
};

/** One record of every kind, referring to one another. */
export function aSeason(): StateDocument {
  // Only `a` gets a seat in the league night, although `b` plays in its matches too.
  const seat = { id: 'seat', playerId: 'a', seatNumber: 1, boardNumber: 1 };
  const staged = aTournament('cup', [aMatch('s1'), aMatch('s2', { status: 'completed', winnerId: 'b' })]);
  // The stage gets a group without rounds; its matches stay on the stage itself.
  Object.assign(staged.eventStages![0]!, { groups: [{ name: 'Group A', playerIds: ['a', 'b'], rounds: [] }] });
  // Tied to the league night below by that night's id. The turn order is the reverse of the
  // participants, so the two lists can be told apart.
  const golf = {
    id: 'golf',
    leagueNightId: 'league',
    status: 'active',
    participantIds: ['a', 'b'],
    currentTurnOrder: ['b', 'a'],
    darts: [{ playerId: 'a' }],
    holeResults: [],
  };
  // Holds a league night and a casual one, and a tournament in stages beside one that keeps its
  // knockout rounds directly. In the latter `a` has won the first match and waits in the second,
  // where `b: null` is an opponent not yet known.
  const document = aDocument({
    nights: [
      aNight('league', [aMatch('m1'), aMatch('m2', { status: 'completed', winnerId: 'a' })], {
        mode: 'league',
        nightType: 'league',
        countsForSeason: true,
        leagueId: 'league_wenlo_darts',
        participants: [seat],
      }),
      aNight('casual', [aTeamMatch('m3')]),
    ],
    golfGames: [golf as unknown as GolfGame],
    tournaments: [
      staged,
      {
        id: 'classic',
        playerIds: ['a', 'b', 'c'],
        knockout: { rounds: [[{ id: 'k1', a: 'a', b: 'b', winnerId: 'a' }], [{ id: 'k2', a: 'a', b: null }]] },
      },
    ],
  });
  // These ids must match the staged cup above: its stage is named after it, and `s1` is its open
  // match.
  document.ui.competitionContext = {
    contextType: 'tournament',
    tournamentId: 'cup',
    tournamentStageId: 'cup-stage',
    competitionMatchId: 's1',
  };
  // The league night is the first in the list. Its stages are upgraded before the rest of the
  // document is completed.
  upgradeNightStages(document.nights[0]!, []);
  completeParts(document);
  return document;
}
