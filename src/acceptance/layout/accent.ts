/** Which colours the drawn page takes from the accent. */

import { $$ } from '../../core/dom';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { AccentOverride } from '../../data/records';
import { A63_ACCENT_IDS, a63Preset, DEFAULT_ACCENT } from '../../domain/accent/accent';
import { a63HexRgb } from '../../domain/accent/colors';
import { a63ApplyResolvedAccent, a63SetGlobalPreset } from '../../shell/accent';
import { showScorer, startGame } from '../fixtures/games';
import { find, has, inSight } from '../fixtures/hands';
import { m15dLeagueFixture, TEST_LEAGUE_ID, useLeagueFixture } from '../fixtures/league';
import { withoutDrawing } from '../fixtures/records';
import { testTournament } from '../fixtures/tournament';
import type { Check } from '../runner';
import { styleOf } from './measures';

/** Its colours, where a change of them comes to rest. */
function paintOf(element: Element): string[] {
  // Computed style gives the value of the moment, so a colour still in transition would be read as
  // one between old and new. Cancelling makes the end value show.
  for (const change of element.getAnimations()) change.cancel();
  const { color, backgroundColor, borderTopColor } = styleOf(element);
  return [color, backgroundColor, borderTopColor];
}

/**
 * Computed colours come back in the form rgb(r, g, b), so the hex is put in the same form: #FF626B
 * becomes rgb(255, 98, 107). A match in text, background or top border is enough.
 */
const isPainted = (element: Element, hex: string) => paintOf(element).includes(`rgb(${a63HexRgb(hex)!.join(', ')})`);

const TWO_ACCENTS = ['purple', 'orange'];

/**
 * Applies the presets in turn and gathers the different paints, so the size of the set is the
 * answer: 2 for two presets means the element follows, 1 that it does not. The last preset stays
 * on the page afterwards.
 */
function paintsUnder(presets: readonly string[], selector: string): Set<string> {
  return new Set(presets.map(id => a63ApplyResolvedAccent(a63Preset(id)) && paintOf(inSight(selector)).join()));
}

export const followsAccent = (selector: string, presets: readonly string[] = TWO_ACCENTS): boolean =>
  paintsUnder(presets, selector).size === presets.length;

/**
 * The colour itself is compared once, under the last preset applied; the set's size of 1 extends
 * that to the others.
 */
export const keepsColour = (selector: string, hex: string, presets: readonly string[] = TWO_ACCENTS): boolean =>
  paintsUnder(presets, selector).size === 1 && isPainted(find(selector), hex);

export const ignoresAccent = (selector: string): boolean => paintsUnder(TWO_ACCENTS, selector).size === 1;

const ACTIVE_CARD = ':is(.m1-player-card, .m13-competitor).active';
const ENTER = '[data-v25-submit]';

/** The drawn scorer wears the preset, for the reason given, and nothing of the usual accent. */
function scorerWears(presetId: string, context: string): boolean {
  // The callers may have started their match without drawing, so the page is brought up to date
  // before its colours are read.
  ops.renderApp();
  const { base } = a63Preset(presetId);
  // This and the search for the usual accent must come before followsAccent, which repaints the
  // page in purple and orange.
  const worn = document.documentElement.dataset.accentContext === context && isPainted(find(ACTIVE_CARD), base);
  const usual = a63Preset(DEFAULT_ACCENT).base;
  // A preset equal to DEFAULT_ACCENT does not suit this test, since a button rightly painted in it
  // would count as a leftover.
  const controls = $$('.v25-scorer button').filter(control => isPainted(control, usual));
  // Not every scorer has an enter key, so it is tested where it is present.
  return worn && !controls.length && followsAccent(ACTIVE_CARD) && (!has(ENTER) || followsAccent(ENTER));
}

export const wearsGlobal =
  (presetId: string, choice = 'x01-501', who?: string): Check =>
  () => {
    a63SetGlobalPreset(presetId);
    startGame(choice, who);
    return scorerWears(presetId, 'global');
  };

export const scorerFollowsAccent = wearsGlobal('orange');

export const presetOverride = (presetId: string): AccentOverride => ({ kind: 'preset', presetId });

function useLeagueWith(presetId: string): void {
  useLeagueFixture();
  // The override goes on after the fixture is in place, as it is the fixture's league that must
  // carry it.
  state.leagues[0]!.accentOverride = presetOverride(presetId);
}

export const wearsLeague =
  (presetId: string): Check =>
  () => {
    useLeagueWith(presetId);
    withoutDrawing(() => m15dLeagueFixture('501:1'));
    return scorerWears(presetId, 'league');
  };

export const wearsTournament =
  (ofLeague: string, own?: string): Check =>
  () => {
    useLeagueWith(ofLeague);
    const { tournament, open } = testTournament();
    // Without an accent of its own the tournament takes the league's, yet the context stays
    // "tournament". With purple for the league and orange as its own, orange is expected.
    Object.assign(tournament, { leagueId: TEST_LEAGUE_ID, accentOverride: own ? presetOverride(own) : null });
    open();
    return scorerWears(own ?? ofLeague, 'tournament');
  };

/** BUST can be tapped from 180 down. The Delete key is neutral. */
export function bustKeepsDanger(): boolean {
  // A custom score of 101 is below 180, so BUST is enabled and the :enabled selector finds it.
  showScorer('x01-custom', 'A1 C1', { customScore: 101 });
  return keepsColour('[data-hf-bust]:enabled', '#FF626B', A63_ACCENT_IDS) && ignoresAccent('[data-v25-back]');
}
