/** The offer to tag a batch that has just been published. */
import { VqWebsiteSession } from '../../src/identity/session';
import { tr } from '../copy';
import { draw, setPart } from '../draw';
import { inLanguage } from '../site/language';

/**
 * Replaced whole with each batch, so the click handler that imports it reads the current ids.
 */
export let pendingBatch: string[] = [];

export function renderPrompt(): void {
  const { length } = pendingBatch;
  const forMany = inLanguage(`Add tags to ${length} photos`, `为 ${length} 张照片添加标签`);
  draw('prompt-open', length > 1 ? forMany : tr('addTags'));
  setPart('tag-prompt', { hidden: !length || !VqWebsiteSession.isSignedIn() });
}

export function showPrompt({ photoIds = [] }: { photoIds?: string[] }): void {
  // A repeated id counts once, so the number offered matches the photos that would open.
  pendingBatch = [...new Set(photoIds)];
  renderPrompt();
}

/**
 * An empty batch has length 0, which hides the prompt.
 */
export const hidePrompt = (): void => showPrompt({});
