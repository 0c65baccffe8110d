/*
 * Checks that the add form and the edit form both draw a control for each entry of DETAILS, by
 * mocking the dialog opener and searching the markup it was last given for the scoped ids.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { modal } from '../../page/dialog';
import { useLeague } from '../../testing/nights';
import { p2OpenManage } from '../profile/manage';
import { p2OpenAddFull } from './add';
import { DETAILS } from './fields';

vi.mock('../../page/dialog', async original => ({ ...(await original()), modal: vi.fn() }));

beforeEach(() => {
  useLeague();
  vi.stubGlobal('document', { getElementById: () => null });
});

it.each([
  ['a new player', () => p2OpenAddFull(), 'p2-full'],
  ['a player of the roster', () => p2OpenManage('a'), 'p2-edit'],
])('the form of %s asks for every detail of a profile', (_who, open, scope) => {
  open();
  const drawn = String(vi.mocked(modal).mock.lastCall![0]);
  // The filter keeps the names that were not drawn, so a failure lists exactly the missing fields.
  expect(Object.values(DETAILS).filter(name => !drawn.includes(`id="${scope}-${name}"`))).toEqual([]);
});
