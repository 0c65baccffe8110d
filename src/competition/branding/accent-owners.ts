/** Leagues and tournaments, as far as their accents are alike. */
import { ops } from '../../core/operations';
import type { AccentOverride, Id, League, TournamentRecord } from '../../data/records';
import { change } from '../../data/save';
import { leagueById } from '../../domain/leagues';
import { v35TournamentById } from '../../domain/tournaments/records';
import { closeModal } from '../../page/dialog';
import { toast } from '../../page/toast';

declare module '../../core/operations' {
  interface Operations {
    /** The editors that hold the accent block. Each draws from the stored record. */
    v47ManageLeague(leagueId: Id): void;
    v50EditTournamentModal(tournamentId: Id): void;
  }
}

export type OwnerKind = 'league' | 'tournament';
/**
 * Gives both kinds a `leagueId` to read, so code that works on an owner needs no cast to ask which
 * league it belongs to.
 */
export type AccentOwner = (League | TournamentRecord) & Pick<TournamentRecord, 'leagueId'>;
export interface OwnerRef {
  kind: OwnerKind;
  id: Id;
}

export const OWNER_NOUN: Record<OwnerKind, string> = { league: 'League', tournament: 'Tournament' };

export const ownerOf = ({ kind, id }: OwnerRef): AccentOwner | undefined =>
  kind === 'league' ? leagueById(id) : v35TournamentById(id);

/**
 * Looks the owner up again instead of trusting the reference: when its id no longer finds a
 * record, there is nothing to edit and the dialog closes.
 */
export function reopenEditor(ref: OwnerRef): void {
  if (!ownerOf(ref)) closeModal();
  else if (ref.kind === 'league') ops.v47ManageLeague(ref.id);
  else ops.v50EditTournamentModal(ref.id);
}

/**
 * The order matters: the record is changed first, then the message shows, then the editor draws
 * from the new state. If `change` throws, neither the message nor the editor follows. A missing
 * owner stores nothing and says nothing.
 */
export function storeOverride(ref: OwnerRef, override: AccentOverride | null, done: string): void {
  const owner = ownerOf(ref);
  if (owner) {
    change(() => {
      owner.accentOverride = override;
    });
    toast(done, 'good');
  }
  reopenEditor(ref);
}
