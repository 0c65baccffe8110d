/** What is not as if nothing had ever broken. */
import type { Answer } from '../../testing/client';
import type { League } from './league';
import { NOT_ALONE } from './people';
import type { World } from './world';

const sorted = (rows: Answer[], name: string) => rows.map(row => row[name]).sort();

/**
 * Reduces the service's nights to the form that page.stages() is compared with. Matches marked
 * vq46Final drop out, and match ids and nights are sorted, so their order in the answer makes no
 * difference.
 */
const stagesIn = ({ leagueNights }: Answer) =>
  leagueNights
    .map(({ name, paused, configuration }: Answer) => [
      name,
      paused,
      configuration.stagePlans.map((plan: Answer) => [plan.number, plan.playMode]),
      configuration.matches.flatMap((match: Answer) => (match.vq46Final ? [] : [match.id])).sort(),
    ])
    .sort();

/**
 * Collects faults instead of stopping at the first; an empty list means that the league is whole.
 * It needs a host among people, as hosts[0] gives the standings when asAlone is false.
 */
export async function faultsOf(league: League, { trail }: World): Promise<string[]> {
  const { client, people } = league;
  const hosts = league.hosts();
  // Both SOMEBODY IS STUCK and THE NIGHT IS STUCK match here, so such a note is a fault in itself.
  const found = trail.filter(line => /THE SERVICE FAILED|UNDOES|IS STUCK/.test(line));
  // Compared as JSON, so order counts: lists without a fixed order have to be sorted first.
  const compare = (what: string, ...[seen, wanted]: [unknown, unknown]) => {
    const [is, should] = [JSON.stringify(seen), JSON.stringify(wanted)];
    if (is !== should) found.push(`${what}: ${is} instead of ${should}`);
  };
  // Once the trail holds one of these texts, a device playing alone is no measure any more, and
  // the hosts are only held against the first of them.
  const asAlone = !trail.some(line => NOT_ALONE.some(text => line.includes(text)));
  const alone = league.newDevice('alone', 'local', league.players).page;
  for (const night of league.played) alone.playAlone(night);
  const standings = (asAlone ? alone : hosts[0]!).standings();
  const players = (await client.ok('GET sync/players')).players
    .map((row: Answer) => [row.organizationPlayerId, row.displayName, row.profile.countryFrom])
    .sort();
  // Only the service's names are sorted, so league.players must have its letters in ascending
  // order, as 'efghi' and 'pqr' do.
  compare('the players of the league', players.map(([, name]: string[]) => name![0]).sort(), [...league.players]);
  const stages = stagesIn(await client.ok('GET league-nights'));
  const nights = league.played.map(({ name = 'Night' }) => name).sort();
  compare(
    'the nights of the league',
    stages.map(([name]: string[]) => name),
    nights,
  );
  for (const { role, device, isInformed } of people) {
    const { name, page } = device;
    compare(`${name} has still to send`, page.unsent(), []);
    compare(`${name} still offers`, page.buttons(), []);
    const hidden = page.hiddenPlayers();
    // What a device hides is taken out of the expectation, so it does not count as missing there.
    const seen = players.filter(([id]: string[]) => !hidden.includes(id!));
    if (role === 'host' || isInformed) compare(`the players of ${name}`, page.players(), seen);
    if (role !== 'host') continue;
    compare(`the stages of ${name}`, page.stages(), stages);
    compare(`for ${name} the night is done`, page.isDone(), true);
    compare(`the standings of ${name}`, page.standings(), standings);
  }
  for (const { eventId, localId } of (await client.ok('GET tournaments')).events) {
    const { event } = await client.ok(`GET tournaments/${eventId}`);
    const letters = new Map(event.roster.map((entry: Answer) => [entry.id, entry.displayName[0]]));
    const told = event.stages.flatMap((stage: Answer) => stage.matches);
    const shown = told.map((match: Answer) => [match.id, letters.get(match.winnerId) ?? null]);
    for (const page of hosts)
      if (page.events().includes(localId)) compare('a tournament as it is shown', shown, page.bracket(localId));
  }
  const { results } = await client.ok('GET results');
  const { matches } = await client.ok('GET venue-state');
  const played = matches.filter((match: Answer) => match.status !== 'cancelled');
  // An id stays in its list as often as it occurs, so two results for one match are a fault too.
  compare('the matches with a result', sorted(results, 'matchId'), sorted(played, 'id'));
  const { conflicts } = await client.ok('GET result-conflicts');
  if (asAlone) compare('late scores that contradict a result', sorted(conflicts, 'matchId'), []);
  return found;
}
