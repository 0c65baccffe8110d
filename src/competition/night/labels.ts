/** A night's stages, players and fixtures in words. */
import { html, type Markup, personName } from '../../core/markup';
import { nameOf } from '../../data/document';
import type { NightRecord, PlayerId, StagePlan } from '../../data/records';
import { matchTitle } from '../../domain/games/labels/match';
import { isGolfStage } from '../../domain/nights/stages/plans';

/**
 * Adds a plain s for everything but 1: "1 stage", "0 stages". A noun with an irregular plural does
 * not fit.
 */
export const counted = (count: number, noun: string): string => `${count} ${noun}${count === 1 ? '' : 's'}`;

/**
 * Missing ids give an empty string, so callers need not check first.
 */
export const namesOf = (ids: readonly PlayerId[] | undefined, between = ' · '): string =>
  (ids ?? []).map(nameOf).join(between);

/**
 * Golf is named here by hand; the other stages get their title from `matchTitle`, which takes a
 * plan as well as a match.
 */
export const stageTitle = (plan: StagePlan): string =>
  `Stage ${plan.number} · ${isGolfStage(plan) ? 'Darts Golf' : matchTitle(plan)}`;

/** The season, and who plays. */
export const nightLine = ({ season, participantIds }: NightRecord): Markup =>
  html`${season?.label}${(participantIds ?? []).map(id => html` · ${personName(nameOf(id))}`)}`;
