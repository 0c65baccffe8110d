/** The scorer of every X01 match: the competitors, the pad, the visit in progress and its actions. */

import { html, type Markup, type MarkupPart, personName } from '../../../core/markup';
import { styleSheet } from '../../../core/styles';
import { nameOf, state } from '../../../data/document';
import type { MatchRecord, NightRecord } from '../../../data/records';
import { inRuleLabel, x01OutLabel } from '../../../domain/games/labels/x01';
import { hfFormatForMatch } from '../../../domain/match-format';
import { activeNight, playedIn } from '../../../domain/open-play';
import { competitorIds, isTeamPlay, t641SideLabel } from '../../../domain/sides/sides';
import { listRow } from '../../../page/kit';
import { familyScreens } from '../../../scorers/family-screens';
import { standsInStrip } from '../../../scorers/frame/roster';
import { m13bSharedScorerShell, type ScorerShellData } from '../../../scorers/frame/shell';
import { v25Tools } from '../../../scorers/frame/tools';
import { registerScorer } from '../../../scorers/registry';
import { x01Engine } from '../engine';
import { x01StatsForMatch } from '../history/stats';
import { m12Actions } from './actions';
import { m12CompetitorRegion } from './cards';
import { type RoundInfo, v25InputPreview, v25RoundInfo } from './keypad';
import { m12RecentVisits } from './ledger';
import { playerTiles, x01RunningLog } from './log';
import { m1X01DartInput, m1X01VisitInput } from './pads';
import { t641DeciderPanel, v25RoundAlert } from './panels';
import { m12CurrentVisit } from './readout';
import css from './screen.css?inline';

// Runs when the module is loaded, so importing the scorer is enough to hand over its styles.
styleSheet('ui656-single-screen-scorer', 'scorer', css);

/**
 * Any other answer from `playedIn` is shown as `CASUAL` by the caller.
 */
const CONTEXTS: Record<string, string> = { league: 'LEAGUE', tournament: 'TOURNAMENT' };

/**
 * `off` and `legs` are the two named cases, and every other mode is worded as sets. The set number
 * falls back to 1 when the engine has none or holds 0.
 */
function formatOf(match: MatchRecord): string {
  const { mode, legsToWin, setsToWin, legsPerSetToWin } = hfFormatForMatch(match);
  if (mode === 'off') return 'SINGLE LEG';
  if (mode === 'legs') return `FIRST TO ${legsToWin} LEGS`;
  return `SET ${x01Engine(match).setNumber || 1} · FIRST TO ${setsToWin} SETS / ${legsPerSetToWin} LEGS`;
}

/** What the header says. */
export function m13bX01ShellData(
  night: NightRecord | null,
  match: MatchRecord,
  { round, limit }: RoundInfo = v25RoundInfo(match),
): ScorerShellData {
  const context = CONTEXTS[playedIn(night, match)] ?? 'CASUAL';
  // The round shown is capped at the limit: round 16 with a limit of 15 reads `ROUND 15 / 15`. A
  // limit of 0 drops the second number and leaves the round uncapped.
  return {
    gameName: `${match.type} X01`,
    contextLabel: isTeamPlay(match) ? `${context} · TEAMS / DOUBLES` : context,
    progressLabel: `ROUND ${limit ? `${Math.min(round, limit)} / ${limit}` : round} · LEG ${x01Engine(match).legNumber || 1}`,
    formatLabel: [
      inRuleLabel(match.inMode),
      x01OutLabel(match.outMode),
      match.inputMode === 'dart' ? 'DART ENTRY' : 'VISIT ENTRY',
      formatOf(match),
    ].join(' · '),
    navLabel: night?.mode === 'casual' ? 'GAME OVERVIEW' : 'NIGHT OVERVIEW',
  };
}

/**
 * In team play the notice appears just in the final round and goes once the Bull is pending,
 * because `bullDecision` then draws the deciding panel. For single players `v25RoundAlert` covers
 * both stages and holds the winner buttons itself. The section is drawn even when it has no
 * notice.
 */
function contextRegion(match: MatchRecord, { pending, final, limit }: RoundInfo): Markup {
  const alert: MarkupPart = isTeamPlay(match)
    ? final &&
      !pending &&
      html`<div class="notice warning round-alert">FINAL TEAM ROUND ${limit}/${limit} · after both Teams complete this round, Bull decides the leg if nobody checks out.</div>`
    : v25RoundAlert(match);
  return html`<section class="m12-context" aria-label="Game context">${alert}</section>`;
}

/** In the place of the pad while the Bull decides. */
const bullDecision = (match: MatchRecord): Markup => html`
  <div class="m12-pending">
    ${
      isTeamPlay(match)
        ? t641DeciderPanel(match)
        : html`
          <div class="notice">
            <strong>Bull tie-break active</strong>
            <p>Normal X01 entry is paused. Use the Bull-decider controls above.</p>
          </div>`
    }
    <div class="notice">
      <strong>Normal X01 scoring is paused.</strong>
      <p>Complete the active Bull-decider workflow before returning to normal scoring.</p>
    </div>
  </div>`;

/**
 * The preview is worked out once and shared, so the readout and the actions judge the same typed
 * text. Entry by dart has no typed score, so it passes `undefined`.
 */
function workbench(match: MatchRecord): Markup {
  const byDart = match.inputMode === 'dart';
  const preview = byDart ? undefined : v25InputPreview(match);
  return html`
    <div class="m12-workbench">
      ${byDart ? m1X01DartInput(match) : m1X01VisitInput(match)}
      ${m12CurrentVisit(match, preview)}
      ${m12Actions(match, preview)}
      ${m12RecentVisits(match)}
    </div>`;
}

/**
 * Sides come first with their legs, then the figures of each player. `match.sides` may be missing,
 * in which case no side tiles are made.
 */
function progressOf(match: MatchRecord): Markup {
  const line = (id: string) => {
    const { darts, scores100, scores140, scores180 } = x01StatsForMatch(match, id);
    return `${darts} darts · ${scores100}×100 · ${scores140}×140 · ${scores180}×180`;
  };
  const sides = (match.sides ?? []).map(side =>
    listRow({
      title: html`${personName(t641SideLabel(side))} · <span>${x01Engine(match).sideLegWins?.[side.id] ?? 0} legs</span>`,
      note: html`<span data-vq-no-translate>${side.playerIds.map(nameOf).join(' · ')}</span>`,
    }),
  );
  return html`
    <section class="match-progress">
      ${isTeamPlay(match) ? [...sides, html`<h3>Human throwing statistics</h3>`] : html`<h3>Match progress</h3>`}
      ${playerTiles(match, line)}
    </section>`;
}

const m12Tools = (match: MatchRecord): Markup => html`
  ${x01RunningLog(match)}
  ${progressOf(match)}
  <button type="button" class="danger" id="reset-match">Reset Match</button>`;

/** What the sheet cannot count for itself: competitors, by the shape of the screen, and digits. */
function layoutOf(match: MatchRecord): Markup {
  // In team play this counts sides, not players. Up to four competitors stand side by side; above
  // that they are split over two rows, so five give ceil(5 / 2) = 3 columns.
  const count = competitorIds(match).length;
  const columns = count > 4 ? Math.ceil(count / 2) : count;
  // Competitors that stand in a strip take one row whatever the width. Otherwise five of them need
  // ceil(5 / 3) = 2 rows on the wide layout and ceil(5 / 2) = 3 on the tall one, which has at most
  // two columns.
  const rowsOf = (across: number) => (standsInStrip(count) ? 1 : Math.ceil(count / across));
  const counts = {
    columns,
    rows: rowsOf(columns),
    'tall-columns': Math.min(2, count),
    'tall-rows': rowsOf(2),
    digits: match.type.length,
  };
  // Each key becomes a custom property of the same name, so the keys must match what the sheet
  // reads. Two competitors playing 501 give `--columns: 2; --rows: 1; --tall-columns: 2;
  // --tall-rows: 1; --digits: 3`.
  const style = Object.entries(counts)
    .map(([name, value]) => `--${name}: ${value}`)
    .join('; ');
  return html`data-modernization="M1.2-unified-x01-owner-refinement" style="${style}"`;
}

/** The classes by which the sheet knows the match and what the options hide. */
function classesOf(match: MatchRecord): string {
  // The guide and the shortcuts are hidden by an explicit `false` alone, so a setting that was
  // never stored leaves them visible. Any average other than `ppd` counts as `ppr`.
  const { ui653CheckoutGuide, ui653Shortcuts, ui653Average } = state.settings;
  return [
    'v25-x01 m1-x01-shell vq45-x01',
    match.inputMode === 'dart' ? 'vq45-dart' : 'vq45-visit',
    isTeamPlay(match) && 'm12-team-x01',
    ui653CheckoutGuide === false && 'hide-checkout',
    ui653Shortcuts === false && 'hide-shortcuts',
    ui653Average === 'ppd' ? 'average-ppd' : 'average-ppr',
  ]
    .filter(Boolean)
    .join(' ');
}

/**
 * The round is read once and passed to the header, the notice and the body, so they cannot
 * disagree about whether the Bull is pending. While it is, the whole workbench gives way,
 * including the actions and the recent visits.
 */
export function m12RenderUnifiedX01(night: NightRecord | null, match: MatchRecord): Markup {
  const round = v25RoundInfo(match);
  return m13bSharedScorerShell({
    classes: classesOf(match),
    competitors: competitorIds(match).length,
    attrs: layoutOf(match),
    // The row of buttons has room for one word, and a casual game needs no way to its overview.
    data: { ...m13bX01ShellData(night, match, round), navLabel: night?.mode === 'casual' ? '' : 'NIGHT' },
    body: html`
      ${m12CompetitorRegion(match)}
      ${contextRegion(match, round)}
      ${round.pending ? bullDecision(match) : workbench(match)}`,
    tools: v25Tools(m12Tools(match)),
    bodyOwner: 'm12RenderUnifiedX01',
  });
}

// Runs on loading, like the registration below. Both lead to the same drawing function, so a
// change to it reaches each of them.
familyScreens.x01 = { scorer: m12RenderUnifiedX01, log: x01RunningLog };

registerScorer('x01', {
  owner: 'M1.2 unified X01 body',
  // The night may be left out, and so may the whole second argument. The active night is then
  // used, or null if there is none, which the header accepts. The result is turned into a plain
  // string.
  render: (record, { night } = {}) =>
    String(m12RenderUnifiedX01(night ?? activeNight() ?? null, record as MatchRecord)),
  corrections: 'Vq.Corrections',
  format: 'Vq.MatchFormat',
});
