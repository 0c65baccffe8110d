/** `Vq.PlayerAccounts`: where another provider of the account dialogs would be plugged in. */
import { Vq } from '../core/root';
import { Modernization } from './modernization';
import { offers, required } from './providers';

/**
 * One list serves both the types and the check in use, so a dialog added here becomes required of
 * providers in both.
 */
const DIALOGS = ['open', 'manage', 'forgot'] as const;
type DialogName = (typeof DIALOGS)[number];

interface AccountProvider extends Record<DialogName, (...given: unknown[]) => unknown> {
  provider?: string;
  sessionInfo?(): object | null;
}

let provider: AccountProvider | null = null;

/**
 * The provider is read when the dialog is called, not when the function is made. The three
 * functions below are built once on loading and would otherwise hold on to null for good.
 */
const forward =
  (name: DialogName) =>
  (...given: unknown[]) =>
    required(provider, 'Player account provider is not configured.')[name](...given);

export const PlayerAccounts = Vq.define('PlayerAccounts', {
  owner: 'optional-player-account-shell',
  contractVersion: 1,
  use(next: AccountProvider | null = null): unknown {
    if (next !== null && !offers(next, [...DIALOGS])) {
      throw new Error('Player account provider must implement open(), manage(), forgot().');
    }
    provider = next;
    // Null passes straight through and makes Modernization drop its entry. Otherwise a small
    // description is registered in place of the provider itself, with a default name if it gives
    // none.
    const adapter = next && { provider: next.provider || 'current-web-player-accounts', contractVersion: 1 };
    Modernization.use('playerAccounts', adapter);
    return Vq.PlayerAccounts;
  },
  active: () => provider,
  available: () => provider !== null,
  open: forward('open'),
  manage: forward('manage'),
  forgot: forward('forgot'),
  // Returns a frozen shallow copy, so the provider's own object stays out of the caller's reach.
  // Null covers three cases: no provider, no sessionInfo method, or no session to report.
  session() {
    const info = provider?.sessionInfo?.();
    return info ? Object.freeze({ ...info }) : null;
  },
  rules: Object.freeze({
    optional: true,
    requiredForLeagueScoring: false,
    linksToExistingPlayer: true,
    createsNoReplacementPlayer: true,
  }),
});
