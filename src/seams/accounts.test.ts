/*
 * Checks how the seams answer before, during and after a provider is plugged in. Each provider is
 * kept by its module, so every use call affects the lines after it and the steps within a test
 * cannot be reordered. What is given to Auth shows through in PlayerIdentity, and what is given to
 * PlayerAccounts shows through in Modernization.
 */
import { expect, it } from 'vitest';
import { replaceState } from '../data/document';
import { aSeason } from '../testing/documents';
import { Auth } from './auth';
import { Modernization } from './modernization';
import { PlayerAccounts } from './player-accounts';
import { PlayerIdentity } from './player-identity';

it('whoever uses the device is a guest who may play, until a provider says otherwise', async () => {
  expect([Auth.hasPermission('play:local'), Auth.hasPermission('manage')]).toEqual([true, false]);
  await expect(Auth.signIn()).rejects.toThrow('No authentication provider configured.');
  expect(() => Auth.use({} as never)).toThrow('Vq.Auth provider must implement currentUser().');
  // The "*" permission covers "manage" without naming it. This user has no display name, so the
  // identity falls back to "Guest" although it is an account.
  Auth.use({ currentUser: () => ({ id: 'u', type: 'user', permissions: ['*'] }) });
  expect(Auth.hasPermission('manage')).toBe(true);
  expect(PlayerIdentity.currentActor()).toMatchObject({ kind: 'account', accountId: 'u', displayName: 'Guest' });
  // A provider that reports nobody leads back to the guest. It has no signOut either, so signing
  // out simply resolves to the guest.
  Auth.use({ currentUser: () => null });
  expect([await Auth.signOut(), PlayerIdentity.currentActor().kind]).toEqual([Auth.guest, 'guest-device']);
});

it("a player's identity follows the roster, and only a player on it can have an account", () => {
  replaceState(aSeason());
  // The empty organizationPlayerId is passed over and canonicalPlayerId becomes the stable key;
  // the numeric id 7 comes back as the string "7".
  const visitor = { id: 7, organizationPlayerId: '', canonicalPlayerId: 'shared', nickname: 'Vic' };
  expect(PlayerIdentity.fromPlayer(visitor)).toMatchObject({ playerId: '7', stableKey: 'shared', displayName: 'Vic' });
  expect(['a', 'nobody'].map(PlayerIdentity.stablePlayerKey)).toEqual(['a', null]);
  // Being listed in the match is not sufficient: "gone" is in playerIds and still gives null, as
  // does "b", who is not in it.
  const match = { id: 5, playerIds: ['a', 'gone'] };
  expect(['a', 'b', 'gone'].map(id => PlayerIdentity.scheduled(match, id))).toMatchObject([
    { kind: 'scheduled-player', matchId: '5' },
    null,
    null,
  ]);

  expect(PlayerIdentity.linkage('a')).toMatchObject({ account: null, linked: false });
  expect(() => PlayerIdentity.useAccountResolver('me' as never)).toThrow('must be a function.');
  // The resolver finds an account for the visitor too, yet the linkage stays false for someone who
  // is not on the roster.
  PlayerIdentity.useAccountResolver(({ stableKey }) => ({ of: stableKey }));
  expect(PlayerIdentity.linkage('a')).toMatchObject({ account: { of: 'a' }, linked: true });
  expect([PlayerIdentity.accountFor(visitor), PlayerIdentity.linkage(visitor).linked]).toEqual([
    { of: 'shared' },
    false,
  ]);
});

it('the account dialogs are forwarded to a whole provider, and to no other', () => {
  expect(() => PlayerAccounts.open()).toThrow('Player account provider is not configured.');
  const echo = (...given: unknown[]) => given;
  PlayerAccounts.use({ open: echo, manage: echo, forgot: echo, sessionInfo: () => ({ email: 'a' }) });
  // The refusal leaves the earlier provider in place, which the next line shows by still getting
  // its echo.
  expect(() => PlayerAccounts.use({ open: echo, manage: echo } as never)).toThrow('open(), manage(), forgot().');
  expect([PlayerAccounts.manage('o', 'p'), PlayerAccounts.session()]).toEqual([['o', 'p'], { email: 'a' }]);
  expect(Modernization.capability('playerAccounts').provider).toBe('current-web-player-accounts');
  // Null clears the provider and its Modernization entry together.
  PlayerAccounts.use(null);
  expect([PlayerAccounts.available(), Modernization.active('playerAccounts')]).toEqual([false, null]);
});
