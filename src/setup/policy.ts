/** Where a setup differs by what it is for. A league night has a policy of its own while it edits a stage. */
import type { PlayerRecord } from '../data/records';
import type { GameSetupAdapter } from './adapters';

export interface SetupPolicy {
  offers(gameId: string): boolean;
  /** The adapter with less than the game itself can do. */
  narrow(adapter: GameSetupAdapter): GameSetupAdapter;
  /** Why an X01 game may not start from a score that the game itself accepts. */
  refuseX01Start(score: number): string | null;
  mayTakePart(player: PlayerRecord): boolean;
  finishAll: boolean;
  /** What the last button does, and what it says. */
  start: { label: string; busy: string; ready: string };
  /** Takes the place of starting a game. */
  launch?(): unknown;
  /** Takes the place of leaving the setup. */
  exit?(): void;
  exitLabel: string;
  /** The line in the head, when it is not the game. */
  context?: string;
}

const casualPolicy: SetupPolicy = {
  offers: () => true,
  narrow: adapter => adapter,
  refuseX01Start: () => null,
  mayTakePart: () => true,
  finishAll: true,
  start: { label: 'START GAME', busy: 'STARTING…', ready: 'Setup complete · ready to start.' },
  exitLabel: 'EXIT SETUP',
};

/** Asked at every use, so that no way out of a stage can leave its policy standing. */
export const policyPlaces = { stage: (): SetupPolicy | null => null };

export const setupPolicy = (): SetupPolicy => policyPlaces.stage() ?? casualPolicy;
