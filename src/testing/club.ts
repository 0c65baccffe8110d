/** A club in the middle of its year: weeks of every kind of game behind it, a night and a knockout under way. */
import { today } from '../core/clock';
import { ops } from '../core/operations';
import { state } from '../data/document';
import { holdSaving, settle } from '../data/save';
import { newStagedEvent } from '../domain/tournaments/creation';
import { completeDocument } from '../intake/defaults/complete';
import { DEFAULT_LEAGUE_ID } from '../intake/defaults/initial';
import { useSeed } from './games/matches';
import { aStage, inGroups, useLeague } from './nights';
import { withoutPage } from './no-page';
import { play, playSeasons, weeks } from './seasons';
import { decideRound, draftStages } from './tournaments';

/**
 * Plays a club into the global document through the application's own operations and answers it as
 * JSON. The seed is set first, because ids and chance follow it; then come the past weeks, and
 * last a cup and a night dated today. These names go to the roster by place, so it may hold no
 * more players than there are names.
 */
const NAMES = ['Maya', 'Tom', 'Wen', 'Priya', 'Jonas', 'Elena', 'Marcus', 'Aiko', 'Owen', 'Sofia', 'Dev', 'Ruth'];

function makeClub(rename: (name: string) => string): string {
  useSeed(22);
  useLeague();
  state.players.forEach((player, place) => {
    const name = rename(NAMES[place]!);
    Object.assign(player, { realName: name, displayName: name, nameMode: 'real' });
  });
  playSeasons(weeks(2));
  state.leagues[1]!.name = rename('Harbour Tuesdays');
  // Only completed nights stay as history; tonight's is started further down.
  state.nights = state.nights.filter(({ status }) => status === 'complete');
  // The assignment touches only nights that have a league; one without stays without.
  for (const night of state.nights) night.leagueId &&= DEFAULT_LEAGUE_ID;
  holdSaving(() => {
    // The first player sits the cup out. The others are seeded in roster order, since the same
    // list serves as players and as seeds.
    const playerIds = state.players.slice(1).map(({ id }) => id);
    const stages = draftStages(['knockout']);
    const cup = newStagedEvent({
      name: rename('Winter Cup'),
      playerIds,
      seedOrder: playerIds,
      seeding: 'list',
      stages,
    });
    state.tournaments = [cup];
    decideRound(cup);
    const plans = [
      aStage('501:1', 'abcdef', inGroups('abc', 'def')),
      aStage('cricket:1', 'abcd'),
      aStage('golf', 'ef'),
    ];
    const night = ops.startNight(today(), plans, { leagueId: DEFAULT_LEAGUE_ID, name: rename('Club Night') });
    // Only the first three matches are played here.
    for (const match of night.matches.slice(0, 3)) play(night, match);
  });
  completeDocument();
  settle();
  // Set after the document is completed and settled, just before it is turned into text.
  state.ui.page = 'home';
  return JSON.stringify(state);
}

/** The stored document, showing Home. `rename` has a say in every name that a person would type. */
export const clubDocument = (rename = (name: string) => name): string => withoutPage(() => makeClub(rename));
