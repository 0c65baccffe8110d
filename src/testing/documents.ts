/** Small documents and records for tests. What a test does not say takes the value that play would give it. */
import { seasonFor } from '../core/clock';
import type { MatchRecord, NightRecord, PlayerRecord, StateDocument } from '../data/records';
import { initialState } from '../document/initial';
import { makeMatch } from '../domain/match/record';
import { createGuestPlayer } from '../domain/players/record';

const DAY = '2026-02-01';

export const aPlayer = (id: string, change: Partial<PlayerRecord> = {}): PlayerRecord => ({
  ...createGuestPlayer({ displayName: id }, { id, createdAt: `${DAY}T18:00:00.000Z` }),
  playerType: 'full',
  ...change,
});

/** A match of `a` against `b`. */
export const aMatch = (id: string, change: Partial<MatchRecord> = {}): MatchRecord => ({
  ...makeMatch('a', 'b', 1, '501', null, 1),
  id,
  ...change,
});

/** The record around one casual game, or with `mode` league a league night. */
export const aNight = (id: string, matches: MatchRecord[], change: Partial<NightRecord> = {}): NightRecord => ({
  id,
  mode: 'casual',
  date: DAY,
  season: seasonFor(DAY),
  status: 'active',
  createdAt: `${DAY}T18:00:00.000Z`,
  completedAt: null,
  participantIds: [...new Set(matches.flatMap(match => match.playerIds))],
  matches,
  ...change,
});

/** A document whose roster is `a` to `f`. */
export const aDocument = (parts: Partial<StateDocument> = {}): StateDocument => ({
  ...initialState(),
  players: ['a', 'b', 'c', 'd', 'e', 'f'].map(id => aPlayer(id)),
  tournaments: [],
  ...parts,
});
