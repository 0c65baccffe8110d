/** The games of a league stage, which go by choice keys of their own. */
import { type GameChoice, gameCatalog } from './catalogue';

const CRICKET: readonly GameChoice[] = [
  ['cricket:1', 'Standard Cricket'],
  ['mickey:1', 'Mickey Mouse'],
  ['cricket:random', 'Random Cricket'],
  ['cricket:tactics', 'Tactics'],
  ['cricket:cutthroat', 'Cut-Throat'],
];

const X01: readonly GameChoice[] = ['301', '501', '701', '1001'].map(score => [score, score]);

export function stageGameCatalog(familyId: string): readonly GameChoice[] {
  if (familyId === 'x01') return X01;
  if (familyId === 'cricket') return CRICKET;
  return gameCatalog(familyId).map(([id, label]) => [id === 'party-golf' ? 'golf' : id, label]);
}

const GAME_IDS = new Map([
  ['cricket:1', 'cricket-standard'],
  ['cricket:0', 'cricket-no-score'],
  ['golf', 'party-golf'],
]);

/** The game id of a choice key; a game id stays itself. */
export function stageDisplayKey(key: string): string {
  const score = /^(\d+)(:\d+)?$/.exec(key)?.[1];
  return GAME_IDS.get(key) ?? (score ? `x01-${score}` : key.replace(/^(cricket|mickey):/, '$1-'));
}
