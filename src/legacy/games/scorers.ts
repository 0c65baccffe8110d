/** What a harness or the console finds of the scorers on `window`. */
import type { JsonRecord } from '../../core/json';
import { ops } from '../../core/operations';
import { STATE_VERSION } from '../../core/root';
import type { NightRecord } from '../../data/records';
import { newEngine } from '../../domain/match/families';
import { makeMatch } from '../../domain/match/record';
import {
  m13bCricketShellData,
  m13bMickeyShellData,
  m13eRandomCricketShellData,
} from '../../games/cricket/screens/header';
import { m13bX01ShellData } from '../../games/x01/screens/screen';
import { m13bSharedScorerHeader, m13bSharedScorerShell } from '../../scorers/frame/shell';
import { a63ApplyResolvedAccent } from '../../shell/accent';
import { applyScrollAuthority, refreshViewport } from '../../shell/screen-marks';
import { answeringText } from '../window';

const record = { stateVersion: STATE_VERSION };

/** The window sizes that the scorers are laid out for. */
const VIEWPORTS = [
  [844, 390],
  [915, 412],
  [1024, 768],
  [1100, 800],
  [1280, 800],
  [768, 1024],
  [800, 1100],
  [800, 1280],
] as const;

interface Sample {
  type: string;
  rules?: JsonRecord;
  typed?: string;
}
const challenge = (type: string, category: string): Sample => ({
  type,
  rules: { challengeGame: type, challengeCategory: category, bullGoal: 10, maxRounds: 20 },
});
const SAMPLES: Record<string, Sample> = {
  x01: { type: '501', typed: '60' },
  'x01-1001': { type: '1001' },
  cricket: { type: 'cricket', rules: { cricketVariant: 'standard' } },
  mickey: { type: 'mickey' },
  party: challenge('party-shanghai', 'party'),
};

/** The scorer of a match between two strangers; no record is kept of it. */
export function fixtureHTML(kind = 'x01'): string {
  const { type, rules, typed } = SAMPLES[kind] ?? challenge('practice-bulls', 'practice');
  const match = makeMatch('ui656-player-a', 'ui656-player-b', 1, type, true, 1, 1, 'double', rules);
  match.status = 'in-progress';
  match.engine = newEngine(match);
  if (typed) match.engine.input = typed;
  return ops.renderMatchScorer({ mode: 'casual' } as NightRecord, match);
}

/** A scorer is drawn whole; what is left is to tell the page that it is there. */
export function markScorer(): void {
  applyScrollAuthority();
  refreshViewport();
}

/** Puts a scorer into the page, where it stays until the next draw. */
export function placeScorer(markup: string): boolean {
  const main = document.getElementById('main');
  if (!main) return false;
  main.innerHTML = markup;
  markScorer();
  // The document has no open match that would give the page this mark.
  document.body.classList.add('scoring-mode');
  a63ApplyResolvedAccent();
  return true;
}

export const scorerNames = {
  VqM13BSharedScorerShell: answeringText({
    ...record,
    milestone: 'M1.3B-SHELL-shared-scorer-shell',
    shell: m13bSharedScorerShell,
    header: m13bSharedScorerHeader,
    x01Data: m13bX01ShellData,
    mickeyData: m13bMickeyShellData,
    cricketData: m13bCricketShellData,
    randomCricketData: m13eRandomCricketShellData,
  }),
  VqFitScreen: { version: 'V6.5.45', update: markScorer },
  VqSingleScreenScorer: {
    ...record,
    milestone: 'V6.5.3 SINGLE-SCREEN SCORER HOTFIX',
    viewports: Object.freeze(VIEWPORTS),
    styleId: 'ui656-single-screen-scorer',
    fixtureHTML,
    installFixture: (kind?: string) => placeScorer(fixtureHTML(kind)),
    // The bands of Mickey Mouse are drawn with their list and one button from the start.
    compactMickey: () => {},
    refreshViewport,
  },
};
