/** START: a complete draft becomes exactly one game, however often it is tapped. */

import { $ } from '../../core/dom';
import { messageOf } from '../../core/errors';
import { remembered } from '../../core/memory';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { GolfGame, MatchFormat, MatchRecord } from '../../data/records';
import { hfEnsure } from '../../domain/match/start/setup-choices';
import { hfFormat } from '../../domain/match-format';
import { attemptStart } from '../../domain/open-play';
import { vqShowDialogError } from '../../page/dialog';
import { gameSetups, m14PreviewAdapter, type Validation } from '../adapters';
import {
  m14EnsureSetupDraft,
  m14ReadSetupDraft,
  m14ResetSetupDraft,
  m14SetupUi,
  type SetupDraft,
} from '../draft/draft';
import { m14ModeValidation } from '../draft/mode';
import { m14PlayerValidation, m14SelectedPlayerCount } from '../draft/players';
import { m14TurnOrderValidation } from '../draft/turn-order';
import { closeSetup, dropFragment } from '../leaving';
import { setupPolicy } from '../policy';

/** Whether the game may go on until everyone has finished. */
export const vqSetupFinishEligible = (draft: SetupDraft): boolean =>
  setupPolicy().finishAll &&
  draft.mode !== 'teams' &&
  m14SelectedPlayerCount(draft) > 2 &&
  (draft.gameFamily === 'x01' || draft.gameFamily === 'cricket');

export const finishesAll = (draft: SetupDraft): boolean =>
  vqSetupFinishEligible(draft) && draft.gameOptions.continueAllPlacements === true;

const isOneLeg = (format: MatchFormat | null) =>
  format?.mode !== 'sets' && (format?.mode !== 'legs' || format.legsToWin === 1);

function finishAllErrors(draft: SetupDraft): string[] {
  if (!finishesAll(draft)) return [];
  const { roundLimit, tacticsRounds } = draft.gameOptions;
  const rounds = draft.gameFamily === 'x01' ? roundLimit : tacticsRounds;
  return [
    !isOneLeg(draft.matchFormat) && 'Finish All needs Single Leg. Switch it off to play a leg or set match.',
    Boolean(Number(rounds)) && 'Choose Unlimited rounds for Finish All.',
  ].filter(error => typeof error === 'string');
}

export interface FinalValidation extends Validation {
  options: Validation | null;
  mode: Validation;
  players: Validation;
  turn: Validation;
}

/** Everything that keeps a draft from being started, one message for each part of it. */
export function m14FinalValidation(draft: SetupDraft = m14EnsureSetupDraft()): FinalValidation {
  const adapter = m14PreviewAdapter(draft.game);
  const options = adapter?.validation?.(draft.gameOptions) ?? null;
  const mode = m14ModeValidation(draft);
  const players = m14PlayerValidation(draft);
  const turn = m14TurnOrderValidation(draft);
  const parts: [Validation | null, string][] = [
    [options, 'Check Game Options.'],
    [mode, 'Check Mode / Match Format.'],
    [players, 'Check Players.'],
    [turn, 'Check Turn Order.'],
  ];
  const errors = parts.filter(([part]) => !part?.valid).map(([part, otherwise]) => part?.errors[0] ?? otherwise);
  if (!adapter?.capabilities) errors.unshift('Choose a migrated game.');
  if (new Set(draft.players).size < draft.players.length) errors.push('A Player can appear only once.');
  errors.push(...finishAllErrors(draft));
  return { valid: !errors.length, errors, options, mode, players, turn };
}

type Started = MatchRecord | GolfGame | undefined;

/** How the games of a family are started. Each adds one record and answers the match, or the Golf game, in it. */
export const gameLaunches: Partial<Record<keyof typeof gameSetups, (draft: SetupDraft) => Started>> = {};

function launchOf({ game }: SetupDraft): (draft: SetupDraft) => Started {
  const families = Object.keys(gameSetups) as (keyof typeof gameSetups)[];
  const family = families.find(name => gameSetups[name]!.serves(game ?? ''));
  return (family && gameLaunches[family]) ?? (() => undefined);
}

/** What the match takes its format from when it starts. */
export function m14ApplyProductionFormat(format: MatchFormat | null): void {
  Object.assign(hfEnsure(), { hfFormat: hfFormat(format), hfStarterMode: 'default', hfStarterPlayerId: '' });
}

const recordCount = () => state.nights.length + state.golfGames.length;

function startOnce(draft: SetupDraft): MatchRecord | GolfGame {
  const before = recordCount();
  m14ApplyProductionFormat(draft.matchFormat);
  const game = launchOf(draft)(draft);
  if (!game || recordCount() !== before + 1) throw new Error('The game could not be started exactly once.');
  // Before the scorer gets its history entry: the one below it must not lead back into the setup.
  dropFragment();
  return game;
}

/** The last failure, for whoever has to find its cause. */
export const lastLaunchError = remembered(() => ({ message: '', stack: '' }));

/** Says once why nothing was started; from then on the summary shows it. */
export function refuseLaunch(message: string): false {
  m14SetupUi.launchError = message;
  const root = ops.m14RenderSetupPreview();
  vqShowDialogError(root && $('.m14-option-validation.is-error', root), message);
  return false;
}

/** After a start the setup is closed, and as it was at first. */
function m15cFinishSetupLaunch(): void {
  m14ResetSetupDraft();
  closeSetup();
}

/** The setup closes on success. On failure it stays open with the reason, and the document is as it was. */
export function m14LaunchX01(): unknown {
  if (m14SetupUi.launchInProgress) return false;
  const { launch } = setupPolicy();
  if (launch) return launch();
  const draft = m14ReadSetupDraft();
  const { valid, errors } = m14FinalValidation(draft);
  if (!valid) return refuseLaunch(errors[0] ?? 'Complete the setup.');
  Object.assign(m14SetupUi, { launchInProgress: true, launchError: '' });
  Object.assign(lastLaunchError, { message: '', stack: '' });
  try {
    const game = attemptStart(() => startOnce(draft));
    m15cFinishSetupLaunch();
    return game;
  } catch (error) {
    m14SetupUi.launchInProgress = false;
    const message = messageOf(error);
    Object.assign(lastLaunchError, { message, stack: error instanceof Error ? error.stack : '' });
    return refuseLaunch(message);
  }
}
