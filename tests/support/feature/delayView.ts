import { lazy } from 'react';
import { onTestFinished, vi } from 'vitest';
import type { LazyView } from '../../../corvane-web/src/utils/index.ts';

/** Lets the code of a view load late. Returns a function that ends the wait. */
export async function delayView<Props extends object>(view: LazyView<Props>): Promise<() => void> {
  await view.preload();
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
