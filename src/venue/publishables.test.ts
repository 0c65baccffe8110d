/*
 * Checks that the match template a host publishes keeps its rules when another device stores it
 * and loads it again. Each case makes this device a host, adds an event to the shared `state`,
 * takes the first offer and passes its template through `afterStart`, which wraps it in a proxy
 * night and runs the loading steps. The table covers the tournament game choices and a range of
 * league games; a separate case leaves out the round limit.
 */
import { expect, it, vi } from 'vitest';
import { clone } from '../core/json';
import { state } from '../data/document';
import type { StateDocument } from '../data/records';
import { PARTY_GAMES, PRACTICE_GAMES } from '../domain/games/challenge-games';
import { newStagedEvent } from '../domain/tournaments/creation';
import { GAME_CHOICES } from '../domain/tournaments/stage-types';
import { completeParts } from '../intake/defaults/complete';
import { normalizeLoaded } from '../intake/defaults/normalize';
import { aLeagueNight, aStage } from '../testing/nights';
import { draftStages } from '../testing/tournaments';
import { aVenueDevice, offered } from '../testing/venue';
import '.';
import { unplayedCopy } from './play/copies';

vi.mock('../page/toast');

const CHALLENGES = [
  ...PRACTICE_GAMES.map(game => `practice-${game.key}`),
  ...PARTY_GAMES.map(game => `party-${game.key}`),
];

const cup = (gameChoice: string) =>
  newStagedEvent({
    name: 'Cup',
    playerIds: ['a', 'b'],
    seedOrder: ['a', 'b'],
    seeding: 'list',
    stages: draftStages([{ type: 'knockout', gameChoice }]),
  });

/** The match as a device finds it that holds it in its storage. */
function afterStart(match: object) {
  const proxy = { id: 'proxy', mode: 'venue-board', vqVenueProxy: true, matches: [match] };
  // The rest of the present state goes along, but the proxy night replaces all nights, so the
  // match under test is the first of the first night.
  const next = normalizeLoaded(clone({ ...state, nights: [proxy] }) as unknown as StateDocument);
  completeParts(next);
  return next.nights[0]!.matches[0];
}

it.each([
  ...[...GAME_CHOICES.keys()].map(
    choice => ['tournament', choice, () => state.tournaments!.push(cup(choice))] as const,
  ),
  ...['301:1', 'cricket:random', 'cricket:tactics', 'mickey:1', ...CHALLENGES].map(
    choice => ['night', choice, () => aLeagueNight([aStage(choice, 'ab')])] as const,
  ),
])('a start changes no rule of a match that a %s of %s has published', (_event, _choice, begin) => {
  aVenueDevice('host');
  begin();
  const { template } = offered()[0]!.matchConfig!;
  // A default that loading adds to the template, or a value that it alters, shows up here as a
  // difference.
  expect(afterStart(template!)).toEqual(clone(template));
});

it('a match that an older version has published is played by the limit of its host, too', () => {
  aVenueDevice('host');
  state.tournaments!.push(cup('501:1'));
  const [offer] = offered();
  // The limit is removed from the template alone, and the new `matchConfig` below holds nothing
  // else that could supply it.
  const { roundLimit: _missing, ...template } = offer!.matchConfig!.template!;
  const copy = unplayedCopy({ ...offer!, matchConfig: { template } }, ['a', 'b']);
  // Only this field is compared: a 501 match without a limit must come out with 15.
  expect(afterStart(copy)).toMatchObject({ roundLimit: 15 });
});
