/** The Leagues page of a phone that has joined a night: its card, the night's table and the season, as the service counts them. */

import { hubPlaces } from '../../competition/leagues/league-play';
import { onClick } from '../../core/controls';
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { remembered } from '../../core/memory';
import { ops } from '../../core/operations';
import { state } from '../../data/document';
import { saveSoon } from '../../data/save';
import { sharedLeagueName } from '../../domain/leagues';
import { badge, card, choice, emptyState, table, tabs } from '../../page/kit';
import { pageHeading, pageOf } from '../../page/page-head';
import { telling } from '../actions';
import { client, sync } from '../client';
import { nightName, vq27NightPhonePanel } from './phones';

type Count = 'matchesPlayed' | 'wins' | 'losses' | 'seasonPoints' | 'nightsPlayed' | 'scores180' | 'totalDarts';
/**
 * Every figure is optional, and the tables decide what a missing one looks like: 0 for counts, a
 * dash for the average and the checkout.
 */
interface DashboardRow extends Partial<Record<Count | 'position' | 'average' | 'highestCheckout', number>> {
  displayName: string;
  tied?: boolean;
  stageWins?: Record<string, number>;
}

export interface Dashboard {
  live?: { acceptedResults?: number; totalMatches?: number; rows?: DashboardRow[] };
  season?: { label?: string; rows?: DashboardRow[] };
}

/** The last good answer stays until the page is loaded again. */
const vq47LeagueDashboard = remembered(() => ({ answer: null as Dashboard | null, loading: false }));

const bold = (figure = 0) => html`<strong>${figure}</strong>`;
/**
 * The two leading cells of a row in both tables. They have to stay in step with 'Player' and
 * 'Pos', which open both heads.
 */
const placed = ({ displayName, tied, position }: DashboardRow): MarkupPart[] => [
  html`<span class="standing">${personName(displayName)}${tied && badge('Tied')}</span>`,
  position,
];

/**
 * Text in place of a table is the notice for an empty list. The footer stands under either.
 */
const figuresCard = (head: Parameters<typeof card>[0], content: Markup | string, footer: string): Markup =>
  card(head, [
    typeof content === 'string' ? html`<p class="notice">${content}</p>` : content,
    html`<p class="note">${footer}</p>`,
  ]);

export function vq47LiveTable({ live: { acceptedResults = 0, totalMatches = 0, rows = [] } = {} }: Dashboard): Markup {
  // The columns are the union of the stages in all rows, as one player may have won in a stage
  // where another did not. Keys are text, so they are sorted as numbers: '10' and '2' come out as
  // 2, 10.
  const stages = [...new Set(rows.flatMap(row => Object.keys(row.stageWins ?? {})))].sort((a, b) => +a - +b);
  // The cells must follow the order of `head` below. With stages 1 and 2 both have seven places:
  // Player, Pos, S1, S2, MP, W, L. A player without a win in a stage gets 0 there.
  const cells = (row: DashboardRow) => [
    ...placed(row),
    ...stages.map(stage => row.stageWins?.[stage] ?? 0),
    row.matchesPlayed ?? 0,
    bold(row.wins),
    row.losses ?? 0,
  ];
  const head = ['Player', 'Pos', ...stages.map(stage => `S${stage}`), 'MP', 'W', 'L'];
  return figuresCard(
    { eyebrow: 'Tonight', title: 'Live League Table', aside: badge(`${acceptedResults}/${totalMatches} RESULTS`) },
    rows.length
      ? table({ label: 'Live League Table', head, rows: rows.map(cells) })
      : 'No accepted result has been recorded for tonight yet.',
    'This table updates from accepted League Night results. Unfinished matches do not affect it.',
  );
}

export function vq47SeasonStats({ season: { label, rows = [] } = {} }: Dashboard): Markup {
  // The average is shown only when darts were counted: 54.32 becomes 54.3, and with no darts a
  // dash stands for it. If darts are there but the average is not, it reads 0.0. A highest
  // checkout of 0 is a dash as well.
  const cells = (row: DashboardRow) => [
    ...placed(row),
    bold(row.seasonPoints),
    ...[row.nightsPlayed, row.matchesPlayed, row.wins, row.scores180].map(count => count ?? 0),
    row.totalDarts ? (Number(row.average) || 0).toFixed(1) : '—',
    row.highestCheckout || '—',
  ];
  const head = ['Player', 'Pos', 'Pts', 'Nights', 'MP', 'W', '180', '3DA', 'High CO'];
  return figuresCard(
    { eyebrow: 'Season', title: label || 'Season statistics', aside: badge('LIVE', 'good') },
    rows.length
      ? table({ label: 'Season statistics', kind: 'season-table', head, rows: rows.map(cells) })
      : 'No season results have been recorded yet.',
    'Season points use completed League Nights. Match/scoring statistics update as accepted results arrive.',
  );
}

/**
 * Tonight's tab needs no answer from the service. The others show the answer already held, even
 * while a newer one is loading, so the empty state appears only before the first good answer.
 */
function tabBody(tab: string): Markup {
  const { answer, loading } = vq47LeagueDashboard;
  if (tab === 'tonight') return vq27NightPhonePanel();
  if (answer) return tab === 'live' ? vq47LiveTable(answer) : vq47SeasonStats(answer);
  return emptyState(
    loading ? 'Loading League statistics…' : 'League statistics have not been loaded yet.',
    null,
    html`<button type="button" class="primary" data-vq47-refresh-stats>Load statistics</button>`,
  );
}

const TABS = { tonight: 'Tonight', live: 'Live Table', season: 'Season Stats' };

declare module '../../data/records' {
  interface UiState {
    /** One of `TABS`. */
    vq47LeagueTab?: string;
  }
}

function vq47DeviceLeague(): Markup {
  // The tab is kept in the saved state of the page. A value that is not in `TABS` marks no tab as
  // chosen, and `tabBody` treats it like the season.
  const tab = String(state.ui.vq47LeagueTab || 'tonight');
  const choices = Object.entries(TABS).map(([id, label]) =>
    choice(label, id === tab, html`data-vq47-league-tab="${id}"`),
  );
  const refresh = html`<button type="button" data-vq47-refresh-stats>Refresh</button>`;
  return pageOf(
    pageHeading('Leagues', personName(sharedLeagueName() || 'Wenlo & Darts'), nightName('League Night'), refresh),
    [tabs('Leagues', choices), tabBody(tab)],
  );
}
// Set when this module is loaded, so the page can be drawn through `hubPlaces` without an import
// of this module.
hubPlaces.vq47DeviceLeague = vq47DeviceLeague;

async function vq47LoadLeagueDashboard(): Promise<void> {
  const held = vq47LeagueDashboard;
  // One load at a time, and only on a phone that has joined a night. Further taps while one is
  // running do nothing.
  if (held.loading || !sync()?.isNightPhone?.()) return;
  held.loading = true;
  await telling(async () => {
    // The answer is replaced only once the call has succeeded. If it fails, the tables keep the
    // figures they had.
    held.answer = await client().quickCall<Dashboard>('league-dashboard');
  });
  held.loading = false;
  // The user may have gone to another page during the call, which then needs no redraw. The answer
  // is held for the next visit.
  if (state.ui.page === 'leagues') ops.renderApp();
}

onClick('data-vq47-league-tab', tab => {
  state.ui.vq47LeagueTab = tab;
  saveSoon();
  // The load is started before the redraw on purpose. It runs up to its first wait at once and
  // sets `loading`, so the redraw below can already say that statistics are loading.
  if (tab !== 'tonight') void vq47LoadLeagueDashboard();
  ops.renderApp();
});
onClick('data-vq47-refresh-stats', () => {
  void vq47LoadLeagueDashboard();
  ops.renderApp();
});
