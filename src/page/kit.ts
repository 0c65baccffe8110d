/** What every screen is built from. `marks` are attributes: an id, or the data attribute that a handler reads. */
import { flag, html, type Markup, type MarkupPart, nameMark } from '../core/markup';
import { styleSheet } from '../core/styles';
import css from './kit.css?inline';

styleSheet('vq-kit-style', 'base', css);

/** What a screen may add to a part of the kit: classes of its own, and attributes. */
interface Dressed {
  kind?: string;
  marks?: Markup;
}

export const pressed = (on: boolean): Markup => html`aria-pressed="${String(on)}"`;

export type Tone = 'accent' | 'good' | 'warning' | 'bad';

export const badge = (text: MarkupPart, tone?: Tone): Markup => html`<span class="badge ${tone}">${text}</span>`;

interface Headed extends Dressed {
  title: MarkupPart;
  eyebrow?: MarkupPart;
  note?: MarkupPart;
  /** Stands at the end of the heading: a badge, or a button. */
  aside?: MarkupPart;
}

const heading = ({ title, eyebrow, note, aside }: Headed): Markup => html`
  <div class="section-head">
    <div>
      ${eyebrow && html`<div class="eyebrow">${eyebrow}</div>`}
      <h2>${title}</h2>
      ${note && html`<p class="note">${note}</p>`}
    </div>
    ${aside}
  </div>`;

/** A part of a page under its heading. */
export const section = (head: Headed, content: MarkupPart): Markup =>
  html`<section class="stack ${head.kind}" ${head.marks}>${heading(head)}${content}</section>`;

/** `above` stands before the heading. */
export const card = (head: Headed & { above?: MarkupPart }, content: MarkupPart): Markup =>
  html`<section class="card ${head.kind}" ${head.marks}>${head.above}${heading(head)}${content}</section>`;

/** As many columns as there is room for; `--column` is the least width of one. */
export const cardGrid = (cards: MarkupPart, kind = ''): Markup => html`<div class="card-grid ${kind}">${cards}</div>`;

/** Characters that are not as wide as most, and what they take more or less than those. */
const WIDTHS = [
  [/[\u2e80-\uffef]/g, 1],
  [/[A-Z]/g, 0.15],
  [/[MWmw]/g, 0.5],
  [/[Ifijlrt .,’'-]/g, -0.3],
] as const;

/** The room that a text takes on its line, in letters. A Chinese character takes that of two. */
export const lettersOf = (text: string): number =>
  Math.ceil(WIDTHS.reduce((sum, [kind, more]) => sum + more * (text.match(kind)?.length ?? 0), text.length));

/** How many letters must stand on one line, from which a sheet takes the size of a name. */
export const longestWord = (...texts: readonly string[]): number =>
  Math.max(1, ...texts.flatMap(text => text.split(/[\s-]+/)).map(lettersOf));

interface Next extends Dressed {
  title: MarkupPart;
  /** How many the title has, so that it is as large as its line allows. */
  letters: number;
  note?: MarkupPart;
  action: MarkupPart;
}

/** The next thing to do, to be read and tapped from a step away. A page has one, with its one main button. */
export const nextStep = ({ title, letters, note, action, kind, marks }: Next): Markup => html`
  <div class="next-step ${kind}" ${marks}>
    <div>
      <h3 style="--letters:${letters}">${title}</h3>
      ${note && html`<p class="note">${note}</p>`}
    </div>
    ${action}
  </div>`;

interface Row extends Dressed {
  /** A picture or a place. */
  lead?: MarkupPart;
  title: MarkupPart;
  note?: MarkupPart;
  /** A figure, a badge or buttons. */
  trail?: MarkupPart;
}

const rowContent = ({ lead, title, note, trail }: Row): Markup => html`
  ${lead}
  <span class="list-row-text"><strong>${title}</strong>${note && html`<small>${note}</small>`}</span>
  ${trail !== undefined && html`<span class="list-row-trail">${trail}</span>`}`;

export const listRow = (row: Row): Markup =>
  html`<div class="list-row ${row.kind}" ${row.marks}>${rowContent(row)}</div>`;

/** A row that is tapped as a whole. */
export const buttonRow = (row: Row): Markup =>
  html`<button type="button" class="list-row ${row.kind}" ${row.marks}>${rowContent(row)}</button>`;

export const rowList = (rows: MarkupPart): Markup => html`<div class="row-list">${rows}</div>`;

/** What is shown when its title is tapped. */
export const fold = (title: MarkupPart, content: MarkupPart, marks?: Markup): Markup =>
  html`<details class="fold" ${marks}><summary>${title}</summary>${content}</details>`;

/** A label, and its value at the other end of the line. */
export const fact = (label: MarkupPart, value: MarkupPart): Markup =>
  html`<p class="fact"><span>${label}</span> <strong>${value}</strong></p>`;

/** Figures that are read at a glance, each over its label. */
export const figures = (entries: readonly (readonly [label: MarkupPart, value: MarkupPart])[]): Markup => html`
  <dl class="figures">${entries.map(([label, value]) => html`<div><dt>${label}</dt><dd>${value}</dd></div>`)}</dl>`;

export const choice = (label: MarkupPart, chosen: boolean, marks: Markup, kind = ''): Markup => html`
  <button type="button" class="choice ${kind}${chosen && ' is-selected'}" ${pressed(chosen)} ${marks}>${label}</button>`;

/** Choices under a title. They take their colour from `--chosen`; `kind` sets how they stand. */
export const choiceGroup = (
  title: string,
  choices: MarkupPart,
  { label = title, kind = '', note = '' } = {},
): Markup => html`
  <section class="choice-group ${kind}">
    <h3>${title}</h3>
    ${note && html`<p class="note">${note}</p>`}
    <div class="choices" role="group" aria-label="${label}">${choices}</div>
  </section>`;

/** Choices between the views of a page, in one bar. */
export const tabs = (label: string, choices: MarkupPart): Markup =>
  html`<div class="tabs" role="group" aria-label="${label}">${choices}</div>`;

/** Choices that narrow a list, each as wide as its words. */
export const chips = (label: string, choices: MarkupPart): Markup =>
  html`<div class="chips" role="group" aria-label="${label}">${choices}</div>`;

interface FieldNotes {
  hint?: MarkupPart;
  error?: MarkupPart;
  /** Gives the error line an id, and keeps it there while it is empty. */
  errorId?: string;
  kind?: string;
}

/** Says what is wrong; while it is empty it takes no room. */
export const errorLine = (message: MarkupPart = '', id?: string): Markup =>
  html`<p class="error-line" role="alert" ${id && html`id="${id}"`}>${message}</p>`;

export const field = (label: MarkupPart, control: Markup, { hint, error, errorId, kind }: FieldNotes = {}): Markup =>
  html`
  <div class="field ${kind}">
    <label><span>${label}</span>${control}</label>
    ${hint && html`<small>${hint}</small>`}
    ${Boolean(error || errorId) && errorLine(error, errorId)}
  </div>`;

export const tickBox = (label: MarkupPart, ticked: boolean, marks: Markup): Markup =>
  html`<label class="tick-box"><input type="checkbox" ${marks}${flag('checked', ticked)}><span>${label}</span></label>`;

export type Option = readonly [value: string | number, label: string];

/** The options of a `select`. With `names` their labels are those of people, teams or events, and never translated. */
export const options = (list: readonly Option[], selected: unknown, { names = false } = {}): Markup =>
  html`${list.map(
    ([value, label]) =>
      html`<option value="${value}"${flag('selected', String(value) === String(selected))}${names && nameMark(label)}>${label}</option>`,
  )}`;

/** What stands where there is nothing yet, with the next thing to do. */
export const emptyState = (title: MarkupPart, text?: MarkupPart, action?: MarkupPart): Markup => html`
  <div class="empty-state">
    <strong>${title}</strong>
    ${text && html`<p class="note">${text}</p>`}
    ${action && html`<div class="button-row">${action}</div>`}
  </div>`;

/** An empty state that is all a page has to show, under a drawing of what will stand there. */
export const emptyPage = (picture: Markup, title: MarkupPart, text?: MarkupPart): Markup => html`
  <div class="empty-page fills-page">
    ${picture}
    ${emptyState(title, text)}
  </div>`;

/** A page whose subject is gone has only the ways on. */
export const waysOn = (picture: Markup, buttons: Markup): Markup => html`
  <div class="empty-page fills-page">
    ${picture}
    <div class="button-row">${buttons}</div>
  </div>`;

/** The way from a detail back to its list, above the page's heading. */
export const backLink = (label: string, marks: Markup): Markup =>
  html`<div class="back-link"><button type="button" class="quiet" ${marks}>${label}</button></div>`;

interface Table extends Dressed {
  /** What the table is called by those who hear the page. */
  label: string;
  head: readonly MarkupPart[];
  /** The first cell heads its row, and stays in view while the others scroll. */
  rows: readonly (readonly MarkupPart[] | (Dressed & { cells: readonly MarkupPart[] }))[];
  /** A class for each column that needs one. */
  columns?: readonly (string | undefined)[];
  /** A sheet may lay it out anew, by which a browser would forget that it is a table. */
  relaid?: boolean;
}

/** Figures stand at the end of their cells; the kind `words` is for a table of texts. */
export function table({ label, head, rows, columns = [], kind, marks, relaid }: Table): Markup {
  const role = (name: string) => relaid && html` role="${name}"`;
  const classed = (place: number) => columns[place] && html` class="${columns[place]}"`;
  const row = (entry: Table['rows'][number]) => {
    const { cells, kind, marks } = 'cells' in entry ? entry : { cells: entry, kind: undefined, marks: undefined };
    const [first, ...others] = cells;
    return html`<tr class="${kind}" ${marks}${role('row')}><th scope="row"${role('rowheader')}>${first}</th>${others.map((cell, place) => html`<td${classed(place + 1)}${role('cell')}>${cell}</td>`)}</tr>`;
  };
  return html`
  <div class="table-scroll ${kind}" role="region" aria-label="${label}" tabindex="0" ${marks}>
    <table${role('table')}>
      <thead${role('rowgroup')}><tr${role('row')}>${head.map((title, place) => html`<th scope="col"${classed(place)}${role('columnheader')}>${title}</th>`)}</tr></thead>
      <tbody${role('rowgroup')}>${rows.map(row)}</tbody>
    </table>
  </div>`;
}
