import { createContext } from 'react';

/** For measuring how long a mail takes to open; `useMarkReadWhenSeen` decides when it counts as read. */
export interface ReadTiming {
  /** False for a pane that is rendered ahead, for a mail that the user will probably open next. */
  isOpen: boolean;
  /** When the user opened the item, in epoch milliseconds, if that is known. */
  startedAtMs?: number;
}

/** A context, so that a pane rendered ahead needn't render again when the user opens it. */
export const ReadTimingContext = createContext<ReadTiming>({ isOpen: true });
