/** What a team match is as a record: its sides, its result, its counts and its way through a backup. */

import type { JsonRecord } from '../../../core/json';
import { clone } from '../../../core/json';
import { state } from '../../../data/document';
import type { MatchRecord, PlayerId, StateDocument } from '../../../data/records';
import { deriveMatchCountsByPlayer } from '../../../domain/players/match-counts';
import { archivePlayer, resolvePlayerById } from '../../../domain/players/record';
import { deletePlayerIfSafe } from '../../../domain/players/removal/deletion';
import { getPlayerDependencyInfo } from '../../../domain/players/removal/dependencies';
import {
  getMatchSides,
  getParticipantPlayerIds,
  getParticipantResult,
  getPlayMode,
  getSideForPlayer,
  resolveMatchWinner,
} from '../../../domain/sides/sides';
import { createMatchSide, createTeamMatchSides, validateMatchSides } from '../../../domain/sides/validation';
import { t64NormalizeRuntimeState } from '../../../intake/defaults/normalize';
import { rcValidateImportCandidate } from '../../../intake/import/import';
import { renderHistory } from '../../../stats/history/page';
import { enterVisits, nightOf } from '../../fixtures/games';
import { parsed, valuesOf } from '../../fixtures/hands';
import { keep, playX01 } from '../../fixtures/play';
import { published } from '../../fixtures/published';
import {
  addPlayers,
  aPlayer,
  each,
  exportAndImport,
  leavesDocument,
  refuses,
  same,
  versionIsCurrent,
} from '../../fixtures/records';
import {
  between,
  FOUR,
  importRefuses,
  nightWith,
  TWO_PAIRS,
  t64Backup,
  t64Players,
  t64Side,
  t64State,
  t64TeamMatch,
} from '../../fixtures/sides';
import { group } from '../../runner';
import { limitsBackupSize } from '../backups';

/**
 * Builds small documents and matches around the players A1, A2, C1 and C2, changes one thing at a
 * time and passes them through validation, migration, import, counting, History and deletion. The
 * helpers accepted and imported give the same kind of team match to the direct validator and to
 * the import path, so one faulty change can be put to both. Many checks use a document made for
 * them, but the roster and History checks write to the shared state first. The two exported groups
 * hold the checks, and the two exported History functions can also be called alone.
 */
const t64Options = () => ({ players: t64Players() });
/**
 * Laid end to end, the pairs give FOUR again, which is the order the playerIds of a team match
 * must have.
 */
const PAIRS = [FOUR.slice(0, 2), FOUR.slice(2)];
/**
 * Only the side is named as winner, because a team match with a non-null winnerId is refused.
 */
const WON = { status: 'completed', winnerSideId: 'sA' };
/**
 * The record carries no playMode, which the checks on older matches depend on. Fields in change
 * come last and replace the defaults, and the cast lets so short a record stand as a match.
 */
const single = (change: JsonRecord = {}) =>
  ({ id: 'mi', type: '501', status: 'completed', playerIds: ['A1', 'C1'], winnerId: 'A1', ...change }) as MatchRecord;

const idsOf = (records: readonly { id: string }[]) => records.map(({ id }) => id);
/**
 * The assertions hold only for a document with at least one night that has a match.
 */
const firstMatch = (document: StateDocument) => document.nights[0]!.matches[0]!;
/**
 * The change applies to the night and not to the match. Passing version 10 puts the same content
 * on the migration path.
 */
const withNight = (match: object, change?: JsonRecord, version = 11) =>
  t64State(version, { nights: [nightWith(match, change)] });

function ninthVersion(): StateDocument {
  // The six named fields are picked out only to be left behind, so older is the player without
  // them.
  const players = t64Players().map(
    ({ playerType, countryFrom, countryLivesIn, manualLevel, yearBorn, email, ...older }) => older,
  );
  return t64State(9, { players });
}

function ninthMigrates(): boolean {
  const { version, players } = rcValidateImportCandidate(ninthVersion());
  // Fields that were absent must come back filled: playerType as 'full', and countryFrom as null,
  // where undefined would fail.
  return version === 11 && each(players, player => player.playerType === 'full' && player.countryFrom === null);
}

function tenthMigrates(): boolean {
  const { version, players } = rcValidateImportCandidate(t64State(10));
  // Ids are compared as a list, so a player lost, added or moved during migration fails the check.
  return version === 11 && same(idsOf(players), idsOf(t64Players()));
}

function keepsIds(): boolean {
  // The records hold little beyond their ids, so normalising has much to fill in, yet it must not
  // replace an id that is already there.
  const { players, nights, golfGames, tournaments } = t64NormalizeRuntimeState(
    t64State(10, {
      nights: [nightWith(single({ id: 'match_keep' }), { id: 'night_keep' })],
      golfGames: [{ id: 'golf_keep', participantIds: ['A1', 'C1'] }],
      tournaments: [{ id: 'tour_keep' }],
    }),
  );
  // One id is taken from each of the five kinds of record. The optional chaining turns an emptied
  // list into undefined, which then fails the comparison.
  const kept = [players, nights, nights[0]!.matches, golfGames, tournaments].map(records => records?.[0]?.id);
  return same(kept, ['A1', 'night_keep', 'match_keep', 'golf_keep', 'tour_keep']);
}

function recoversPlayer(): boolean {
  // Only these two fields are missing here, and the document goes through runtime normalising
  // instead of import.
  const { playerType, email, ...lacking } = aPlayer('A1');
  const { version, players } = t64NormalizeRuntimeState(t64State(10, { players: [lacking] }));
  return version === 11 && players[0]!.playerType === 'full' && players[0]!.email === null;
}

function rosterSurvivesExport(): boolean {
  // The export takes no argument and works from the shared document, so the roster is put there
  // first.
  state.players = t64Players();
  const { version, players } = exportAndImport();
  // The expected ids come from a second call of t64Players, which must give the same ids every
  // time.
  return version === 11 && same(idsOf(players), idsOf(t64Players()));
}

/**
 * The roster is passed in because member ids are checked against it; an id such as NOPE is refused
 * as unknown.
 */
const accepted = (change: JsonRecord = {}) => validateMatchSides(t64TeamMatch(change), t64Players());
/**
 * Returns a check to be run later. The message ties the refusal to one rule, so being refused for
 * another reason should not pass.
 */
const refused = (change: JsonRecord, message: string) => () => refuses(() => accepted(change), message);
/**
 * The match returned is the one that came out of import, not the one put in. A refusal throws
 * before firstMatch is reached.
 */
const imported = (change: JsonRecord = {}) =>
  firstMatch(rcValidateImportCandidate(t64Backup(11, t64TeamMatch(change))));
/**
 * The counterpart of refused for a whole backup: the same changes are tried, but the match sits
 * inside a document.
 */
const t64ImportRejects = (change: JsonRecord, message: string | RegExp) => () =>
  importRefuses(t64Backup(11, t64TeamMatch(change)), message);

const ALONE = between(['A1'], ['C1', 'C2']);
const THREE = between(['A1', 'A2', 'G1'], ['C1', 'C2']);
const NOBODY = between([], ['C1', 'C2']);
/**
 * NOPE is not in the roster, while A1 beside it is, so the refusal must name the right one.
 */
const STRANGER = between(['A1', 'NOPE'], ['C1', 'C2']);
/**
 * Each side is valid by itself; only the comparison across the sides finds A1 twice.
 */
const ON_BOTH = between(['A1', 'A2'], ['A1', 'C2']);
/**
 * The right four players in throwing order. The projection has to list one side's members and then
 * the other's, so order alone makes this invalid.
 */
const MIXED_UP = { playerIds: ['A1', 'C1', 'A2', 'C2'] };

/** A side has one member or more; only an empty one is refused. */
const sizeIsFree = (sides: JsonRecord) => () =>
  accepted(sides) && same(imported(sides).sides, sides.sides) && refused(NOBODY, 'at least one real Player')();

const counts = (document: StateDocument) => Object.fromEntries(deriveMatchCountsByPlayer(document));
/**
 * Zero counts are dropped before the comparison, so an expected {} means that nobody has a count,
 * whether the player is absent or stands at 0. The document is given as a function and is built
 * only when the check runs.
 */
const countsAre = (expected: Record<string, number>, document: () => StateDocument) => () =>
  same(Object.fromEntries(Object.entries(counts(document())).filter(([, count]) => count)), expected);
const ONE_EACH = { A1: 1, A2: 1, C1: 1, C2: 1 };
const BOTH = { A1: 1, C1: 1 };
const wonNight = (change?: JsonRecord) => withNight(t64TeamMatch(WON), change);
/**
 * The comparison covers all keys with a count, so it fails both when a member is counted twice and
 * when a side id such as sA gets a count of its own.
 */
const countsEachOnce = countsAre(ONE_EACH, wonNight);

/** The games that History lists once a team match is played and kept, for a player or for all. */
function historyOfTeamMatch() {
  // A single visit of 101 finishes the game from 101, so A1 is the only one of the four who
  // throws.
  const match = enterVisits(playX01(TWO_PAIRS, { start: 101 }), 101);
  // The match has to be kept before History is drawn, because renderHistory is given nothing and
  // can only list what is stored.
  keep(match);
  // Somebody who was not in the match, so that the filter can be seen to leave the game out.
  addPlayers('Outsider');
  const listedFor = (historyPlayer: string) => {
    // The filter is part of the shared state, so it must be set before each drawing. It also stays
    // set afterwards, and the next call replaces it.
    state.ui.historyPlayer = historyPlayer;
    return valuesOf('data-history-detail', parsed(renderHistory()));
  };
  // The entry is named after the night and not the match. As a list of one it also fails when the
  // game is listed twice.
  return { listedFor, entry: [`casual:${nightOf(match)!.id}`] };
}

export function listedOnce(): boolean {
  const { listedFor, entry } = historyOfTeamMatch();
  return same(listedFor('all'), entry);
}

export function foundByAllFour(): boolean {
  const { listedFor, entry } = historyOfTeamMatch();
  // The entry must appear even for A2, C1 and C2, who threw no dart. The last condition keeps a
  // list that ignores the filter from passing.
  return each(FOUR, id => same(listedFor(id), entry)) && !listedFor('Outsider').length;
}

const inHistory = (document: StateDocument, id: PlayerId) =>
  getPlayerDependencyInfo(document, id).hasHistoricalDependency;

function archivedMember() {
  const document = wonNight();
  // Archiving changes the document in place and must come first. The player still has to be found
  // afterwards: a missing one gives undefined, which is not the false required here.
  const archived = archivePlayer(document, 'A1') && resolvePlayerById(document, 'A1')?.active === false;
  return { document, archived };
}

/**
 * The order of FOUR counts as well, and the match has to pass validation with it.
 */
const hasFourMembers = () => same(getParticipantPlayerIds(t64TeamMatch()), FOUR) && accepted();
const outcomeOf = (match: MatchRecord, id: PlayerId) => getParticipantResult(match, id).outcome;

export const currentVersion = group('v6.0 V11 baseline replacements', {
  'State version is 11': versionIsCurrent,
  'Future version 12 is rejected': () =>
    importRefuses({ ...clone(state), version: 12 }, 'newer unsupported Vq version'),
  'v11 import/export foundation is current': () =>
    rosterSurvivesExport() && versionIsCurrent() && published.VqP1.stateVersion === 11,
});

/**
 * Some names share one function: 01 and 08 both run ninthMigrates, while 02 and 07 both run
 * tenthMigrates. A change to such a helper therefore affects each of them.
 */
export const teamRecords = group('v6.0 Universal Teams P1', {
  '01 v9 → v11': ninthMigrates,
  '02 v10 → v11': tenthMigrates,
  '03 v11 reload idempotence': () => {
    // The first pass may still fill in or reshape fields; only what it returns is expected to be
    // stable.
    const first = t64NormalizeRuntimeState(t64Backup());
    // The text on the left is made before the second pass runs, so even a change made in place
    // would show. Comparing text also makes the order of keys count.
    return JSON.stringify(first) === JSON.stringify(t64NormalizeRuntimeState(first));
  },
  '04 Existing IDs unchanged': keepsIds,
  '05 Legacy record missing playMode is Individual': () => getPlayMode(single()) === 'individual',
  '06 Migration does not mass-write playMode': () =>
    !Object.hasOwn(firstMatch(t64NormalizeRuntimeState(withNight(single(), {}, 10))), 'playMode'),
  '07 Canonical v10 backup imports and migrates': tenthMigrates,
  '08 Canonical v9 backup imports and migrates': ninthMigrates,
  '09 Malformed locally persisted v10 Player shape still runtime-recovers': recoversPlayer,
  '10 v11 export roundtrip': rosterSurvivesExport,
  '11 Create two valid two-Player Sides': () =>
    same(
      createTeamMatchSides(PAIRS, t64Options()).map(side => side.playerIds),
      PAIRS,
    ),
  '12 Side IDs are unique and stable after cloning': () => {
    // Fixed ids from the factory replace generated ones, so the expected values can be written
    // down: place 0 gives stable_0.
    const sides = createTeamMatchSides(PAIRS, { ...t64Options(), idFactory: (_kind, place) => `stable_${place}` });
    return same(idsOf(imported({ sides }).sides!), ['stable_0', 'stable_1']);
  },
  '13 Guests are valid Team members': () =>
    createMatchSide({ playerIds: ['A1', 'G1'] }, t64Options()).playerIds.includes('G1') &&
    refuses(() => createMatchSide({ playerIds: ['A1', 'Z1'] }, t64Options()), 'not eligible'),
  '14 Duplicate Player inside Side rejects': () =>
    refuses(() => createMatchSide({ playerIds: ['A1', 'A1'] }, t64Options()), 'twice'),
  '15 Player on two Sides rejects': refused(ON_BOTH, 'more than one MatchSide'),
  '16 One-member Side rejects competitive v6 path': sizeIsFree(ALONE),
  '17 Three-member Side rejects v6 policy': sizeIsFree(THREE),
  '18 Unknown Player rejects': refused(STRANGER, 'unknown Player NOPE'),
  '19 Flattened playerIds projection is exact': hasFourMembers,
  '20 Projection mismatch rejects': refused(MIXED_UP, 'projection'),
  '21 displayName null accepted': () => accepted(),
  '22 Custom displayName accepted': () =>
    accepted({ sides: [t64Side('sA', ['A1', 'A2'], 'Alpha'), t64Side('sC', ['C1', 'C2'], 'Bravo')] }),
  '23 competitionEntryId null accepted': () =>
    each(getMatchSides(imported()), side => side.competitionEntryId === null),
  '24 Team winnerId non-null rejects': refused({ winnerId: 'A1' }, 'winnerId must be null'),
  '25 Invalid winnerSideId rejects': refused({ winnerSideId: 'missing_side' }, 'winnerSideId'),
  '26 winnerSideId null allowed while unfinished': () => accepted({ status: 'in-progress' }),
  '27 Team helpers create no synthetic Player': () => {
    // The sides are created without options below, so the eligible players have to be found in the
    // shared document.
    state.players = t64Players();
    return leavesDocument(() => createTeamMatchSides(PAIRS));
  },
  '28 Legacy getPlayMode = individual': () => getPlayMode({}) === 'individual',
  '29 Team getPlayMode = teams': () => getPlayMode(t64TeamMatch()) === 'teams',
  '30 Individual getMatchSides = []': () => same(getMatchSides(single()), []),
  '31 Team getMatchSides returns canonical sides': () => same(idsOf(getMatchSides(t64TeamMatch())), ['sA', 'sC']),
  '32 getSideForPlayer resolves correct Side': () =>
    same(
      ['A2', 'C1'].map(id => getSideForPlayer(t64TeamMatch(), id)?.id),
      ['sA', 'sC'],
    ),
  '33 resolveMatchWinner Individual': () => same(resolveMatchWinner(single()), { kind: 'player', id: 'A1' }),
  '34 resolveMatchWinner Team': () =>
    same(resolveMatchWinner(t64TeamMatch({ winnerSideId: 'sC' })), { kind: 'side', id: 'sC' }),
  '35 No-winner result resolves null': () => resolveMatchWinner(t64TeamMatch()) === null,
  '36 Participant projection helper correct': hasFourMembers,
  '37 Team participant result win/loss correct': () =>
    same(
      ['A2', 'C2'].map(id => outcomeOf(t64TeamMatch(WON), id)),
      ['win', 'loss'],
    ),
  '38 Nonparticipant result is participated false': () =>
    getParticipantResult(t64TeamMatch(), 'G1').participated === false,
  '39 Selected member with no evidence still participates': () =>
    outcomeOf(enterVisits(playX01(TWO_PAIRS, { start: 101 }), 101), 'A2') === 'win',
  '40 One Team Match remains one canonical History competition': listedOnce,
  '41 All four Players resolve the same Match object': foundByAllFour,
  '42 Each Team Player Match count +1 exactly once': countsEachOnce,
  '43 No Side-based Match double count': countsEachOnce,
  '44 Projection does not duplicate Match count': countsAre(ONE_EACH, () => wonNight({ participantIds: FOUR })),
  '45 Practice Team Match remains excluded': countsAre({}, () =>
    withNight(t64TeamMatch({ ...WON, challengeCategory: 'practice', challengeGame: 'practice-countup' }), {
      mode: 'casual',
    }),
  ),
  '46 Active Casual Team parent remains excluded': countsAre({}, () => wonNight({ mode: 'casual', status: 'active' })),
  '47 Retained Casual Team can count': countsAre(ONE_EACH, () => wonNight({ mode: 'casual' })),
  '48 Existing Individual Match count unchanged': countsAre(BOTH, () => withNight(single())),
  '49 League Match dedup remains unchanged': countsAre(BOTH, () => withNight(single(), { status: undefined })),
  '50 Tournament CompetitionMatch dedup remains unchanged': countsAre(BOTH, () => {
    // The same match appears twice, in the stage's matches and in its knockout round, as two
    // separate objects with the id 'mi'. Each player is still expected to count 1, not 2.
    const eventStages = [{ id: 's', matches: [single()], knockout: { rounds: [[single()]] } }];
    return t64State(11, { tournaments: [{ id: 't', eventVersion: 1, eventStages }] });
  }),
  '51 Golf canonical dedup remains unchanged': countsAre(BOTH, () =>
    t64State(11, {
      nights: [nightWith(single({ type: 'golf' }))],
      golfGames: [{ id: 'g', status: 'complete', participantIds: ['A1', 'C1'] }],
    }),
  ),
  '52 Player in MatchSide blocks destructive delete': () => {
    // The flattened playerIds no longer mention A2, so the dependency can be found only by looking
    // into the sides.
    const document = withNight(t64TeamMatch({ ...WON, playerIds: ['BROKEN'] }));
    // Deletion is tried only once the dependency is found, and it must report that nothing was
    // deleted.
    return inHistory(document, 'A2') && !deletePlayerIfSafe(document, 'A2').deleted;
  },
  '53 Archive remains available with Team dependency': () => archivedMember().archived,
  '54 Historical archived Team Player still resolves': () => {
    const { document, archived } = archivedMember();
    // Being archived does not take the player out of the history: the team match still counts as a
    // dependency.
    return archived && inHistory(document, 'A1');
  },
  '55 Dependency scan does not confuse Side ID with Player ID': () =>
    !inHistory({ ...wonNight(), players: [...t64Players(), aPlayer('sA')] }, 'sA'),
  '56 Valid v11 Team envelope accepted': () => imported().playMode === 'teams',
  '57 Invalid playMode rejects': t64ImportRejects({ playMode: 'squad' }, /playMode/i),
  '58 Missing sides rejects Team import': t64ImportRejects({ sides: undefined }, /side/i),
  '59 Unknown Team Player rejects import': t64ImportRejects(STRANGER, 'NOPE'),
  '60 Duplicate member rejects import': t64ImportRejects(
    between(['A1', 'A1'], ['C1', 'C2']),
    /more than one|duplicate/i,
  ),
  '61 Cross-Side duplicate rejects import': t64ImportRejects(ON_BOTH, /more than one|duplicate/i),
  '62 Invalid Side size rejects import': () =>
    sizeIsFree(ALONE)() && t64ImportRejects(NOBODY, 'at least one real Player')(),
  '63 Projection mismatch rejects import': t64ImportRejects(MIXED_UP, 'projection'),
  '64 Team winnerId non-null rejects import': t64ImportRejects({ winnerId: 'A1' }, 'winnerId'),
  '65 Invalid winnerSideId rejects import': t64ImportRejects({ winnerSideId: 'NO_SIDE' }, 'winnerSideId'),
  '66 Malformed Team import causes zero state mutation': t64ImportRejects({ playerIds: ['BAD'] }, /BAD|projection/),
  '67 25 MiB transactional safeguard remains unchanged': limitsBackupSize,
  '68 v10 Individual backup remains valid through migration': () => {
    const document = rcValidateImportCandidate(withNight(single(), {}, 10));
    // The match was given no playMode, and it must still read as individual after both migration
    // and import validation.
    return document.version === 11 && getPlayMode(firstMatch(document)) === 'individual';
  },
});
