/** `Vq.Auth`: who is using the device. Without a provider that is a guest, who may play. */
import { Vq } from '../core/root';
import { offers } from './providers';

interface User {
  id?: string | null;
  type?: string;
  displayName?: string;
  roles?: readonly string[];
  permissions?: readonly string[];
}

interface AuthProvider {
  currentUser(): User | null | undefined;
  signIn?(options?: unknown): unknown;
  signOut?(): unknown;
}

const guest: User = Object.freeze({
  id: null,
  type: 'guest',
  displayName: 'Guest',
  roles: Object.freeze(['guest']),
  permissions: Object.freeze(['play:local']),
});

let provider: AuthProvider | null = null;

/**
 * The provider is asked on every call, so a change of user shows at once. A null or undefined
 * answer becomes the guest.
 */
const currentUser = (): User => provider?.currentUser() || guest;
/**
 * Hands out a copy, so callers cannot alter the user's own list. A user without permissions gets
 * an empty list, not the guest's.
 */
const permissions = (): string[] => [...(currentUser().permissions ?? [])];

export const Auth = Vq.define('Auth', {
  owner: 'provider-neutral-auth-boundary',
  contractVersion: 1,
  guest,
  // Calling it without an argument removes the provider. The check comes before the assignment, so
  // a refused provider leaves the present one working.
  use(next: AuthProvider | null = null): unknown {
    if (next !== null && !offers(next, ['currentUser'])) {
      throw new Error('Vq.Auth provider must implement currentUser().');
    }
    provider = next;
    return Vq.Auth;
  },
  currentUser,
  // Without a provider signing in rejects, while signing out below resolves to the guest.
  signIn: (options?: unknown) =>
    provider?.signIn ? provider.signIn(options) : Promise.reject(new Error('No authentication provider configured.')),
  signOut: () => (provider?.signOut ? provider.signOut() : Promise.resolve(guest)),
  permissions,
  hasPermission: (permission: string) => permissions().some(held => held === '*' || held === permission),
});
