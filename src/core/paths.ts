/** Paths of the league's service. An id may hold any text, and must never choose another route. */

/** A route whose every value is one segment of it. */
export const path = (parts: TemplateStringsArray, ...ids: unknown[]): string =>
  parts.reduce((text, part, index) => text + encodeURIComponent(String(ids[index - 1])) + part);

/** False for a route that the platform would turn into another one, as it does with `..` in any spelling. */
export const leadsWhereItSays = (route: string): boolean =>
  new URL(route, 'http://service').pathname === route.split('?')[0];
