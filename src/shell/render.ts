/** The one draw of the whole screen. */
import { html } from '../core/markup';
import { ops } from '../core/operations';
import { drawingHeld, settle } from '../data/save';
import { pageHeading } from '../page/page-head';

declare module '../core/operations' {
  interface Operations {
    renderApp(): void;
  }
}

ops.renderApp = () => {
  if (drawingHeld()) return;
  settle();
  document.getElementById('main')!.innerHTML = String(html`${pageHeading('Vq Vantor Lab', 'HOME')}`);
};
