import type { ParseKeys } from 'i18next';
import type { ComponentType, FunctionComponent } from 'react';
import { createLazyView, type LazyView } from '#web/utils/index.ts';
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
} & LazyView<TabViewProps>;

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
  // The controller passes a view only the props and state of its own configuration.
  const load = async () => (await loadView()) as FunctionComponent<object>;
  return { ...definition, ...createLazyView<TabViewProps>(load) };
}
