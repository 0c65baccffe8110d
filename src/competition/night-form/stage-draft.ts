/**
 * What has been entered for one stage, on the form of a new night or in the stage editor. The game is kept without its
 * length and its scoring: those stand once, in the match settings, so that every control that names them agrees.
 */
import type { MatchFormat, PlayerId } from '../../data/records';
import type { GameFamilyId } from '../../domain/games/families';
import { bestOfFormat, hfFormat, hfFormatForMatch } from '../../domain/match-format';
import { m15dLegacyChoiceScoring, m15dScoringKey, type ScoringKey } from '../../domain/nights/stages/settings';

export type Entry = string | boolean;

export interface StageDraft {
  /** The key of a game's tile. */
  game: string;
  format: MatchFormat;
  scoring: ScoringKey;
  /** By the name of their control; an untouched one is missing. */
  entries: Record<string, Entry>;
  /** In throwing order. */
  players: PlayerId[];
}

export function stageCategory(key: string): GameFamilyId {
  if (key.startsWith('practice-')) return 'practice';
  if (/^\d+(:\d+)?$/.test(key)) return 'x01';
  return /^(cricket|mickey):/.test(key) ? 'cricket' : 'party';
}

const namesScoring = (key: string) => /^(cricket|mickey):[01]$/.test(key);

function chooseBestOf(draft: StageDraft, bestOf: unknown): void {
  const { mode, legsToWin } = hfFormatForMatch({ bestOf: Number(bestOf) });
  draft.format = { ...draft.format, mode, legsToWin };
}

/** A key that names a length or a scoring sets that too. */
export function chooseGame(draft: StageDraft, key: string): void {
  const [type = '', form] = key.split(':');
  const isX01 = stageCategory(key) === 'x01';
  // How to finish is asked for Random Checkout alone. It would hold unseen in the other drills.
  if (key !== draft.game) delete draft.entries['practice-out'];
  draft.game = isX01 ? type : namesScoring(key) ? `${type}:1` : key;
  if (isX01 && form) chooseBestOf(draft, form);
  if (namesScoring(key)) draft.scoring = m15dLegacyChoiceScoring(key);
}

export function newStageDraft(key: string): StageDraft {
  const draft: StageDraft = { game: key, format: hfFormat(null), scoring: 'scoring', entries: {}, players: [] };
  chooseGame(draft, key);
  return draft;
}

/** Empty for sets, which no best-of stands for. */
export const bestOfText = ({ format }: StageDraft): string => (format.mode === 'sets' ? '' : `${bestOfFormat(format)}`);

export function choiceKeyOf(draft: StageDraft): string {
  const { game, scoring } = draft;
  if (namesScoring(game)) return scoring === 'no-score' ? game.replace(':1', ':0') : game;
  return stageCategory(game) === 'x01' && bestOfText(draft) ? `${game}:${bestOfText(draft)}` : game;
}

type Setter = (draft: StageDraft, value: Entry) => void;

const setScoring: Setter = (draft, value) => {
  draft.scoring = m15dScoringKey(value);
};
const setFormat =
  (part: keyof MatchFormat): Setter =>
  (draft, value) => {
    draft.format = hfFormat({ ...draft.format, [part]: value });
  };

/** The controls that choose the game or its match settings. */
const SETTERS: Record<string, Setter> = {
  game: (draft, key) => chooseGame(draft, String(key)),
  bestof: chooseBestOf,
  'cricket-score-mode': setScoring,
  mickey: setScoring,
  'm15d-scoring': setScoring,
  'm15d-format-mode': setFormat('mode'),
  'm15d-legs-to-win': setFormat('legsToWin'),
  'm15d-sets-to-win': setFormat('setsToWin'),
  'm15d-legs-per-set': setFormat('legsPerSetToWin'),
};

/** Whether other controls show what this one holds. */
export const isSetting = (name: string): boolean => Object.hasOwn(SETTERS, name);

export function enter(draft: StageDraft, name: string, value: Entry): void {
  if (isSetting(name)) SETTERS[name]!(draft, value);
  else draft.entries[name] = value;
}

/** Whoever is ticked throws after those who were ticked before. */
export function tickPlayer(draft: StageDraft, playerId: PlayerId, ticked: boolean): void {
  draft.players = [...draft.players.filter(id => id !== playerId), ...(ticked ? [playerId] : [])];
}
