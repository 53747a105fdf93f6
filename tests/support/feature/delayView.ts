import { lazy } from 'react';
import { onTestFinished, vi } from 'vitest';
import type { LazyView } from '../../../corvane-web/src/utils/index.ts';

/**
 * Makes a view that is preloaded behave as if its code were still on the way, such as that of a tab.
 * Returns a function that ends the wait.
 */
export function delayView<Props extends object>(view: LazyView<Props>): () => void {
  const { promise, resolve } = Promise.withResolvers<void>();
  const View = view.getView();
  const SlowView = lazy(async () => {
    await promise;
    return { default: View };
  });
  const getView = vi.spyOn(view, 'getView').mockReturnValue(SlowView);
  onTestFinished(() => getView.mockRestore());
  return resolve;
}
