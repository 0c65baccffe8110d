/** The music button of the header and of every scorer, and the two places where it is set. */
import { onChange, onClick } from '../core/controls';
import { $, $$ } from '../core/dom';
import { flag, html, type Markup, personName } from '../core/markup';
import { setText } from '../core/neighbours';
import { styleSheet } from '../core/styles';
import { save } from '../data/save';
import { DEFAULT_MUSIC_LABEL, UI6521_SPOTIFY_PACKAGE } from '../domain/default-music';
import { card, field } from '../page/kit';
import { onceOnly } from '../page/second-tap';
import { toast } from '../page/toast';
import { optionSection, optionSections } from '../scorers/options/sections';
import css from './music.css?inline';
import {
  listedApps,
  type MusicApp,
  type MusicChoice,
  ui6521EnsureMusicSettings,
  ui6521InstalledMusicApps,
  ui6521MusicChoice,
  ui6521OpenMusic,
} from './music-apps';

styleSheet('vq-music-style', 'scorer', css);

/**
 * The last list is passed on purpose: without an argument ui6521MusicChoice would ask the native
 * side at every drawing. A label of nothing but white space becomes 'Music'.
 */
const shownLabel = () => ui6521MusicChoice(listedApps).label.replace(/\s+/g, ' ').trim() || 'Music';

const ui6521MusicButton = (context: 'scorer' | 'normal', label = shownLabel()): Markup => html`
  <button type="button" class="ui6521-music-shortcut ui6521-music-shortcut-${context}" data-ui6521-music
    aria-label="Open ${label}" title="Open ${label}">
    <span aria-hidden="true">♫</span>
    ${personName(label)}
  </button>`;

/** What each place was filled with; the header's stays over a draw. */
const placed = new WeakMap<Element, string>();

/**
 * Writes only where the markup differs from what the place got last, so an unchanged button keeps
 * its element. A false button becomes an empty string and clears the place. An element new to the
 * page has no entry in `placed` and is therefore filled.
 */
function fill(places: string, button: Markup | false): void {
  const markup = String(button || '');
  for (const place of $$(places).filter(one => placed.get(one) !== markup)) {
    place.innerHTML = markup;
    placed.set(place, markup);
  }
}

/**
 * Reads the setting and the class of the body afresh, so it has to run again after either changes.
 * The header gives up its button while scoring, and both places are emptied when the shortcut is
 * switched off.
 */
export function ui6521DecorateMusicShortcuts(): void {
  const shown = ui6521EnsureMusicSettings().musicShortcutVisible;
  const scoring = document.body.classList.contains('scoring-mode');
  fill('[data-shared-scorer-music-slot]', shown && ui6521MusicButton('scorer'));
  fill('[data-header-music-slot]', shown && !scoring && ui6521MusicButton('normal'));
}

const hint = (): string =>
  ui6521EnsureMusicSettings().musicShortcutVisible
    ? `Shortcut opens ${shownLabel()} while scoring.`
    : 'Music shortcut is hidden while scoring.';

const ui6521MusicInGameOptionsPanel = (): Markup =>
  optionSection(
    'MUSIC',
    html`
    <label class="option-row">
      <span>MUSIC QUICK ACCESS</span>
      <input type="checkbox" data-ui6521-music-quick-toggle${flag('checked', ui6521EnsureMusicSettings().musicShortcutVisible)}>
    </label>
    <p class="note" data-ui6521-music-hint>${hint()}</p>`,
  );
// Registers the function, not its markup, so the checkbox and hint follow the settings at the time
// of drawing.
optionSections.music = ui6521MusicInGameOptionsPanel;

const launchLine = ({ label, fallback }: MusicChoice): string =>
  `Current launch: ${label}${fallback ? ' · preferred app unavailable, safe fallback active' : ''}`;

/**
 * Asks the native side once and uses that one list for the options and for the launch line. If it
 * lists nothing, the usual app is offered so that the select is not empty.
 */
export function ui6521MusicSettingsPanel(): Markup {
  const { preferredMusicPackage: preferred, preferredMusicLabel } = ui6521EnsureMusicSettings();
  const installed = ui6521InstalledMusicApps();
  const apps = installed.length ? installed : [{ packageName: UI6521_SPOTIFY_PACKAGE, label: DEFAULT_MUSIC_LABEL }];
  // A bare app name is marked as not to be translated; one with a remark is left open to
  // translation. The label is also kept without the remark in data-music-label, where the change
  // handler reads it.
  const option = ({ packageName, label }: MusicApp, remark = '') => html`
    <option value="${packageName}" data-music-label="${label}"${flag('selected', packageName === preferred)}${flag('data-vq-no-translate', !remark)}>${label}${remark}</option>`;
  // A preferred app that is gone stays as the first, selected option. With 'mine' preferred and
  // only 'a' installed, the select offers 'mine · unavailable' and then 'a'; without that entry
  // the browser would show 'a' as if it had been chosen.
  const missing = !apps.some(app => app.packageName === preferred);
  const select = html`
    <select id="ui6521-music-app">
      ${missing && option({ packageName: preferred, label: preferredMusicLabel }, ' · unavailable')}
      ${apps.map(app => option(app))}
    </select>`;
  return card(
    {
      title: 'MUSIC PLAYER',
      note: 'Choose the installed music app Vq should open. Music Quick Access visibility is controlled from OPTIONS while a game is active.',
      kind: 'ui6521-music-settings',
      marks: html`id="ui6521-music-settings"`,
    },
    html`
      ${field('MUSIC PLAYER', select)}
      <p class="note" data-ui6521-music-effective>${launchLine(ui6521MusicChoice(installed))}</p>`,
  );
}

onceOnly.add('data-ui6521-music');
// The result can be dropped, since ui6521OpenMusic raises its own toast when it launches nothing.
onClick('data-ui6521-music', () => void ui6521OpenMusic());

onChange('#ui6521-music-app', (_id, control) => {
  const { value, selectedOptions } = control as HTMLSelectElement;
  // Package and label are stored together, because the label is still needed to name the app once
  // it is no longer listed.
  Object.assign(ui6521EnsureMusicSettings(), {
    preferredMusicPackage: value || UI6521_SPOTIFY_PACKAGE,
    preferredMusicLabel: selectedOptions[0]?.dataset.musicLabel || DEFAULT_MUSIC_LABEL,
  });
  save();
  // Called without a list, ui6521MusicChoice asks the native side again and renews listedApps. The
  // buttons drawn next take their label from that list, so this comes before them.
  setText($('[data-ui6521-music-effective]')!, launchLine(ui6521MusicChoice()));
  ui6521DecorateMusicShortcuts();
  toast('Preferred music app saved', 'good');
});

onChange('data-ui6521-music-quick-toggle', (_mark, control) => {
  const { checked } = control as HTMLInputElement;
  // Set before the rest, as both hint() and the decoration below read it back from the settings.
  ui6521EnsureMusicSettings().musicShortcutVisible = checked;
  save();
  setText($('[data-ui6521-music-hint]')!, hint());
  ui6521DecorateMusicShortcuts();
  toast(`Music quick access ${checked ? 'on' : 'off'}`, 'good');
});
