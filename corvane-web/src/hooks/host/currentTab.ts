import type { ReactNode } from 'react';
import { createSeam } from './createSeam.ts';

/** The tab that a feature is shown in. */
export type CurrentTab = {
  /** What the tab was opened with. */
  tabProps: { id?: string; accountId?: string } & Record<string, unknown>;
  isFocused: boolean;
  /** Shows a title on the tab, or takes it away when given nothing. */
  updateTitle: (title?: { icon: ReactNode; text: string }) => void;
};

const seam = createSeam<CurrentTab>('Current tab context not found.');

export const CurrentTabContextProvider = seam.Provider;
export const useCurrentTab = seam.useValue;
