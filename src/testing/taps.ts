/** Taps on screens that are only text: enough of a page for the controls that open, leave and delete games. */
import { unescaped } from './markup';

export interface Tag {
  attributes: Record<string, string>;
  /** Where it stands in the markup. */
  place: number;
}

const TAG = /<[a-z]\w*((?:\s+[\w-]+(?:="[^"]*")?)*)\s*\/?>/g;
const ATTRIBUTE = /([\w-]+)(?:="([^"]*)")?/g;

export const tagsOf = (markup: string): Tag[] =>
  [...markup.matchAll(TAG)].map(({ 1: text = '', index }) => ({
    attributes: Object.fromEntries(
      [...text.matchAll(ATTRIBUTE)].map(([, name, value = '']) => [name, unescaped(value)]),
    ),
    place: index,
  }));

/** A list of ids and attributes, as the application's own selectors are. */
const fits = ({ attributes }: Tag, selector: string): boolean =>
  selector.split(/,\s*/).some(part => {
    const [, id, name = '', value] = /^(?:#([\w-]+)|\[([\w-]+)(?:="(.*)")?\])$/.exec(part) ?? [];
    return id ? attributes.id === id : name in attributes && (value ?? attributes[name]) === attributes[name];
  });

const inCamel = (name: string) => name.replace(/^data-/, '').replace(/-(\w)/g, (_dash, letter) => letter.toUpperCase());

/** The element that a handler is given. What it stands in is looked for among all that comes before it. */
export function elementOf(tag: Tag, tags: Tag[]): HTMLElement {
  const { attributes } = tag;
  const data = Object.keys(attributes).filter(name => name.startsWith('data-'));
  return {
    id: attributes.id ?? '',
    dataset: Object.fromEntries(data.map(name => [inCamel(name), attributes[name]])),
    toggleAttribute: () => false,
    closest(selector: string) {
      const found = tags.findLast(other => other.place <= tag.place && fits(other, selector));
      return found ? (found === tag ? this : elementOf(found, tags)) : null;
    },
  } as unknown as HTMLElement;
}
