/** `VqP1Core`: every rule for players, over whatever record or document it is handed. */
import { ISO_ALPHA2 } from '../../core/countries';
import { clone, isRecord } from '../../core/json';
import { installCandidateTransactional } from '../../data/install';
import {
  legacyTournamentMatches,
  tournamentMatches,
  tournamentMatchIsCompleted,
  v50EventStageMatches,
} from '../tournaments/matches';
import { deriveMatchCountsByPlayer, isPracticeMatch } from './match-counts';
import { distinctPlayerIds, participantsForMatch } from './participants';
import * as record from './record';
import { PLAYER_VERSION } from './record';
import { clearDisposablePlayerPointers, deletePlayerIfSafe } from './removal/deletion';
import { getPlayerDependencyInfo } from './removal/dependencies';
import { containsPlayerReference } from './removal/references';

/**
 * The spread stands first, so a key listed below it wins over an export of the same name from
 * `record`. Some functions go by another key here than in their own module: `clone` is
 * `deepClone`, `isRecord` is `isPlainObject`. Callers rely on these keys. The object holds the
 * functions as they were when this module loaded.
 */
export const VqP1Core = {
  ...record,
  STATE_VERSION: PLAYER_VERSION,
  ISO_ALPHA2,
  deepClone: clone,
  isPlainObject: isRecord,
  distinctPlayerIds,
  isPracticeMatch,
  participantsForMatch,
  eventStageMatches: v50EventStageMatches,
  legacyTournamentMatches,
  tournamentMatches,
  tournamentMatchIsCompleted,
  deriveMatchCountsByPlayer,
  containsPlayerReference,
  getPlayerDependencyInfo,
  clearDisposablePlayerPointers,
  deletePlayerIfSafe,
  installCandidateTransactional,
};
