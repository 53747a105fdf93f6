import type { TabDefinition, TabStateUpdate } from '#web/service/tabs/defineTab.ts';
import type { TabRemoveListener, TabTitle } from '#web/service/tabs/tabTypes.ts';
import { createRequiredContext } from './createRequiredContext.ts';

/**
 * The tab that a feature is rendered in. Its functions keep their identity for the tab's life. The
 * tab's state goes to its view alone: each change of a context makes React visit everything in it.
 */
export type CurrentTab = {
  definition: Pick<TabDefinition, 'titleKey' | 'Icon'>;
  /** What the tab was opened with. */
  tabProps: { id?: string; accountId?: string };
  isFocused: boolean;
  /** Without a title, the tab falls back to the default of its kind. */
  updateTitle: (title?: TabTitle) => void;
  pushState: (update: TabStateUpdate<object>) => void;
  replaceState: (update: TabStateUpdate<object>) => void;
  focus: () => void;
  /** With `force`, skips the remove listeners. */
  close: (options?: { force?: boolean }) => void;
  addRemoveListener: (listener: TabRemoveListener) => () => void;
};

const seam = createRequiredContext<CurrentTab>('Current tab context not found.');

export const CurrentTabContextProvider = seam.Provider;
export const useCurrentTab = seam.useValue;
export const useOptionalCurrentTab = seam.useOptionalValue;

/** Whether the tab around the caller is the shown one. What is in no tab, such as a popup, is shown. */
export const useIsTabShown = () => seam.useOptionalValue()?.isFocused ?? true;
