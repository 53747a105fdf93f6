import { type ComponentType, lazy } from 'react';

const waiting = new Set<() => Promise<unknown>>();

/**
 * A dialog or picker that begins with a field, where users type as soon as they have clicked: its code loads while the
 * page is idle.
 */
export function lazyDialog<Props extends object>(load: () => Promise<ComponentType<Props>>) {
  waiting.add(load);
  return lazy(async () => ({ default: await load() }));
}

/** Loads those that the page can open by now. */
export async function preloadDialogs(): Promise<void> {
  const loads = [...waiting];
  waiting.clear();
  // What fails to load here is requested again, and reported, when it is needed.
  await Promise.allSettled(loads.map((load) => load()));
}
