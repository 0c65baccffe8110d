/** The games of a league stage, which go by choice keys of their own. */
import { flag, html, type Markup } from '../../core/markup';
import { type GameChoice, gameCatalog } from './catalogue';

/**
 * This shorter list leaves out 'cricket:0' and 'mickey:0', which `EVERY_CHOICE` has and
 * `isStageChoice` therefore accepts.
 */
const CRICKET: readonly GameChoice[] = [
  ['cricket:1', 'Standard Cricket'],
  ['mickey:1', 'Mickey Mouse'],
  ['cricket:random', 'Random Cricket'],
  ['cricket:tactics', 'Tactics'],
  ['cricket:cutthroat', 'Cut-Throat'],
];

/**
 * Key and label are both the bare score; `EVERY_CHOICE` adds the number of legs to make keys such
 * as '501:3'.
 */
const X01: readonly GameChoice[] = ['301', '501', '701', '1001'].map(score => [score, score]);

export function stageGameCatalog(familyId: string): readonly GameChoice[] {
  if (familyId === 'x01') return X01;
  if (familyId === 'cricket') return CRICKET;
  return gameCatalog(familyId).map(([id, label]) => [id === 'party-golf' ? 'golf' : id, label]);
}

/**
 * Keys that the general replacement would get wrong: 'cricket:1' would turn into 'cricket-1',
 * which is no game id.
 */
const GAME_IDS = new Map([
  ['cricket:1', 'cricket-standard'],
  ['cricket:0', 'cricket-no-score'],
  ['golf', 'party-golf'],
]);

/** The game id of a choice key; a game id stays itself. */
export function stageDisplayKey(key: string): string {
  // Takes the score with or without legs, so '501' and '501:3' both lead to 'x01-501'.
  const score = /^(\d+)(:\d+)?$/.exec(key)?.[1];
  // The map has to come first. After it, 'mickey:0' becomes 'mickey-0', and an id like
  // 'practice-170' matches no pattern and comes back unchanged.
  return GAME_IDS.get(key) ?? (score ? `x01-${score}` : key.replace(/^(cricket|mickey):/, '$1-'));
}

const BEST_OF = [1, 3, 5, 7, 9];
const titled = (family: string, games: readonly GameChoice[]) =>
  games.map(([key, label]): GameChoice => [key, `${family} · ${label}${key === 'golf' ? ' · 18 holes' : ''}`]);

/**
 * Built once, when the module loads, so later changes to the catalogue do not show up here. The
 * four scores and five lengths make the first 20 entries.
 */
const EVERY_CHOICE: readonly GameChoice[] = [
  ...X01.flatMap(([score]) =>
    BEST_OF.map((legs): GameChoice => [`${score}:${legs}`, `${score} X01 · Best of ${legs}`]),
  ),
  ['cricket:1', 'Standard Cricket'],
  ['cricket:0', 'No Score Cricket'],
  ['cricket:tactics', 'Tactics Cricket'],
  ['cricket:random', 'Random Cricket'],
  ['cricket:cutthroat', 'Cut-Throat Cricket'],
  ['mickey:1', 'Mickey Mouse · Scoring'],
  ['mickey:0', 'Mickey Mouse · No Scoring'],
  ...titled('Party', stageGameCatalog('party')),
  ...titled('Practice', stageGameCatalog('practice')),
];

/**
 * Compares whole keys: '501:3' is a choice, while '501:2' is not, because `BEST_OF` has only odd
 * numbers.
 */
export const isStageChoice = (key: string): boolean => EVERY_CHOICE.some(([offered]) => offered === key);

/** The options of a list that offers every game of a stage. */
export const stageGameOptions = (selected = '301:3'): Markup =>
  html`${EVERY_CHOICE.map(([key, label]) => html`<option value="${key}"${flag('selected', key === selected)}>${label}</option>`)}`;
