/** What a harness or the console finds of corrections, throwing orders and the end of a match on `window`. */
import { ops } from '../../core/operations';
import { STATE_VERSION } from '../../core/root';
import type { MatchRecord } from '../../data/records';
import { canPrevious, previousTurn } from '../../domain/match/taking-back/turns';
import { ui653CorrectCurrentThrower } from '../../domain/match/throwing/current-thrower';
import { hfFormatForMatch } from '../../domain/match-format';
import { ui653Move } from '../../domain/sides/move';
import { hfOrder } from '../../domain/sides/order';
import { ui653ApplyIndividualOrder, ui653ApplyTeamConfig } from '../../domain/sides/pending-order';
import { isTargetGame, isX01 } from '../../domain/sides/sides';
import type { Game } from '../../domain/sides/thrower';
import { hfX01Stats } from '../../games/x01/history/stats';
import { hfQuitGuard } from '../../match-end/leaving/leave';
import { goBack, m13cRequestPreviousTurn, undoDart, undoEntry } from '../../scorers/corrections/previous-player';
import { ui653OptionsMarkup } from '../../scorers/options/sections';

/**
 * The records below spread this in, so each has its own stateVersion property and a change to one
 * record does not reach the others.
 */
const record = { stateVersion: STATE_VERSION };

/**
 * Several pairs of names for X01 and target games lead to one shared function, as rewindX01 and
 * rewindTarget both do to goBack. A change to goBack or undoDart therefore shows under both names
 * of its pair.
 */
export const matchPlayNames = {
  VqM13CCorrection: {
    ...record,
    milestone: 'M1.3C-shared-correction-contract',
    canPrevious,
    // The game is tested before previousTurn is asked, so a match of another game answers null
    // here even when it has a turn to go back to. The next member does the same for target games.
    previousX01: (match: MatchRecord) => (isX01(match) ? previousTurn(match) : null),
    previousTarget: (match: MatchRecord) => (isTargetGame(match) ? previousTurn(match) : null),
    rewindX01: goBack,
    rewindTarget: goBack,
    undoX01: undoDart,
    undoTarget: undoDart,
    requestPrevious: m13cRequestPreviousTurn,
    handleX01: undoEntry,
  },
  VqUniversalGameControl: {
    ...record,
    milestone: 'UNIVERSAL PLAYER ORDER + IN-GAME OPTIONS',
    move: ui653Move,
    applyOrder: ui653ApplyIndividualOrder,
    applyTeamOrder: ui653ApplyTeamConfig,
    correctCurrentThrower: ui653CorrectCurrentThrower,
    options: (game: Game) => String(ui653OptionsMarkup(game)),
  },
  VqPhysicalHotfix: {
    ...record,
    milestone: 'V6.5 Post-Physical-Test Hotfix',
    format: hfFormatForMatch,
    teamOrder: hfOrder,
    // The lookup happens at each call, so this reaches the same hfAdvanceLeg as the lifecycle
    // record does, including one that was put in its place later.
    nextLeg: (match: MatchRecord) => ops.hfAdvanceLeg(match),
    stats: hfX01Stats,
    // The parameter type is taken from the operation itself, so the kinds accepted here follow its
    // signature without a second list.
    cue: (kind: Parameters<typeof ops.hfCue>[0]) => ops.hfCue(kind),
    quitGuard: hfQuitGuard,
  },
};
