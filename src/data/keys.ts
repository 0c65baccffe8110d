import { STORAGE_KEY } from '../core/root';

export { STORAGE_KEY };
export const SYNC_KEY = 'vq.m2.sync.v1';
export const SESSION_FALLBACK_KEY = 'vq.m21.session.fallback';
export const ROSTER_JOURNAL_KEY = 'vq.recovery.roster-refresh.v3';
export const JOURNAL_PREFIX = 'vq.recovery.';
export const POINTER_KEY = 'vq.active-match-phone';
export const WORKSPACE_PREFIX = 'vq.match-phone.';

const CREDENTIAL = '[0-9a-f]{64}';
const QUICK_CODE = '[A-HJ-NP-Z2-9]{8}';
const isCredential = new RegExp(`^${CREDENTIAL}$`);
const isQuickCode = new RegExp(`^${QUICK_CODE}$`);

export const isEventCredential = (code: string) => isCredential.test(code);

/** Only its letters and digits count, in any case. Null when they are no quick code. */
export function quickCode(text: string): string | null {
  const reduced = text.toUpperCase().replace(/[^A-Z0-9]/g, '');
  return isQuickCode.test(reduced) ? reduced : null;
}

/** The form in which a workspace code is stored, or null when it is none. */
export function workspaceCode(text: unknown): string | null {
  const code = String(text ?? '');
  return isCredential.test(code) ? code : quickCode(code);
}

export const workspacePrefix = (code: string) => `${WORKSPACE_PREFIX}${code}.`;

const scoped = (key: string) => {
  const own = new RegExp(`^(?:vq\\.match-phone\\.(?:${CREDENTIAL}|${QUICK_CODE})\\.)?${key.replaceAll('.', '\\.')}$`);
  return (candidate: string) => own.test(candidate);
};
/** The two large documents, of the device itself or of one of its workspaces. They alone are written compact. */
export const isStateKey = scoped(STORAGE_KEY);
export const isSyncKey = scoped(SYNC_KEY);
/** Written plain, but compressed when it is long, or closed and a document needs its room. */
export const isRosterJournalKey = scoped(ROSTER_JOURNAL_KEY);
