/** The light counterpart of a colour that was chosen for the dark look. It follows from what the colour is for. */

type Role = 'shadow' | 'text' | 'border' | 'background';
type Channels = readonly number[];

interface Color {
  rgb: Channels;
  alpha: number;
}

/** By a property's name; the first that fits counts. */
const ROLES: readonly (readonly [Role, RegExp])[] = [
  ['shadow', /shadow/],
  ['text', /text|foreground|muted|ink/],
  ['border', /border|outline|divider|(^|-)line$/],
  ['background', /background|panel|surface|shell|deep|strong|soft|--accent-dark|utility|competitor|control/],
  ['background', /active-start|active-end|history|primary-dark|(^|-)bg$|--vq-scorer-(danger|warning)$/],
  ['text', /^(color|caret-color|--.*)$/],
];

const roleOf = (property: string): Role | undefined => ROLES.find(([, name]) => name.test(property))?.[0];

const COLOR = /#(?:[0-9a-f]{8}|[0-9a-f]{6}|[0-9a-f]{3,4})\b|rgba?\([^()]*\)|(?<![\w-])(?:white|black)(?![\w-])/gi;

export const holdsColor = (text: string): boolean => text.search(COLOR) >= 0;

const WORDS: Record<string, string> = { white: '#fff', black: '#000' };

function readHex(digits: string): Color {
  const wide = digits.length <= 4 ? digits.replace(/./g, '$&$&') : digits;
  const pairs = wide.match(/../g)!.map(pair => Number.parseInt(pair, 16));
  return { rgb: pairs.slice(0, 3), alpha: (pairs[3] ?? 255) / 255 };
}

function read(token: string): Color | null {
  const text = WORDS[token] ?? token;
  if (text.startsWith('#')) return readHex(text.slice(1));
  const numbers = (text.match(/[\d.]+%?/g) ?? []).map(
    (number, place) => Number.parseFloat(number) * (number.endsWith('%') ? (place < 3 ? 2.55 : 0.01) : 1),
  );
  return numbers.length < 3 ? null : { rgb: numbers.slice(0, 3), alpha: numbers[3] ?? 1 };
}

const INK = [23, 40, 55];
const MUTED_INK = [77, 97, 113];

const LIGHT: Record<Role, (color: Color & { peak: number; chroma: number }) => Color> = {
  shadow: ({ alpha }) => ({ rgb: [25, 45, 62], alpha: Math.min(alpha, 0.12) }),
  background({ rgb, alpha, peak, chroma }) {
    if (alpha < 1 && peak > 215 && chroma < 25) return { rgb: [23, 45, 62], alpha: Math.min(alpha, 0.08) };
    if (chroma < 24 || peak < 70) return { rgb: peak < 24 ? [247, 249, 252] : [255, 255, 255], alpha };
    return { rgb: rgb.map(channel => 233 + (22 * channel) / 255), alpha };
  },
  border: ({ rgb, alpha, peak, chroma }) => ({
    rgb: chroma < 32 || peak < 95 ? [203, 215, 225] : rgb.map(channel => channel * 0.62),
    alpha,
  }),
  text({ rgb, alpha, peak, chroma }) {
    if (chroma < 30) return { rgb: peak > 110 && peak <= 215 ? MUTED_INK : INK, alpha };
    const luma = 0.2126 * rgb[0]! + 0.7152 * rgb[1]! + 0.0722 * rgb[2]!;
    return { rgb: rgb.map(channel => channel * Math.min(1, 125 / Math.max(1, luma))), alpha };
  },
};

function lightToken(token: string, role: Role): string {
  const dark = read(token.toLowerCase());
  if (!dark?.alpha) return token;
  const peak = Math.max(...dark.rgb);
  const { rgb, alpha } = LIGHT[role]({ ...dark, peak, chroma: peak - Math.min(...dark.rgb) });
  const channels = rgb.map(Math.round).join(',');
  return alpha === 1 ? `rgb(${channels})` : `rgba(${channels},${alpha})`;
}

/** A property's value in light. Pictures stay whole, and a `--swatch…` is a colour that is shown for its own sake. */
export function lightValue(property: string, value: string): string {
  const role = roleOf(property);
  if (!role || property.startsWith('--swatch') || value.includes('url(')) return value;
  return value.replace(COLOR, token => lightToken(token, role));
}

/** A block that has a variable inside one of these reports its longhands as empty. */
const SHORTHANDS = ['background', 'border', 'outline', 'box-shadow'];

export interface Conversion {
  property: string;
  dark: string;
  light: string;
  priority: string;
}

/** The declarations of a block that are different in light. */
export function conversionsOf(block: CSSStyleDeclaration): Conversion[] {
  if (!holdsColor(block.cssText)) return [];
  // The shorthands first: a longhand that follows has the role that fits it best.
  return [...new Set([...SHORTHANDS, ...block])].flatMap(property => {
    const dark = block.getPropertyValue(property);
    const light = lightValue(property, dark);
    return light === dark ? [] : [{ property, dark, light, priority: block.getPropertyPriority(property) }];
  });
}
