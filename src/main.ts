/*
 * Starts the page in a fixed order: styles and the recovery screen, then storage, then the roster
 * gate, then the application. The gate either lets the start go on or leaves its panel alone on
 * the page. Inside startApplication the document must load before anything is published or drawn
 * from it, and a last group of services waits in onceUpToDate. The imports without names run for
 * their side effects at load, before the first call at the bottom.
 */
import { publishChecks } from './acceptance';
import { watchBracketRoom } from './competition/tournament';
import { whenParsed } from './core/dom';
import { rootOf, Vq } from './core/root';
import { holdPlatformStorage } from './core/storage';
import { mountStyles } from './core/styles';
import {
  applicationStarted,
  bindSaveLabel,
  deniedPanel,
  deviceTexts,
  onceUpToDate,
  openDisk,
  openRosterGate,
  openStorage,
  openWorkspace,
  rosterPanel,
  startRecoveryScreen,
  startSaving,
  watchCopies,
  workspaceService,
} from './data';
import { startDevice } from './device';
import { watchEnterKey } from './games/x01';
import { startLocalisation, VqLocalization } from './i18n';
import { loadDocument, openCheckpoint, showRecoveryPrompt, startCheckpoint } from './intake';
import {
  confineLocalStorage,
  publish,
  publishApplication,
  publishFixed,
  publishSync,
  routeLocalStorage,
} from './legacy';
import { startUpdateCheck } from './native';
import { watchSetupAddress } from './setup';
import { drawFirst, startPlayerAccounts, startShell, startTheme } from './shell';
import { askForRole, openSync, startSync } from './sync';
import { startVenue } from './venue';
import { startLiveTournaments } from './venue/live';
import { startRegistration } from './venue/registration';
import './competition/branding';
import './competition/leagues';
import './competition/night';
import './competition/night-form';
import './competition/night-setup';
import './competition/tournament-play';
import './competition/tournament-setup';
import './domain';
import './games/cricket';
import './games/challenge';
import './games/golf';
import './roster';
import './match-end';
import './scorers';
import './seams';
import './stats';
import './styles';

/** Shows an unfinished roster refresh, and nothing else, until the user has decided it. */
function passRosterGate(): boolean {
  const gate = openRosterGate();
  const panel = holdPlatformStorage() ? rosterPanel(gate) : deniedPanel;
  publishFixed('VqRosterBoot', Object.freeze({ ...gate, show: panel.show }));
  if (!gate.pending) return true;
  // The application will not start on this path, so a smaller Vq replaces the one published at the
  // bottom, and the native back action goes to the panel.
  publish({ Vq: rootOf('Events', 'Storage'), vqHandleNativeBack: panel.back });
  whenParsed(panel.show);
  return false;
}

function startApplication(): void {
  openWorkspace(deviceTexts);
  confineLocalStorage();
  publishFixed('VqMatchWorkspace', workspaceService());
  startTheme();
  bindSaveLabel();
  startSaving();
  openCheckpoint();
  // A document that does not load ends the start here: saving and the checkpoint are already set
  // up, but no shell is started and nothing is drawn.
  if (!loadDocument()) return;

  publish({ VqLocalization });
  startLocalisation();
  publishApplication();
  publishChecks();
  // One answer decides three later steps: publishing the sync names, asking for the role and
  // starting the sync.
  const syncs = openSync();
  if (syncs) publishSync();
  startDevice();
  startShell();
  startPlayerAccounts();
  watchEnterKey();
  watchBracketRoom();
  applicationStarted();
  drawFirst();
  startVenue();
  if (syncs) askForRole();
  showRecoveryPrompt();
  // Work in this callback must not be relied on by the lines above it, because it runs when
  // onceUpToDate lets it.
  onceUpToDate(() => {
    watchCopies();
    if (syncs) startSync();
    startRegistration();
    startLiveTournaments();
    startCheckpoint();
    watchSetupAddress();
    startUpdateCheck();
  });
}

mountStyles();
startRecoveryScreen();
openDisk();
openStorage();
routeLocalStorage();
publish({ Vq });
// Storage is open and routed by now, which the gate and the application both build on.
if (passRosterGate()) startApplication();
