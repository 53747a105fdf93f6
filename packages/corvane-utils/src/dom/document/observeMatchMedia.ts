import { observable, type ReadonlyObservable } from '../../observable/index.ts';

/** Whether a media query matches, now and from now on. */
export interface MediaQueryWatch {
  observable: ReadonlyObservable<boolean>;
  /** Ends the watching. */
  clean: () => void;
}

/** Watches a media query in a window; absent where the window can't evaluate any. */
export function observeMatchMedia(view: Window, query: string): MediaQueryWatch | undefined {
  if (typeof view.matchMedia !== 'function') return undefined;
  const list = view.matchMedia(query);
  const matches = observable(list.matches);
  const update = (event: MediaQueryListEvent) => matches.setValue(event.matches);
  if (typeof list.addEventListener === 'function') {
    list.addEventListener('change', update);
    return { observable: matches, clean: () => list.removeEventListener('change', update) };
  }
  // Older engines have only the deprecated methods, or none at all.
  list.addListener?.(update);
  return { observable: matches, clean: () => list.removeListener?.(update) };
}
