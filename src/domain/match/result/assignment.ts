import type { JsonRecord } from '../../../core/json';

const ASSIGNED_OPTIONS = ['type', 'startScore', 'inMode', 'outMode', 'cricketVariant', 'scoringMode', 'matchFormat'];

/** Whether a score is of the game that its match was published with. What the published match leaves open is free. */
export const keepsAssignedOptions = (template: JsonRecord, played: JsonRecord): boolean =>
  ASSIGNED_OPTIONS.every(
    name => template[name] === undefined || JSON.stringify(template[name]) === JSON.stringify(played[name]),
  );
