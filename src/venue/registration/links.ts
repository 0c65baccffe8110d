/** The forms in which a code reaches a device: as a link of the app, as a web link, or typed. */
import { buildSettings } from '../../core/build-settings';
import { isEventCredential, quickCode } from '../../data/keys';

const KINDS = ['board', 'p', 'match', 'night', 'event'] as const;
export type CodeKind = (typeof KINDS)[number];

export interface ParsedCode {
  kind: CodeKind;
  code: string;
}

const APP_LINK = 'vqvantorlab://registration?';

export const appLink = (kind: CodeKind, code: string): string => `${APP_LINK}kind=${kind}&code=${code}`;
export const signupLink = (code: string): string => `${buildSettings.portalAddress}#p=${code}`;

/**
 * Built anew at each call from the current settings. An address that is not set gives no
 * beginnings; without that test its bare tails, such as "/#", would be accepted as if they were
 * links.
 */
function webBeginnings(): string[] {
  const { portalAddress, websiteAddress } = buildSettings;
  const under = (address: string, ...tails: string[]) => (address ? tails.map(tail => address + tail) : []);
  return [
    ...under(portalAddress, '#', '/#', '/registration.html#'),
    ...under(websiteAddress, '/#', '/registration.html#'),
  ];
}

/** Null unless it has just so many parts, each a key of its own with one value. Nothing is decoded. */
function valuesIn(query: string, count: number): Map<string, string> | null {
  const parts = query.split('&').map(part => part.split('='));
  // A trailing "&" adds a part and a second "=" splits a part in three, so both are refused here.
  if (parts.length !== count || parts.some(part => part.length !== 2)) return null;
  const values = new Map(parts as [string, string][]);
  // Equal keys fall together in the map: "code=x&code=x" has two parts but a size of 1.
  return values.size === count ? values : null;
}

function claimOf(text: string): [kind?: string, code?: string] {
  const beginning = webBeginnings().find(one => text.startsWith(one));
  if (beginning) {
    const values = valuesIn(text.slice(beginning.length), 1);
    // With another key, as in "#night=…", the kind falls back to "p", which has no value, and
    // m31Parse then refuses it.
    const kind = values?.has('board') ? 'board' : 'p';
    return [kind, values?.get(kind)];
  }
  const values = text.startsWith(APP_LINK) ? valuesIn(text.slice(APP_LINK.length), 2) : null;
  return [values?.get('kind'), values?.get('code')];
}

export function m31Parse(given: unknown): ParsedCode {
  const text = String(given ?? '').trim();
  const [claimed, value = ''] = quickCode(text) ? ['night', text] : claimOf(text);
  const kind = KINDS.find(known => known === claimed);
  // A credential passes for whichever known kind was claimed, a quick code for "night" alone.
  // quickCode answers the tidied form, so "abcd-efgh" becomes "ABCDEFGH".
  const code = isEventCredential(value) ? value : kind === 'night' && quickCode(value);
  if (!kind || !code) throw new Error('Scan a Vq registration QR or enter a League Night quick code.');
  return { kind, code };
}
