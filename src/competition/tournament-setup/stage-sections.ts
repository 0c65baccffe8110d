/** The stages of the tournament that is being planned: what they are, and what is played in each. */
import { html, type Markup } from '../../core/markup';
import { inCurrentLanguage } from '../../core/neighbours';
import type { DraftEventStage } from '../../domain/tournaments/records';
import {
  FINISHES,
  GAME_CHOICES,
  isX01Choice,
  STAGE_TYPES,
  stageName,
  TEMPLATES,
  v50CloneTemplate,
  v50StageDefaultName,
} from '../../domain/tournaments/stage-types';
import { badge, card, cardGrid, choice, field, type Option, options, rowList } from '../../page/kit';
import { tournamentDraft } from './draft';

/**
 * The values stay numbers, like the settings they are compared with, while the labels are text.
 */
const numbers = (...values: number[]): Option[] => values.map(value => [value, String(value)]);
/**
 * Built once when the module loads, since the offered types do not depend on the draft.
 */
const TYPES: Option[] = [...STAGE_TYPES].map(([type, { label }]) => [type, label]);

/**
 * The number is the stage's place and the name is typed in a field of its own, so neither may be
 * set through a chooser.
 */
export type StageSetting = Exclude<keyof DraftEventStage, 'number' | 'name'>;

/**
 * The setting and stage number in the marks are what the change handler reads to find the entry to
 * write, so they must name a real key and a stage in the draft. What is offered may be any
 * iterable and is spread into a list first.
 */
const chooser = (stage: DraftEventStage, setting: StageSetting, offered: Iterable<Option>, marks?: Markup) =>
  html`<select id="tourney-stage-${stage.number}-${setting}" data-stage-setting="${setting}" data-stage-number="${stage.number}" ${marks}>${options([...offered], stage[setting])}</select>`;

/** Only a name that was typed stands as it is. */
const shownName = ({ name, type }: DraftEventStage): string =>
  name === v50StageDefaultName(type) ? inCurrentLanguage(name) : name;

/**
 * The name field is found by its own mark instead of a setting, as typing in it does not redraw
 * the page. If it is emptied, the type's default name shows through as the placeholder.
 */
const structureRow = (stage: DraftEventStage): Markup => html`
  <div class="list-row draft-stage-row">
    <strong class="eyebrow">STAGE ${stage.number}</strong>
    ${chooser(stage, 'type', TYPES, html`aria-label="Stage ${stage.number} type"`)}
    <input id="tourney-stage-${stage.number}-name" maxlength="40" autocomplete="off" value="${shownName(stage)}" placeholder="${v50StageDefaultName(stage.type)}" aria-label="Stage ${stage.number} name" data-draft-stage-name data-stage-number="${stage.number}">
  </div>`;

/**
 * Joins the types in order into one text to compare by, such as "groups,final". The same types in
 * another order give a different text.
 */
const typesOf = (stages: readonly DraftEventStage[]) => stages.map(stage => stage.type).join();

export function structureSection(): Markup {
  const stages = tournamentDraft.v50DraftStages;
  // A template counts as chosen when its types match the draft's in order. Names, games and group
  // sizes are left out, so changing those keeps it marked, while adding a stage does not.
  const templates = [...TEMPLATES].map(([key, { label }]) =>
    choice(label, typesOf(v50CloneTemplate(key)) === typesOf(stages), html`data-v50-template="${key}"`),
  );
  return html`
    <div class="choices tournament-templates">${templates}</div>
    ${field('Number of stages', html`<select id="tourney-stage-count">${options(numbers(1, 2, 3, 4, 5, 6), stages.length)}</select>`)}
    ${rowList(stages.map(structureRow))}`;
}

/**
 * A type without an entry has no settings of its own. The keys must be spelled as the stage types
 * are, and each setting must be a key of the stage.
 */
const OWN_SETTINGS: Record<string, [label: string, setting: StageSetting, offered: Option[]][]> = {
  groups: [
    ['Number of groups', 'groupCount', numbers(2, 3, 4, 5, 6)],
    ['Advance per group', 'advancePerGroup', numbers(1, 2, 3, 4)],
  ],
  'round-robin': [['Players advancing', 'advanceCount', numbers(1, 2, 4, 8)]],
};

/**
 * Index 0 is falsy, so the first stage gets the texts about placed players and every later one
 * those about qualifiers.
 */
function configurationCard(stage: DraftEventStage, index: number): Markup {
  const [entry, note] = index
    ? ['Progression field', 'Entrants come from the previous stage according to its progression rule.']
    : ['Placed field', 'Participants are placed into this stage after the structure is configured.'];
  // The finish is offered only while the chosen game is an X01 one. As choosing a game redraws the
  // page, that field comes and goes with the choice.
  return card(
    {
      title: `Stage ${stage.number} · ${stageName(stage)}`,
      note: v50StageDefaultName(stage.type),
      aside: badge(entry),
    },
    html`
      <div class="tournament-fields">
        ${field('Game & match format', chooser(stage, 'gameChoice', GAME_CHOICES), { kind: 'wide' })}
        ${isX01Choice(stage.gameChoice) && field('X01 finish', chooser(stage, 'outMode', FINISHES), { kind: 'wide' })}
        ${OWN_SETTINGS[stage.type]?.map(([label, setting, offered]) => field(label, chooser(stage, setting, offered)))}
      </div>
      <p class="note">${note}</p>`,
  );
}

/**
 * The map hands over each stage's index along with it, and the card needs that to tell the first
 * stage from the rest.
 */
export const v50StageConfigCards = (): Markup =>
  cardGrid(tournamentDraft.v50DraftStages.map(configurationCard), 'stage-configurations');
