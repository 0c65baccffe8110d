/**
 * Names in a line of items, such as "Alex · T20" or "Alex → Sam". Such a line has no fixed words for a row to know it
 * by, so an item that is somebody's name is kept out of the lookup.
 */
import { isStandIn } from '../core/markup';
import { localisationPlaces } from '../core/neighbours';
import { state } from '../data/document';
import { byRow, isFixed, tx } from './lookup';

/** The buttons that order a list are worded alike for games and for people. */
const JOINTS = /( · | → | \+ | & | \/ |, | \(| vs |^Move | (?:up|down|earlier|later)$)/;
/** Private characters, which no row and no rule touches, stand in for the names. */
const FIRST_STAND_IN = 0xe000;
const STAND_INS = /[\ue000-\ue0ff]/g;

export function namesInUse(): Set<unknown> {
  const { players, leagues, nights, tournaments = [], currentNightId, ui } = state;
  const shown = nights.filter(({ id }) => id === currentNightId || id === ui.historyDetail?.id);
  const teams = shown.flatMap(night => night.matches.flatMap(match => match.sides ?? []));
  const stages = tournaments.flatMap(tournament => tournament.eventStages ?? []).map(stage => stage.name);
  return new Set([
    ...players.flatMap(player => [player.displayName, player.realName]),
    ...[leagues, tournaments, nights].flatMap(records => records.map(record => record.name)),
    ...teams.map(team => team.displayName ?? '').filter(name => !isStandIn(name)),
    // A stage that is called "Final" was named by the application.
    ...stages.filter(name => /[A-Za-z]/.test(tx(name))),
    ...localisationPlaces.venueNames(),
  ]);
}

const NAME_STARTS = /(?<![^\s“"(])\S/g;
const NAME_ENDS = /\S(?![^\s”").,:;?!’'])/g;
const BETWEEN_SENTENCES = /(?<=[.?!]) (?=\S)/;

/** The names that stand in a sentence; of two that overlap, the longer one. */
function namesIn(sentence: string, isName: (item: string) => boolean): { from: number; to: number }[] {
  const ends = [...sentence.matchAll(NAME_ENDS)].map(({ index }) => index + 1).reverse();
  const found: { from: number; to: number }[] = [];
  for (const { index: from } of sentence.matchAll(NAME_STARTS)) {
    if (from < (found.at(-1)?.to ?? 0)) continue;
    const to = ends.find(end => end > from && isName(sentence.slice(from, end)));
    if (to) found.push({ from, to });
  }
  return found;
}

/** No part of these is a name. Only a win is also said of somebody: "Team won", where Team is a player or a side. */
const staysWhole = (text: string): boolean => isFixed(text) && !/ won$/i.test(text);

/** A name that is a word of the application's stands in a sentence all the same, where a row then knows the sentence. */
function maskSentence(sentence: string, isName: (item: string) => boolean, mask: (name: string) => string): string {
  const found = staysWhole(sentence) ? [] : namesIn(sentence, isName);
  // One of them may be a word of the sentence.
  const tries = found.length > 1 ? [found, ...found.map(one => [one])] : [found];
  for (const some of tries) {
    const masked = (standIn: (name: string) => string) =>
      some.reduceRight(
        (text, { from, to }) => text.slice(0, from) + standIn(text.slice(from, to)) + text.slice(to),
        sentence,
      );
    const chinese = some.length > 0 && byRow(masked(() => String.fromCharCode(FIRST_STAND_IN)));
    // English that is left belongs to a longer item, of which the name is only a part.
    if (chinese && !/[A-Za-z]/.test(chinese)) return masked(mask);
  }
  return sentence;
}

/** The space around a text stays. */
function within(text: string, change: (trimmed: string) => string): string {
  const trimmed = text.trim();
  return text.replace(trimmed, () => change(trimmed));
}

export function txAroundNames(text: string, isName: (item: string) => boolean): string {
  if (staysWhole(text.trim())) return tx(text);
  const names: string[] = [];
  const mask = (name: string) => String.fromCharCode(FIRST_STAND_IN + names.push(name) - 1);
  const maskIn = (sentence: string) => maskSentence(sentence, isName, mask);
  const pieces = text.split(JOINTS);
  const maskItem = (item: string) =>
    pieces.length > 1 && isName(item) ? mask(item) : item.split(BETWEEN_SENTENCES).map(maskIn).join(' ');
  // A sentence may list names: "Tied score: Alex · Sam. The Bull has decided."
  const listing = pieces.length > 1 ? within(text, maskIn) : text;
  const masked = listing === text ? pieces.map(piece => within(piece, maskItem)).join('') : listing;
  return tx(masked).replace(STAND_INS, standIn => names[standIn.charCodeAt(0) - FIRST_STAND_IN] ?? standIn);
}
