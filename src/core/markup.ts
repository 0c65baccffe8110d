/** Markup that is safe to place: everything put into it was escaped on the way. */
export class Markup {
  readonly text: string;
  constructor(text: string) {
    this.text = text;
  }
  toString() {
    return this.text;
  }
}

export type MarkupPart = Markup | string | number | null | undefined | false | readonly MarkupPart[];

const ESCAPES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

export const esc = (value: unknown): string =>
  value === null || value === undefined ? '' : String(value).replace(/[&<>"']/g, sign => ESCAPES[sign]!);

function place(part: MarkupPart): string {
  if (part === false) return '';
  if (part instanceof Markup) return part.text;
  if (Array.isArray(part)) return part.map(place).join('');
  return esc(part);
}

/** A template whose every value is escaped, in text and in quoted attributes; nested markup is placed as it is. */
export const html = (strings: TemplateStringsArray, ...parts: MarkupPart[]): Markup =>
  new Markup(strings.reduce((text, next, index) => text + place(parts[index - 1]!) + next));

/** Markup that comes as text from an operation which escapes for itself. */
export const trusted = (text: string): Markup => new Markup(text);

/** A boolean attribute (`disabled`, `checked`, `hidden`), present or not. */
export const flag = (name: string, on: unknown): Markup => new Markup(on ? ` ${name}` : '');

const STAND_INS = [
  /Unknown player|Players pending|To be decided|Unassigned|Team [AB12]|Stage \d+ · Darts Golf/,
  /Board ([A-Z]|\d+|tablet)( players)?|([Aa]nother|[Tt]his)( scoring)? device|Scoring device( [\da-f]{4})?|Player phone|Tournament scorer/,
];
const STAND_IN = new RegExp(`^(${STAND_INS.map(({ source }) => source).join('|')})$`);

/** What the application writes where nobody gave a name. Such words are its own, and are translated. */
export const isStandIn = (name: string): boolean => STAND_IN.test(name);

/** For an element that holds a name and nothing else. */
export const nameMark = (name: string): Markup => flag('data-vq-no-translate', !isStandIn(name));

/** A name standing alone: never translated. */
export const personName = (name: string): Markup => html`<span${nameMark(name)}>${name}</span>`;
