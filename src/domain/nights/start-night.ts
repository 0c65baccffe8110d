/** The one way in which a league night comes to be. */
import { enteredDay, nowISO, seasonFor, uid } from '../../core/clock';
import { emit } from '../../core/events';
import { clone, oneOf } from '../../core/json';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import type { Id, NightRecord, StagePlan } from '../../data/records';
import { leagueById } from '../leagues';
import { adopt } from '../match/contract';
import { attemptStart, openNight } from '../open-play';
import { chosenOptions, type NightOption } from './options';
import type { NightType } from './records';
import { isBoardDevice, venuePlaces } from './shared-night';
import { stagePlanMatches } from './stages/matches';
import { MOST_STAGES, updateNightParticipants } from './stages/plans';

/**
 * `nightType` is a plain string because an unknown one is accepted and read as `league`.
 */
export interface NightOptions extends Partial<Record<NightOption, unknown>> {
  nightType?: string;
  leagueId?: Id | null;
  name?: string;
  scoringLocation?: string;
}

declare module '../../core/operations' {
  interface Operations {
    /**
     * Makes the night whole or not at all, and saves without drawing; an error is for the user. Inside an
     * `attemptStart` it joins that one.
     */
    startNight(date: string, plans: readonly StagePlan[], options?: NightOptions): NightRecord;
  }
}

const NIGHT_TYPES: readonly NightType[] = ['league', 'standalone', 'practice', 'league-event'];
const LONGEST_NAME = 120;

/**
 * Builds the night without adding it to `state.nights`, so a refusal here leaves no night to take
 * back.
 */
function nightRecord(entered: string, plans: readonly StagePlan[], options: NightOptions): NightRecord {
  if (!Array.isArray(plans) || !plans.length || plans.length > MOST_STAGES) {
    throw new Error('Choose between 1 and 12 stages.');
  }
  const date = enteredDay(entered);
  // A missing or unknown type becomes `league`, and so needs a league that exists.
  const nightType = oneOf(options.nightType, NIGHT_TYPES, 'league');
  const ofLeague = nightType === 'league' || nightType === 'league-event';
  if (ofLeague && !leagueById(options.leagueId)) throw new Error('Choose the league for this night.');
  const name = String(options.name ?? '')
    .trim()
    .slice(0, LONGEST_NAME);
  if (nightType === 'league-event' && !name) throw new Error('Enter a name for this league event.');
  // The place in the list decides the number: plans numbered 3, 1, 2 become 1, 2, 3. This must
  // come before the matches are made, since they carry the number of their stage. The plans are
  // copied, so the caller's own keep their numbers.
  const stagePlans = plans.map((plan: StagePlan, place) => ({ ...clone(plan), number: place + 1 }));
  const matches = stagePlans.flatMap(stagePlanMatches);
  // The fields after `chosenOptions` win over anything of the same name in it. The players stay
  // empty until the plans are in the record.
  const night: NightRecord = {
    id: uid('night'),
    mode: 'league',
    name,
    nightType,
    countsForSeason: nightType === 'league',
    scoringLocation: options.scoringLocation === 'device' ? 'device' : 'boards',
    ...chosenOptions(options),
    leagueId: ofLeague ? options.leagueId : null,
    date,
    season: seasonFor(date),
    boardNumber: 1,
    participantIds: [],
    participants: [],
    status: 'active',
    stage: 1,
    stagePlans,
    matches,
    results: null,
    tieGroups: [],
    createdAt: nowISO(),
    completedAt: null,
    currentMatchId: null,
  };
  // Reads the players from `stagePlans` and seats them in order of first appearance, so it has to
  // follow the building of the record.
  updateNightParticipants(night);
  return night;
}

/**
 * Changes the live state step by step, so it must run inside `attemptStart`, which can put
 * everything back.
 */
function open(night: NightRecord): void {
  const { nightType, leagueId } = night;
  state.nights.push(night);
  openNight(night);
  // A night without a league leaves the league chosen last as it was, because spreading null adds
  // no fields.
  Object.assign(state.ui, {
    newNightType: nightType,
    ...(leagueId && { newNightLeague: leagueId, statsLeague: leagueId }),
  });
  for (const match of night.matches) adopt(match, night);
}

ops.startNight = (date, plans, options = {}) => {
  if (isBoardDevice()) throw new Error('Board tablets receive matches from the host.');
  venuePlaces.vq22NewEventWarning();
  const night = nightRecord(date, plans, options);
  attemptStart(() => open(night), undefined, false);
  // A start that fails has thrown before this point, so listeners do not hear of a night that was
  // taken back.
  emit('league-night:generated', { nightId: night.id, matchIds: night.matches.map(match => match.id) });
  return night;
};
