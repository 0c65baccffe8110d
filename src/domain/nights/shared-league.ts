/** The league that a shared night belongs to, as every device and the service know it. */
import { isRecord } from '../../core/json';

/** Renamed leagues keep the key of their first shared name. Empty for a night of no league. */
export function sharedLeagueKey(league: unknown, organisationId: string): string {
  const { name, key } = isRecord(league) ? league : {};
  const of = `${organisationId}:`;
  if (typeof key === 'string' && key.startsWith(of)) return key;
  const known = String(name ?? '').trim();
  return known && of + known.toLowerCase();
}
