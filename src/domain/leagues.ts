import { flag, html, type Markup } from '../core/markup';
import { neighbour } from '../core/neighbours';
import { state } from '../data/document';
import type { League } from '../data/records';

export const leagueById = (id: unknown): League | undefined => state.leagues.find(league => league.id === id);

/** Of the league that this device is signed in to, or plays for. */
export const sharedLeagueName = (): string | undefined =>
  neighbour('VqM22Sync')?.sessionInfo?.()?.activeOrganization?.name;

export const leagueNameOf = (id: unknown): string => leagueById(id)?.name ?? 'Standalone Night';

/** The choices of a league chooser: every active league, and the chosen one even when it is archived. */
export function leagueOptions(selected = '', includeAll = false): Markup {
  const offered = state.leagues.filter(league => league.active || league.id === selected);
  const all = includeAll ? [{ id: 'all', name: 'All leagues' }] : [];
  return html`${[...all, ...offered].map(
    ({ id, name }) =>
      html`<option value="${id}"${flag('selected', id === selected)} data-vq-no-translate>${name}</option>`,
  )}`;
}
