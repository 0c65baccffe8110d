/** The members of `VqM22Runtime` through which the sync client reads and changes the document. */
import { clone } from '../core/json';
import { ops } from '../core/operations';
import { state } from '../data/document';
import { m22LocalMatch } from './record';
import { commitRosterRefresh, inspectRosterRecovery, resolveRosterRecovery } from './roster-commit';
import { applySharedDeletion, m22ApplySharedData, setState } from './shared-data';

export const documentRuntime = {
  getState: () => clone(state),
  tournaments: () => clone(state.tournaments ?? []),
  setState,
  applySharedData: m22ApplySharedData,
  applySharedDeletion,
  localMatch: m22LocalMatch,
  render: () => ops.renderApp(),
  renderRosterView: () => ops.m22RefreshRemoteView(),
  commitRosterRefresh,
  inspectRosterRecovery,
  resolveRosterRecovery,
};
