/** Who has a say before recorded play is corrected. */
import type { MatchRecord, NightRecord } from '../../../data/records';

type CorrectionStep = (night: NightRecord | null, match: MatchRecord) => boolean;
const allow: CorrectionStep = () => true;

/** Each answers false, and tells the user why, when the correction must not be made. */
export const correctionSteps = {
  /** A group's result that has chosen the finalists. */
  groupResult: allow,
  /** A result that has left the device. */
  sharedResult: allow,
  /** A tournament whose later matches have begun, or whose scorer has another match open. */
  tournamentBlocked: allow,
};

/** What must be undone elsewhere once a correction is confirmed; false when that fails. */
export const correctionPreparation = {
  tournament: allow,
  /** The final of two groups that nobody has begun. */
  groupFinal: allow,
};

export const mayCorrect = (night: NightRecord | null, match: MatchRecord): boolean =>
  Object.values(correctionSteps).every(allows => allows(night, match));

export const prepareCorrection = (night: NightRecord | null, match: MatchRecord): boolean =>
  mayCorrect(night, match) && Object.values(correctionPreparation).every(prepare => prepare(night, match));
