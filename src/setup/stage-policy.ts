/** The setup of one stage of a league night: fewer games, played in fewer ways, and saved instead of started. */
import type { GameCapabilities, GameSetupAdapter } from './adapters';
import { M14_X01_PRESETS } from './capabilities';
import type { SetupPolicy } from './policy';

export const CRICKET_AND_PARTY_GAMES = [
  'cricket-standard',
  'mickey-1',
  'cricket-random',
  'cricket-tactics',
  'cricket-cutthroat',
  'party-half-it',
  'party-golf',
];
export const M15D_R3_ALLOWED_GAMES = [...M14_X01_PRESETS.map(score => `x01-${score}`), ...CRICKET_AND_PARTY_GAMES];

function forTeams(can: GameCapabilities): GameCapabilities {
  const { teamsMin, teamCount, supportsUnevenSides } = can.participant;
  const sides = {
    teamsMin: teamsMin ?? 2,
    teamCount: teamCount || 2,
    supportsUnevenSides: supportsUnevenSides !== false,
  };
  return { ...can, participant: { ...can.participant, individualMin: 1, individualMax: null, ...sides } };
}

/** Half It and Golf: everyone alone, in one leg. */
function forParty(can: GameCapabilities): GameCapabilities {
  const nobody = { teamsMin: null, teamsMax: null, teamCount: 0, supportsUnevenSides: false };
  return {
    ...can,
    supportsTeams: false,
    supportsLegs: false,
    supportsSets: false,
    supportsFirstTo: false,
    legWinChoices: [1],
    setWinChoices: [1],
    legsPerSetChoices: [1],
    participant: { ...can.participant, individualMin: 1, individualMax: null, ...nobody },
  };
}

const narrow = (adapter: GameSetupAdapter): GameSetupAdapter => {
  const { capabilities, family } = adapter;
  return { ...adapter, capabilities: capabilities && (family === 'party' ? forParty : forTeams)(capabilities) };
};

export const refuseStageStart = (score: number): string | null =>
  M14_X01_PRESETS.includes(score) ? null : 'League Stages support X01 301, 501, 701, or 1001.';

/** What the night itself brings: who plays in it, and where the stage is saved. */
type NightParts = Pick<SetupPolicy, 'mayTakePart' | 'context'> & Required<Pick<SetupPolicy, 'launch' | 'exit'>>;

export const stagePolicy = (night: NightParts): SetupPolicy => ({
  offers: gameId => M15D_R3_ALLOWED_GAMES.includes(gameId),
  narrow,
  refuseX01Start: refuseStageStart,
  finishAll: false,
  start: { label: 'SAVE STAGE', busy: 'SAVING…', ready: 'Stage complete · ready to save.' },
  exitLabel: 'BACK TO STAGES',
  ...night,
});
