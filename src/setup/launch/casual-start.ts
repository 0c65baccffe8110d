/** How a casual game begins: one record more, its match in the scorer; or nothing at all. */
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { MatchRecord, NightRecord, PlayerId } from '../../data/records';
import { vqRememberGameSelection } from '../../domain/games/selection';
import { attemptStart, openNight, rememberBackgroundLeague } from '../../domain/open-play';
import { type CasualGame, type CasualOptions, casualGameRecord } from './casual-record';

declare module '../../core/operations' {
  interface Operations {
    /** Refuses with an error whose message is for the user. The new match is the first of the active night. */
    startCasualGame(
      date: string,
      playerIds: readonly PlayerId[],
      choice: string,
      bestOf?: unknown,
      customScore?: unknown,
      outMode?: unknown,
      randomize?: boolean,
      options?: CasualOptions,
    ): void;
  }
}

/** The picker, and the way back to it, show the game that is played. */
function rememberChoice(choice: string): void {
  const { ui } = state;
  vqRememberGameSelection(choice);
  ui.scorerOriginCategory = ui.gameCategory || 'x01';
  ops.v48ReplaceHistorySnapshot?.();
}

function open(night: NightRecord): void {
  rememberBackgroundLeague();
  state.nights.push(night);
  openNight(night);
}

export const startCasual = (game: CasualGame): MatchRecord =>
  attemptStart(() => {
    const night = casualGameRecord(game);
    const match = night.matches[0]!;
    rememberChoice(game.choice);
    open(night);
    ops.startMatch(night, match);
    return match;
  });

ops.startCasualGame = (date, playerIds, choice, bestOf, customScore, outMode, randomize, options) => {
  startCasual({ date, playerIds, choice, bestOf, customScore, outMode, randomize, options });
};
