/** What a harness, the console and the native side find of backups on `window`. */

import { rcValidateImportCandidate } from '../document/import';
import { rcInstallValidatedCandidate } from '../document/import-install';
import { playerDependencyInfo } from '../domain/players/roster';
import { nativeExportResult } from '../page/export-file';
import { openTournament } from './match-life';

export const backupNames = {
  vqNativeExportResult: nativeExportResult,
  VqRC: {
    validateImportCandidate: rcValidateImportCandidate,
    installValidatedCandidate: rcInstallValidatedCandidate,
    playerDeletionImpact: playerDependencyInfo,
    openTournamentMatch: openTournament,
  },
};
