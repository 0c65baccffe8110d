/** What the import takes, what it refuses, and that it leaves nothing half done. */
import type { JsonRecord } from '../../core/json';
import { clone } from '../../core/json';
import { STORAGE_KEY } from '../../core/root';
import { memoryStore } from '../../core/storage';
import { state } from '../../data/document';
import type { PlayerId, StateDocument } from '../../data/records';
import { allTournamentMatches } from '../../domain/tournaments/matches';
import {
  rcImportFileSizeAllowed,
  rcParseAndValidateImportText,
  rcValidateImportCandidate,
} from '../../intake/import/import';
import { rcInstallValidatedCandidate } from '../../intake/import/install';
import { aPlayer, each, refuses, same } from '../fixtures/records';
import { importRefuses, t64State } from '../fixtures/sides';
import { allOf, type Group } from '../runner';

/**
 * Builds small backups, gives them to the import and checks which are accepted and which are
 * refused. `eventBackup` adds a valid one-stage tournament to the base, and its changes let a
 * check spoil one detail of it. `rollsBackFailed` goes on to install an accepted candidate in a
 * memory store that is made to fail, and then asks for the old state and the old text. The base
 * has three players though the tournament uses two, which leaves p3 as a known player outside the
 * match.
 */
const baseBackup = () => t64State(9, { players: [aPlayer('p1', 'A'), aPlayer('p2', 'B'), aPlayer('p3', 'C')] });

/**
 * Each part is spread last over the valid record, so a field given here replaces the default
 * whole; nested values such as `legWins` are not merged.
 */
interface Changes {
  tournament?: JsonRecord;
  match?: JsonRecord;
}

/**
 * The ids tie the records together: match m1 names stage s1 and tournament t1, and both exist
 * around it. A check breaks such a tie by changing one end.
 */
function eventBackup(changes: Changes = {}): StateDocument {
  // The match, the entrants, the tournament and the seeding all use this list, so they agree until
  // a change replaces one of them.
  const playerIds = ['p1', 'p2'];
  const match = {
    id: 'm1',
    a: 'p1',
    b: 'p2',
    playerIds,
    winnerId: null,
    status: 'not-started',
    engine: null,
    tournamentId: 't1',
    tournamentStageId: 's1',
    type: '501',
    legWins: { p1: 0, p2: 0 },
    ...changes.match,
  };
  const stage = {
    id: 's1',
    number: 1,
    name: 'Final',
    type: 'final',
    gameChoice: '501:1',
    outMode: 'double',
    entrants: playerIds,
    status: 'active',
    matches: [match],
  };
  const tournament = {
    id: 't1',
    eventVersion: 1,
    format: 'event',
    name: 'Cup',
    date: '2026-08-08',
    leagueId: null,
    playerIds,
    seedOrder: playerIds,
    status: 'active',
    eventStages: [stage],
    ...changes.tournament,
  };
  return clone({ ...baseBackup(), tournaments: [tournament] }) as unknown as StateDocument;
}

/**
 * With p1 the backup is valid, though no engine was ever stored. With p3 the winner is a listed
 * player who is not in the match, so only the rule about participants can object.
 */
const wonBy = (winnerId: PlayerId) => eventBackup({ match: { status: 'completed', winnerId } });
/**
 * The unknown id is added to the tournament alone; the backup's player list has no such entry.
 */
const refusesStranger = () =>
  importRefuses(eventBackup({ tournament: { playerIds: ['p1', 'p2', 'missing'] } }), 'missing');

/**
 * The limit itself is allowed: 26,214,400 bytes pass and 26,214,401 do not.
 */
export const limitsBackupSize = (): boolean =>
  rcImportFileSizeAllowed(25 * 1024 * 1024) && !rcImportFileSizeAllowed(25 * 1024 * 1024 + 1);

/** The first write is made, and then reported as failed; or all is stored, and what was imported cannot be drawn. */
const rollsBackFailed = (step: 'write' | 'draw') => (): boolean => {
  // 'OLD' is not JSON, so it can only come back if the rollback restores the raw text and does not
  // write the state out again.
  const texts = memoryStore([[STORAGE_KEY, 'OLD']]);
  const { setItem } = texts;
  // The original `setItem` is put back before the error is thrown. Otherwise the write that
  // restores the old text would fail too, and no rollback could succeed.
  const fail = () => {
    texts.setItem = setItem;
    throw new Error('quota');
  };
  if (step === 'write') {
    // The new text is really stored before the failure, so there is something to undo; a store
    // that refused at once would still hold 'OLD' without any rollback.
    texts.setItem = (key, text) => {
      setItem(key, text);
      fail();
    };
  }
  // `before` keeps the state object itself, and the last line compares by identity, so an equal
  // copy would not count as restored.
  const [before, candidate] = [state, rcValidateImportCandidate(baseBackup())];
  const refused = refuses(
    () => rcInstallValidatedCandidate(candidate, texts, step === 'draw' ? fail : () => {}),
    'previous data restored',
  );
  return refused && state === before && texts.getItem(STORAGE_KEY) === 'OLD';
};

/**
 * Put into each of the five lists in turn. The entries have nothing but an id, yet the message
 * expected is the one about duplicates.
 */
const TWICE = [{ id: 'same' }, { id: 'same' }];

export const backupRows: Group['checks'] = {
  'Import accepts valid current v5 Tournament backup': () =>
    rcValidateImportCandidate(eventBackup()).tournaments?.length === 1,
  'Import accepts older legitimate backup without tournaments': () => {
    // Takes the key out altogether, as in a backup that never had tournaments. The import has to
    // supply an empty list and not leave the field undefined.
    const { tournaments, ...older } = baseBackup();
    return same(rcValidateImportCandidate(older).tournaments, []);
  },
  'Import preserves legacy manual completed Tournament with no engine': () =>
    each(
      allTournamentMatches(rcValidateImportCandidate(wonBy('p1')).tournaments!),
      match => match.winnerId === 'p1' && !match.engine,
    ),
  'Import rejects malformed JSON': () => refuses(() => rcParseAndValidateImportText('{bad'), 'JSON'),
  'Import rejects files above 25 MiB before parsing': limitsBackupSize,
  'Import rejects duplicate stable IDs': () =>
    each(['players', 'leagues', 'nights', 'golfGames', 'tournaments'], list =>
      importRefuses({ ...baseBackup(), [list]: TWICE }, 'contains duplicate ID same.'),
    ),
  'Import rejects nonexistent Tournament player': refusesStranger,
  'Import rejects winner outside match participants': () => importRefuses(wonBy('p3'), /winner/i),
  'Import rejects mismatched Tournament and stage IDs': () =>
    importRefuses(eventBackup({ match: { tournamentStageId: 'wrong' } }), /stage/i),
  'Rejected import causes zero state or storage mutation': refusesStranger,
  'Simulated localStorage failure rolls back state and raw storage': allOf(
    rollsBackFailed('write'),
    rollsBackFailed('draw'),
  ),
};
