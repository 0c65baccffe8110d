/** The regions of the page. What carries `data-gallery` takes the text of that key; the rest is drawn by its owner. */
import { $$ } from '../src/core/dom';
import { html, type Markup } from '../src/core/markup';
import { styleSheet } from '../src/core/styles';
import { VqWebsiteSession } from '../src/identity';
import browse from './browse/browse.css?inline';
import viewer from './browse/viewer.css?inline';
import { type CopyKey, takeSignedInCopy, tr } from './copy';
import { part } from './draw';
import editor from './editor/editor.css?inline';
import { siteHeader } from './site/header';
import site from './site/site.css?inline';
import upload from './upload/upload.css?inline';

// Runs on import, so the sheets are registered by the time `main.ts` calls `mountStyles`.
styleSheet('gallery-site-style', 'device', site);
// The short names become part of the style ids, so `browse` gives `gallery-browse-style`.
for (const [name, css] of Object.entries({ browse, viewer, upload, editor })) {
  styleSheet(`gallery-${name}-style`, 'screens', css);
}

/**
 * The button is made without text, and `labelPage` fills it in. `button('more', 'more')` has the
 * id `gallery-more`, which other modules look up as plain `more`. The explicit type keeps it from
 * submitting a form that it stands in, as the back button does in the upload form.
 */
const button = (name: string, key: CopyKey, kind = ''): Markup =>
  html`<button type="button" id="gallery-${name}" class="${kind}" data-gallery="${key}"></button>`;

/**
 * Present from the start, though empty: screen readers announce a change inside a status region
 * more reliably than a region that appears with its text.
 */
const statusLine = (name: string): Markup => html`<p id="gallery-${name}" class="status-line" role="status"></p>`;

/**
 * The empty span must stay the first child, because `labelPage` writes the label into that child.
 * If the control came first, the text would go into it instead.
 */
const labelled = (key: CopyKey, control: Markup, kind = ''): Markup =>
  html`<div class="field ${kind}"><label data-gallery="${key}"><span></span>${control}</label></div>`;

/**
 * `labelPage` fills only what carries `data-gallery`, so the eyebrow and the title, with
 * `data-i18n` alone, are not its concern. The negative `tabindex` lets a script focus the title
 * without adding a stop for the Tab key.
 */
const sectionHead = html`
  <section id="gallery-head" class="section-head">
    <div>
      <div class="eyebrow" data-i18n="gallery.eyebrow"></div>
      <h1 id="gallery-title" tabindex="-1" data-i18n="gallery.title"></h1>
      <p class="lede" data-i18n="gallery.lead" data-gallery="lead"></p>
    </div>
    ${button('open-upload', 'uploadPhotos', 'primary')}
  </section>`;

/**
 * Hidden until the upload view is opened. The identity fieldset, the queue area and the actions
 * are empty places that others draw into. `novalidate` turns off the browser's own checks on
 * submitting, and `accept` merely narrows the file dialog: a user can still pick another type, so
 * code that takes the files cannot rely on it.
 */
const uploadView = html`
  <section id="gallery-upload-view" hidden>
    <form id="gallery-upload" class="stack" novalidate>
      <div>${button('back', 'backToGallery')}</div>
      <p class="note" data-gallery="uploadSteps"></p>
      <h1 id="gallery-upload-title" tabindex="-1" data-gallery="addPhoto"></h1>
      <p id="gallery-upload-note" class="lede"></p>
      <div class="upload-columns">
        <fieldset id="gallery-upload-identity" class="card" hidden></fieldset>
        <div class="stack">
          <label class="file-chooser" data-gallery="choosePhoto">
            <span></span>
            <input type="file" id="gallery-files" accept="image/jpeg,image/png,image/webp" multiple>
          </label>
          <div id="gallery-queue-area"></div>
        </div>
      </div>
      <div class="upload-foot">
        ${statusLine('upload-status')}
        <div id="gallery-upload-actions" class="button-row"></div>
      </div>
    </form>
  </section>`;

/**
 * The view seen first, so it is not hidden as the upload view is. The scope field starts hidden
 * until there is a choice to offer. `newest` stands first among the options and is therefore the
 * initial sort. `aria-expanded` starts as false, and whoever opens or closes the tag panel has to
 * keep it in step.
 */
const browseView = html`
  <section id="gallery-browse-view">
    <p id="gallery-help" class="note" data-gallery="browseHelp"></p>
    <aside id="gallery-tag-panel" aria-labelledby="gallery-tag-title">
      <div class="section-head">
        <h2 id="gallery-tag-title" data-gallery="tags"></h2>
        ${button('tags-close', 'close')}
      </div>
      <div id="gallery-facets" class="stack"></div>
    </aside>
    <div class="stack">
      <div class="result-tools">
        ${labelled('searchPhotos', html`<input type="search" id="gallery-search">`, 'search')}
        <div id="gallery-scope-field" class="field" hidden>
          <label data-gallery="show"><span></span><select id="gallery-scope"></select></label>
        </div>
        ${labelled(
          'sort',
          html`
            <select id="gallery-sort">
              <option value="newest" data-gallery="newest"></option>
              <option value="oldest" data-gallery="oldest"></option>
            </select>`,
        )}
        <button type="button" id="gallery-tags-open" aria-controls="gallery-tag-panel" aria-expanded="false"
          data-gallery="tags"></button>
      </div>
      <div class="result-line">
        <p id="gallery-count" role="status"></p>
        ${button('clear-filters', 'clearFilters', 'quiet')}
      </div>
      <div id="gallery-selected-tags" class="chips" role="group"></div>
      ${statusLine('status')}
      ${button('public-retry', 'retry', 'primary')}
      <div id="gallery-grid"></div>
      ${button('more', 'more')}
    </div>
  </section>`;

/**
 * Folded at first; `setManageStatus` and an expired session can open it. The login form and the
 * workspace take turns, and `renderManagement` shows one or the other by whether there is an
 * account. The sign-in button is a real submit button, so Enter in either field signs in as well.
 */
const managementPanel = html`
  <details id="gallery-manage" class="fold">
    <summary data-gallery="manage"></summary>
    <div class="stack">
      <p class="note" data-gallery="managerNote"></p>
      ${statusLine('manage-status')}
      <form id="gallery-login" class="stack" novalidate>
        ${statusLine('login-status')}
        <div class="card-grid">
          ${labelled('email', html`<input type="email" id="gallery-email" autocomplete="username">`)}
          ${labelled('password', html`<input type="password" id="gallery-password" autocomplete="current-password">`)}
        </div>
        <div class="button-row">
          <button type="submit" id="gallery-sign-in" class="primary" data-gallery="signIn"></button>
          ${button('forgot', 'forgot')}
        </div>
      </form>
      <div id="gallery-workspace" class="stack" hidden>
        <div class="button-row">
          <strong id="gallery-account"></strong>
          ${button('sign-out', 'signOut')}
          ${button('manage-retry', 'retry')}
        </div>
        <div class="card-grid">
          ${labelled('league', html`<select id="gallery-league"></select>`)}
          ${labelled('season', html`<select id="gallery-season"></select>`)}
        </div>
        <div>${button('create-album', 'createAlbum', 'primary')}</div>
      </div>
    </div>
  </details>`;

/**
 * Its English text is fixed and has no `data-gallery`, so a change of language leaves it alone;
 * `lang` tells screen readers to read it as English on a Chinese page. The focus begins on the
 * choice that loses nothing, so pressing Enter at once returns to the edits.
 */
const unsavedQuestion = html`
  <dialog id="gallery-unsaved" lang="en" role="alertdialog" aria-labelledby="gallery-unsaved-title"
    aria-describedby="gallery-unsaved-text">
    <div class="stack">
      <h2 id="gallery-unsaved-title">Save your changes?</h2>
      <p id="gallery-unsaved-text">This photo has unsaved tag or date changes.</p>
      <button type="button" id="gallery-unsaved-save" class="primary">Save &amp; continue</button>
      <button type="button" id="gallery-unsaved-discard">Discard changes</button>
      <button type="button" id="gallery-unsaved-keep" autofocus>Keep editing</button>
    </div>
  </dialog>`;

/**
 * The editor form is empty and hidden until `renderEditor` fills it, and the heading that
 * `aria-labelledby` names comes with that drawing. The question about unsaved changes lies inside
 * this dialog, so clicks in it also bubble up through the viewer.
 */
const viewerDialog = html`
  <dialog id="gallery-viewer" tabindex="-1">
    <div class="viewer-frame">
      <div class="viewer-head">
        ${button('viewer-close', 'close')}
        ${button('viewer-remove', 'removePhoto')}
        ${button('viewer-edit', 'edit', 'primary')}
      </div>
      ${statusLine('viewer-status')}
      <div class="viewer-body">
        <div class="viewer-media">
          <img id="gallery-viewer-image" alt="">
          <p id="gallery-viewer-caption"></p>
          <p id="gallery-viewer-attribution" class="note"></p>
          <div class="viewer-nav">
            ${button('previous', 'previous')}
            <output id="gallery-viewer-count"></output>
            ${button('next', 'next')}
          </div>
        </div>
        <form id="gallery-editor" aria-labelledby="gallery-editor-title" novalidate hidden></form>
      </div>
    </div>
    ${unsavedQuestion}
  </dialog>`;

/**
 * The button that opens the prompt's photos has no text key, so `labelPage` passes it by and its
 * owner must write the text.
 */
const tagPrompt = html`
  <section id="gallery-tag-prompt" aria-labelledby="gallery-prompt-title" hidden>
    <div>
      <strong id="gallery-prompt-title" data-gallery="photosPublished"></strong>
      <p class="note" data-gallery="promptHelp"></p>
    </div>
    <div class="button-row">
      <button type="button" id="gallery-prompt-open" class="primary"></button>
      ${button('prompt-dismiss', 'notNow')}
    </div>
  </section>`;

/**
 * Has to run once, before anything looks up a part of the page; a second call would repeat every
 * id. The markup is added at the end of the body, so what the page already holds there stays. The
 * viewer goes beside `main`, not into it.
 */
export function mountPage(): void {
  if (VqWebsiteSession.isSignedIn()) takeSignedInCopy();
  const regions = [sectionHead, uploadView, browseView, managementPanel, tagPrompt];
  document.body.insertAdjacentHTML('beforeend', String(html`${siteHeader()}<main>${regions}</main>${viewerDialog}`));
}

/**
 * Can be run any number of times, since each run replaces the text of the one before.
 */
export function labelPage(): void {
  // Setting `textContent` removes an element's children, so apart from labels, only elements
  // without children of their own may carry `data-gallery`.
  for (const element of $$('[data-gallery]')) {
    // A label keeps its control.
    const place = element.matches('label') ? element.firstElementChild! : element;
    place.textContent = tr(element.dataset.gallery as CopyKey);
  }
  // A placeholder and an `aria-label` are attributes, which the loop above cannot reach, so these
  // are set by hand.
  part<HTMLInputElement>('search').placeholder = tr('searchHint');
  part('selected-tags').setAttribute('aria-label', tr('selectedTags'));
  part('viewer').setAttribute('aria-label', tr('photo'));
}
