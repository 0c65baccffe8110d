/** The only thing on the page in a browser that lets it store nothing: no score could be kept there. */
import { $, browser } from '../../core/dom';
import { html } from '../../core/markup';

const ENGLISH = {
  heading: 'This browser lets the page store nothing',
  reason: 'Players and scores could not be kept, so the app has not started.',
  remedy: 'Allow cookies and site data for this page in the settings of the browser, then reload.',
  reload: 'Reload',
};
const CHINESE: typeof ENGLISH = {
  heading: '此浏览器不允许本页面保存任何数据',
  reason: '球员和分数无法保存，因此应用没有启动。',
  remedy: '请在浏览器设置中允许本页面使用 Cookie 和网站数据，然后重新加载。',
  reload: '重新加载',
};

const PANEL_ID = 'vq-storage-denied';

export const deniedPanel = {
  show(): void {
    if (document.getElementById(PANEL_ID)) return;
    // The language that was chosen is stored, too.
    const say = navigator.language.startsWith('zh') ? CHINESE : ENGLISH;
    const panel = document.createElement('div');
    panel.id = PANEL_ID;
    panel.setAttribute('role', 'alertdialog');
    panel.setAttribute('aria-modal', 'true');
    panel.setAttribute('aria-labelledby', 'vq-storage-denied-title');
    panel.setAttribute('data-vq-no-translate', '');
    panel.innerHTML = String(html`
      <div>
        <h1 id="vq-storage-denied-title">${say.heading}</h1>
        <p>${say.reason}</p>
        <p>${say.remedy}</p>
        <button type="button" class="primary">${say.reload}</button>
      </div>`);
    document.body.append(panel);
    const reload = $('button', panel)!;
    reload.addEventListener('click', () => browser.reload());
    reload.focus();
  },
  /** Native Back never leaves the panel. */
  back: (): true => true,
};
