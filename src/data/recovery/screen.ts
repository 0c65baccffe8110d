/** The screen over everything while saved data cannot be read, or the latest action not be saved. */
import { clock } from '../../core/clock';
import { $, whenParsed } from '../../core/dom';
import { html } from '../../core/markup';
import { device, store } from '../../core/storage';
import { styleSheet } from '../../core/styles';
import { exportFile } from '../../page/export-file';
import { backLayers } from '../../page/layers';
import { onRecovery, type RecoveryEntry, recoveryCopy, recoveryLabel, recoveryState, retryAll } from './recovery';
import css from './screen.css?inline';

styleSheet('vq-recovery-style', 'device', css);

const ENGLISH = {
  heading: 'Game data needs recovery',
  read: 'Saved data could not be loaded. Loading stopped to protect the original data. Export a recovery copy; do not clear app data.',
  write:
    'The latest action has not been saved. Keep the app open and export a recovery copy now. App storage may have reached its limit; freeing unrelated device files may not help. Retry after storage has been repaired.',
  retry: 'Retry',
  export: 'Export recovery copy',
  reload: 'Reload requested. Recovery remains pending until saved data can be loaded.',
  failed: 'Still unable to save or load. Export a recovery copy.',
  exported: 'Export requested. Confirm the file was saved before closing the app.',
  notExported: 'Could not export. Keep the app open.',
};
const CHINESE: typeof ENGLISH = {
  heading: '游戏数据需要恢复',
  read: '无法读取已保存的数据。为保护原始数据，应用已停止加载。请导出恢复副本；不要清除应用数据。',
  write:
    '最新操作尚未保存。请保持应用打开并立即导出恢复副本。应用存储可能已达到上限，清理其他设备文件不一定有效。修复应用存储后请重试。',
  retry: '重试',
  export: '导出恢复副本',
  reload: '已请求重新加载。成功读取已保存的数据前，恢复仍未完成。',
  failed: '仍无法保存或读取。请导出恢复副本。',
  exported: '已请求导出。请确认文件已保存，然后再关闭应用。',
  notExported: '无法导出。请保持应用打开。',
};

const LANGUAGE_KEY = 'vq.ui.language';

/** A workspace may hold a choice of its own. */
function texts(): typeof ENGLISH {
  // Reading storage may itself throw while this screen is needed, and the message must still
  // appear, so a failure here falls back to English.
  try {
    const language = store.getItem(LANGUAGE_KEY) ?? device.getItem(LANGUAGE_KEY) ?? navigator.language;
    return language.startsWith('zh') ? CHINESE : ENGLISH;
  } catch {
    return ENGLISH;
  }
}

const SCREEN_ID = 'vq-storage-recovery';

const isOpen = () => document.getElementById(SCREEN_ID) !== null;

// Who left the page beneath would lose what is not saved.
backLayers.recovery = isOpen;

function openScreen(mode: RecoveryEntry['mode']): void {
  // Opening can be delayed until the page is parsed, and a retry may have emptied the registry by
  // then. A second failure while the screen is open adds no second screen, and the text of the
  // first mode stays.
  if (isOpen() || !recoveryState().pending) return;
  const say = texts();
  const covered = [...document.body.children].filter(element => element instanceof HTMLElement);
  // Taken before anything is made inert, so that closing gives back the earlier value: an element
  // that was already inert stays inert afterwards.
  const inertBefore = covered.map(element => element.inert);

  const screen = document.createElement('div');
  screen.id = SCREEN_ID;
  screen.setAttribute('role', 'alertdialog');
  screen.setAttribute('aria-modal', 'true');
  screen.setAttribute('aria-labelledby', 'vq-storage-recovery-title');
  screen.setAttribute('data-vq-no-translate', '');
  screen.innerHTML = String(html`
    <div>
      <h1 id="vq-storage-recovery-title">${say.heading}</h1>
      <p>${say[mode]}</p>
      <button type="button" data-storage-retry>${say.retry}</button>
      <button type="button" class="primary" data-storage-export>${say.export}</button>
      <p role="status" aria-live="polite"></p>
    </div>`);
  const status = $('[role="status"]', screen)!;

  const retry = () => {
    const outcome = retryAll();
    // Only an empty registry closes the screen. After 'reload' the read entries are still
    // registered, so the page beneath stays covered and just the status text changes.
    if (outcome !== 'done') {
      status.textContent = outcome === 'reload' ? say.reload : say.failed;
      return;
    }
    // Both arrays were filled in the same order from one snapshot, so the index pairs an element
    // with its own earlier value.
    covered.forEach((element, index) => {
      element.inert = inertBefore[index]!;
    });
    screen.remove();
  };
  const exportCopy = () => {
    // recoveryCopy throws when a registered part has no readable text. It is evaluated before
    // exportFile is entered, so no partial copy is handed over.
    try {
      exportFile(`Vq-Vantor-Lab-Recovery-${clock.now()}.json`, recoveryCopy());
      status.textContent = say.exported;
    } catch {
      status.textContent = say.notExported;
    }
  };
  const press = (selector: string, work: () => void) =>
    $(selector, screen)!.addEventListener('click', event => {
      // Stops the click from bubbling to handlers on the page's ancestors of the button, and from
      // reaching listeners added to the same button later.
      event.preventDefault();
      event.stopImmediatePropagation();
      work();
    });
  press('[data-storage-retry]', retry);
  press('[data-storage-export]', exportCopy);

  // The list was collected before the screen was appended, so the screen is not in it and stays
  // usable. Focus comes last because an element outside the document cannot take it.
  for (const element of covered) element.inert = true;
  document.body.append(screen);
  $('[data-storage-retry]', screen)!.focus();
}

export function startRecoveryScreen(): void {
  // A failure can be registered while the page is still loading. Waiting for the parser means that
  // document.body and its children exist when they are covered.
  onRecovery(mode => whenParsed(() => openScreen(mode)));
}

/** Keeps the header's save status true. */
export function bindSaveLabel(): void {
  // The label is looked up at each change, so a header that is absent is skipped and one drawn
  // later is still found.
  const show = () => {
    const label = $('#app-header .sync-label');
    if (label) label.textContent = recoveryLabel() ?? 'Saved locally';
  };
  window.addEventListener('vq:storage-recovery-change', show);
  // The event tells only of later changes; this first call shows what was registered before the
  // listener was added.
  show();
}
