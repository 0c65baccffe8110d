/** The statistics answer what the roster, the tournaments and the League Hub ask of them. */
import { hubPlaces } from '../competition/leagues/league-play';
import { ops } from '../core/operations';
import '../domain/player-figures';
import { v48AchievementDefs } from './achievements/definitions';
import { performanceCricket, performanceX01 } from './figures/career';
import { aggregateGolf } from './figures/golf';
import { aggregateLeague } from './figures/league';
import { v47LeagueStandings, v48LeagueStats } from './league-panel';

ops.aggregateLeague = aggregateLeague;
ops.aggregateGolf = aggregateGolf;
ops.performanceX01 = performanceX01;
ops.performanceCricket = performanceCricket;
ops.v48AchievementDefs = v48AchievementDefs;

hubPlaces.v47LeagueStandings = v47LeagueStandings;
hubPlaces.statistics = v48LeagueStats;
