/** Playing a night again from the start. */
import { uid, uuid } from '../../src/core/clock';
import { type JsonRecord, recordsIn, renamed } from '../../src/core/json';
import { hashOf } from '../accounts/secrets';
import type { LeagueCall } from '../http/call';
import { invalid } from '../http/fields';
import { refuse } from '../http/refusal';
import { payloadOf } from '../results/official';
import { submissionView } from '../results/review';
import type { Db } from '../store/database';
import type { Night } from '../store/records';
import { once, revise } from '../store/revisions';
import { matchViews } from '../venue/matches';
import { deleteMatchesOf } from './deletions';
import { nightOf, nightView } from './nights';

/**
 * Gathers everything the night consists of and counts it, changing nothing. The submissions are
 * found through the night's matches. `resetNight` runs this again and compares the fingerprint, so
 * whatever goes into it decides when a preview has gone stale.
 */
function preview(db: Db, night: Night) {
  const stored = db.configurations.find({ id: night.id }) ?? refuse('night_configuration_missing');
  const matches = db.matches.all({ nightId: night.id });
  const results = db.results.all({ organizationId: night.organizationId, nightId: night.id });
  const submissions = matches.flatMap(match => db.submissions.all({ matchId: match.id }));
  // Ids and revisions are enough: a match that goes from revision 3 to 4, or a result that is
  // added, gives another hash.
  const versions = [night, stored, ...matches, ...results, ...submissions].map(({ id, revision }) => [id, revision]);
  return {
    name: night.name,
    matches: matches.length,
    results: results.length,
    inProgress: matches.filter(match => match.status === 'in_progress').length,
    fingerprint: hashOf(JSON.stringify(versions)),
    backup: {
      leagueNight: nightView(night),
      configuration: stored.configuration,
      matches: matchViews(db, matches),
      results,
      submissions: submissions.map(one => ({ ...submissionView(one), resultPayload: payloadOf(db, one.id) })),
    },
  };
}

export const previewReset = (call: LeagueCall) => preview(call.db, nightOf(call));

/** Every device drops the deleted ids at every pass, so nothing could be played under them again. */
function underNewIds(configuration: JsonRecord, resetOperationId: string): JsonRecord {
  const oldIds = recordsIn(configuration.matches).flatMap(({ id }) => (typeof id === 'string' ? [id] : []));
  // The map is applied to the whole configuration, not to its matches alone. A match without a
  // text id has no entry in it.
  const fresh = renamed(configuration, new Map(oldIds.map(id => [id, uid('match')])));
  // Both keys stand after the spread, so they replace those the configuration brought along.
  return { ...fresh, eventKey: `league:${uuid()}`, resetOperationId };
}

export function resetNight(call: LeagueCall) {
  const { db, body, organizationId } = call;
  const night = nightOf(call);
  return once(call, `reset ${night.id}`, operationId => {
    // Reckoned afresh from the store. The request brings only the fingerprint its sender saw, and
    // a difference means that something has changed since.
    const { fingerprint, backup } = preview(db, night);
    body.confirmation('confirmReset');
    if (body.text('fingerprint') !== fingerprint) refuse('night_changed_preview_again');
    if (body.text('confirmName') !== night.name) invalid('confirmName');
    // The backup was put together before anything is deleted, and it is stored first. After the
    // next line the matches could no longer be gathered for it.
    db.nightBackups.insert({ organizationId, nightId: night.id, backup });
    deleteMatchesOf(db, night);
    // Read only after the deletion, so that the new configuration is built on what the store holds
    // by then.
    const stored = db.configurations.find({ id: night.id })!;
    // No device has written what stands now, so none may overwrite it unseen.
    revise(db.configurations, stored, {
      configuration: underNewIds(stored.configuration, operationId),
      authorId: null,
    });
    revise(db.nights, night, { status: 'open', paused: false, concluded: false, authorId: null });
    return { reset: true, leagueNight: nightView(night), configurationRevision: stored.revision };
  });
}
