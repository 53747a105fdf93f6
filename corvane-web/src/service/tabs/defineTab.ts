import type { ParseKeys } from 'i18next';
import { type ComponentType, type FunctionComponent, lazy } from 'react';
import type { TabConfig } from './TabConfig.ts';

export type TabStateUpdate<State> = State | ((previous: State) => State);

/** What the shell passes to a tab's view. Components further down use `useCurrentTab`. */
export type TabViewProps<Props extends object = object, State extends object = object> = {
  tabProps: Props;
  tabState: State;
  /** Navigates: Back returns to the previous state. */
  pushState: (update: TabStateUpdate<State>) => void;
  replaceState: (update: TabStateUpdate<State>) => void;
};

/** Everything that the main window needs in order to show one kind of tab. */
export type TabDefinition = {
  config: TabConfig;
  /** Translation key of the title that shows until the view calls `useTabTitle`. */
  titleKey: ParseKeys;
  Icon: ComponentType<{ size?: number }>;
  /** Returns the lazy view; `reload` discards one whose chunk failed to load. */
  getView: (options?: { reload: boolean }) => ComponentType<TabViewProps>;
  preload: () => Promise<unknown>;
};

/**
 * Defines a kind of tab. The shell renders the view inside an error boundary, a Suspense boundary,
 * the current-tab context and, when the props name an `accountId`, that account's contexts.
 */
export function defineTab<Props extends object, State extends object>({
  loadView,
  ...definition
}: Pick<TabDefinition, 'titleKey' | 'Icon'> & {
  config: TabConfig<Props, State>;
  loadView: () => Promise<FunctionComponent<TabViewProps<Props, State>>>;
}): TabDefinition {
  let loaded: ComponentType<TabViewProps> | undefined;
  async function load() {
    // The controller passes a view only the props and state of its own configuration.
    loaded = (await loadView()) as FunctionComponent<object>;
    return { default: loaded };
  }
  let pending = lazy(load);

  return {
    ...definition,
    preload: load,
    getView(options) {
      if (options?.reload) pending = lazy(load);
      // A lazy component suspends once even if its chunk is there, which costs a blank frame.
      return loaded ?? pending;
    },
  };
}
