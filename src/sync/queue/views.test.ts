/*
 * Pins the profile hash of one sample player to a literal, so that a change in the hashed fields,
 * their order or the hash function fails here.
 */
import { expect, it } from 'vitest';
import { profileIn } from '../../core/profile';
import type { PlayerRecord } from '../../data/records';
import { playerHashes } from './views';

it('a profile that nobody has touched keeps its hash in every version, or every device would upload all players', () => {
  const player: PlayerRecord = {
    id: 'p1',
    ...profileIn({ realName: 'Ann', countryFrom: 'GB', manualLevel: 3, yearBorn: 1990, email: 'a@b.c' }),
    preferredDouble: 'D16',
    displayName: 'Ann',
    photoData: '',
    active: true,
    createdAt: '',
  };
  expect(playerHashes(player).profileHash).toBe('85143b64');
});
