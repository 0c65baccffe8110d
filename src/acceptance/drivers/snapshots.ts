/** What the open match and its scorer show, as plain values. What is missing reads as false, empty, 0 or null. */
import { $ } from '../../core/dom';
import { clone } from '../../core/json';
import type { MatchRecord } from '../../data/records';
import { hfFormatForMatch } from '../../domain/match-format';
import { activeNight, openMatch } from '../../domain/open-play';
import { isTeamPlay, isX01 } from '../../domain/sides/sides';
import { throwerOf as targetThrowerOf } from '../../games/cricket/engine';
import { m13fTacticsShellData } from '../../games/cricket/screens/header';
import { m13dIsSharedTargetMatch, m13fIsTacticsCricket } from '../../games/cricket/screens/variants';
import { throwerOf } from '../../games/x01/turn';
import { count, has, valuesOf } from '../fixtures/hands';

/**
 * Gives a new empty fragment at each call. Queries on it match nothing, so a missing region needs
 * no separate branch in the readers below.
 */
const NOTHING = () => document.createDocumentFragment();
/**
 * Without `#main` the search runs on an empty fragment and does not widen to the rest of the page.
 */
const main = (): ParentNode => $('#main') ?? NOTHING();
const shell = () => $('.m13-target-shell', main());
/**
 * The default region is worked out at each call, so the text comes from the page as it stands
 * then. A missing element and a blank one both read as ''.
 */
const said = (selector: string, region: ParentNode = main()) => $(selector, region)?.textContent?.trim() ?? '';

const OLDER_ROOTS = {
  mickey: '.v25-mickey, .v48-mickey, .v6537-mickey-parity, .t65-team-target',
  cricket: '.v25-cricket, .v45-cricket, .t65-team-target, .v6537-team-cricket-board',
  format: '.v25-cricket, .v45-cricket, .t65-team-target',
};
/**
 * One match of any selector in the list is enough. The cricket and format lists share selectors,
 * so one leftover board can show up under both kinds.
 */
export const hasOlderScorer = (kind: keyof typeof OLDER_ROOTS, region = main()): boolean =>
  has(OLDER_ROOTS[kind], region);

export const bandsOf = (region: ParentNode) => ({
  double: has('[data-m13-target="D"]', region),
  treble: has('[data-m13-target="T"]', region),
});

/**
 * `undo` and `end` hold the label of the button, not whether it can be pressed.
 */
export const panelsOf = (region: ParentNode) => ({
  current: has('.m13-current-turn', region),
  history: has('.m13-history', region),
  undo: said('#target-undo', region),
  end: said('#target-end', region),
});

/**
 * Whose turn it is, by the rule of the game that is open. X01 is asked first, then the games with
 * a shared target board.
 */
function currentThrower(match: MatchRecord | undefined) {
  const known =
    match?.engine && (isX01(match) ? throwerOf(match) : m13dIsSharedTargetMatch(match) && targetThrowerOf(match));
  // Catches every way to have no thrower: no match, no engine, a game of neither family, or a turn
  // function that gives nothing. The keys stay, so a spread of the result has the same shape.
  if (!known) return { playerId: null, sideId: null };
  // The side counts in team play alone. In an individual match it reads null even if the thrower
  // carries one.
  return { playerId: known.playerId, sideId: isTeamPlay(match) ? (known.sideId ?? null) : null };
}

/**
 * Rows, bands and panels are counted inside the shell, while `legacy` and `context` look through
 * the whole main region. An older scorer left beside the shell is therefore still noticed.
 */
export function m13aRuntimeSnapshot() {
  const root = shell();
  // The fallback has to be a real region: `said` would take undefined as a call for its default
  // and search all of `#main`.
  const region = root ?? NOTHING();
  return {
    root: root !== null,
    rootClass: root?.className ?? '',
    legacy: hasOlderScorer('mickey'),
    competitors: count('.m13-competitor', region),
    rows: count('.m13-target-row', region),
    ...bandsOf(region),
    ...panelsOf(region),
    context: said('.m13b-shell-context'),
    fullyClosed: count('.vq-target-fully-closed', region),
  };
}

const ownersOf = () => ({
  bodyOwner: $('[data-m13b-scorer-body]', main())?.dataset.bodyOwner ?? '',
  shared: shell()?.dataset.m13dTargetScorer ?? '',
});

/**
 * Unlike the snapshot above, this one counts rows and panels across the main region, so they can
 * be present while `root` is false.
 */
export function m13dRuntimeSnapshot() {
  const match = openMatch();
  return {
    type: match?.type ?? '',
    variant: match?.cricketVariant ?? '',
    root: shell() !== null,
    ...ownersOf(),
    legacy: hasOlderScorer('cricket'),
    rows: count('.m13-target-row', main()),
    ...panelsOf(main()),
    previous: said('[data-m13c-prev]'),
    context: said('.m13b-shell-context'),
    ...currentThrower(match),
  };
}

/**
 * The spread must come first: `rows` is a count in the inner snapshot and is replaced here by the
 * list of target values. The targets are cloned so that later darts cannot alter a snapshot
 * already taken.
 */
export const m13eRuntimeSnapshot = () => ({
  ...m13dRuntimeSnapshot(),
  targets: clone(openMatch()?.targets ?? []),
  rows: valuesOf('data-m13-target', main()),
});

export function m13fRuntimeSnapshot() {
  const match = openMatch();
  // The header data is worked out for a tactics match alone. For another game, or with no match
  // open, it stays null and both labels read as ''.
  const header = match && m13fIsTacticsCricket(match) ? m13fTacticsShellData(activeNight() ?? null, match) : null;
  return {
    ...m13eRuntimeSnapshot(),
    range: Number(match?.tacticsRange) || 0,
    mode: match?.tacticsMode ?? '',
    overkill: Boolean(match?.tacticsOverkill),
    maxRounds: Number(match?.maxRounds) || 0,
    ...bandsOf(main()),
    progress: header?.progressLabel ?? '',
    format: header?.formatLabel ?? '',
  };
}

/**
 * Here `progress` is the text drawn on the page, whereas the tactics snapshot takes it from the
 * header's data. The points come from the engine and not from the screen.
 */
export const m13gRuntimeSnapshot = () => ({
  ...m13eRuntimeSnapshot(),
  progress: said('.m13b-shell-meta'),
  points: clone(openMatch()?.engine?.points ?? {}),
});

/**
 * With no match open the format reads 'off', and the set and leg numbers read 1, not 0, as at the
 * start of a match.
 */
export function m13hFormatRuntimeSnapshot() {
  const match = openMatch();
  // The empty object lets the destructuring work without a match. The defaults step in for
  // undefined members, not for null ones.
  const { setWins = {}, legWins = {}, currentSetLegWins = {}, engine } = match ?? {};
  return {
    ...ownersOf(),
    legacy: hasOlderScorer('format'),
    progress: said('.m13b-shell-meta'),
    ...currentThrower(match),
    status: match?.status ?? '',
    phase: engine?.phase ?? '',
    format: match ? hfFormatForMatch(match).mode : 'off',
    setNumber: engine?.setNumber ?? 1,
    legNumber: engine?.legNumber ?? 1,
    ...clone({ setWins, legWins, currentSetLegWins }),
    transition: has('.hf-summary-shell, .hf-transition', main()),
  };
}

/** All that a correction can change. */
export function m13cStateSnapshot(match: MatchRecord | null | undefined) {
  if (!match) return null;
  // `Reflect.get` throws on anything that is not an object, so a match without an engine gets a
  // small one to read from.
  const engine = match.engine ?? { kind: '' };
  // These two flags decide which members are copied. A member of the other family reads null, so
  // snapshots of different games keep the same keys and can be compared.
  const [x01, target] = [isX01(match), m13dIsSharedTargetMatch(match)];
  // Null means either that the member does not belong to this game or that the engine lacks it.
  // Copying keeps a snapshot taken before a correction from changing along with the match.
  const copy = (applies: boolean, member: string) => (applies ? clone(Reflect.get(engine, member) ?? null) : null);
  const number = (member: string) => Number(Reflect.get(engine, member)) || 0;
  return {
    type: match.type,
    inputMode: match.inputMode ?? '',
    ...currentThrower(match),
    remaining: copy(x01, 'remaining'),
    marks: copy(target, 'marks'),
    points: copy(target, 'points'),
    events: copy(target, 'events'),
    visits: copy(x01, 'visits'),
    dartsInTurn: number('dartsInTurn'),
    currentDarts: copy(true, 'currentDarts') ?? [],
    turnCursor: isTeamPlay(match) && (x01 || target) ? number('turnCursor') : null,
    activeIndex: number('activeIndex'),
  };
}
