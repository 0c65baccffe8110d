/** A player's picture, or the initials that stand for it. */
import { html, type Markup, nameMark } from '../../core/markup';
import { inCurrentLanguage } from '../../core/neighbours';
import { styleSheet } from '../../core/styles';
import css from './avatar.css?inline';
import { v32ImageSource } from './image-source';

styleSheet('vq-avatar-style', 'base', css);

export interface Pictured {
  photoData?: string;
  displayName?: string;
  realName?: string;
}

export const v27PhotoSrc = (player: Pictured | null | undefined): string => v32ImageSource(player?.photoData);

function v27Initials(player: Pictured | null | undefined): string {
  const name = (player?.displayName || player?.realName || '?').trim();
  // The limit of 2 keeps the first two words, so "Anna Maria Berg" gives "AM". Spreading a word
  // splits it by code points, so an emoji or a rare character is not cut in half.
  const firsts = name.split(/\s+/, 2).map(word => [...word][0] ?? '');
  // A name of spaces alone passes the fallback above and is trimmed to nothing; it becomes "?"
  // only here.
  return firsts.join('').toUpperCase() || '?';
}

export function v27Avatar(player: Pictured | null | undefined, size: 'small' | 'large' | '' = ''): Markup {
  const [photo, name] = [v27PhotoSrc(player), player?.displayName];
  // An address that is refused comes back empty, so it leads to the initials as a missing photo
  // does.
  return photo
    ? html`<img class="player-avatar ${size}" src="${photo}" alt="${name || inCurrentLanguage('Player')}"${name && nameMark(name)}>`
    : html`<span class="player-avatar ${size} placeholder" aria-hidden="true" data-vq-no-translate>${v27Initials(player)}</span>`;
}
