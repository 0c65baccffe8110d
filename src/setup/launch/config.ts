/** A complete draft in the terms of the match to come. */
import { today } from '../../core/clock';
import { clone } from '../../core/json';
import type { MatchFormat, PlayerId, PlayMode } from '../../data/records';
import { bestOfFormat, hfFormat } from '../../domain/match-format';
import type { DraftTeam, SetupDraft, SideKey } from '../draft/draft';
import { startingKeyOf } from '../draft/teams';
import { finishesAll, m14FinalValidation } from './launch';

interface LaunchSide {
  key: SideKey;
  displayName: string | null;
  playerIds: PlayerId[];
}

interface Players {
  /** In throwing order. */
  playerIds: PlayerId[];
  startingPlayerId: PlayerId | undefined;
}
interface Sides {
  selectedPlayerIds: PlayerId[];
  draftSides: LaunchSide[];
  startingSideKey: SideKey | undefined;
  /** The side that throws first before the other. */
  launchSides: LaunchSide[];
}

export interface LaunchConfig extends Partial<Players>, Partial<Sides> {
  date: string;
  matchFormat: MatchFormat;
  /** The same for readers that know no formats. */
  bestOf: number;
  participantMode: PlayMode;
  continueAllPlacements: boolean;
}

function playersOf({ turnOrder }: SetupDraft): Players {
  const playerIds = 'kind' in turnOrder && turnOrder.kind === 'individual' ? turnOrder.playerIds : [];
  return { playerIds, startingPlayerId: playerIds[0] };
}

const launchSide = ({ key, displayName, playerIds }: DraftTeam): LaunchSide => ({
  key,
  displayName: displayName.trim() || null,
  playerIds,
});

function sidesOf(draft: SetupDraft): Sides {
  const startingSideKey = startingKeyOf(draft);
  const draftSides = draft.teams.map(launchSide);
  const first = draftSides.find(side => side.key === startingSideKey);
  const second = draftSides.find(side => side.key !== startingSideKey);
  if (!first || !second) throw new Error('Choose which Team throws first.');
  return { selectedPlayerIds: draft.players, draftSides, startingSideKey, launchSides: clone([first, second]) };
}

/** What every game takes from the draft, which stays as it is. Throws what is wrong with it. */
export function launchConfig(given: SetupDraft): LaunchConfig {
  const draft = clone(given);
  const { valid, errors } = m14FinalValidation(draft);
  if (!valid) throw new Error(errors[0] ?? 'Complete the setup before starting.');
  const matchFormat = hfFormat(draft.matchFormat);
  return {
    date: today(),
    matchFormat,
    bestOf: bestOfFormat(matchFormat),
    participantMode: draft.mode ?? 'individual',
    continueAllPlacements: finishesAll(draft),
    ...(draft.mode === 'teams' ? sidesOf(draft) : playersOf(draft)),
  };
}
