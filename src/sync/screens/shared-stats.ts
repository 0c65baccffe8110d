/** The league's own count of matches, as the first card of the Statistics page. */
import { html, type MarkupPart, personName } from '../../core/markup';
import { badge, card, table } from '../../page/kit';
import { client } from '../memory';

/**
 * Joins the statistics and players of the remote copies by organizationPlayerId into one table.
 * Without statistics it answers null, so no empty card stands on the page.
 */
export function sharedStatsCard(): MarkupPart {
  const { statistics = [], players = [] } = client.side?.remote ?? {};
  if (!statistics.length) return null;
  const names = new Map(players.map(player => [player.organizationPlayerId, player.displayName]));
  // An id without a player, or with an empty display name, is shown as the id itself, so its
  // counts still get a row.
  const rows = statistics.map(({ organizationPlayerId: id, matchesPlayed, wins, losses }) => [
    personName(names.get(id) || id),
    matchesPlayed,
    wins,
    losses,
  ]);
  const title = 'Shared canonical stats';
  return card(
    {
      title,
      note: 'Shared from completed Vq Results.',
      aside: badge('Vq', 'accent'),
      marks: html`id="vq-m2-canonical-stats"`,
    },
    table({ label: title, head: ['Player', 'Played', 'Wins', 'Losses'], rows }),
  );
}
