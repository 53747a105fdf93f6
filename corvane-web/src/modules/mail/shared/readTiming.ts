import { createContext } from 'react';

/** For measuring how long a mail takes to open; `useMarkReadWhenSeen` decides when it counts as read. */
export interface ReadTiming {
  /** False for a pane that is rendered ahead, for a mail that the user will probably open next. */
  isOpen: boolean;
  /** When the user opened the item, in epoch milliseconds, if that is known. */
  startedAtMs?: number;
  /**
   * The user hasn't opened the item now: it was open at the last end of the client, or its list has turned
   * from mails to conversations. What they have marked as unread stays so.
   */
  isResumed?: boolean;
}

/** A context, so that a pane rendered ahead needn't render again when the user opens it. */
export const ReadTimingContext = createContext<ReadTiming>({ isOpen: true });
