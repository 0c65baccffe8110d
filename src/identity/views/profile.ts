/** A player edits the profile that is linked to the account. Nothing of it is kept on the device. */
import { html, type Markup, personName } from '../../core/markup';
import { inCurrentLanguage } from '../../core/neighbours';
import { path } from '../../core/paths';
import { P2_LEVELS, type Profile, p2CountryName, profileIn, UNFILLED } from '../../core/profile';
import { askToConfirm } from '../../page/ask';
import { type Option, options } from '../../page/kit';
import { centreCrop, decodePhoto } from '../../page/pictures/centre-crop';
import { v32ImageSource } from '../../page/pictures/image-source';
import { ask, configuration, type LinkedPlayerProfile } from '../account';
import { guarded, part, run, sameDialog, say, show, touch } from '../dialog';
import { button, buttonBar, entered, form, input, select, submit } from '../form';
import { failure } from '../transport';
import type { WayBack } from './visit';

/**
 * `displayName` is a fallback: the spread comes second, so a `realName` in the stored profile
 * replaces it.
 */
const profileOf = ({ displayName, profile }: LinkedPlayerProfile): Profile =>
  profileIn({ realName: displayName, ...profile });

/**
 * The state of one open editor. `photo` is what the next save sends, and null means no photo; the
 * other fields live in the form until `enteredProfile` reads them.
 */
interface Editor {
  row: LinkedPlayerProfile;
  photo: string | null;
}

const NAME_MODES: Option[] = [
  ['real', 'Player name'],
  ['nickname', 'Nickname'],
];
const LEVELS: Option[] = [['', 'Unrated'], ...P2_LEVELS];
/**
 * The index starts at 0, so 0 becomes D1 and 19 becomes D20. With the empty choice and the bull
 * that makes 22 entries.
 */
const DOUBLES: Option[] = [
  ['', 'Not set'],
  ...Array.from({ length: 20 }, (_, index): Option => [`D${index + 1}`, `D${index + 1}`]),
  ['DB', 'Bull'],
];

const PHOTO_SIDE = 256;
const BAD_FILE = 'Choose an image smaller than 15 MB.';
/**
 * The limit is 15 × 1024 × 1024 = 15,728,640 bytes. A file that is too large and one that is no
 * image give the same message.
 */
const PHOTO_RULES = {
  type: 'image/jpeg',
  quality: 0.8,
  largest: 15 * 1024 * 1024,
  tooLarge: BAD_FILE,
  noImage: BAD_FILE,
  decode: decodePhoto,
} as const;

/**
 * The countries the profile already holds are added to the configured ones. Without them a code
 * missing from the configuration would have no option, and saving could lose it. The set drops
 * duplicates, and empty or null codes are left out.
 */
function countryList({ countryFrom, countryLivesIn }: Profile): Option[] {
  const codes = new Set([...(configuration.countries ?? []), countryFrom, countryLivesIn]);
  return [...codes].flatMap((code): Option[] => (code ? [[code, p2CountryName(code)]] : []));
}

function fields(profile: Profile): Markup {
  const list = (label: string, name: keyof Profile, choices: Option[]) =>
    select(label, name, options(choices, profile[name] ?? ''));
  const country = (label: string, name: 'countryFrom' | 'countryLivesIn') => {
    const held = profile[name] ?? '';
    const countries = options(countryList(profile), held, { names: true });
    // "Not set" is built in its own call because it is a label and not a country name, so it goes
    // without `names`.
    return select(label, name, html`${options([['', 'Not set']], held)}${countries}`);
  };
  return html`
    <div class="pa-grid">
      ${input('Player name', 'realName', 'text', profile.realName, html`maxlength="40"`)}
      ${input('Nickname', 'nickname', 'text', profile.nickname, html`maxlength="30"`)}
      ${list('Display as', 'nameMode', NAME_MODES)}
      ${country('From', 'countryFrom')}
      ${country('Lives in', 'countryLivesIn')}
      ${list('Level', 'manualLevel', LEVELS)}
      ${input('Year born', 'yearBorn', 'number', profile.yearBorn)}
      ${input('Contact email (does not change sign-in)', 'email', 'email', profile.email)}
      ${list('Preferred double', 'preferredDouble', DOUBLES)}
    </div>`;
}

/**
 * The file field is hidden and is opened by the "Change photo" button. Choosing a file then
 * triggers `takePhoto` through the field's change action.
 */
const editorView = (row: LinkedPlayerProfile): Markup => html`
  <div>
    <h3>League: ${personName(row.organizationName)}</h3>
    <p class="note">Changes save to your existing player profile in this league.</p>
  </div>
  ${button('Select another league', 'otherLeague')}
  <div class="pa-picture">
    <div id="pa-photo" class="stack"></div>
    <input id="pa-photo-file" type="file" accept="image/*" aria-label="Change photo" data-pa-change="takePhoto" hidden>
    ${buttonBar(button('Change photo', 'choosePhoto'), button('Remove photo', 'removePhoto'))}
  </div>
  ${form('save', fields(profileOf(row)), buttonBar(submit('Save my profile'), button('Back', 'back')))}`;

/**
 * Keeps the value and draws it in one step, so what is shown and what will be saved stay together.
 * An empty source clears the picture area.
 */
function setPhoto(editor: Editor, photo: string | null): void {
  editor.photo = photo;
  const source = v32ImageSource(photo);
  part('photo').innerHTML = source && String(html`<img src="${source}" alt="${inCurrentLanguage('Your photo')}">`);
}

async function takePhoto(editor: Editor): Promise<void> {
  const chooser = part('photo-file');
  // Taken before the field is cleared below, since clearing empties its list; the file object
  // itself stays readable. Without a chosen file the current photo remains.
  const file = chooser.files?.[0];
  if (!file) return;
  // The same file may be chosen again, after it was removed.
  chooser.value = '';
  // Decoding takes time. If the editor was left meanwhile, the result must not be drawn into
  // whatever view is open now.
  const isOpen = sameDialog();
  const photo = await centreCrop(file, PHOTO_SIDE, PHOTO_RULES);
  if (!isOpen()) return;
  setPhoto(editor, photo);
  say('Photo ready. Save your profile to upload it.');
}

/** Of what is no number, as "1990-", a browser gives nothing, and the profile would lose what it has. */
function enteredNumber(name: string): number | null {
  if (part(name).validity.badInput) throw failure('', 'invalid_player_profile');
  // An empty field becomes null and not 0, which `Number('')` would give.
  return entered(name) ? Number(entered(name)) : null;
}

/**
 * `playerType` has no field in the form and is carried over from the stored profile. For a guest,
 * `UNFILLED` is spread last and so overrides what was entered; for other types the spread of
 * `false` adds nothing.
 */
const enteredProfile = (playerType: Profile['playerType']): Profile => ({
  realName: entered('realName'),
  nickname: entered('nickname'),
  nameMode: entered('nameMode') as Profile['nameMode'],
  playerType,
  countryFrom: entered('countryFrom') || null,
  countryLivesIn: entered('countryLivesIn') || null,
  manualLevel: enteredNumber('manualLevel'),
  yearBorn: enteredNumber('yearBorn'),
  email: entered('email') || null,
  preferredDouble: entered('preferredDouble'),
  ...(playerType === 'guest' && UNFILLED),
});

async function save({ row, photo }: Editor, back: WayBack): Promise<void> {
  const profile = enteredProfile(profileOf(row).playerType);
  // The name shown follows the chosen mode. With mode "nickname" and an empty nickname it is
  // empty, and the save is refused although a player name was entered.
  const displayName = profile.nameMode === 'nickname' ? profile.nickname : profile.realName;
  if (!profile.realName || !displayName) throw new Error('Enter a player name and, if selected, a nickname.');
  // `expectedRevision` is the revision the row had when it was loaded. `photoPath` is sent on
  // every save, so an untouched photo goes along unchanged and a removed one goes as null.
  const body = { expectedRevision: row.revision, displayName, photoPath: photo, profile };
  await ask(path`/${row.organizationPlayerId}`, 'PATCH', body);
  await back.reloadChanged('Profile saved. Other devices receive it when they sync.');
}

export function showProfileEditor(row: LinkedPlayerProfile, back: WayBack): void {
  const editor: Editor = { row, photo: null };
  show('Edit my profile', editorView(row), {
    choosePhoto: () => part('photo-file').click(),
    takePhoto: guarded(() => takePhoto(editor)),
    removePhoto() {
      setPhoto(editor, null);
      touch();
    },
    save: guarded(() => save(editor, back)),
    back: back.reopen,
    // Reloading replaces the form and with it all unsaved entries, hence the question first.
    otherLeague() {
      if (askToConfirm('Leave this profile without saving and select another league?')) void run(() => back.reload());
    },
  });
  // Comes after `show`, because `setPhoto` draws into a container that the view brings. An empty
  // path is stored as null, the same as no photo.
  setPhoto(editor, row.photoPath || null);
}
