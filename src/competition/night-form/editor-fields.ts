/** The fields of the stage editor, and what a stage's plan presets them with. */
import { flag, html, type Markup, type MarkupPart } from '../../core/markup';
import type { StagePlan } from '../../data/records';
import { m15dFormatLabel } from '../../domain/games/labels/match';
import { x01OutOptions } from '../../domain/games/labels/x01';
import { isStageChoice, stageGameOptions } from '../../domain/games/stage-choices';
import { hfFormatForMatch } from '../../domain/match-format';
import { stageChoice } from '../../domain/nights/stages/plans';
import { m15dScoringKey } from '../../domain/nights/stages/settings';
import { halfItEditorFields } from '../../games/challenge/half-it/builder';
import { field, type Option, options, tickBox } from '../../page/kit';
import { draftField } from '../../setup/shared/options';
import { IN_RULES, NUMBER_MODES, numbered, OWN_NUMBER_RULES, TACTICS_MODES } from './panels';
import { choiceKeyOf, newStageDraft, type StageDraft, stageCategory } from './stage-draft';
import { entryOf, textOf } from './stage-options';

const rounds = (limits: number[]) => numbered(limits, limit => `${limit} rounds`);

/** By the name of their option. `saved` is the plan's value for it, where the plan has one. */
const LISTS = {
  in: { label: 'X01 starting rule', choices: Object.entries(IN_RULES), saved: plan => plan.inMode },
  out: { label: 'X01 finishing rule', choices: x01OutOptions, saved: plan => plan.outMode },
  input: {
    label: 'X01 score entry',
    choices: Object.entries({ round: 'Each visit', dart: 'Each dart' }),
    saved: plan => plan.inputMode,
  },
  'x01-rounds': {
    label: 'X01 round limit per leg',
    choices: rounds([15, 20, 50, 80, 0]),
    // X01 keeps its limit in roundLimit and other games in maxRounds, hence two lists. The editor
    // shows them as one field, and limitOf picks between them.
    saved: plan => plan.roundLimit,
  },
  rounds: {
    label: 'Party round limit',
    choices: rounds([0, 7, 10, 15, 20, 30, 50, 80]),
    saved: plan => plan.maxRounds,
  },
  lives: {
    label: 'Killer lives',
    choices: numbered([3, 4, 5, 6], lives => `${lives} lives`),
    saved: plan => plan.killerLives,
  },
  'tactics-range': {
    label: 'Tactics targets',
    choices: numbered([15, 13, 12], lowest => `20 → ${lowest} + D, T, Bull`),
    saved: plan => plan.tacticsRange,
  },
  'tactics-mode': { label: 'Tactics rule', choices: Object.entries(TACTICS_MODES), saved: plan => plan.tacticsMode },
  'tactics-rounds': {
    label: 'Tactics rounds',
    choices: numbered([0, 20, 50, 80]),
    // Tactics shares maxRounds with the party limit. Without this test a party game's limit would
    // preset the tactics list; null leaves the entry out.
    saved: plan => (plan.cricketVariant === 'tactics' ? plan.maxRounds : null),
  },
  'killer-segment': {
    label: 'Killer section',
    choices: Object.entries({ entire: 'Entire section', double: 'Double section', treble: 'Treble section' }),
    saved: plan => plan.killerSegment,
  },
  'killer-number-mode': {
    label: 'Killer numbers',
    choices: Object.entries(NUMBER_MODES),
    saved: plan => plan.killerNumberMode,
  },
  'killer-self': {
    label: 'Hit own number',
    choices: Object.entries(OWN_NUMBER_RULES),
    saved: plan => plan.killerSelfRule,
  },
} satisfies Record<string, { label: string; choices: readonly Option[]; saved(plan: StagePlan): unknown }>;

/** The controls that the editor has. */
export const EDITED = [...Object.keys(LISTS), 'tactics-overkill', 'killer-numbers'];

/** A value that a list does not offer becomes its first choice. */
function savedEntries(plan: StagePlan): StageDraft['entries'] {
  // Values are compared as text, so a stored number finds its choice whether that is a number or a
  // string. A killerSegment that is not offered becomes "entire", the first choice of its list.
  const lists = Object.entries(LISTS).flatMap(([name, { choices, saved }]) => {
    const value = saved(plan) ?? null;
    const [offered] = choices.find(([choice]) => String(choice) === String(value)) ?? choices[0]!;
    // A rule that the plan says nothing about gets no entry, rather than the first choice as if it
    // had been saved.
    return value === null ? [] : [[name, String(offered)]];
  });
  // The plan keeps the numbers by player id, but the field is one line in player order. Players
  // with 20, 7 and 14 give "20, 7, 14", and a player without a number adds nothing.
  const numbers = (plan.killerNumbers ?? {}) as Record<string, string>;
  return {
    ...Object.fromEntries(lists),
    'tactics-overkill': Boolean(plan.tacticsOverkill),
    'killer-numbers': (plan.participantIds ?? []).flatMap(id => numbers[id] ?? []).join(', '),
  };
}

export function draftOfPlan(plan: StagePlan): StageDraft {
  // The key of the game alone, since the plan's own format is set separately below. A key that is
  // not among the choices starts from '301:1'. The new draft is spread first, so that format,
  // scoring, entries and players of the plan replace its defaults; players is copied, so picking
  // in the editor does not touch the plan.
  const game = stageChoice(plan.type, true, 1, plan.cricketVariant || undefined);
  return {
    ...newStageDraft(isStageChoice(game) ? game : '301:1'),
    format: hfFormatForMatch(plan),
    scoring: m15dScoringKey(plan.scoringMode),
    entries: savedEntries(plan),
    players: [...(plan.participantIds ?? [])],
  };
}

const limitOf = ({ game }: StageDraft) => (stageCategory(game) === 'x01' ? 'x01-rounds' : 'rounds');

/** One field holds the round limit of whichever game is chosen. */
export function optionOfField(draft: StageDraft, controlId: string): string {
  // Strips the prefix with an optional stage number: "edit-stage-in" becomes "in",
  // "edit-tactics-range" becomes "tactics-range" and "edit-stage-2-m15d-x" becomes "m15d-x".
  const name = controlId.replace(/^edit-(stage-(\d+-)?)?/, '');
  // "edit-stage-rounds" means "x01-rounds" for an X01 game and "rounds" for any other.
  // "edit-tactics-rounds" has become "tactics-rounds" by now and is not affected.
  return name === 'rounds' ? limitOf(draft) : name;
}

function gameField(draft: StageDraft): Markup {
  // A key outside the offered choices gets an option of its own at the head of the list, labelled
  // with the draft's game and format.
  const key = choiceKeyOf(draft);
  // Sets and long matches have no best-of among the games, and the list must not name another length.
  const own = !isStageChoice(key) && options([[key, `${draft.game} X01 · ${m15dFormatLabel(draft.format)}`]], key);
  const list = html`<select ${draftField('edit-stage-game')}>${own}${stageGameOptions(key)}</select>`;
  return field('Game & match length', list, { kind: 'wide' });
}

/** The editor shows the rules of every game; these are read by one kind of game only. */
const RULES_OF: [names: RegExp, apply: (game: string) => boolean][] = [
  [/^(in|out|input)$/, game => stageCategory(game) === 'x01'],
  [/^rounds$/, game => game.startsWith('party-')],
  [/^tactics-/, game => game === 'cricket:tactics'],
  [/^(killer-|lives$)/, game => game === 'party-killer'],
];

/**
 * A name that no pattern matches applies to every game. That covers "x01-rounds", which limitOf
 * yields for X01 only. For a cricket game the limit field is "rounds", which only party games
 * read, so it moves to the rules of other games.
 */
const applies = ({ game }: StageDraft, name: string): boolean =>
  !RULES_OF.some(([names, apply]) => names.test(name) && !apply(game));

/** The rules that the chosen game reads, or those that only other games do. */
function rules(draft: StageDraft, own: boolean): MarkupPart {
  // Gives false when the field belongs to the other half. As rules is called once with `own` true
  // and once with false, each field is drawn in exactly one of the two places and its id stays
  // unique.
  const list = (id: string) => {
    // The cast holds because the ids passed below all lead to a name in LISTS. An id for anything
    // else would fail on the next line.
    const name = optionOfField(draft, id) as keyof typeof LISTS;
    const { label, choices } = LISTS[name];
    const select = html`<select ${draftField(id)}>${options(choices, textOf(draft, name))}</select>`;
    return applies(draft, name) === own && field(label, select);
  };
  // Drawn apart from the lists because it is typed freely; it still follows the same `own` test
  // below.
  const numbers = html`<input ${draftField('edit-killer-numbers')} placeholder="20, 7, 14" autocomplete="off" value="${textOf(draft, 'killer-numbers')}">`;
  return html`
    ${['in', 'out', 'input', 'rounds', 'lives'].map(name => list(`edit-stage-${name}`))}
    ${['range', 'mode', 'rounds'].map(name => list(`edit-tactics-${name}`))}
    ${
      applies(draft, 'tactics-overkill') === own &&
      tickBox(
        'Tactics overkill at 200',
        entryOf(draft, 'tactics-overkill') === true,
        draftField('edit-tactics-overkill'),
      )
    }
    ${list('edit-killer-segment')}
    ${list('edit-killer-number-mode')}
    ${applies(draft, 'killer-numbers') === own && field('Manual numbers in player order', numbers)}
    ${list('edit-killer-self')}`;
}

/**
 * The editor replaces this whole element on a redraw, so the markup has to carry the id again or
 * the next redraw would not find it. The Half-It fields are hidden for other games, not left out.
 */
export const editorFields = (draft: StageDraft): Markup => html`
  <div class="field-grid" id="edit-stage-fields">
    ${gameField(draft)}
    ${rules(draft, true)}
    <div class="wide"${flag('hidden', draft.game !== 'party-half-it')}>${halfItEditorFields()}</div>
  </div>`;

/**
 * Carries its own id for the same reason. It is redrawn together with the fields above, because a
 * change of game moves rules from one to the other.
 */
export const otherRules = (draft: StageDraft): Markup =>
  html`<div class="field-grid" id="edit-stage-others">${rules(draft, false)}</div>`;
