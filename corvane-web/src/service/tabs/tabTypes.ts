import type { ReactNode } from 'react';
import type { TabLocation } from './tabLocation.ts';
import type { TabResolutionContext } from './tabResolutionContext.ts';

// Declared as a method so that configurations with different props and state fit in one array.
type TabPredicate<Props, State> = { test(props: Props, state: State): boolean }['test'];

export type TabRule<Props, State> = boolean | TabPredicate<Props, State>;

/** How the tabs of one module type map to a URL and back. Locations exclude the module type. */
export interface TabRoute<Props extends object = object, State extends object = object> {
  serialize(props: Props, state: State): string | Partial<TabLocation>;
  /** May throw for a location that it cannot use: the tab is then not restored. */
  resolveProps?(location: TabLocation, context: TabResolutionContext): Props;
  /** Also runs after every navigation, so state that the URL doesn't carry is lost on focus. */
  deserializeState?(location: TabLocation): State;
  /** Props with the same key mean the same tab. */
  generateKey(props: Props): string;
  /** Defaults to true for an opened tab and to false for a restored one. */
  canClose?: TabRule<Props, State>;
  /** Whether the tab returns after a restart. Defaults to true. */
  canRestore?: TabRule<Props, State>;
  /** Runs when a tab closes. Its view may not have loaded yet, or still be there for a moment. */
  onClose?(props: Props): void;
}

export type TabTitle = { icon?: ReactNode; text: ReactNode };

export type TabInfo = {
  key: string;
  moduleType: string;
  /** Fixed for the tab's life. */
  props: object;
  state: object;
  closable: boolean;
  /** The tab with the highest value is the focused one. */
  tabOpenPriority: number;
  /** Published by the tab's view. */
  title?: TabTitle;
  /** Whether its user has to hear that it was restored. */
  needsNotice?: boolean;
};

export type TabsState = { focusedTabKey: string | undefined; tabInfos: readonly TabInfo[] };

export interface TabHandle<State extends object = object> {
  key: string;
  focus(): void;
  pushState(state: State): void;
  replaceState(state: State): void;
}

export type TabRemoveEvent = {
  /** Keeps the tab open. The callback can focus it, ask the user and then remove it. */
  tryPrevent: (decide: (tab: { forceRemove: () => void; focus: () => void }) => void) => void;
  /** Whether an earlier listener has already objected. */
  isPrevented: boolean;
};

export type TabRemoveListener = (event: TabRemoveEvent) => void;

export type TabSnapshot = {
  version: number;
  tabInfos: {
    moduleType: string;
    location: TabLocation;
    isFocused: boolean;
    /** Its user doesn't look for it among the tabs: it was in a popup window, or in front of them. */
    needsNotice?: boolean;
  }[];
};
