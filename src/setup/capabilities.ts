/** What the families of the setup can be played as. */
import { clone } from '../core/json';
import { type GameCapabilities, m14PreviewAdapter, type ParticipantCapabilities } from './adapters';

/**
 * Starting scores offered ready-made; supportsCustomScore below says that others are possible too.
 */
export const M14_X01_PRESETS: readonly number[] = [301, 501, 701, 1001];
const M14_X01_LEG_WIN_CHOICES: readonly number[] = Object.freeze([1, 2, 3, 4, 5, 7, 9]);
const M14_X01_SET_WIN_CHOICES: readonly number[] = Object.freeze([1, 2, 3, 4, 5]);

/**
 * Copies the outer record but freezes the participant record that was passed in, so TWO_SIDES
 * itself is frozen after its first use. Variants must spread it into a new object, as the
 * individual games do. The freeze goes no deeper: the choice lists are frozen where they are
 * declared.
 */
const frozen = (capabilities: GameCapabilities): GameCapabilities =>
  Object.freeze({ ...capabilities, participant: Object.freeze(capabilities.participant) });

const TWO_SIDES: ParticipantCapabilities = {
  individualMin: 1,
  individualMax: null,
  teamsMin: 2,
  teamsMax: null,
  teamCount: 2,
  teamsRequireEven: false,
  teamsRequireExactlyFour: false,
  supportsUnevenSides: true,
  allowsGuests: true,
  allowsAddPlayer: false,
  selectionMode: 'multi',
};

/**
 * The other families are spread from this record and override what differs, so a change here
 * reaches them too unless they set that field. Legs per set share the list of set wins.
 */
export const M14_X01_CAPABILITIES = frozen({
  supportsIndividual: true,
  supportsTeams: true,
  supportsSingleLeg: true,
  supportsLegs: true,
  supportsSets: true,
  supportsFirstTo: true,
  supportsBestOf: false,
  supportsCustomScore: true,
  supportsRoundLimit: true,
  legWinChoices: M14_X01_LEG_WIN_CHOICES,
  setWinChoices: M14_X01_SET_WIN_CHOICES,
  legsPerSetChoices: M14_X01_SET_WIN_CHOICES,
  participant: TWO_SIDES,
});

/** The Cricket family. */
export const M15B_TARGET_CAPABILITIES = frozen({
  ...M14_X01_CAPABILITIES,
  supportsCustomScore: false,
  supportsRoundLimit: false,
});

/** Half It and Golf. */
export const M15C_INDIVIDUAL_CAPABILITIES = frozen({
  ...M15B_TARGET_CAPABILITIES,
  supportsTeams: false,
  participant: { ...TWO_SIDES, teamsMin: null, teamCount: 0, supportsUnevenSides: false },
});

/**
 * The 13 field names, taken from the X01 record. The other families have the same ones because
 * they are spread from it.
 */
const M14_CAPABILITY_CONTRACT: readonly string[] = Object.freeze(Object.keys(M14_X01_CAPABILITIES));

/** What is known of a game's capabilities, as a copy. */
export function m14CapabilityContract(gameId?: unknown) {
  // Null both for a game the setup does not offer and for one with identity and family alone; the
  // answer then says valuesAssigned false and values null, with the keys still listed.
  const capabilities = m14PreviewAdapter(gameId)?.capabilities ?? null;
  return {
    keys: [...M14_CAPABILITY_CONTRACT],
    source: capabilities ? 'authoritative-game-adapter' : 'future-authoritative-game-adapter',
    valuesAssigned: capabilities !== null,
    values: clone(capabilities),
  };
}

/** The core of an adapter, empty. */
export const m14GameAdapterContract = () => ({
  gameIdentity: null,
  family: null,
  optionsRenderer: null,
  capabilities: null,
  validation: null,
  matchConfigBuilder: null,
});
