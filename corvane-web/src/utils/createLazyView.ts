import { type ComponentType, lazy } from 'react';

export interface LazyView<Props> {
  /** `reload` discards a view whose chunk failed to load. */
  getView: (options?: { reload: boolean }) => ComponentType<Props>;
  preload: () => Promise<unknown>;
}

export function createLazyView<Props extends object>(
  loadView: () => Promise<ComponentType<Props>>,
): LazyView<Props> {
  let loaded: ComponentType<Props> | undefined;
  async function load() {
    loaded = await loadView();
    return { default: loaded };
  }
  let pending: ComponentType<Props> = lazy(load);

  return {
    preload: load,
    getView(options) {
      if (options?.reload) pending = lazy(load);
      // A lazy component suspends once even if its chunk is there, which costs a blank frame.
      return loaded ?? pending;
    },
  };
}
