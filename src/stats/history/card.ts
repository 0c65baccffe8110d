/** All that was played is told alike: who won, when, and by what score. A tap anywhere on the card opens it. */
import { html, type Markup, type MarkupPart, personName } from '../../core/markup';
import { fact, longestWord } from '../../page/kit';

interface Played {
  kind: MarkupPart;
  heading: MarkupPart;
  players: string;
  /** Where it names the players, they are not shown a second time. */
  score?: MarkupPart;
  winners: readonly string[];
  facts?: MarkupPart;
  /** What the card opens: its kind and id. */
  detail: string;
  button: string;
}

export const playedCard = ({ kind, heading, players, score, winners, facts, detail, button }: Played): Markup => html`
  <article class="card played-card is-one-button">
    <div class="played-kind">${kind}</div>
    <h3>${heading}</h3>
    <p class="played-names ${score && 'visually-hidden'}" data-vq-no-translate>${players}</p>
    <div class="played-winner" style="--word:${longestWord(...winners)};--letters:${winners.join(' & ').length}">${fact(winners.length > 1 ? 'Winners' : 'Winner', personName(winners.join(' & ') || '—'))}</div>
    <div class="played-facts">${score}${facts}</div>
    <button type="button" data-history-detail="${detail}">${button}</button>
  </article>`;
