/** The fields that a player is described in, and reading them back. A scope prefixes the ids of one dialog. */
import { onClick, onInput } from '../../core/controls';
import { $ } from '../../core/dom';
import type { JsonRecord } from '../../core/json';
import { flag, html, type Markup } from '../../core/markup';
import type { Profile } from '../../core/profile';
import type { PlayerRecord } from '../../data/records';
import { p2DisplayName } from '../../domain/players/names';
import { preferredDoubleOptions } from '../../domain/players/preferred-double';
import { choice, field } from '../../page/kit';
import { clearError, entered, showError } from '../dialogs';
import { photoOf } from './photo';
import { chooseInto, countryOf, p2CountryButton, p2LevelPicker } from './pickers';

type Described = Partial<PlayerRecord>;

export const nameField = (scope: string, label: string, name = '', example = ''): Markup =>
  field(
    label,
    html`<input type="text" id="${scope}-name" value="${name}" maxlength="40" placeholder="${example}"
      autocomplete="off" autocapitalize="words" spellcheck="false">`,
  );

/** With `whenNicknamed`, the choice between the two names is there only while there is a nickname. */
export function nicknameFields(scope: string, player: Described, { whenNicknamed = false } = {}): Markup {
  // A new player, described by an empty object, starts without a nickname and with the real name
  // displayed.
  const { nickname = '', nameMode = 'real' } = player;
  const mode = (value: string, label: string) => choice(label, value === nameMode, html`data-p2-name-mode="${value}"`);
  // This attribute ties the input to the onInput handler below. Without `whenNicknamed` it is
  // absent, the choice stays in view, and an empty nickname is caught by the click handler or by
  // enteredNames.
  const input = html`<input type="text" id="${scope}-nickname" value="${nickname}" maxlength="30" placeholder="Optional"
    autocomplete="off" spellcheck="false" ${whenNicknamed && html`data-p2-nickname-of="${scope}"`}>`;
  return html`
    ${field('Nickname', input)}
    <div class="choice-group" id="${scope}-display-as"${flag('hidden', whenNicknamed && !nickname)}>
      <h3>Display As</h3>
      <div class="choices" role="group" aria-label="Display As" data-p2-scope="${scope}">
        ${mode('real', 'Player Name')}
        ${mode('nickname', 'Nickname')}
      </div>
      <input type="hidden" id="${scope}-name-mode" value="${nameMode}">
    </div>`;
}

// The scope is read from the button's parent, and chooseInto looks for the sibling buttons there
// too, so the choices must stay direct children of the element with `data-p2-scope`.
onClick('data-p2-name-mode', (mode, button) => {
  const scope = button.parentElement!.dataset.p2Scope;
  // Returning before chooseInto leaves both the hidden field and the marked button at the earlier
  // choice.
  if (mode === 'nickname' && !entered(`${scope}-nickname`)) {
    showError('Enter a nickname before choosing it as Display As.');
    return;
  }
  chooseInto(`${scope}-name-mode`, mode, button);
  clearError();
});

// Shows or hides the choice as the nickname is typed. Erasing a nickname also sets the mode back
// to 'real'; otherwise the hidden field would keep 'nickname' and enteredNames would refuse the
// form over a choice nobody can see. Typing a new nickname shows the row again, with 'real' still
// chosen.
onInput('data-p2-nickname-of', scope => {
  const row = document.getElementById(`${scope}-display-as`)!;
  row.hidden = !entered(`${scope}-nickname`);
  if (row.hidden) chooseInto(`${scope}-name-mode`, 'real', $('[data-p2-name-mode="real"]', row)!);
});

/**
 * The suffixes `-from` and `-lives` are the ids by which enteredDetails reads the picks back.
 */
export const countryFields = (scope: string, { countryFrom, countryLivesIn }: Described = {}): Markup => html`
  <div class="p2-pair">
    ${p2CountryButton(`${scope}-from`, 'From', countryFrom)}
    ${p2CountryButton(`${scope}-lives`, 'Lives In', countryLivesIn)}
  </div>`;

/**
 * `inputmode` only suggests a number keypad, so letters can still be typed; the year therefore
 * leaves the form as text of up to four characters.
 */
export const yearInput = (id: string, year: number | null | undefined, example: string): Markup =>
  html`<input type="text" id="${id}" value="${year}" inputmode="numeric" maxlength="4" placeholder="${example}"
    autocomplete="off">`;

export const levelAndYearFields = (scope: string, player: Described = {}, hint?: string): Markup => html`
  <div class="p2-level-and-year">
    <div class="choice-group">
      <h3>Level</h3>
      ${p2LevelPicker(`${scope}-level`, player.manualLevel)}
    </div>
    ${field('Year Born', yearInput(`${scope}-year`, player.yearBorn, 'e.g. 1977'), { hint })}
  </div>`;

export const emailField = (scope: string, email?: string | null): Markup =>
  field(
    'Email',
    html`<input type="email" id="${scope}-email" value="${email}" placeholder="Optional" autocomplete="off">`,
    {
      hint: 'Private contact information. Not shown in match or roster displays.',
    },
  );

export const preferredDoubleField = (scope: string, preferred?: string): Markup =>
  field('Preferred double out', html`<select id="${scope}-double">${preferredDoubleOptions(preferred)}</select>`);

/** Throws `missing` without a name. A form that asks for no nickname gives none. */
export function enteredNames(scope: string, missing = 'Player Name is required.') {
  const realName = entered(`${scope}-name`);
  if (!realName) throw new Error(missing);
  const nickname = entered(`${scope}-nickname`);
  // Anything but the exact word 'nickname' counts as 'real', so the result is one of two values
  // whatever the hidden field holds.
  const nameMode = entered(`${scope}-name-mode`) === 'nickname' ? 'nickname' : 'real';
  // Reached when a nickname was chosen for display and then erased in a form drawn without
  // `whenNicknamed`, where no input handler resets the mode.
  if (nameMode === 'nickname' && !nickname) throw new Error('Enter a nickname or display the Player Name.');
  // `as const` keeps the type of `nameMode` at its two literals; without it the property would
  // widen to string.
  return { realName, nickname, nameMode, displayName: p2DisplayName(realName, nickname, nameMode) } as const;
}

/** Names and countries are asked for in a way of their own. */
type Detail = Exclude<
  keyof Profile,
  'realName' | 'nickname' | 'nameMode' | 'playerType' | 'countryFrom' | 'countryLivesIn'
>;
/**
 * Maps each profile key to the id suffix of its control. The Record type makes a new key of
 * Profile a compile error until it is listed here or excluded above, and each suffix must equal
 * the one used by the field functions, such as 'double' in preferredDoubleField.
 */
export const DETAILS: Record<Detail, string> = {
  manualLevel: 'level',
  yearBorn: 'year',
  email: 'email',
  preferredDouble: 'double',
};

/** Photo and countries, and those details that the form asks for, as typed: the record's rules read and refuse them. */
export function enteredDetails(scope: string): JsonRecord {
  // A detail without a control is left out instead of being read as blank. A form of scope 'x'
  // that draws only `x-year` yields `yearBorn` but no `email` key, so the caller can tell "not
  // asked" from "emptied".
  const asked = Object.entries(DETAILS).filter(([, name]) => document.getElementById(`${scope}-${name}`));
  // These three keys are present whatever the form draws; a country whose button is missing comes
  // back as null.
  return {
    photoData: photoOf(scope),
    countryFrom: countryOf(`${scope}-from`),
    countryLivesIn: countryOf(`${scope}-lives`),
    ...Object.fromEntries(asked.map(([detail, name]) => [detail, entered(`${scope}-${name}`)])),
  };
}
