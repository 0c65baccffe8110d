/*
 * Checks which backups the validation accepts, with what message it refuses the others, and what
 * document it makes of the good ones. The broken backups start from a complete season in which put
 * changes single parts by path, so a case shows just its difference. Refusals are also checked for
 * side effects: the backup, the live document and the storage must be as they were. One test
 * breaks the season part by part, to show that validation and the completion that follows it agree
 * on what can be used. The storage and the live document are shared by the tests and set anew
 * before each.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { clone, fieldsOf, type JsonRecord } from '../../core/json';
import { replaceState, state } from '../../data/document';
import { STORAGE_KEY } from '../../data/keys';
import { settle } from '../../data/save';
import '../../domain/open-play';
import { expectBackupKeeps } from '../../testing/backup';
import { aDocument, aPlayer, aSeason } from '../../testing/documents';
import { type FakeStorage, useStorage } from '../../testing/storage';
import { completeParts } from '../defaults/complete';
import { rcImportFileSizeAllowed, rcParseAndValidateImportText, rcValidateImportCandidate } from './import';

let storage: FakeStorage;
// The stored text is not even a document: a refused import has to leave exactly this word behind,
// whatever the live document holds.
beforeEach(() => {
  storage = useStorage({ [STORAGE_KEY]: 'before' });
  replaceState(aDocument());
});

/** A part of the season by its path: `nights.0.matches.1.winnerId`. */
function put(root: object, path: string, value: unknown): void {
  // The last name is taken off and the others are followed from the root. List positions work as
  // names, so for `nights.0.winnerId` the owner is the first night and the last name is winnerId.
  // A path whose middle does not exist fails here, in the test itself.
  const names = path.split('.');
  const last = names.pop()!;
  const owner = names.reduce((part, name) => part[name] as JsonRecord, fieldsOf(root));
  // Undefined removes the member instead of storing undefined, because the validation tells a
  // missing member from an empty one, as with version and the player fields. In a list this leaves
  // a hole and the length stays.
  if (value === undefined) delete owner[last];
  else owner[last] = value;
}

/**
 * The id x is used by the cases below for a player, league or night that the season does not have.
 */
const MISSING = 'references missing player x.';
const MATCH = 'nights.0.matches.1';
const STAGE = 'tournaments.0.eventStages.0';
const STAGED = `${STAGE}.matches`;
const ENGINE = 'Night league match m2.engine';

describe('a backup', () => {
  // Each row is a message and one or more changes, made in the order given. A row must fail at its
  // own check, so where an earlier check would speak first the row changes more than one part.
  // Version null differs from no version at all: the first is refused as a bad version, the second
  // is judged by whether players, nights and golfGames are all lists.
  it.each<[message: string, ...changes: [path: string, value: unknown][]]>([
    ['Backup version must be a positive integer.', ['version', 0]],
    ['Backup version must be a positive integer.', ['version', 10.5]],
    ['Backup version must be a positive integer.', ['version', '11']],
    ['Backup version must be a positive integer.', ['version', null], ['nights', []]],
    ['This backup was created by a newer unsupported Vq version.', ['version', 12]],
    ['Team Match data requires state.version 11. No Team downgrade is supported.', ['version', 10]],
    [
      'A versionless backup is not a recognised legacy Vq backup.',
      ['version', undefined],
      ['nights', []],
      ['golfGames', undefined],
    ],
    ['Backup players must be an array.', ['players', {}]],
    ['Backup leagues must be an array.', ['leagues', {}]],
    ['Backup tournaments must be an array.', ['tournaments', 'none']],
    ['Backup settings must be an object.', ['settings', []]],
    ['Backup ui must be an object.', ['ui', 1]],

    ['players contains an item without a stable ID.', ['players.0', null]],
    ['players contains duplicate ID a.', ['players.1.id', 'a']],
    ['leagues contains an item without a stable ID.', ['leagues.0', null]],
    ['nights contains an item without a stable ID.', ['nights.0.id', ' ']],
    ['Golf games contains duplicate ID golf.', ['golfGames.1', { id: 'golf' }]],
    ['Tournaments contains duplicate ID cup.', ['tournaments.1.id', 'cup']],

    ['Night league references missing league x.', ['nights.0.leagueId', 'x']],
    [`Night league ${MISSING}`, ['nights.0.participantIds.0', 'x']],
    ['Night league participant references a missing player.', ['nights.0.participants.0.playerId', 'x']],
    [`Night league stage ${MISSING}`, ['nights.0.stagePlans.0.participantIds.0', 'x']],
    ['Night league stage winner is missing.', ['nights.0.stagePlans.0.winnerId', 'x']],
    ['Night league has a match without a stable ID.', [`${MATCH}.id`, undefined]],
    ['Night league has a match without a stable ID.', [MATCH, null]],
    ['Night league contains duplicate match ID m1.', [`${MATCH}.id`, 'm1']],
    [`Night league match m2 ${MISSING}`, [`${MATCH}.playerIds.0`, 'x']],
    [`Night league match m2 ${MISSING}`, [`${MATCH}.a`, 'x']],
    ['Night league match m2.playerIds must be an array.', [`${MATCH}.playerIds`, 'ab']],
    ['Night league match m2.winnerId references a missing player.', [`${MATCH}.winnerId`, 'x']],
    ['Night league match m2.winnerId is not one of the match participants.', [`${MATCH}.winnerId`, 'c']],
    [`${ENGINE}.visits.0.PLAYERID references a missing player.`, [`${MATCH}.engine`, { visits: [{ PLAYERID: 'x' }] }]],
    [`${ENGINE}.winnerIds references a missing player.`, [`${MATCH}.engine`, { winnerIds: ['a', 'x'] }]],
    [`${ENGINE}.holderIds must be an array.`, [`${MATCH}.engine`, { holderIds: 'a' }]],

    ['Golf game golf references missing league x.', ['golfGames.0.leagueId', 'x']],
    ['Golf game golf references missing League Night x.', ['golfGames.0.leagueNightId', 'x']],
    [`Golf game golf ${MISSING}`, ['golfGames.0.currentTurnOrder.1', 'x']],
    [`Golf game golf ${MISSING}`, ['golfGames.0.players', [{ playerId: 'x' }]]],
    ['Golf game golf winner is missing.', ['golfGames.0.winnerId', 'x']],
    ['Golf game golf.0.playerId references a missing player.', ['golfGames.0.darts.0.playerId', 'x']],

    ['Tournament cup references missing league x.', ['tournaments.0.leagueId', 'x']],
    [`Tournament cup ${MISSING}`, ['tournaments.0.playerIds.0', 'x']],
    [`Tournament cup seed order ${MISSING}`, ['tournaments.0.seedOrder.0', 'x']],
    ['Tournament cup champion is missing.', ['tournaments.0.championId', 'x']],
    ['Tournament cup winner is missing.', ['tournaments.0.winnerId', 'x']],
    ['Tournament cup is missing eventStages.', ['tournaments.0.eventStages', undefined]],
    ['Tournament cup has a stage without a stable ID.', [`${STAGE}.id`, undefined]],
    ['Duplicate Tournament stage ID cup-stage.', ['tournaments.0.eventStages.1', { id: 'cup-stage' }]],
    [`Tournament stage cup-stage ${MISSING}`, [`${STAGE}.entrants.0`, 'x']],
    [`Tournament group ${MISSING}`, [`${STAGE}.groups.0.playerIds.0`, 'x']],
    ['Tournament stage cup-stage has a CompetitionMatch without a stable ID.', [`${STAGED}.0.id`, '']],
    ['Duplicate competition match ID s1.', [`${STAGED}.1.id`, 's1']],
    ['Duplicate competition match ID s1.', ['tournaments.1.knockout.rounds.0.0.id', 's1']],
    ['CompetitionMatch s1 has the wrong tournamentId.', [`${STAGED}.0.tournamentId`, 'classic']],
    ['CompetitionMatch s1 has the wrong tournamentStageId.', [`${STAGED}.0.tournamentStageId`, undefined]],
    [`Tournament cup match s1 ${MISSING}`, [`${STAGED}.0.b`, 'x']],
    ['NEW CompetitionMatch s1 has scorer/result data.', [`${STAGED}.0.winnerId`, 'a']],
    ['RESUMABLE CompetitionMatch s1 needs participants and an engine.', [`${STAGED}.0.status`, 'in-progress']],
    ['Completed CompetitionMatch s2 needs a winner.', [`${STAGED}.1.winnerId`, null]],
    ['CompetitionMatch s1 has unsupported status constructor.', [`${STAGED}.0.status`, 'constructor']],
    ['Legacy Tournament classic has a match without a stable ID.', ['tournaments.1.knockout.rounds.0.0.id', null]],
    [`Legacy Tournament classic match k1 ${MISSING}`, ['tournaments.1.knockout.rounds.0.0.b', 'x']],
    [
      'Legacy Tournament classic.best.championId references a missing player.',
      ['tournaments.1.bracket', { best: { championId: 'x' } }],
    ],

    ['awards.0.playerId references a missing player.', ['awards', [{ playerId: 'x' }]]],
    ['ui.competitionContext is invalid.', ['ui.competitionContext', 'staged']],
    [
      'ui.competitionContext points to a missing Tournament match.',
      ['ui.competitionContext.competitionMatchId', 'gone'],
    ],

    ['Player b is missing required v10 field email.', ['players.1.email', undefined]],
    ['Player b manualLevel must be null or an integer from 1 to 5.', ['players.1.manualLevel', 6]],
    ['Unsupported playMode squad.', [`${MATCH}.playMode`, 'squad']],
    ['A competitive Team match requires exactly two MatchSides.', ['nights.1.matches.0.sides.2', {}]],
    ['Team Golf is not implemented in this v11 foundation.', ['golfGames.0.playMode', 'teams']],
    ['Team X01 engine must identify the Team X01 path.', ['nights.1.matches.0.engine', {}]],
  ])('is refused: %s (%j)', (message, ...changes) => {
    // Built anew for every row, so that the changes of one row do not reach the next.
    const backup = aSeason();
    for (const [path, value] of changes) put(backup, path, value);
    // Texts are compared instead of objects, since a change made in place would alter both sides
    // of an object comparison.
    const [before, live] = [JSON.stringify(backup), JSON.stringify(state)];

    // An Error given to toThrow is compared by its whole message, where a plain text would match
    // any part of it.
    expect(() => rcValidateImportCandidate(backup)).toThrow(new Error(message));
    // Holds because the validation normalises a clone and not the object it was given.
    expect(JSON.stringify(backup)).toBe(before);
    expect(JSON.stringify(state)).toBe(live);
    // The count matters beside the text: a write that was later put back would leave the same text
    // but not zero writes.
    expect([storage.writes, storage.getItem(STORAGE_KEY)]).toEqual([0, 'before']);
  });

  it.each([
    ['', 'Backup is not valid JSON.'],
    ['{bad', 'Backup is not valid JSON.'],
    ['[]', 'Backup root must be a JSON object.'],
    ['null', 'Backup root must be a JSON object.'],
  ])('is refused when its text is %j', (text, message) => {
    // The first two fail in JSON.parse. The others are good JSON, so they come as far as the check
    // of the root.
    expect(() => rcParseAndValidateImportText(text)).toThrow(new Error(message));
  });

  // No message is expected in particular. What counts is that a refusal is a deliberate one, and
  // that an accepted document survives the completion and a second validation.
  it('with any one part broken is refused in words, or taken for good', () => {
    const season = aSeason();
    // Gives one player a nickname in use, so that the walk below also breaks these members.
    season.players[0] = aPlayer('a', { nickname: 'Ace', nameMode: 'nickname', displayName: 'Ace' });
    const faults: string[] = [];
    // The season is cloned each time, so exactly one part is broken per attempt.
    const breakAt = (path: string, value: unknown) => {
      const backup = clone(season);
      put(backup, path, value);
      let taken = false;
      try {
        const document = rcValidateImportCandidate(backup);
        // From here on any error is a fault, as the backup has already been accepted.
        taken = true;
        // The same completion runs before an accepted backup is stored, so its result has to be a
        // valid backup as well.
        completeParts(document);
        rcValidateImportCandidate(document);
      } catch (error) {
        // rcRequire throws a plain Error. A TypeError from reading a member of null has another
        // constructor and so shows up as a crash instead of a refusal.
        const inWords = (error as Error).constructor === Error;
        if (taken || !inWords) faults.push(`${path} = ${JSON.stringify(value)}: ${error}`);
      }
    };
    // Replaces a part first and then goes into its members, so whole lists, records and single
    // values are all broken in turn. Paths are joined with dots, as put expects them.
    const walk = (part: unknown, path: string) => {
      // Undefined removes the part; the rest are a wrong empty value, number, text, list and
      // record.
      for (const value of [undefined, null, 7, 'x', [null], { x: null }]) breakAt(path, value);
      if (part !== null && typeof part === 'object') {
        for (const [name, inner] of Object.entries(part)) walk(inner, `${path}.${name}`);
      }
    };
    for (const [name, part] of Object.entries(season)) walk(part, name);
    // Faults are gathered and compared at the end, so one run names every path that goes wrong.
    expect(faults).toEqual([]);
  });

  // JSON.stringify drops a member that is undefined, so the second case is a backup with no
  // version at all.
  it.each([9, undefined])('of version %s brings full players without metadata', version => {
    // The email is taken out because players of these versions may lack it. The guest type and the
    // country are put in to show that they are not kept.
    const { email: _email, ...ann } = aPlayer('a', { playerType: 'guest', countryFrom: 'GB' });
    const old = { version, players: [ann], nights: [], golfGames: [] };
    const { players, tournaments, ...rest } = rcParseAndValidateImportText(JSON.stringify(old));
    expect(players).toEqual([{ ...ann, playerType: 'full', countryFrom: null, email: null }]);
    // The version is raised to the current one, and the tournaments that the backup did not have
    // become an empty list.
    expect([rest.version, tournaments]).toEqual([11, []]);
  });

  // The counterpart of the test above: from version 10 on, the player type and country are taken
  // as they stand.
  it('of version 10 or 11 brings guests as guests', () => {
    const guest = aPlayer('a', { playerType: 'guest', countryFrom: 'GB' });
    for (const version of [10, 11]) {
      expect(rcValidateImportCandidate(aDocument({ version, players: [guest] })).players).toEqual([guest]);
    }
  });

  it('of everything there is comes back as it was', () => expectBackupKeeps(aSeason()));

  it('keeps a tournament match that the service has cancelled', () => {
    const backup = aSeason();
    put(backup, `${STAGED}.0.status`, 'cancelled');
    put(backup, `${STAGED}.0.venueCanonicalId`, 'shared');
    expectBackupKeeps(backup);
  });

  // The season has a competition context that names a tournament match. Once the tournaments are
  // gone, settle has to leave a document whose context no longer points at one, or its own backup
  // would be refused.
  it('is sound though the tournament match that was open is gone', () => {
    replaceState(aSeason());
    state.tournaments = [];
    settle();
    expectBackupKeeps(state);
  });

  // The limit itself is still allowed: 25 * 1024 * 1024 is 26,214,400, and one byte more is
  // refused.
  it('may have 25 MiB', () => {
    expect([26_214_400, 26_214_401].map(rcImportFileSizeAllowed)).toEqual([true, false]);
  });
});
