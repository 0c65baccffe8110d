/** One player of a list in which several are ticked. */
import { flag, html, type Markup, type MarkupPart, personName } from '../core/markup';
import type { Profile } from '../core/profile';
import { longestWord } from './kit';
import { type Pictured, v27Avatar } from './pictures/avatar';

type Player = Pick<Profile, 'nickname' | 'realName'> & Pictured & { id: string; displayName: string };

/** The name a player is not shown by, when it is another one. */
export const secondName = ({ displayName, nickname, realName }: Player): string =>
  [nickname, realName].find(name => name && name !== displayName) ?? '';

/** `marks` go on the tick box, whose value is the player's id: its `name`, and what its handler is found by. */
export function playerPickRow(player: Player, ticked: boolean, marks: Markup, trail?: MarkupPart): Markup {
  const second = secondName(player);
  return html`
    <label class="list-row player-pick-row">
      <input type="checkbox" value="${player.id}" ${marks}${flag('checked', ticked)}>
      ${v27Avatar(player, 'small')}
      <span class="list-row-text">
        <strong style="--word:${longestWord(player.displayName)}">${personName(player.displayName)}</strong>
        ${second && html`<small>${personName(second)}</small>`}
      </span>
      ${trail}
    </label>`;
}
