/*
 * Gathers the records that the neighbouring modules build and hands them to publish as one object
 * keyed by published name. Most records are finished when their module loads, while the host
 * adapter and the match-life records are made during publishApplication, because they depend on
 * the operations in ops at that time. The three imports without names are there for what loading
 * them does, so they must stay although nothing here refers to them.
 */
import { ops } from '../core/operations';
import { networkOnline } from '../device/connectivity';
import { VqPlayerAccounts, VqWebsiteSession } from '../identity';
import { shellRecords } from '../shell/app-shell';
import { nightConfiguration } from '../sync/night-configuration';
import { appearanceNames } from './appearance';
import { backupNames } from './backups';
import { deviceRuntimes } from './device';
import { gameNames } from './games/catalogue';
import { halfItGolfNames } from './games/half-it-golf';
import { matchLifeNames } from './games/match-life';
import { matchPlayNames } from './games/match-play';
import { scorerNames } from './games/scorers';
import { targetScorerNames } from './games/target-scorers';
import { hostAdapter } from './host';
import { publishIdentities } from './identities';
import { nightNames } from './league/nights';
import { playerNames } from './league/players';
import { venueNames } from './league/venue';
import { settingsNames } from './settings';
import { setupNames } from './setup/setup';
import { keepOldTeamSetupOut } from './teams/old-team-setup';
import { teamNames } from './teams/teams';
import { publish } from './window';
import './league/players-module';
import './repositories';
import './router';

export { publishSync } from './league/sync';
export { confineLocalStorage, routeLocalStorage } from './local-storage';
export { publish, publishFixed } from './window';

/** The names of the running application, for the native side, a harness and the console. */
export function publishApplication(): void {
  // Where two spreads hold the same name, the later one wins, so their order matters.
  // matchLifeNames takes its snapshot of the operations here, before this adapter has been handed
  // to anyone who could replace one through it.
  publish({
    __VqM16BHost: hostAdapter(),
    __vqModernInstallers: {},
    VqV98Ui6528InstallerSource: String(ops.renderApp),
    VqNetworkOnline: networkOnline,
    VqNightConfiguration: nightConfiguration,
    VqWebsiteSession,
    VqPlayerAccounts,
    ...deviceRuntimes,
    ...appearanceNames,
    ...backupNames,
    ...gameNames,
    ...halfItGolfNames,
    ...matchLifeNames(),
    ...matchPlayNames,
    ...nightNames,
    ...playerNames,
    ...scorerNames,
    ...targetScorerNames,
    ...teamNames,
    ...settingsNames,
    ...setupNames,
    ...venueNames,
    ...shellRecords,
  });
  publishIdentities();
  keepOldTeamSetupOut();
}
