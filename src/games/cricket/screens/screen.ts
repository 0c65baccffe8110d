/** Which screen draws a match of the family. */
import { trusted } from '../../../core/markup';
import type { MatchRecord, NightRecord } from '../../../data/records';
import { activeNight } from '../../../domain/open-play';
import { resultParts } from '../../../match-end/body';
import { familyScreens } from '../../../scorers/family-screens';
import { registerScorer } from '../../../scorers/registry';
import { TARGET_VARIANTS } from '../family';
import { classicCricket } from './classic';
import { targetRunningLog } from './log';
import { completedTargetBody, targetScore } from './result';
import { m13dRenderSharedTargetScorer } from './scorer';
import {
  m13dMickeySpec,
  m13dStandardCricketSpec,
  m13eRandomCricketSpec,
  m13fTacticsSpec,
  m13gCutthroatSpec,
  type SpecOf,
} from './specs';
import {
  isMickeyInPlay,
  m13dIsStandardCricket,
  m13eIsRandomCricket,
  m13fIsTacticsCricket,
  m13gIsCutthroatCricket,
} from './variants';

/** Answers empty text for a match that is not its own. */
type Renderer = (night: NightRecord | null, match: MatchRecord) => string;

/**
 * Pairs a test with the maker of a spec. The spec is built only after the match has passed the
 * test, because building it reads the targets of the match.
 */
const renderer =
  (takes: (match: MatchRecord) => boolean, specOf: SpecOf): Renderer =>
  (night, match) =>
    takes(match) ? m13dRenderSharedTargetScorer(night, match, specOf(night, match)) : '';

export const m13aRenderMickey = renderer(isMickeyInPlay, m13dMickeySpec);
export const m13dRenderStandardCricket = renderer(m13dIsStandardCricket, m13dStandardCricketSpec);
export const m13eRenderRandomCricket = renderer(m13eIsRandomCricket, m13eRandomCricketSpec);
export const m13fRenderTactics = renderer(m13fIsTacticsCricket, m13fTacticsSpec);
export const m13gRenderCutthroat = renderer(m13gIsCutthroatCricket, m13gCutthroatSpec);

/**
 * The order of the four does not decide anything: a match has one variant and no variant is listed
 * by two tests, so at most one renderer answers with text.
 */
const sharedCricket: Renderer = (night, match) =>
  m13dRenderStandardCricket(night, match) ||
  m13eRenderRandomCricket(night, match) ||
  m13fRenderTactics(night, match) ||
  m13gRenderCutthroat(night, match);

export const renderMickey = m13aRenderMickey;
/**
 * Adds the classic screen as the last resort, which sharedCricket leaves out so that its empty
 * answer can still mean a refusal.
 */
const renderCricket: Renderer = (night, match) => sharedCricket(night, match) || String(classicCricket(night, match));

registerScorer('target', {
  owner: 'M1.3E shared Target body',
  // Uses the night it is given, then the active one, then null. There is no classic fallback here:
  // a match that neither renderer takes gives empty text.
  render(record, { night } = {}) {
    const [holder, match] = [night ?? activeNight() ?? null, record as MatchRecord];
    return renderMickey(holder, match) || sharedCricket(holder, match);
  },
  variants: TARGET_VARIANTS,
  corrections: 'Vq.Corrections',
  format: 'Vq.MatchFormat',
});

// The renderers return strings while the family table wants Markup, hence the wrapping.
familyScreens['standard-cricket'] = {
  scorer: (night, match) => trusted(renderCricket(night, match)),
  log: targetRunningLog,
};
// Mickey has no classic fallback of its own, so a match without an engine leaves this scorer
// empty.
familyScreens.mickey = { scorer: (night, match) => trusted(renderMickey(night, match)), log: targetRunningLog };

// Both families end on the same board and score. The const assertion keeps the two names as
// literal types, so they fit as keys of resultParts.
for (const family of ['standard-cricket', 'mickey'] as const) {
  resultParts[family] = { body: completedTargetBody, score: targetScore };
}
