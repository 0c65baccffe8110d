/** What a harness, the console and the native side find of backups on `window`. */
import { $$ } from '../core/dom';
import { playerDependencyInfo } from '../domain/players/roster';
import { rcValidateImportCandidate } from '../intake/import/import';
import { rcInstallValidatedCandidate } from '../intake/import/install';
import { nativeExportResult } from '../page/export-file';
import { openTournament } from './games/match-life';

/** The ids that occur more than once there, each with its count. */
export function rcDuplicateLiveIds(root: ParentNode = document): [id: string, count: number][] {
  const counts = new Map<string, number>();
  for (const { id } of $$('[id]', root)) counts.set(id, (counts.get(id) ?? 0) + 1);
  return [...counts].filter(([, count]) => count > 1);
}

export const backupNames = {
  vqNativeExportResult: nativeExportResult,
  VqRC: {
    validateImportCandidate: rcValidateImportCandidate,
    installValidatedCandidate: rcInstallValidatedCandidate,
    playerDeletionImpact: playerDependencyInfo,
    openTournamentMatch: openTournament,
    duplicateLiveIds: rcDuplicateLiveIds,
  },
};
