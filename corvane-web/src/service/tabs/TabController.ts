/*
 * Keeps the open tabs in an array that is replaced on change, and mirrors the focused one into the
 * history. Focus isn't stored: it follows from the highest `tabOpenPriority`, so closing a tab
 * hands it to the one focused before. Focusing, closing and state changes first replace `#tabs`,
 * then write the history, then notify, so listeners find both in agreement. Entries coming from
 * the history take the opposite way through `#followHistory`. Routes translate between locations
 * and props or state for the URL and the snapshot alike.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { isShallowEqual } from '#web/utils/isShallowEqual.ts';
import { mergeTabConfig, type TabConfig } from './TabConfig.ts';
import type { TabHistory, TabHistoryEntry } from './tabHistory.ts';
import {
  getModuleTypeOfLocation,
  isIdenticalLocation,
  prependLocationWithModuleType,
  removePrependedModuleTypeOfLocation,
  type TabLocation,
  toTabLocation,
} from './tabLocation.ts';
import { AccountNotRunningError, type TabResolutionContext } from './tabResolutionContext.ts';
import type {
  TabHandle,
  TabInfo,
  TabRemoveEvent,
  TabRemoveListener,
  TabRoute,
  TabRule,
  TabSnapshot,
  TabsState,
} from './tabTypes.ts';

/**
 * Holds a location instead of props and state, so the route has to resolve both again on
 * restoring.
 */
type StoredTab = TabSnapshot['tabInfos'][number];

/**
 * A snapshot with another version is ignored as a whole, so a change here discards what users have
 * stored.
 */
const snapshotVersion = 1;
/**
 * Lies below the first priority handed out, 1, so a tab that was never focused can't outrank one
 * that was.
 */
const DEFAULT_TAB_INFO = { tabOpenPriority: 0 };

export type TabControllerOptions = {
  tabConfigs: readonly TabConfig[];
  restoreFromSnapshot?: TabSnapshot;
  /** Runs before any tab is restored: the place to open the tabs that always come first. */
  beforeInit?: (controller: TabController) => void;
  /**
   * Applied to history locations, which start with the module type, and to snapshot locations,
   * which don't.
   */
  modifyUrl?: (location: TabLocation) => TabLocation;
};

/** Owns the open tabs and the focus, and is the only writer of the page's history. */
export class TabController {
  readonly #upstreamHistory: TabHistory;
  /**
   * A Map finds nothing for inherited names such as `constructor`, which a typed URL may contain.
   */
  readonly #tabConfigs: ReadonlyMap<string, TabRoute>;
  readonly #modifyUrl: (location: TabLocation) => TabLocation;
  readonly #context: TabResolutionContext;
  /**
   * By tab key. Arrays are replaced, not mutated, so a listener may unsubscribe while the list is
   * being run.
   */
  readonly #tabRemoveListeners = new Map<string, TabRemoveListener[]>();
  readonly #changeListeners = new Set<(state: TabsState) => void>();
  /**
   * Tabs that a change doesn't touch keep their identity, so views can compare by reference.
   */
  #tabs: readonly TabInfo[] = [];
  #nextTabPriority = 1;
  /** Stored tabs whose account isn't running yet. */
  #waitingTabs: readonly StoredTab[] = [];

  /** Stops following the history. */
  readonly dispose: () => void;

  /**
   * The order matters: configurations are registered before `beforeInit` so that it can open tabs
   * through them, and restoring is finished before the history is followed.
   */
  constructor(history: TabHistory, options: TabControllerOptions, context: TabResolutionContext) {
    this.#upstreamHistory = history;
    this.#tabConfigs = mergeTabConfig(options.tabConfigs);
    this.#modifyUrl = options.modifyUrl ?? ((location) => location);
    this.#context = context;
    for (const config of options.tabConfigs) config.registerTabController(this);

    // Read before `beforeInit`, since focusing a tab there would already rewrite the location.
    const initialLocation = history.location;
    options.beforeInit?.(this);
    this.#restore(options.restoreFromSnapshot, initialLocation);
    this.dispose = history.listen((entry) => this.#followHistory(entry));
    // Marks the entry the page was entered on with its tab's key instead of adding a second one.
    this.#applyToUpstream({ forceReplace: true });
  }

  get tabInfos(): readonly TabInfo[] {
    return this.#tabs;
  }

  /** The tab that was focused last, or the first one if none has been focused yet. */
  get focusedTabKey(): string | undefined {
    let focused = this.#tabs[0];
    for (const tab of this.#tabs) {
      // The strict comparison lets the earlier tab win a tie, so the first one has the focus while
      // all priorities are 0.
      if (focused && tab.tabOpenPriority > focused.tabOpenPriority) focused = tab;
    }
    return focused?.key;
  }

  /** Returns an unsubscribe function. */
  subscribeToChanges = (listener: (state: TabsState) => void): (() => void) => {
    this.#changeListeners.add(listener);
    return () => void this.#changeListeners.delete(listener);
  };

  /** Lets a view object to the closing of its tab. Returns an unsubscribe function. */
  addRemoveListener = (key: string, listener: TabRemoveListener): (() => void) => {
    const listeners = this.#tabRemoveListeners;
    listeners.set(key, [...(listeners.get(key) ?? []), listener]);
    return () => {
      // Once the tab is closed its list is gone, and unsubscribing must not create it anew.
      const rest = listeners.get(key)?.filter((other) => other !== listener);
      if (rest) listeners.set(key, rest);
    };
  };

  /** Adds a tab unless one with the same key is open. Never moves the focus. */
  openTab = (
    moduleType: string,
    { props = {}, initialState = {} }: { props?: object; initialState?: object } = {},
  ): TabHandle => {
    // Built even if the tab turns out to be open, because the key comes from the route and the
    // props.
    const tab = this.#createTab(moduleType, props, initialState, true);
    const { key } = tab;
    if (!this.#find(key)) this.#tabs = [...this.#tabs, tab];
    this.#notify();
    // Bound to the key, not the tab object, so the handle outlives changes. After closing, `focus`
    // does nothing and the state calls log an error.
    return {
      key,
      focus: () => this.focus(key),
      pushState: (state) => void this.pushState(key, state),
      replaceState: (state) => void this.replaceState(key, state),
    };
  };

  focus = (key: string): void => {
    if (!this.#find(key)) return;
    // Has to come first, because the history is written for whichever tab has the highest
    // priority.
    this.#raise(key);
    this.#applyToUpstream();
    this.#notify();
  };

  /** Closes a tab unless one of its remove listeners objects. */
  remove = (key: string, { force = false }: { force?: boolean } = {}): void => {
    const closing = this.#find(key);
    if (!closing) return;
    const isPrevented =
      !force &&
      this.#callRemoveListeners(key, (decide) =>
        decide({
          // May be called much later, for instance from a dialog; if the tab is gone by then,
          // nothing happens.
          forceRemove: () => this.remove(key, { force: true }),
          focus: () => this.focus(key),
        }),
      );
    if (isPrevented) return;
    this.#tabs = this.#tabs.filter((tab) => tab.key !== key);
    this.#tabRemoveListeners.delete(key);
    // The tab has already left `#tabs`, but the history and the change listeners don't know yet.
    this.#getTabConfigByType(closing.moduleType).onClose?.(closing.props);
    // Writes only if the focused tab was closed. After the last tab the URL stays as it is, as
    // there is none to name.
    this.#applyToUpstream();
    this.#notify();
  };

  /** Merges fields into a tab without writing the history. */
  update = (key: string, fields: Partial<TabInfo>): void => {
    if (!this.#find(key)) return;
    this.#merge(key, fields);
    this.#notify();
  };

  pushState = (key: string, state: object) => this.#changeState('pushState', key, state);

  replaceState = (key: string, state: object) => this.#changeState('replaceState', key, state);

  /** The tabs that would ask the user before they close. Closes nothing. */
  findUnsavedTabs = (): TabInfo[] =>
    this.#tabs.filter(({ key }) => this.#callRemoveListeners(key, () => undefined));

  canRemoveAllTabsImmediately = (): boolean => this.findUnsavedTabs().length === 0;

  snapshot = (): TabSnapshot => {
    const { focusedTabKey } = this;
    const openTabs = this.#tabs
      .filter((tab) => this.#canRestore(tab))
      .map((tab) => ({
        moduleType: tab.moduleType,
        location: this.#modifyUrl(this.#serialize(tab)),
        isFocused: tab.key === focusedTabKey,
      }));
    // Waiting tabs are carried along, so saving before their account has started doesn't lose
    // them.
    return { version: snapshotVersion, tabInfos: [...openTabs, ...this.#waitingTabs] };
  };

  /** Opens the stored tabs whose account has started since, behind the one that is shown. */
  restoreWaitingTabs = (): void => {
    const waiting = this.#waitingTabs;
    if (waiting.length === 0) return;
    // Emptied before the loop, because `#readStoredTab` puts entries whose account still isn't
    // running back into this field.
    this.#waitingTabs = [];
    for (const entry of waiting) {
      const tab = this.#readStoredTab(entry);
      if (tab && !this.#find(tab.key)) this.#tabs = [...this.#tabs, tab];
    }
    this.#notify();
  };

  /**
   * Brings back the stored tabs in order, then lets the tab from the URL take the focus. Tabs
   * opened by `beforeInit` stay in front and only take over the stored state.
   */
  #restore(snapshot: TabSnapshot | undefined, initialLocation: TabLocation): void {
    const initialTab = this.#readTabFromUrl(initialLocation);
    const restoredKeys = new Set<string>();

    for (const entry of snapshot?.version === snapshotVersion ? snapshot.tabInfos : []) {
      // After a reload the URL repeats the focused entry, and resolving it again could create a
      // second model under another key.
      const isInitialTab =
        initialTab &&
        isIdenticalLocation(
          prependLocationWithModuleType(entry.location, entry.moduleType),
          initialLocation,
        );
      const tab = isInitialTab ? initialTab : this.#readStoredTab(entry);
      // Of two entries with the same key the first wins. `#find` wouldn't do here, since a tab
      // from `beforeInit` is open already but must still take its stored state.
      if (!tab || restoredKeys.has(tab.key)) continue;
      restoredKeys.add(tab.key);
      this.#addOrTakeState(tab);
      if (entry.isFocused) this.#raise(tab.key);
    }

    if (!initialTab) return;
    // The URL comes last, so its state beats the stored one when both name the same tab.
    this.#addOrTakeState(initialTab);
    this.#raise(initialTab.key);
  }

  /**
   * Handles Back, Forward and typed URLs. An entry for an open tab only updates its state;
   * otherwise the tab is built from the location.
   */
  #followHistory(entry: TabHistoryEntry): void {
    const openTab = this.#find(entry.state?.tabKey);
    const tab = openTab ? this.#readState(openTab, entry) : this.#readTabFromUrl(entry);
    // Going back to a closed tab reopens it only if it would also survive a restart.
    const canShow = tab && (openTab || !entry.state || this.#canRestore(tab));
    if (canShow) {
      this.#addOrTakeState(tab);
      // Raising the focused tab again would only replace its object and make views render for
      // nothing.
      if (tab.key !== this.focusedTabKey) this.#raise(tab.key);
    }
    // Gives a typed URL its tab key, or points an entry that can't be shown at the focused tab. An
    // open tab needs no write, which would disturb the entries around it.
    if (!openTab) this.#applyToUpstream({ forceReplace: true });
    this.#notify();
  }

  /**
   * Makes the current entry name the focused tab, pushing unless told to replace.
   */
  #applyToUpstream({ forceReplace = false } = {}): void {
    const tab = this.#find(this.focusedTabKey);
    if (!tab) return;
    const current = this.#upstreamHistory.location;
    const next = this.#modifyUrl(
      prependLocationWithModuleType(this.#serialize(tab), tab.moduleType),
    );
    // The tab key counts too, since an entry with the right URL but no state still has to be
    // marked.
    if (current.state?.tabKey === tab.key && isIdenticalLocation(next, current)) return;

    const entry = { ...next, state: { tabKey: tab.key, moduleType: tab.moduleType } };
    // An entry without state hasn't been tied to a tab yet, so it is taken over rather than left
    // behind for Back.
    if (forceReplace || !current.state) this.#upstreamHistory.replace(entry);
    else this.#upstreamHistory.push(entry);
  }

  #changeState(
    operation: 'pushState' | 'replaceState',
    key: string,
    state: object,
  ): EitherResult<undefined> {
    if (!this.#find(key)) {
      const reason = `Tab with key[${key}] does not exist when calling ${operation}.`;
      console.error(reason);
      return err({ code: GlobalErrCode.TAB_TARGET_TAB_NOT_FOUND, reason });
    }
    this.#merge(key, { state });
    // For a tab in the background the focused tab's URL hasn't changed, so nothing is written; the
    // new state reaches the history when the tab gets the focus.
    this.#applyToUpstream({ forceReplace: operation === 'replaceState' });
    this.#notify();
    return ok(undefined);
  }

  /** Returns whether any listener objected. */
  #callRemoveListeners(key: string, onObjection: TabRemoveEvent['tryPrevent']): boolean {
    let isPrevented = false;
    // Every listener runs even after an objection, and later ones see `isPrevented` as true.
    for (const listener of this.#tabRemoveListeners.get(key) ?? []) {
      listener({
        isPrevented,
        // Counts only while the listener is running: the result is returned as soon as the loop
        // ends.
        tryPrevent(decide) {
          isPrevented = true;
          onObjection(decide);
        },
      });
    }
    return isPrevented;
  }

  #readTabFromUrl(location: TabLocation): TabInfo | undefined {
    const moduleType = getModuleTypeOfLocation(location);
    // For `/note/a` the type is `note`, and the route sees only the rest, `/a`.
    const relative = removePrependedModuleTypeOfLocation(toTabLocation(location), moduleType);
    return this.#readTab(moduleType, relative, true);
  }

  #readStoredTab(entry: StoredTab): TabInfo | undefined {
    const { moduleType, location, isFocused, needsNotice } = entry;
    const tab = this.#readTab(moduleType, location, false, () => {
      // The tab will come back in the background, so lost focus becomes a notice. Clearing
      // `isFocused` also keeps the next snapshot from naming two focused tabs.
      const waiting = { ...entry, isFocused: false, needsNotice: isFocused || needsNotice };
      this.#waitingTabs = [...this.#waitingTabs, waiting];
    });
    // The rule is asked again with the resolved props, so an entry that was stored earlier can
    // still be turned away.
    return tab && this.#canRestore(tab) ? { ...tab, needsNotice } : undefined;
  }

  /** Stored and typed locations can hold anything, so one that fails to resolve is dropped. */
  #readTab(
    moduleType: string,
    location: TabLocation,
    isClosableByDefault: boolean,
    onAccountNotRunning?: () => void,
  ): TabInfo | undefined {
    const route = this.#tabConfigs.get(moduleType);
    if (!route) return undefined;
    try {
      const state = route.deserializeState?.(location) ?? {};
      const props = route.resolveProps?.(location, this.#context) ?? {};
      const tab = this.#createTab(moduleType, props, state, isClosableByDefault);
      // Better to fail here than in every later history write.
      this.#serialize(tab);
      return tab;
    } catch (error) {
      // Only stored tabs pass the callback and can wait for their account; a URL in the same
      // situation is logged and dropped.
      if (onAccountNotRunning && error instanceof AccountNotRunningError) onAccountNotRunning();
      else console.error(`Dropped an unreadable location of a "${moduleType}" tab`, error);
      return undefined;
    }
  }

  /**
   * Takes the state alone from the entry; the props stay, as the key was made from them. Without
   * `deserializeState`, or when it throws, the tab is returned unchanged.
   */
  #readState(tab: TabInfo, entry: TabHistoryEntry): TabInfo {
    const location = removePrependedModuleTypeOfLocation(toTabLocation(entry), tab.moduleType);
    try {
      const state = this.#getTabConfigByType(tab.moduleType).deserializeState?.(location);
      return state ? { ...tab, state } : tab;
    } catch (error) {
      console.error(`Ignored an unreadable location of the tab ${tab.key}`, error);
      return tab;
    }
  }

  /**
   * The key joins type and route key, as in `note:a`. `canClose` beats the default even when it is
   * false, and a rule given as a function is evaluated once, not again when the state changes.
   */
  #createTab(moduleType: string, props: object, state: object, isClosableByDefault: boolean) {
    const route = this.#getTabConfigByType(moduleType);
    return {
      ...DEFAULT_TAB_INFO,
      key: `${moduleType}:${route.generateKey(props)}`,
      moduleType,
      props,
      state,
      closable: resolveBooleanValue(route.canClose ?? isClosableByDefault, props, state),
    } satisfies TabInfo;
  }

  /**
   * An open tab takes only the state and keeps its props, priority and closable flag.
   */
  #addOrTakeState(tab: TabInfo): void {
    const existing = this.#find(tab.key);
    if (!existing) this.#tabs = [...this.#tabs, tab];
    // Keeping an equal state's identity spares the view a render on every focus.
    else if (!isShallowEqual(existing.state, tab.state)) this.#merge(tab.key, { state: tab.state });
  }

  /**
   * Throws for an unknown type, unlike `#readTab`, which has to put up with any type found in a
   * URL or snapshot.
   */
  #getTabConfigByType(moduleType: string): TabRoute {
    const route = this.#tabConfigs.get(moduleType);
    if (!route) throw new Error(`No tab configuration for the module type "${moduleType}".`);
    return route;
  }

  #canRestore({ moduleType, props, state }: TabInfo): boolean {
    const { canRestore = true } = this.#getTabConfigByType(moduleType);
    return resolveBooleanValue(canRestore, props, state);
  }

  #serialize({ moduleType, props, state }: TabInfo): TabLocation {
    return toTabLocation(this.#getTabConfigByType(moduleType).serialize(props, state));
  }

  /**
   * An undefined key matches no tab, so callers may pass a missing one.
   */
  #find(key: string | undefined): TabInfo | undefined {
    return this.#tabs.find((tab) => tab.key === key);
  }

  #raise(key: string): void {
    this.#merge(key, { tabOpenPriority: this.#nextTabPriority++ });
  }

  #merge(key: string, fields: Partial<TabInfo>): void {
    // `key` is spread last so that no caller can rename a tab and cut it off from its listeners
    // and history entries.
    this.#tabs = this.#tabs.map((tab) => (tab.key === key ? { ...tab, ...fields, key } : tab));
  }

  #notify(): void {
    // Built once, so all listeners get the same object.
    const state = { focusedTabKey: this.focusedTabKey, tabInfos: this.#tabs };
    for (const listener of this.#changeListeners) listener(state);
  }
}

function resolveBooleanValue(rule: TabRule<object, object>, props: object, state: object) {
  return typeof rule === 'function' ? rule(props, state) : rule;
}
