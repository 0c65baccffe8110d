import { whenParsed } from './core/dom';
import { Vq } from './core/root';
import { mountStyles } from './core/styles';
import { deviceTexts, openStorage } from './data/gateway';
import { openDocument } from './data/load';
import { recoveryState } from './data/recovery';
import { bindSaveLabel, startRecoveryScreen } from './data/recovery-screen';
import { openRosterGate } from './data/roster-boot';
import { rosterPanel } from './data/roster-boot-panel';
import { applicationStarted, startSaving } from './data/save';
import { openWorkspace } from './data/workspace';
import { workspaceService } from './data/workspace-service';
import { completeDocument } from './document/complete';
import { initialState } from './document/initial';
import { normalizeLoaded } from './document/normalize';
import { openCheckpoint, startCheckpoint } from './document/recovery-prompt';
import { watchEnterKey } from './games/x01/controls';
import { backupNames } from './legacy/backups';
import { gameNames } from './legacy/games';
import { hostAdapter } from './legacy/host';
import { matchLifeNames } from './legacy/match-life';
import { matchPlayNames } from './legacy/match-play';
import { playerNames } from './legacy/players';
import { scorerNames } from './legacy/scorers';
import { setupNames } from './legacy/setup';
import { teamNames } from './legacy/teams';
import { publish, publishFixed } from './legacy/window';
import { networkOnline, watchNetwork } from './platform/connectivity';
import { deviceRuntimes, markDevice, watchHeight } from './platform/device';
import { watchSetupAddress } from './setup/dialog';
import { shellRecords } from './shell/app-shell';
import { drawFirst, startShell } from './shell/start';
import { nightConfiguration } from './sync/night-configuration';
import './domain/games/module';
import './domain/players/module';
import './domain/sides/modules';
import './domain/match/module';
import './domain/match/start';
import './games/x01';
import './legacy/repositories';
import './legacy/router';
import './native/bridge';
import './scorers/corrections/previous-player';
import './scorers/cues';
import './scorers/match-end';
import './scorers/options';
import './setup/x01-launch';
import './setup/x01-step';
import './shell/layer-back';
import './shell/leave-guards';
import './shell/render';
import './shell/sessions';
import './styles';

/** Shows an unfinished roster refresh, and nothing else, until the user has decided it. */
function passRosterGate(): boolean {
  const gate = openRosterGate();
  const panel = rosterPanel(gate);
  publishFixed('VqRosterBoot', Object.freeze({ ...gate, show: panel.show }));
  if (!gate.pending) return true;
  publish({ vqHandleNativeBack: panel.back });
  whenParsed(panel.show);
  return false;
}

/** False when the stored data cannot be used; the recovery screen then says so. */
function loadDocument(): boolean {
  try {
    openDocument({ fresh: initialState, normalize: normalizeLoaded, complete: completeDocument });
    return true;
  } catch (error) {
    if (!recoveryState().pending) throw error;
    return false;
  }
}

function startApplication(): void {
  openWorkspace(deviceTexts);
  publishFixed('VqMatchWorkspace', workspaceService());
  bindSaveLabel();
  startSaving();
  openCheckpoint();
  if (!loadDocument()) return;

  publish({
    __VqM16BHost: hostAdapter(),
    __vqModernInstallers: {},
    VqNetworkOnline: networkOnline,
    VqNightConfiguration: nightConfiguration,
    ...deviceRuntimes,
    ...backupNames,
    ...gameNames,
    ...matchLifeNames(),
    ...matchPlayNames,
    ...playerNames,
    ...scorerNames,
    ...teamNames,
    ...setupNames,
    ...shellRecords,
  });
  markDevice();
  watchNetwork();
  watchHeight();
  startShell();
  watchEnterKey();
  applicationStarted();
  drawFirst();
  startCheckpoint();
  watchSetupAddress();
}

mountStyles();
startRecoveryScreen();
openStorage();
publish({ Vq });
if (passRosterGate()) startApplication();
