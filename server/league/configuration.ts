/** A night's stages and fixtures, kept as the host's device sent them, under a revision of their own. */
import { type JsonRecord, recordsIn } from '../../src/core/json';
import type { LeagueCall } from '../http/call';
import { Fields } from '../http/fields';
import { refuse } from '../http/refusal';
import type { Db } from '../store/database';
import { keptRevision } from '../store/put-back';
import type { Configuration } from '../store/records';
import { differs, edit, expectRevision } from '../store/revisions';
import { nightOf, withStagePlayers } from './nights';

const answer = (stored: Configuration | undefined) => ({
  revision: stored?.revision ?? 0,
  configuration: stored?.configuration ?? null,
});

export const configurationOf = (db: Db, nightId: string | null): JsonRecord | undefined =>
  db.configurations.find({ id: nightId ?? '' })?.configuration;

export const stagesOf = (configuration: JsonRecord | undefined) =>
  recordsIn(configuration?.stagePlans).map(plan => ({
    number: Number(plan.number),
    type: String(plan.type ?? ''),
    requiresPreviousResults: Boolean(plan.requiresPreviousResults),
  }));

/** The rules by which a night's stages may overlap; none where they are played one after the other. */
export const nightScheduling = (configuration: JsonRecord | undefined) =>
  configuration?.allowStageOverlap === true
    ? { allowStageOverlap: true, boardCount: configuration.boardCount ?? 1, plans: stagesOf(configuration) }
    : null;

export function configurationIn({ body }: LeagueCall): JsonRecord {
  const configuration = body.record('configuration');
  for (const list of ['stagePlans', 'matches']) new Fields(configuration).records(list);
  return configuration;
}

export const readConfiguration = (call: LeagueCall) => answer(call.db.configurations.find({ id: nightOf(call).id }));

export function storeConfiguration(call: LeagueCall) {
  const { configurations } = call.db;
  const { id } = nightOf(call);
  const configuration = configurationIn(call);
  const stored = configurations.find({ id });
  if (!stored) {
    expectRevision(call, stored);
    return answer(configurations.insert({ id, configuration, authorId: call.deviceId, ...keptRevision(call) }));
  }
  if (edit(call, configurations, stored, 'stages', { configuration }) === 'updated') {
    configurations.update(stored, keptRevision(call, stored.revision));
  }
  return answer(stored);
}

/** Of an event that was shared before its stages told what it is. They keep their revision, so no device has to take them anew. */
export function storeNightType(call: LeagueCall) {
  const { configurations } = call.db;
  const stored = configurations.find({ id: nightOf(call).id }) ?? refuse('night_configuration_missing');
  const nightType = call.body.oneOf('nightType', ['league-event']);
  configurations.update(stored, { configuration: { ...stored.configuration, nightType } });
  return { nightType };
}

export function replaceStage(call: LeagueCall) {
  const { db, body } = call;
  const night = nightOf(call);
  const stageNumber = body.count('stageNumber');
  const configuration = configurationIn(call);
  const stored = db.configurations.find({ id: night.id }) ?? refuse('night_configuration_missing');
  if (differs(stored, { configuration })) {
    if (night.status !== 'open') refuse('night_closed');
    if (db.matches.find({ nightId: night.id, stageNumber, published: true })) refuse('stage_already_published');
  }
  if (edit(call, db.configurations, stored, 'stages', { configuration }) === 'updated') {
    db.nights.update(night, { participantIds: withStagePlayers(call, night, night.participantIds) });
  }
  return answer(stored);
}
