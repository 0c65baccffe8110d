/** What a harness or the console finds of the Cricket and Mickey scorers on `window`. */
import { STATE_VERSION } from '../../core/root';
import type { Id, MatchRecord } from '../../data/records';
import { hfFormatForMatch } from '../../domain/match-format';
import { targetEngine } from '../../games/cricket/engine';
import { m13gRebuildCutthroatFromEvents } from '../../games/cricket/replay';
import { m13dTargetBoard, m13dTargetRow } from '../../games/cricket/screens/board/board';
import { m13fTacticsHitButtons } from '../../games/cricket/screens/board/hits';
import { dartEditModal } from '../../games/cricket/screens/dialogs';
import * as header from '../../games/cricket/screens/header';
import { m13dHistory } from '../../games/cricket/screens/log';
import * as scorer from '../../games/cricket/screens/scorer';
import * as screen from '../../games/cricket/screens/screen';
import * as specs from '../../games/cricket/screens/specs';
import * as variants from '../../games/cricket/screens/variants';
import { x01Engine } from '../../games/x01/engine';
import { m12Actions } from '../../games/x01/screens/actions';
import { m12CheckoutCard, m12CompetitorRegion } from '../../games/x01/screens/cards';
import { visitEditModal } from '../../games/x01/screens/dialogs';
import { m12RecentVisits } from '../../games/x01/screens/ledger';
import { m12CurrentVisit } from '../../games/x01/screens/readout';
import { m12RenderUnifiedX01 } from '../../games/x01/screens/screen';
import { m13cRequestPreviousTurn, undoDart } from '../../scorers/corrections/previous-player';
import { m13bSharedScorerShell } from '../../scorers/frame/shell';
import { answeringText } from '../window';

/**
 * A function and not a constant, because each record carries its own milestone beside the common
 * version. Its result is spread first in each record, so a member of the same name written after
 * it would win.
 */
const record = (milestone: string) => ({ milestone, stateVersion: STATE_VERSION });

/** Shows the question before a recorded visit or dart is changed. */
function m13cUpgradeHistoricalModal(kind: 'x01' | 'target', match: MatchRecord, itemId: Id): void {
  // For another kind the result is false and the X01 engine is not asked for at all; for an id
  // that no visit has it is undefined. Both count as nothing found in the choice below.
  const visit = kind === 'x01' && x01Engine(match).visits.find(({ id }) => id === itemId);
  // The same pattern for target games, where the item is a single dart event and not a whole
  // visit. Since kind has one value, at most one of the two lookups can succeed.
  const dart = kind === 'target' && targetEngine(match).events.find(({ id }) => id === itemId);
  // When neither lookup found anything, for instance because the item is no longer in the engine's
  // list, the call ends without a dialog and without an error.
  if (visit) visitEditModal(match, visit);
  else if (dart) dartEditModal(match, dart);
}

/** The operations in a spec answer with text too. */
const textSpec =
  (specOf: specs.SpecOf) =>
  (...args: Parameters<specs.SpecOf>) =>
    answeringText(specOf(...args));

/**
 * One reference serves four records, under the names sharedRenderer, sharedTarget and targetBody.
 * A harness can compare them by identity before they are wrapped only through this constant, so a
 * new renderer belongs here and not in a single record.
 */
const sharedRenderer = scorer.m13dRenderSharedTargetScorer;
const formatSupport = header.m13hFormatSupport;
/**
 * The keys become published member names where the first two records spread this object, so
 * renaming one changes both. The components of the family lock list the same four functions
 * separately, because they call two of them board and row.
 */
const regions = {
  targetRow: m13dTargetRow,
  targetBoard: m13dTargetBoard,
  currentTurn: scorer.m13dCurrentTurn,
  history: m13dHistory,
};
/**
 * The adapter for standard Cricket is left out on purpose of this group's use: the two records
 * that spread it need different names for that one, cricketAdapter in the first and
 * standardAdapter in the second.
 */
const adapters = {
  mickeyAdapter: screen.m13aRenderMickey,
  randomAdapter: screen.m13eRenderRandomCricket,
  tacticsAdapter: screen.m13fRenderTactics,
  cutthroatAdapter: screen.m13gRenderCutthroat,
};

/**
 * All seven records go through answeringText in one call when the module loads. A spec does not
 * exist yet at that time, as it is made only when its function is called, which is why textSpec
 * passes each spec through answeringText later. The functions named here are bound at load and not
 * looked up in ops, so replacing an operation on the host adapter does not exchange the members
 * themselves.
 */
export const targetScorerNames = answeringText({
  VqM13ATargetScorer: {
    ...record('M1.3A-mickey-reference-target-scorer'),
    renderer: screen.m13aRenderMickey,
    sharedRenderer,
    ...regions,
  },
  VqM13DTargetScorer: {
    ...record('M1.3C-4-cut-throat-M1.3D-target-family-format-lock'),
    sharedRenderer,
    cricketAdapter: screen.m13dRenderStandardCricket,
    ...adapters,
    ...regions,
    isStandardCricket: variants.m13dIsStandardCricket,
    isRandomCricket: variants.m13eIsRandomCricket,
    isTactics: variants.m13fIsTacticsCricket,
    isCutthroat: variants.m13gIsCutthroatCricket,
    formatSupport,
  },
  VqM13ERandomCricket: {
    ...record('M1.3C-2-random-cricket-migration'),
    adapter: screen.m13eRenderRandomCricket,
    spec: textSpec(specs.m13eRandomCricketSpec),
    shellData: header.m13eRandomCricketShellData,
  },
  VqM13FTactics: {
    ...record('M1.3C-3-tactics-migration'),
    adapter: screen.m13fRenderTactics,
    spec: textSpec(specs.m13fTacticsSpec),
    shellData: header.m13fTacticsShellData,
    controls: m13fTacticsHitButtons,
    isTactics: variants.m13fIsTacticsCricket,
  },
  VqM13GCutthroat: {
    ...record('M1.3C-4-cut-throat-migration'),
    adapter: screen.m13gRenderCutthroat,
    spec: textSpec(specs.m13gCutthroatSpec),
    shellData: header.m13gCutthroatShellData,
    isCutthroat: variants.m13gIsCutthroatCricket,
    rebuild: m13gRebuildCutthroatFromEvents,
  },
  VqM13DFormatLock: {
    ...record('M1.3D-target-family-format-context-lock'),
    format: hfFormatForMatch,
    formatSupport,
    formatMeta: header.m13hTargetFormatMeta,
    sharedTarget: sharedRenderer,
    sharedShell: m13bSharedScorerShell,
  },
  VqM13EScorerFamilyLock: {
    ...record('M1.3E-final-scorer-family-architecture-lock'),
    sharedShell: m13bSharedScorerShell,
    x01Body: m12RenderUnifiedX01,
    targetBody: sharedRenderer,
    standardAdapter: screen.m13dRenderStandardCricket,
    noScoreConfig: variants.m13dIsStandardCricket,
    ...adapters,
    x01Components: {
      competitors: m12CompetitorRegion,
      currentVisit: m12CurrentVisit,
      history: m12RecentVisits,
      actions: m12Actions,
      checkout: m12CheckoutCard,
    },
    targetComponents: {
      competitors: scorer.m13dCompetitorCards,
      currentTurn: scorer.m13dCurrentTurn,
      board: m13dTargetBoard,
      row: m13dTargetRow,
      actions: scorer.m13dActions,
      history: m13dHistory,
    },
    correction: {
      previous: m13cRequestPreviousTurn,
      historical: m13cUpgradeHistoricalModal,
      undoX01: undoDart,
      undoTarget: undoDart,
    },
    formatSupport,
  },
});
