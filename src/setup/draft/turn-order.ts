/** Who throws when: everyone in turn, or two sides by turns. */

import { messageOf } from '../../core/errors';
import type { PlayerId, TurnSlot } from '../../data/records';
import { distinctPlayerIds } from '../../domain/players/participants';
import { ui653MoveBy } from '../../domain/sides/move';
import { t64SafeSideName } from '../../domain/sides/validation';
import type { Validation } from '../adapters';
import {
  type DraftTeam,
  m14ChangeSetupDraft,
  m14EnsureSetupDraft,
  m14UpdateSetupDraft,
  redraw,
  type SetupDraft,
  type SideKey,
} from './draft';
import { selectedIds } from './players';
import { holdsEach, m14TeamOrderEntries, startingKeyOf, withTeams } from './teams';

/** The players in throwing order; none for two sides. */
export const listedOrder = ({ turnOrder }: SetupDraft): PlayerId[] =>
  'kind' in turnOrder && turnOrder.kind === 'individual' ? turnOrder.playerIds : [];

/** The draft with sides and order filled in where they no longer fit the picked players. */
export function withTurnOrder(draft: SetupDraft): SetupDraft {
  if (draft.mode === 'teams') return withTeams(draft);
  const selected = selectedIds(draft);
  const order = listedOrder(draft);
  const playerIds = holdsEach(selected, order) ? order : selected;
  return { ...draft, teams: [], turnOrder: { kind: 'individual', playerIds } };
}

export function m14EnsureTurnOrderDefaults(): SetupDraft {
  const { teams, turnOrder } = withTurnOrder(m14EnsureSetupDraft());
  m14UpdateSetupDraft('teams', teams);
  return m14UpdateSetupDraft('turnOrder', turnOrder);
}

function m14SetIndividualOrder(playerIds: readonly PlayerId[]): boolean {
  const draft = m14EnsureSetupDraft();
  const order = distinctPlayerIds(playerIds);
  if (draft.mode === 'teams' || !holdsEach(selectedIds(draft), order)) return false;
  m14ChangeSetupDraft('turnOrder', { kind: 'individual', playerIds: order });
  redraw();
  return true;
}

export function m14MoveIndividualOrder(playerId: PlayerId, step: number): boolean {
  const draft = withTurnOrder(m14EnsureSetupDraft());
  return m14SetIndividualOrder(ui653MoveBy(listedOrder(draft), playerId, Math.sign(step)));
}

export interface TeamsValidation extends Validation {
  mode: 'teams';
  selected: PlayerId[];
  teams: DraftTeam[];
  startingSideKey: SideKey | undefined;
  /** Empty while something is wrong. */
  derivedOrder: TurnSlot[];
}
export interface IndividualValidation extends Validation {
  mode: 'individual';
  selected: PlayerId[];
  order: PlayerId[];
}

type Rule = [broken: boolean, message: string];
const broken = (rules: readonly Rule[]) => rules.filter(([fails]) => fails).map(([, message]) => message);

function nameProblem(teams: readonly DraftTeam[]): string[] {
  for (const { displayName } of teams) {
    try {
      t64SafeSideName(displayName.trim());
    } catch (error) {
      return [messageOf(error)];
    }
  }
  return [];
}

function validateTeams(draft: SetupDraft): TeamsValidation {
  const { teams, turnOrder } = draft;
  const selected = selectedIds(draft);
  const members = teams.flatMap(team => team.playerIds);
  const distinct = distinctPlayerIds(members);
  const startingSideKey = startingKeyOf(draft);
  const two = teams.length === 2;
  const ordered = 'kind' in turnOrder && turnOrder.kind === 'teams' && turnOrder.model === 'ordered-sides';
  const errors = [
    ...broken([
      [!two, 'Exactly two Teams are required.'],
      [two && teams.some(team => !team.playerIds.length), 'Each Team must keep at least one Player.'],
      [distinct.length < members.length, 'A Player can appear on only one Team.'],
      [!holdsEach(selected, distinct), 'Every selected Player must appear exactly once across the two Teams.'],
    ]),
    ...(two ? nameProblem(teams) : []),
    ...broken([
      [!ordered, 'Team throwing-order model is not initialized.'],
      [two && !startingSideKey, 'Choose which Team throws first.'],
    ]),
  ];
  const valid = !errors.length;
  const derivedOrder = valid ? m14TeamOrderEntries(teams, startingSideKey) : [];
  return { valid, errors, mode: 'teams', selected, teams, startingSideKey, derivedOrder };
}

function validateIndividual(draft: SetupDraft): IndividualValidation {
  const selected = selectedIds(draft);
  const order = listedOrder(draft);
  const distinct = distinctPlayerIds(order);
  const errors = broken([
    [!holdsEach(selected, distinct), 'Every selected Player must appear exactly once in throwing order.'],
    [distinct.length < order.length, 'Throwing order cannot contain duplicate Players.'],
  ]);
  return { valid: !errors.length, errors, mode: 'individual', selected, order };
}

export const m14TurnOrderValidation = (draft: SetupDraft): TeamsValidation | IndividualValidation =>
  draft.mode === 'teams' ? validateTeams(draft) : validateIndividual(draft);
