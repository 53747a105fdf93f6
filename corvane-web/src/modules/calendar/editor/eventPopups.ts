import type { ComposeEventReactiveModel } from 'corvane-core-sdk';

const held = new WeakSet<ComposeEventReactiveModel>();

/** Keeps the tab that a model came from from disposing of it. Returns a release function. */
export function holdInPopup(model: ComposeEventReactiveModel): () => void {
  held.add(model);
  return () => held.delete(model);
}

export const isHeldByPopup = (model: ComposeEventReactiveModel) => held.has(model);
