/** The rules of the open game, as its players agreed on them. */
import { onClick } from '../../core/controls';
import { html } from '../../core/markup';
import type { MatchRecord } from '../../data/records';
import { gameRuleText } from '../../domain/games/labels/rule-texts';
import { inRuleLabel, x01OutLabel } from '../../domain/games/labels/x01';
import { vqFinishAllEnabled } from '../../domain/match/result/placements';
import { ui653ActiveMatch } from '../../domain/open-play';
import { isX01 } from '../../domain/sides/sides';
import { type Game, ui653IsGolf } from '../../domain/sides/thrower';
import { modal } from '../../page/dialog';

const GOLF = 'Complete the configured course together. Lowest total wins; tied leaders continue to the saved playoff.';
const HALF_IT = [
  'Bowtie: one Bull and two opposite numbers, in any order. Singles, doubles and trebles count.',
  'BWB / WBW: hit the named single colours in order.',
  'Pie Wedge: three neighbouring numbers, one dart each, in any order. Singles, doubles and trebles count.',
  'Double Bull counts as a double.',
].join('\n');
const FINISH_ALL =
  'Finish All is on: finished players stop scoring. Everyone continues to finish, with places recorded in finishing order.';

/**
 * The two kinds read an unset scoringMode differently. Cricket counts as scoring unless the value
 * is exactly false, so an unset mode without a variant gives "cricket-standard", while false gives
 * "cricket-no-score" whatever the variant. For "mickey" an unset mode gives "mickey-0".
 */
function ruleIdOf({ type, scoringMode, cricketVariant, challengeGame }: MatchRecord): string {
  if (type === 'cricket') return scoringMode === false ? 'cricket-no-score' : `cricket-${cricketVariant || 'standard'}`;
  if (type === 'mickey') return scoringMode ? 'mickey-1' : 'mickey-0';
  // A challenge game goes by its own id, and the type stands in only where that id is null or
  // undefined.
  return challengeGame ?? type;
}

/**
 * Golf has to leave first, because the fields read further down belong to match records. The list
 * holds false for a paragraph that does not apply; the filter drops those, so no blank gaps are
 * joined in. A 501 with Finish All on gives three paragraphs: the text for "x01-501", the in and
 * out line, and FINISH_ALL.
 */
function ui653Rules(game: Game): string {
  if (ui653IsGolf(game)) return GOLF;
  const x01 = isX01(game);
  return [
    gameRuleText(x01 ? `x01-${game.type}` : ruleIdOf(game)),
    x01 && `${game.type} · ${inRuleLabel(game.inMode)} · ${x01OutLabel(game.outMode)}.`,
    game.challengeGame === 'party-half-it' && HALF_IT,
    vqFinishAllEnabled(game) && FINISH_ALL,
  ]
    .filter(Boolean)
    .join('\n\n');
}

onClick('data-vq-game-rules', () => {
  const game = ui653ActiveMatch();
  if (!game) return;
  modal(html`
    <h2>RULES</h2>
    <p class="rules-text">${ui653Rules(game)}</p>
    <div class="button-row"><button type="button" class="primary" data-close-modal>BACK TO OPTIONS</button></div>`);
});
