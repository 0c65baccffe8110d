/** Whether a backup can be trusted whole, and what document it makes. The live document is never touched here. */
import { clone, type JsonRecord, recordsIn } from '../../core/json';
import { STATE_VERSION } from '../../core/root';
import type { StateDocument } from '../../data/records';
import { a63NormalizeStateAppearance } from '../../domain/accent/accent';
import { PLAYER_VERSION, validatePlayersV10 } from '../../domain/players/record';
import { checkTeamData, checkTeamVersion } from '../../domain/sides/engine-records';
import { normalize } from '../defaults/normalize';
import { checkIds, checkReferences } from './records';
import { isPresent, rcPlainObject, rcRequire } from './references';

/** 25 MiB. */
export const VQ_RC_MAX_IMPORT_BYTES = 25 * 1024 * 1024;
/**
 * The limit is included. A size that is undefined becomes NaN, which fails the comparison and is
 * refused.
 */
export const rcImportFileSizeAllowed = (size: unknown) => Number(size) <= VQ_RC_MAX_IMPORT_BYTES;

/**
 * Nothing is converted: the text '11' and the number 10.5 are both refused, since Number.isInteger
 * accepts neither.
 */
function checkVersion(version: unknown): void {
  rcRequire(Number.isInteger(version) && (version as number) > 0, 'Backup version must be a positive integer.');
  rcRequire((version as number) <= STATE_VERSION, 'This backup was created by a newer unsupported Vq version.');
}

/**
 * These have to be there. Leagues and tournaments may be missing or null.
 */
const LISTS = ['players', 'nights', 'golfGames'];
const isListOrNone = (value: unknown) => !isPresent(value) || Array.isArray(value);
const isRecordOrNone = (value: unknown) => !isPresent(value) || rcPlainObject(value);

/** The parts without which a backup cannot even be read. */
function checkParts(backup: JsonRecord): void {
  // Asks for the member and not its value: version null counts as a version and is refused, while
  // a backup without the member is judged by its lists.
  if (Object.hasOwn(backup, 'version')) checkVersion(backup.version);
  else {
    const recognised = LISTS.every(part => Array.isArray(backup[part]));
    rcRequire(recognised, 'A versionless backup is not a recognised legacy Vq backup.');
  }
  for (const part of LISTS) rcRequire(Array.isArray(backup[part]), `Backup ${part} must be an array.`);
  for (const part of ['leagues', 'tournaments']) {
    rcRequire(isListOrNone(backup[part]), `Backup ${part} must be an array.`);
  }
  for (const part of ['settings', 'ui']) rcRequire(isRecordOrNone(backup[part]), `Backup ${part} must be an object.`);
}

/** Players of the current model keep what is known of them; those of older documents become full players. */
function broughtUpToDate(backup: JsonRecord): StateDocument {
  // Tells normalize which kind of players it gets. Versions 10 and 11 both go in as 10; version 9,
  // or none, goes in as 9, because a comparison with NaN is false.
  const version = Number(backup.version) >= PLAYER_VERSION ? PLAYER_VERSION : PLAYER_VERSION - 1;
  // Works on a clone, so the caller's backup stays as it was.
  const document = normalize({ ...clone(backup), version } as StateDocument);
  document.tournaments ??= [];
  document.ui.competitionContext ??= null;
  return document;
}

const PLAYER_FIELDS = ['playerType', 'countryFrom', 'countryLivesIn', 'manualLevel', 'yearBorn', 'email'];

function checkPlayerFields(players: JsonRecord[]): void {
  for (const player of players) {
    // The member has to exist, but null is enough here; validatePlayersV10 judges the values
    // afterwards.
    const missing = PLAYER_FIELDS.find(field => !Object.hasOwn(player, field));
    rcRequire(!missing, `Player ${player.id} is missing required v10 field ${missing}.`);
  }
}

/** The document that a backup makes. Throws the first thing that is wrong with it. */
export function rcValidateImportCandidate(backup: unknown): StateDocument {
  rcRequire(rcPlainObject(backup), 'Backup root must be a JSON object.');
  // Comes before the team check, so that a newer backup is told so first. Null passes here and is
  // refused in checkParts.
  if (isPresent(backup.version)) checkVersion(backup.version);
  checkTeamVersion(backup);
  checkParts(backup);
  // Has to come before the references, which are looked up by ids taken to be unique.
  checkIds(backup);
  const document = broughtUpToDate(backup);
  checkReferences(document);
  // Looks at the backup as it came, because a field filled in while normalising would hide that it
  // was missing.
  if (Number(backup.version) >= PLAYER_VERSION) checkPlayerFields(recordsIn(backup.players));
  validatePlayersV10(document.players);
  a63NormalizeStateAppearance(document);
  // Until here the document has the version that was chosen for normalising.
  document.version = STATE_VERSION;
  checkTeamData(document);
  return document;
}

export function rcParseAndValidateImportText(text: string): StateDocument {
  let backup: unknown;
  try {
    backup = JSON.parse(text);
  } catch {
    // Parsing alone is inside the try, so the messages of the validation reach the caller
    // unchanged.
    throw new Error('Backup is not valid JSON.');
  }
  return rcValidateImportCandidate(backup);
}
