/** The match format of a stage, and whether its Cricket or Mickey gives points. */
import type { JsonRecord } from '../../../core/json';
import type { MatchFormat } from '../../../data/records';
import { hfFormatForMatch } from '../../match-format';

export type ScoringKey = 'scoring' | 'no-score';

/** What was chosen for a stage. Each game reads its own options; what is missing takes its default. */
export interface StageOptions extends JsonRecord {
  matchFormat?: MatchFormat;
  scoringModeKey?: ScoringKey;
}

export const m15dScoringKey = (value: unknown): ScoringKey =>
  value === false || value === 'no-score' || value === '0' ? 'no-score' : 'scoring';

export const m15dLegacyChoiceScoring = (choice: string): ScoringKey =>
  choice === 'cricket:0' || choice === 'mickey:0' ? 'no-score' : 'scoring';

/** The options with format and scoring filled in, from the choice key where they were not given. */
export const m15dReadUiSettings = (_number: number, choice: string, options: StageOptions = {}) => ({
  ...options,
  scoringModeKey: m15dScoringKey(options.scoringModeKey ?? options.scoringMode ?? m15dLegacyChoiceScoring(choice)),
  matchFormat: options.matchFormat ?? hfFormatForMatch({ bestOf: Number(/^\d+:(\d+)$/.exec(choice)?.[1]) }),
});
