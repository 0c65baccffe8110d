export { watchCopies } from './disk/copies';
export { onceUpToDate, openDisk } from './disk/start';
export { deviceTexts, openStorage } from './gateway';
export { bindSaveLabel, startRecoveryScreen } from './recovery/screen';
export { openRosterGate } from './roster/boot';
export { rosterPanel } from './roster/boot-panel';
export { applicationStarted, startSaving } from './save';
export { openWorkspace } from './workspace';
export { workspaceService } from './workspace-service';
