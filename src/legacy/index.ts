import { ops } from '../core/operations';
import { VqPlayerAccounts, VqWebsiteSession } from '../identity';
import { networkOnline } from '../platform/connectivity';
import { deviceRuntimes } from '../platform/device';
import { shellRecords } from '../shell/app-shell';
import { nightConfiguration } from '../sync/night-configuration';
import { appearanceNames } from './appearance';
import { backupNames } from './backups';
import { gameNames } from './games';
import { halfItGolfNames } from './half-it-golf';
import { hostAdapter } from './host';
import { publishIdentities } from './identities';
import { matchLifeNames } from './match-life';
import { matchPlayNames } from './match-play';
import { nightNames } from './nights';
import { playerNames } from './players';
import { scorerNames } from './scorers';
import { settingsNames } from './settings';
import { setupNames } from './setup';
import { targetScorerNames } from './target-scorers';
import { teamNames } from './teams';
import { venueNames } from './venue';
import { publish } from './window';
import './repositories';
import './router';

export { confineLocalStorage, routeLocalStorage } from './local-storage';
export { publishSync } from './sync';
export { publish, publishFixed } from './window';

/** The names of the running application, for the native side, a harness and the console. */
export function publishApplication(): void {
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
}
