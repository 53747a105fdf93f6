import { observable } from 'corvane-utils';
import { createContext } from 'react';

export const createOpenPanel = () => ({
  id: observable<string | undefined>(undefined),
  /** Whether it would lose a written text. Only its own buttons close it then. */
  hasText: observable(false),
});

/** The sidebar's open "add" panel. There is at most one, and the frame can close it. */
export const OpenPanelContext = createContext(createOpenPanel());
