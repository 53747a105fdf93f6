import type { ComposeEventReactiveModel } from 'corvane-core-sdk';

interface EventPopup {
  model: ComposeEventReactiveModel;
  accountId: string;
  focus: () => void;
}

const popups = new Set<EventPopup>();

/**
 * Keeps the tab that a model came from from disposing of it, and lets the popup come to the front when its event
 * is opened again. Returns a release function.
 */
export function holdInPopup(popup: EventPopup): () => void {
  popups.add(popup);
  return () => void popups.delete(popup);
}

export const findEventPopup = (test: (popup: EventPopup) => boolean): EventPopup | undefined =>
  popups.values().find(test);
