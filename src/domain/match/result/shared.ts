/** Results that other devices have, or are about to get. */
import type { JsonRecord } from '../../../core/json';
import { neighbour } from '../../../core/neighbours';
import type { GolfGame, Id, IsoTime, MatchRecord, NightRecord, PlayerId } from '../../../data/records';

export type ApprovalState =
  'awaiting_approval' | 'accepted' | 'rejected' | 'reconciled' | 'correcting' | 'correction_pending';

/** What the backend has answered about a result of this device. */
export interface ResultReceipt {
  approvalState?: ApprovalState | 'pending_submission';
  submissionId?: string | null;
  /** Delivery waits until someone has looked at it. */
  retryPaused?: boolean;
  deliveryError?: string | null;
  /** Of a result that was kept as evidence only. */
  deliveryState?: string | null;
  reviewReason?: string | null;
  correctionReason?: string | null;
  /** The shared match whose returned result is being corrected. */
  correctionMatchId?: Id | null;
}

interface SharedFields {
  /** The match's id on the backend. */
  venueCanonicalId?: Id | null;
  venueRevision?: number;
  /** As the backend has it: `completed` once the result is accepted. */
  venueStatus?: string;
  /** The revision at which this device began to score it. */
  venueAttemptRevision?: number;
  vqVenueRemote?: unknown;
  /** Set once the scorer has said that the result is right. */
  vqQuickConfirmed?: { at: IsoTime; expectedRevision?: number; outcome?: unknown } | null;
  vqOfficialResultId?: Id | null;
  vqOfficialResultRevision?: number;
  /** The record came without them, and takes the same official result once more. */
  vqAwaitsDarts?: boolean;
  /** The official result as it came, and why it could not be taken. */
  vqRemoteResultPayload?: JsonRecord;
  vqResultReconciliationError?: string;
  /** The host has typed the result in; then its places and scores stand in `finalResults`, as those of Golf do. */
  vqManualHostResult?: boolean;
  finalResults?: unknown;
  venueBoardId?: Id | null;
  venueScoringOwnerDeviceId?: Id | null;
  /** Who each of this device's players is in the league. */
  vqParticipantMap?: { localPlayerId: PlayerId; canonicalPlayerId: Id }[];
}
declare module '../../../data/records' {
  interface MatchRecord extends SharedFields {}
  interface GolfGame extends SharedFields {}
  interface StagePlan extends Pick<SharedFields, 'vqResultReconciliationError'> {}
}

export type Played = MatchRecord | GolfGame;

export type ByHand = 'vqManualHostResult' | 'vqRemoteResultPayload';

/** The host has typed the result in, on this device or on another one. */
export const isEnteredByHand = ({
  vqManualHostResult,
  vqRemoteResultPayload,
}: Pick<Partial<Played>, ByHand>): boolean =>
  Boolean(vqManualHostResult || (vqRemoteResultPayload?.result as JsonRecord | undefined)?.manual);

/** What shared play does itself. It fills these places when it is loaded. */
export const sharedPlay = {
  /** Takes the scorer's word that a result is right; throws when its match is not known here. */
  vq27Confirm: (_record: Played, _golf: boolean): void => {
    throw new Error('Refresh this match before confirming. Your score is saved.');
  },
  /** Gives a match back to the backend; nothing for one that is this device's own. */
  discard: (_night: NightRecord, _record: Played): Promise<boolean> | null => null,
  /** A match as it was offered to the other devices; null for one that never was. */
  asPublished: (_match: MatchRecord): MatchRecord | null => null,
  /** Takes a device's copy of a shared match out of its lists; throws when it must stay. */
  vq108DismissSavedMatch: (_proxy: NightRecord): boolean => false,
  vq108ConfirmDismissMatch: (_proxy: NightRecord): void => {},
  /** Deletes a night everywhere else first; throws when it must stay. */
  deleteNight: async (_night: NightRecord): Promise<void> => {},
  /** What to do once the league takes nothing from this device until it has joined again. */
  connectionEnded: (): string => '',
  /** Another document has taken the place of this one: what a device without a league kept for one goes. */
  forgetUnshared: (): void => {},
  /** Everything has been cleared: a device that is signed out belongs to no league any more. */
  startOver: (): void => {},
  /** Whether results are still to reach a league that this device has left. */
  wouldBeLost: (): boolean => false,
};

export const ALREADY_DECIDED = 'This match has already been decided. Your score is kept as evidence only.';

export const isOver = ({ status }: Played) => status === 'completed' || status === 'complete';

export const receiptOf = (record: Played, golf = false): ResultReceipt | null =>
  neighbour('VqM22Sync')?.resultStatus?.(record.id, golf) ?? null;

/** A shared match that is over, and whose scorer has not yet said that the result is right. */
export const vq27Unconfirmed = (record: Played, golf = false): boolean =>
  isOver(record) &&
  Boolean(record.vqVenueRemote || record.venueCanonicalId) &&
  !record.vqQuickConfirmed &&
  !record.vqOfficialResultId &&
  !receiptOf(record, golf);

/** The host has returned the result, and it is put right on this device. */
export const isReturned = (record: Played, golf = false): boolean =>
  ['rejected', 'correcting'].includes(receiptOf(record, golf)?.approvalState ?? '');

/** A shared result may be reset only before it is confirmed, or when the host has returned it for correction. */
export function vq37ProtectedResult(record: Played, golf = false): boolean {
  const receipt = receiptOf(record, golf);
  if (receipt?.approvalState === 'correcting' || vq27Unconfirmed(record, golf)) return false;
  const sent = receipt?.submissionId || receipt?.approvalState;
  return Boolean(record.vqOfficialResultId || sent || (isOver(record) && record.venueCanonicalId));
}

/** Whether the result of a match that is over has left the device for good; one that only waits to be sent has not. */
export function hasLeftDevice(record: Played, golf = false): boolean {
  if (!isOver(record) || !vq37ProtectedResult(record, golf)) return false;
  const { approvalState } = receiptOf(record, golf) ?? {};
  const answered = approvalState && approvalState !== 'pending_submission';
  return Boolean(record.vqOfficialResultId || record.venueCanonicalId || answered);
}
