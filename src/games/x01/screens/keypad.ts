/** The typed visit: what the keys do to it, and what it would come to. */
import { listOf } from '../../../core/json';
import { ops } from '../../../core/operations';
import { state } from '../../../data/document';
import type { MatchRecord } from '../../../data/records';
import { commit, saveSoon } from '../../../data/save';
import { x01RoundLimit } from '../../../domain/games/labels/x01';
import { activeNight, openMatch } from '../../../domain/open-play';
import { competitorIds } from '../../../domain/sides/sides';
import { toast } from '../../../page/toast';
import { deciderPending } from '../decider';
import { x01Engine } from '../engine';
import { x01CurrentRound } from '../history/visits';
import { cueOf, submitX01 } from '../play';
import { validateVisit, x01Preview } from '../rules';
import { scorerOf, throwerOf } from '../turn';

declare module '../../../data/records' {
  interface MatchRecord {
    /** Whether the score thrown is typed, or the score that is left. */
    entryMode?: 'visit' | 'remaining';
  }
}

export const v25EntryMode = (match: MatchRecord): 'visit' | 'remaining' =>
  match.entryMode === 'remaining' ? 'remaining' : 'visit';

/** Points that whoever throws still needs. */
const remainingOf = (match: MatchRecord): number => x01Engine(match).remaining[scorerOf(throwerOf(match))]!;

export interface VisitPreview {
  valid: boolean;
  before: number;
  raw: number | null;
  score: number | null;
  after: number;
  text: string;
  bust?: true;
  error?: string;
}

function previewThrown(match: MatchRecord, before: number, score: number): Partial<VisitPreview> {
  if (!validateVisit(score)) return { after: before, error: 'Invalid visit' };
  const { bust, next } = x01Preview(before, score, match.outMode);
  return bust ? { after: before, text: 'BUST', bust: true } : { after: next, text: `${before} → ${next}` };
}

function previewLeft(match: MatchRecord, before: number, after: number): Partial<VisitPreview> {
  const score = before - after;
  if (!validateVisit(score)) return { score, after, error: 'Invalid remaining score' };
  const { bust } = x01Preview(before, score, match.outMode);
  if (bust && score) return { score, after, error: 'That remaining score would be a bust' };
  return { score, after, text: `${score} scored` };
}

/** What the typed entry would come to, for a player or a side. */
export function v25InputPreview(match: MatchRecord): VisitPreview {
  const { input } = x01Engine(match);
  const before = remainingOf(match);
  if (!input) return { valid: false, before, raw: null, score: null, after: before, text: '—' };
  const raw = Number(input);
  const preview = (v25EntryMode(match) === 'remaining' ? previewLeft : previewThrown)(match, before, raw);
  return { valid: !preview.error, before, raw, score: raw, after: before, text: '', ...preview };
}

const MOST_QUICK = 7;
const USUAL_QUICK = [41, 45, 60, 81, 85, 100, 140];

/** The quick scores to show: the usual ones that are saved, other saved ones, then the rest of the usual. */
export function v25PrimaryQuickScores(): number[] {
  const saved = listOf(state.settings.quickScores).map(Number).filter(Number.isInteger);
  const picks = [...USUAL_QUICK.filter(score => saved.includes(score)), ...saved, ...USUAL_QUICK];
  return [...new Set(picks)].slice(0, MOST_QUICK);
}

export interface RoundInfo {
  /** 0: any number of rounds. */
  limit: number;
  pending: boolean;
  round: number;
  final: boolean;
}

export function v25RoundInfo(match: MatchRecord): RoundInfo {
  const limit = x01RoundLimit(match);
  const pending = deciderPending(match);
  const round = pending && limit ? limit : x01CurrentRound(match);
  return { limit, pending, round, final: !pending && limit > 0 && round === limit && competitorIds(match).length > 1 };
}

/** The open match, while visits are typed into it. */
function typedMatch(): MatchRecord | undefined {
  const match = openMatch();
  return match?.status === 'in-progress' && match.inputMode !== 'dart' ? match : undefined;
}

/** Nothing is drawn: the scorer shows what is typed in its place. */
function type(match: MatchRecord, input: string): void {
  const engine = x01Engine(match);
  engine.input = input;
  if (engine.inputPutBack) engine.inputPutBack = false;
  engine.pendingFinish = null;
  saveSoon(match);
}

const longest = (match: MatchRecord) => (v25EntryMode(match) === 'remaining' ? 4 : 3);

export function typeDigit(match: MatchRecord, digit: string): void {
  const { input, inputPutBack } = x01Engine(match);
  const typed = inputPutBack ? '' : input;
  if (typed.length < longest(match)) type(match, typed + digit);
}
export const typeBackspace = (match: MatchRecord): void => type(match, x01Engine(match).input.slice(0, -1));

export function switchEntryMode(match: MatchRecord): void {
  match.entryMode = v25EntryMode(match) === 'remaining' ? 'visit' : 'remaining';
  x01Engine(match).input = '';
  commit();
}

/** Submits the typed entry; false, with the reason told, when that is no visit. */
function submitTyped(match: MatchRecord): boolean {
  const { valid, score, error } = v25InputPreview(match);
  if (!valid) {
    toast(error ?? 'Enter a valid score', 'bust');
    return false;
  }
  x01Engine(match).input = '';
  // A visit sounds for itself; a total that only asks for its darts does not.
  if (submitX01(activeNight() ?? null, match, score!) === 'finish') ops.hfCue(cueOf({ pointsScored: score! }));
  return true;
}

/** ENTER. Nothing typed is a visit of 0, unless the score that is left has to be typed. */
export function v25SubmitCurrent(): void {
  const match = typedMatch();
  if (!match) return;
  const engine = x01Engine(match);
  if (!engine.input && v25EntryMode(match) === 'visit') engine.input = '0';
  submitTyped(match);
}

/** A quick score: typed and entered at once. */
export function v25SetXInput(match: MatchRecord, value: string | number): void {
  if (match !== typedMatch()) return;
  x01Engine(match).input = String(value).replace(/\D/g, '').slice(0, longest(match));
  if (!submitTyped(match)) type(match, '');
}

const HIGHEST_BUST = 180;

/** The BUST button is there for totals that could have gone over. */
export function bustButton(match: MatchRecord): { available: boolean; title: string } {
  if (match.inputMode === 'dart') return { available: false, title: 'BUST is handled by dart-by-dart scoring' };
  const remaining = remainingOf(match);
  return remaining <= HIGHEST_BUST
    ? { available: true, title: 'Record a manual bust visit' }
    : { available: false, title: `BUST unavailable above 180 · ${remaining} remaining` };
}
