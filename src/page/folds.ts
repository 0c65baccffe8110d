/** What was unfolded stays so when the markup around it is replaced. A fold that can do so has a name, `data-fold`. */
import { $$ } from '../core/dom';

export function rememberFolds(region: ParentNode): () => void {
  const named = (name?: string) => $$('[data-fold]', region).filter(({ dataset }) => dataset.fold === name);
  const open = $$('[data-fold][open]', region).map(fold => {
    const name = fold.dataset.fold;
    return { name, place: named(name).indexOf(fold) };
  });
  return () => {
    for (const { name, place } of open) named(name)[place]?.toggleAttribute('open', true);
  };
}
