/**
 * Names in a line of items, such as "Alex · T20" or "Alex → Sam". Such a line has no fixed words for a row to know it
 * by, so an item that is somebody's name is kept out of the lookup.
 */
import { isStandIn } from '../core/markup';
import { localisationPlaces } from '../core/neighbours';
import { state } from '../data/document';
import { tx } from './lookup';

/** The buttons that order a list are worded alike for games and for people. */
const JOINTS = /( · | → | \+ | & | \/ |, | \(| vs |^Move | (?:up|down|earlier|later)$)/;
/** Private characters, which no row and no rule touches, stand in for the names. */
const FIRST_STAND_IN = 0xe000;
const STAND_INS = /[\ue000-\ue0ff]/g;

export function namesInUse(): Set<unknown> {
  const { players, leagues, nights, tournaments = [], currentNightId } = state;
  const teams = nights.find(night => night.id === currentNightId)?.matches.flatMap(match => match.sides ?? []) ?? [];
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

export function txAroundNames(text: string, isName: (item: string) => boolean): string {
  const pieces = text.split(JOINTS);
  if (pieces.length === 1) return tx(text);
  const names: string[] = [];
  const masked = pieces.map(piece => {
    const item = piece.trim();
    return isName(item) ? piece.replace(item, String.fromCharCode(FIRST_STAND_IN + names.push(item) - 1)) : piece;
  });
  return tx(masked.join('')).replace(STAND_INS, standIn => names[standIn.charCodeAt(0) - FIRST_STAND_IN] ?? standIn);
}
