/** The Cricket family in the setup: its panel of the OPTIONS step, and what it can be played as. */
import { onChange, onClick } from '../../../core/controls';
import { clone } from '../../../core/json';
import { html, type Markup } from '../../../core/markup';
import { styleSheet } from '../../../core/styles';
import { m15bCanonicalGameId } from '../../../domain/games/catalogue';
import { SINGLE_LEG } from '../../../domain/match-format';
import { choice, choiceGroup, tickBox } from '../../../page/kit';
import { type GameSetupAdapter, gameSetups } from '../../../setup/adapters';
import { M15B_TARGET_CAPABILITIES } from '../../../setup/capabilities';
import type { GameOptions, SetupDraft } from '../../../setup/draft/draft';
import { m14ModeValidation } from '../../../setup/draft/mode';
import { m14ParticipantSource, m14PlayerValidation } from '../../../setup/draft/players';
import { validationLine } from '../../../setup/steps/panel';
import { m15bBuildTargetLaunchConfig } from './launch';
import {
  CHOICES,
  type ChoiceKey,
  isTactics,
  labelOf,
  m15bIsMigratedTargetGame,
  m15bSetTargetOption,
  m15bTargetDefaultOptions,
  m15bTargetValidation,
  m15r3SetOverkill,
  m15r3SetVariantOption,
  type TargetOptions,
  targetOptionsOf,
  USUAL_TACTICS,
} from './options';
import css from './step.css?inline';

styleSheet('vq-target-options', 'screens', css);

/**
 * Shown for a game whose canonical id has no entry in INTRODUCTIONS.
 */
const STANDARD = 'Keep 20–15 and Bull; choose whether overflow generates points.';
/**
 * Looked up by canonical id, so an alias of a game must be resolved by `m15bCanonicalGameId`
 * before it is used as a key here.
 */
const INTRODUCTIONS: Record<string, string> = {
  'cricket-random': 'Six random numbers plus Bull are generated once at launch and saved with the match.',
  'cricket-tactics': 'Keep the existing range, Strict / Slop, Double, Treble, Bull, round-limit and overkill rules.',
  'cricket-cutthroat':
    'Scoring gives overflow points to open opponents. No Score keeps the same targets as a pure closure race.',
  'mickey-1': 'Keep 20–15, Double, Treble and Bull; choose whether overflow generates points.',
};

/**
 * The heading and small print for each option in CHOICES. `title` is passed to `choiceGroup` on
 * its own and whatever else stands in an entry goes along as its last argument, so a new field
 * here reaches the kit without a change in `group`.
 */
const GROUPS: Record<ChoiceKey, { title: string; note: string; label?: string }> = {
  scoringMode: {
    title: 'SCORING MODE',
    note: 'Marks and game-specific qualification stay unchanged; this controls overflow points only.',
    label: 'Cricket scoring mode',
  },
  tacticsRange: { title: 'NUMBER RANGE', note: 'Number objectives before Double, Treble and Bull.' },
  tacticsMode: { title: 'QUALIFICATION', note: 'Strict keeps D/T inside the range; Slop accepts any numbered D/T.' },
  tacticsRounds: { title: 'ROUND LIMIT', note: 'Existing Tactics limit; 0 is unlimited.' },
};

/**
 * Draws one option as a row of choices. The same key picks the wording from GROUPS, the values
 * from CHOICES and the current value from the options, so a new option needs an entry in all
 * three.
 */
function group(key: ChoiceKey, options: TargetOptions): Markup {
  // The attributes decide which click handler at the end of the module answers. `scoringMode` goes
  // to `m15bSetTargetOption`, the Tactics keys go to `m15r3SetVariantOption`; a key with the wrong
  // set of attributes would be sent to the other setter.
  const marks = (value: string | number) =>
    key === 'scoringMode'
      ? html`data-m15b-target-option="${key}" data-m15b-target-value="${value}"`
      : html`data-m15r3-target-option="${key}" data-m15r3-target-value="${value}"`;
  const { title, ...dress } = GROUPS[key];
  // Both sides are compared as text, because a value may be a number in one place and a string in
  // the other: a round limit of 0 still matches '0', where a strict comparison of the two would
  // leave the row without a selected choice.
  const choices = CHOICES[key].map(([value, label]) =>
    choice(label, String(value) === String(options[key]), marks(value)),
  );
  return choiceGroup(title, choices, dress);
}

/**
 * The overkill box stands apart from the three groups, as it is a plain yes or no: its mark
 * carries no value, and the change handler reads the state of the box instead.
 */
const tacticsGroups = (options: TargetOptions): Markup => html`
  ${group('tacticsRange', options)}
  ${group('tacticsMode', options)}
  ${group('tacticsRounds', options)}
  <section class="choice-group">
    <h3>OVERKILL</h3>
    ${tickBox('Keep the existing 200-point overkill rule.', Boolean(options.tacticsOverkill), html`data-m15r3-tactics-overkill`)}
  </section>`;

/**
 * Returns finished markup as a string, since the adapter hands it out as `optionsRenderer`. It
 * only reads the draft; a click changes the options through the setters registered below.
 */
export function m15bRenderTargetOptions(draft: SetupDraft): string {
  const [id, label, options] = [m15bCanonicalGameId(draft.game), labelOf(draft.game), targetOptionsOf(draft)];
  // Anything but 'no-score' reads as Scoring, an absent mode included. `optionsSummary` draws the
  // same line, so panel and summary agree.
  const ready = `${label} · ${options.scoringMode === 'no-score' ? 'No Score' : 'Scoring'} ready.`;
  return String(html`
    <div class="m14-panel m15b-target-options" data-m15b-target-options="${id}">
      <header>
        <h3 class="visually-hidden">${label.toUpperCase()}</h3>
        <p class="note">${INTRODUCTIONS[id] ?? STANDARD}</p>
      </header>
      ${group('scoringMode', options)}
      ${isTactics(id) && tacticsGroups(options)}
      ${validationLine(m15bTargetValidation(id, options), html`data-m15b-target-validation`, ready)}
    </div>`);
}

/**
 * Gathers what the shared setup asks of a game. The canonical id is worked out once and kept by
 * the closures, so validation judges the options by the same id that `gameIdentity` shows.
 */
function m15bTargetSetupAdapter(gameId: string): GameSetupAdapter {
  const id = m15bCanonicalGameId(gameId);
  return {
    gameIdentity: { id, label: labelOf(id), sourceGameId: id },
    family: 'cricket',
    optionsRenderer: m15bRenderTargetOptions,
    capabilities: M15B_TARGET_CAPABILITIES,
    validation: options => m15bTargetValidation(id, options),
    defaultOptions: () => m15bTargetDefaultOptions(gameId),
    defaultMode: () => 'individual',
    // A fresh copy for each draft; handing out SINGLE_LEG itself would let a change to one draft's
    // format alter the default of all later ones.
    defaultMatchFormat: () => ({ ...SINGLE_LEG }),
    modeValidation: draft => m14ModeValidation(draft, M15B_TARGET_CAPABILITIES),
    participantSource: m14ParticipantSource,
    playerValidation: draft => m14PlayerValidation(draft, M15B_TARGET_CAPABILITIES.participant),
    defaultPlayers: () => [],
    serializeOptions: clone,
    matchConfigBuilder: m15bBuildTargetLaunchConfig,
    // The chosen mode survives a change of game only when the game before was of the X01 or
    // Cricket family; coming from any other family it is not kept.
    canPreserveModeFrom: previous => previous.family === 'x01' || previous.family === 'cricket',
  };
}

/** Only the options of Tactics have a range. */
function optionsSummary(options: GameOptions): string {
  // Options without a range end here with the scoring alone. For Tactics with range 10, mode
  // 'strict' and 0 rounds the parts join to "SCORING · 20→10 · STRICT · UNLIMITED".
  const scoring = options.scoringMode === 'no-score' ? 'NO SCORE' : 'SCORING';
  if (!('tacticsRange' in options)) return scoring;
  // The draft's own options are spread last and so win over the usual ones, which only fill in
  // keys that are absent.
  const { tacticsRange, tacticsMode, tacticsRounds } = { ...USUAL_TACTICS, ...options };
  // 0 and anything that is not a number count as no limit; 20 gives "20 ROUNDS".
  const rounds = Number(tacticsRounds) ? `${tacticsRounds} ROUNDS` : 'UNLIMITED';
  return [scoring, `20→${tacticsRange}`, String(tacticsMode).toUpperCase(), rounds].join(' · ');
}

gameSetups.cricket = { serves: m15bIsMigratedTargetGame, adapter: m15bTargetSetupAdapter, optionsSummary };

// The key comes from the attribute itself and the value from its companion attribute, so the
// setter receives text even where the choice was a number.
onClick('data-m15b-target-option', (key, { dataset }) => void m15bSetTargetOption(key, dataset.m15bTargetValue ?? ''));
onClick(
  'data-m15r3-target-option',
  (key, { dataset }) => void m15r3SetVariantOption(key, dataset.m15r3TargetValue ?? ''),
);
onChange('data-m15r3-tactics-overkill', (_mark, box) => void m15r3SetOverkill((box as HTMLInputElement).checked));
