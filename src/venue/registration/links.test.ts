/*
 * Runs m31Parse over two tables: texts that must give an exact kind and code, and texts that must
 * throw the one refusal sentence. Many of the links come from appLink and signupLink, so the
 * builders are held to the parser that reads them back.
 */
import { expect, test } from 'vitest';
import { buildSettings } from '../../core/build-settings';
import { appLink, m31Parse, signupLink } from './links';

const CODE = 'a1'.repeat(32);
const APP = 'vqvantorlab://registration?';
// Has to stand before the tables: signupLink(CODE) in them runs while the module loads and reads
// portalAddress at that moment.
Object.assign(buildSettings, { portalAddress: 'http://hall:4180/portal', websiteAddress: 'https://club.example' });

test.each([
  [' abcd efgh ', 'night', 'ABCDEFGH'],
  ['(a)b:c/d#e=f&2?3', 'night', 'ABCDEF23'],
  [appLink('night', 'abcd-efgh'), 'night', 'ABCDEFGH'],
  [appLink('board', CODE), 'board', CODE],
  [appLink('match', CODE), 'match', CODE],
  [appLink('p', CODE), 'p', CODE],
  [`${APP}code=${CODE}&kind=event`, 'event', CODE],
  [signupLink(CODE), 'p', CODE],
  [`http://hall:4180/portal/#board=${CODE}`, 'board', CODE],
  [`http://hall:4180/portal/registration.html#p=${CODE}`, 'p', CODE],
  [`https://club.example/#p=${CODE}`, 'p', CODE],
  [`https://club.example/registration.html#p=${CODE}`, 'p', CODE],
])('%s is a code for %s', (text, kind, code) => expect(m31Parse(text)).toEqual({ kind, code }));

// CODE alone is refused although it is valid inside a link, and an escaped first letter stays
// undecoded and so fails.
test.each([
  'ABCD-EFG1',
  'ABCD-EFGI',
  CODE,
  appLink('board', 'ABCD-EFGH'),
  appLink('board', `%61${CODE.slice(1)}`),
  `${APP}kind=other&code=${CODE}`,
  `${APP}kind=board&code=${CODE}&more=1`,
  `${APP}kind=board&code=${CODE}&`,
  `${APP}code=${CODE}&code=${CODE}`,
  `${APP}kind=board&code=${CODE}=`,
  signupLink(CODE.toUpperCase()),
  `${signupLink(CODE)}&board=${CODE}`,
  `https://club.example/#night=${CODE}`,
  `https://club.example#p=${CODE}`,
  `https://club.example.evil.example/#p=${CODE}`,
])('%s is refused', text => {
  expect(() => m31Parse(text)).toThrow('Scan a Vq registration QR or enter a League Night quick code.');
});
