/** The groups that open every report. */
import type { Group } from '../../runner';
import { CHALLENGE_REPLAY, CHALLENGES, ROUND_LIMITS } from './challenges';
import { CRICKET_RULES, CRICKET_VARIANTS } from './cricket';
import { GOLF_RULES } from './golf';
import { KILLER_STAGE, LEAGUE_KINDS, LEAGUE_NIGHTS, SEASONS_AND_SCHEDULE } from './league';
import { AWARDS, DELETION, PERSISTENCE, RESUME_CARDS, SESSIONS } from './records';
import { X01_AVERAGE, X01_IN_RULES, X01_RESET, X01_RULES } from './x01';

/**
 * Joins the groups from the five rule modules into one list, in the order written here. Some
 * constants hold a single group and others an array of them, so `flat` opens the arrays by one
 * level and keeps their inner order.
 */
export const CORE_GROUPS: Group[] = [
  SEASONS_AND_SCHEDULE,
  X01_RULES,
  CRICKET_RULES,
  GOLF_RULES,
  LEAGUE_NIGHTS,
  SESSIONS,
  X01_RESET,
  DELETION,
  PERSISTENCE,
  X01_IN_RULES,
  CRICKET_VARIANTS,
  CHALLENGES,
  LEAGUE_KINDS,
  ROUND_LIMITS,
  KILLER_STAGE,
  CHALLENGE_REPLAY,
  X01_AVERAGE,
  AWARDS,
  RESUME_CARDS,
].flat();
