/** The seven sections of the application, in the order of the navigation bar and of the swipe. */
export const V48_NAV = Object.freeze([
  ['home', '⌂', 'Home'],
  ['current', '▶', 'Play'],
  ['leagues', '◆', 'Leagues'],
  ['tournaments', '◇', 'Tournaments'],
  ['players', '♙', 'Players'],
  ['achievements', '★', 'Achievements'],
  ['more', '•••', 'More'],
] as const);

export type Section = (typeof V48_NAV)[number][0];

export const UI659_SECTIONS: readonly Section[] = Object.freeze(V48_NAV.map(([page]) => page));

export const UI659_LABELS: Readonly<Record<Section, string>> = Object.freeze({
  home: 'Home',
  current: 'Play',
  leagues: 'Leagues',
  tournaments: 'Tourney',
  players: 'Players',
  achievements: 'Awards',
  more: 'More',
});

export const isSection = (page: unknown): page is Section => UI659_SECTIONS.includes(page as Section);

/** Pages that belong to a section without being it. */
const WITHIN: Record<string, Section> = {
  games: 'current',
  golf: 'current',
  'new-night': 'leagues',
  'new-tournament': 'tournaments',
  'tournament-detail': 'tournaments',
  'player-profile': 'players',
  history: 'more',
  records: 'more',
  settings: 'more',
  stats: 'more',
};

/** The section that is marked while a page is shown. */
export const v48NavActive = (page: string): string => WITHIN[page] ?? page;
