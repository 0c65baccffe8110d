/** What a stage of a staged event can be, and what can be played in it. */
import { clone, type JsonRecord } from '../../core/json';
import type { StagePlan } from '../../data/records';
import { stageConfig } from '../nights/stages/config';
import type { DraftEventStage } from './records';

/**
 * Holds the tables of stage types, templates, games and finishes, and turns a stored choice into a
 * label or into the rules of a match. A game choice is a single string: when it begins with a
 * number, as 501:3 does, it is read as start score and best-of, and otherwise it is looked up
 * whole in GAME_CHOICES. Draft stages take their defaults from these tables, either one at a time
 * or through a template.
 */
export const STAGE_TYPES = new Map([
  ['groups', { label: 'Group Stage', game: '501:3' }],
  ['round-robin', { label: 'Round Robin', game: '501:3' }],
  ['knockout', { label: 'Knockout', game: '501:3' }],
  ['quarter-final', { label: 'Quarter-finals', game: '501:5' }],
  ['semi-final', { label: 'Semi-finals', game: '501:7' }],
  ['final', { label: 'Final', game: '501:9' }],
]);

export const v50StageDefaultName = (type: string): string => STAGE_TYPES.get(type)?.label ?? 'Stage';
export const v50StageDefaultGame = (type: string): string => STAGE_TYPES.get(type)?.game ?? '501:3';

/**
 * A name of nothing but spaces trims to an empty string, so it falls back to the label of the type
 * as a missing name does.
 */
export const stageName = ({ name, type }: DraftEventStage): string => name?.trim() || v50StageDefaultName(type);

export const v50NewDraftStage = (type = 'knockout', index = 0): DraftEventStage => ({
  number: index + 1,
  name: v50StageDefaultName(type),
  type,
  gameChoice: v50StageDefaultGame(type),
  outMode: 'double',
  groupCount: 2,
  advancePerGroup: 2,
  advanceCount: 2,
});

export const TEMPLATES = new Map<string, { label: string; stages: Partial<DraftEventStage>[] }>([
  ['knockout', { label: 'Straight Knockout', stages: [{ type: 'knockout' }] }],
  [
    'groupsFinals',
    {
      label: 'Groups → QF → SF → Final',
      stages: [{ type: 'groups', groupCount: 4 }, { type: 'quarter-final' }, { type: 'semi-final' }, { type: 'final' }],
    },
  ],
  ['roundFinal', { label: 'Round Robin → Final', stages: [{ type: 'round-robin' }, { type: 'final' }] }],
]);

/**
 * An unknown key gives the straight knockout. The template's own values are spread last and so win
 * over the defaults: the first stage of groupsFinals gets 4 groups instead of 2 but keeps 2
 * advancing from each, which fills the quarter-finals with 8.
 */
export const v50CloneTemplate = (key: string): DraftEventStage[] =>
  (TEMPLATES.get(key) ?? TEMPLATES.get('knockout')!).stages.map((own, index) => ({
    ...v50NewDraftStage(own.type, index),
    ...own,
  }));

const x01Label = (start: string | number, bestOf: number) => `${start} · Best of ${bestOf}`;

export const GAME_CHOICES = new Map<string, string>([
  ...[301, 501, 701, 1001].flatMap(start =>
    [1, 3, 5, 7, 9].map(bestOf => [`${start}:${bestOf}`, x01Label(start, bestOf)] as const),
  ),
  ['cricket:1', 'Cricket · Scoring'],
  ['cricket:0', 'Cricket · No scoring'],
  ['cricket:tactics', 'Tactics Cricket'],
  ['cricket:cutthroat', 'Cut-Throat Cricket'],
  ['mickey:1', 'Mickey Mouse · Scoring'],
  ['mickey:0', 'Mickey Mouse · No scoring'],
]);

export const FINISHES = new Map([
  ['double', 'Double out'],
  ['master', 'Master out'],
  ['straight', 'Straight out'],
]);

/**
 * The number must be followed by a colon or the end, so 501 and 501:3 pass while cricket:1 does
 * not.
 */
export const isX01Choice = (choice: string): boolean => /^\d+(:|$)/.test(choice);

/**
 * A bare 501 has no second part, so its best-of becomes 1 and the label reads "501 · Best of 1 ·
 * Double out". A choice that is neither X01 nor in the table is returned as it stands, and an
 * unknown finish reads as double out.
 */
export function v50TournamentGameLabel(choice = '', outMode = 'double'): string {
  if (!isX01Choice(choice)) return GAME_CHOICES.get(choice) ?? choice;
  const [start, bestOf] = choice.split(':');
  return `${x01Label(start!, Number(bestOf) || 1)} · ${FINISHES.get(outMode) ?? FINISHES.get('double')}`;
}

export const SPEC_FIELDS = [
  'choice',
  'type',
  'scoringMode',
  'bestOf',
  'outMode',
  'inMode',
  'inputMode',
  'cricketVariant',
  'targets',
  'challengeGame',
  'challengeCategory',
  'maxRounds',
] as const satisfies readonly (keyof StagePlan)[];

/** The rules that every match of a stage is played by. */
export function v50GameSpec(choice: string, outMode: string | undefined, number: number): JsonRecord {
  // The plan is asked for with two made-up players, because the rules do not depend on who plays.
  // SPEC_FIELDS names no players, so the copy below leaves them behind.
  const plan = stageConfig(choice, ['__tourney_a', '__tourney_b'], number, outMode || 'double');
  return clone(Object.fromEntries(SPEC_FIELDS.map(field => [field, plan[field]])));
}
