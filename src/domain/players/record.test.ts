/*
 * Follows a player record through normalizing, validation, patching, promotion and eligibility,
 * and ends with documents that migration refuses. Most tests start from one sound record and
 * change a field or two, so that a failure points at a single rule. Texts given to `toThrow` need
 * only be part of the message.
 */
import { describe, expect, it } from 'vitest';
import type { PlayerRecord } from '../../data/records';
import {
  applyPlayerMetadata,
  createGuestPlayer,
  isPlayerEligibleForNewEvent,
  isValidCountry,
  isValidYearBorn,
  migrateStateV9ToV10,
  normalizePlayerForState,
  promoteGuestToFull,
  validatePlayersV10,
} from './record';

/**
 * Built as a guest to get every field, then made full. `change` is spread last, so a test can
 * override even the id and the type.
 */
const player = (change: Partial<PlayerRecord> = {}) =>
  ({ ...createGuestPlayer({ displayName: 'Ann' }, { id: 'a' }), playerType: 'full', ...change }) as PlayerRecord;

describe('a player record', () => {
  it('of the older model becomes a full player without metadata', () => {
    const old = { id: 'a', playerType: 'guest', countryFrom: 'GB', email: 'a@b.c' };
    // The second argument is the version that the record comes from. At 9 the type and the
    // metadata are reset, even a valid 'GB'.
    expect(normalizePlayerForState(old, 9)).toMatchObject({ playerType: 'full', countryFrom: null, email: null });
    // Without a version the values are kept but tidied: ' gb ' becomes 'GB', '3' becomes 3, and
    // blank or missing ones become null.
    expect(normalizePlayerForState({ countryFrom: ' gb ', manualLevel: '3', yearBorn: '' })).toEqual({
      playerType: 'full',
      countryFrom: 'GB',
      countryLivesIn: null,
      manualLevel: 3,
      yearBorn: null,
      email: null,
    });
  });

  // Validation does not tidy: 'gb' is refused here, although normalizing would turn it into 'GB'.
  it.each<[Partial<PlayerRecord>, string]>([
    [{ id: '' }, 'Player id must be a non-empty stable string.'],
    [{ displayName: ' ' }, 'Player a displayName is required.'],
    [{ countryFrom: 'gb' }, 'Player a countryFrom must be a valid ISO 3166-1 alpha-2 code or null.'],
    [{ manualLevel: 2.5 }, 'Player a manualLevel must be null or an integer from 1 to 5.'],
    [{ yearBorn: 2027 }, 'Player a yearBorn must be null or an integer from 1900 through 2026.'],
    [{ email: 'x'.repeat(255) }, 'Player a email metadata is invalid.'],
    [{ email: 'a\nb' }, 'Player a email metadata is invalid.'],
  ])('with %o is refused', (change, message) => {
    // The current year is passed in, so 2027 stays out of range whenever the test runs.
    expect(() => validatePlayersV10([player(change)], 2026)).toThrow(message);
  });

  it('may share its name but not its id', () => {
    expect(validatePlayersV10([player(), player({ id: 'b' })])).toBe(true);
    expect(() => validatePlayersV10([player(), player()])).toThrow('players contains duplicate ID a.');
    expect([isValidCountry('XX'), isValidYearBorn(1900), isValidYearBorn(1899)]).toEqual([false, true, false]);
  });

  it('takes a sound patch in place and refuses any other without a change', () => {
    const ann = player({ countryFrom: 'GB' });
    // `id` and `active` are no metadata: the patch is accepted, but they are passed over. The same
    // object comes back, not a copy.
    expect(applyPlayerMetadata(ann, { countryFrom: null, id: 'x', active: false })).toBe(ann);
    expect(ann).toMatchObject({ id: 'a', active: true, countryFrom: null });
    expect(() => applyPlayerMetadata(ann, { displayName: ' ' })).toThrow('displayName is required.');
    // A patch is checked before anything is written, so the old name survives the refusal.
    expect(ann.displayName).toBe('Ann');
  });

  it('of a guest is promoted without losing its id', () => {
    const guest = createGuestPlayer({ displayName: ' Bo ' });
    expect(guest).toMatchObject({ displayName: 'Bo', playerType: 'guest', nickname: '', yearBorn: null });
    // Those who read the stored document know its fields in this order.
    expect(Object.keys(guest).join()).toBe(
      'id,realName,nickname,nameMode,displayName,photoData,preferredDouble,active,createdAt,' +
        'playerType,countryFrom,countryLivesIn,manualLevel,yearBorn,email',
    );
    // Promotion changes the type and keeps the id, so whatever refers to the guest still finds the
    // player.
    expect(promoteGuestToFull(guest)).toMatchObject({ id: guest.id, playerType: 'full' });
    expect(() => createGuestPlayer({ displayName: '  ' })).toThrow('Guest Player display name is required.');
  });

  // After the record come the answer by default and the answer with `includeGuests`. The option
  // admits guests but no archived player.
  it.each([
    [player(), true, true],
    [player({ playerType: 'guest' }), false, true],
    [player({ active: false }), false, false],
  ])('is eligible by its type and state', (record, alone, withGuests) => {
    expect(isPlayerEligibleForNewEvent(record)).toBe(alone);
    expect(isPlayerEligibleForNewEvent(record, { includeGuests: true })).toBe(withGuests);
  });

  // The last row has no version and is still refused, for its players.
  it.each([
    [{ version: 11, players: [] }, 'State was created by a newer unsupported Vq version.'],
    [{ version: 2.5, players: [] }, 'State version must be a positive integer.'],
    [{ players: {} }, 'State players must be an array.'],
  ])('is not migrated with a document %o', (document, message) => {
    expect(() => migrateStateV9ToV10(document)).toThrow(message);
  });
});
