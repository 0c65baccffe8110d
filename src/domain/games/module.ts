/** `Vq.Games`: what other modules ask about a game, in copies. */
import { clone, type JsonRecord } from '../../core/json';
import { neighbour } from '../../core/neighbours';
import { ops } from '../../core/operations';
import { Vq } from '../../core/root';
import { vqGameDefinition } from './catalogue';
import { vqGameFamilies, vqGameFamily, vqGameFamilyFor } from './families';

/** How the shared setup configures one game. */
interface GameAdapter {
  /**
   * The members are `unknown` because this module only passes them on and never calls or inspects
   * them.
   */
  capabilities?: unknown;
  optionsRenderer?: unknown;
  validation?: unknown;
  matchConfigBuilder?: unknown;
}

declare module '../../core/neighbours' {
  interface Neighbours {
    VqM14ASetupPreview: { gameCatalog?(): JsonRecord[] };
  }
}
declare module '../../core/operations' {
  interface Operations {
    m14PreviewAdapter(gameId: string): GameAdapter | null;
  }
}

/**
 * The operation may not be registered yet, so it is looked up at each call, and its absence counts
 * as having no adapter.
 */
const adapter = (gameId: string): GameAdapter | null => ops.m14PreviewAdapter?.(gameId) ?? null;

/**
 * Gives null without an adapter. With one, a missing member becomes null, so callers find all
 * three names.
 */
function options(gameId: string) {
  const found = adapter(gameId);
  return (
    found && {
      renderer: found.optionsRenderer ?? null,
      validate: found.validation ?? null,
      build: found.matchConfigBuilder ?? null,
    }
  );
}

Vq.define('Games', {
  owner: 'shared-game-registry',
  // Cloned so that a caller who changes the result leaves the registry's own families as they
  // were.
  families: () => clone(vqGameFamilies()),
  family: (familyId: unknown) => clone(vqGameFamily(familyId)),
  familyFor: vqGameFamilyFor,
  definition: vqGameDefinition,
  // An absent neighbour or catalogue gives an empty list. The spread copies one level: objects
  // nested in a row stay shared with the neighbour.
  catalog: () => (neighbour('VqM14ASetupPreview')?.gameCatalog?.() ?? []).map(row => ({ ...row })),
  adapter,
  capabilities: (gameId: string) => clone(adapter(gameId)?.capabilities ?? null),
  options,
});
