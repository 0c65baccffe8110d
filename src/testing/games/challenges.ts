/** Practice and party games for tests, started as the application starts them. */
import { ops } from '../../core/operations';
import { replaceState } from '../../data/document';
import type { MatchRecord } from '../../data/records';
import '../../domain/match/start/start';
import '../../games/challenge';
import { applyChallengeDart, commitTurn } from '../../games/challenge/play';
import { totalDartsDart, totalDartsEndTurn } from '../../games/challenge/total-darts/play';
import type { CasualOptions } from '../../setup/launch/casual-record';
import { startCasual } from '../../setup/launch/casual-start';
import { aDocument, aPlayer } from '../documents';
import { useStorage } from '../storage';

/** `who` is the players, 'a b c', or two sides, 'a b | c'. The game is alone in a document, with nothing to draw. */
export function aGame(choice: string, who = 'a b', options: CasualOptions = {}): MatchRecord {
  const teams = who.split(' | ').map(members => members.split(' '));
  useStorage();
  ops.renderApp = () => {};
  replaceState(aDocument({ players: teams.flat().map(id => aPlayer(id)) }));
  const sides = teams.length > 1 ? teams.map(playerIds => ({ playerIds })) : undefined;
  return startCasual({ choice, playerIds: teams[0], sides, options });
}

/** Enters darts by their labels, with "-" for a miss and "/" for NEXT PLAYER: 'T20 SB - / D16 /'. */
export function throwDarts(match: MatchRecord, entries: string): MatchRecord {
  const total = match.engine?.kind === 'total-darts';
  for (const entry of entries.split(' ').filter(Boolean)) {
    const number = entry === '-' ? 'MISS' : entry.endsWith('B') ? entry : entry.slice(1);
    if (entry === '/') (total ? totalDartsEndTurn : commitTurn)(match);
    else (total ? totalDartsDart : applyChallengeDart)(null, match, entry[0]!, number);
  }
  return match;
}
