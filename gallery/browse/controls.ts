/** What the filters, the cards and the viewer's buttons do. */
import { onChange, onClick, onInput } from '../../src/core/controls';
import { part, setPart } from '../draw';
import { requestDelete } from '../manage/removal';
import { setManageStatus } from '../manage/workspace';
import { type Scope, sameAccount } from '../state';
import { facetsOf, filters, renderBrowse, setDrawer } from './filters';
import { setStatus, shownPhotos } from './grid';
import { loadMore, reloadCurrent, showScope } from './loading';
import { askForEditor, closeViewer, currentViewerItem, moveViewer, openViewer } from './viewer';

const SEARCH_PAUSE = 250;

const searchField = () => part<HTMLInputElement>('search');
let searching: ReturnType<typeof setTimeout> | undefined;

function refilter(change: () => unknown): void {
  const isSame = sameAccount();
  change();
  renderBrowse();
  reloadCurrent().catch(() => isSame() && setStatus('error'));
}

function clearFilters(): void {
  clearTimeout(searching);
  searchField().value = '';
  filters.search = '';
  filters.selected.clear();
}

onClick('#gallery-all-photos', () => refilter(clearFilters));
onClick('#gallery-clear-filters', () => refilter(clearFilters));
onChange('data-facet', id => refilter(() => filters.selected.delete(id) || filters.selected.add(id)));
onClick('data-unselect', id => refilter(() => filters.selected.delete(id)));
onClick('data-clear-kind', kind =>
  refilter(() => {
    for (const { id } of facetsOf(kind)) filters.selected.delete(id);
  }),
);
onInput('#gallery-search', () => {
  clearTimeout(searching);
  const search = () => Object.assign(filters, { search: searchField().value.trim() });
  searching = setTimeout(() => refilter(search), SEARCH_PAUSE);
});
onChange('#gallery-sort', () =>
  refilter(() => Object.assign(filters, { sort: part<HTMLSelectElement>('sort').value })),
);
onChange('#gallery-scope', () => showScope(part<HTMLSelectElement>('scope').value as Scope));
onClick('#gallery-tags-open', () => setDrawer(true));
onClick('#gallery-tags-close', () => setDrawer(false));

onClick('#gallery-public-retry', () => void reloadCurrent(true));
onClick('#gallery-more', () => {
  const isSame = sameAccount();
  setPart('more', { disabled: true });
  const refuse = () => {
    setManageStatus('requestFailed');
    setStatus('requestFailed');
  };
  loadMore()
    .catch(() => isSame() && refuse())
    .finally(() => setPart('more', { disabled: part('grid').getAttribute('aria-busy') === 'true' }));
});

onClick('data-photo', openViewer);
onClick('data-delete', id => requestDelete(shownPhotos().find(photo => photo.id === id) ?? null, false));
onClick('#gallery-viewer-remove', () => requestDelete(currentViewerItem(), true));
onClick('#gallery-viewer-edit', askForEditor);
onClick('#gallery-previous', () => moveViewer(-1));
onClick('#gallery-next', () => moveViewer(1));
onClick('#gallery-viewer-close', closeViewer);
onClick('#gallery-viewer', (_value, dialog, { target }) => target === dialog && closeViewer());
