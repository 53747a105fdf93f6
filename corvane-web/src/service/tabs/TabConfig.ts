import type { TabHandle, TabInfo, TabRemoveListener, TabRoute } from './tabTypes.ts';

/** What a configuration needs of the tabs' controller. */
interface OpenTabs {
  tabInfos: readonly TabInfo[];
  focusedTabKey: string | undefined;
  openTab(moduleType: string, options?: { props?: object; initialState?: object }): TabHandle;
  focus(key: string): void;
  update(key: string, fields: Partial<TabInfo>): void;
  remove(key: string): void;
  addRemoveListener(key: string, listener: TabRemoveListener): () => void;
}

interface OpenTab<Props> extends Pick<TabInfo, 'key' | 'needsNotice'> {
  props: Props;
  focus: () => void;
}

/** One kind of tab: its module type, its route, and the typed way to open one. */
export class TabConfig<Props extends object = object, State extends object = object> {
  readonly moduleType: string;
  readonly config: TabRoute<Props, State>;
  #tabController: OpenTabs | undefined;

  constructor(moduleType: string, config: TabRoute<Props, State>) {
    this.moduleType = moduleType;
    this.config = config;
  }

  registerTabController(controller: OpenTabs): void {
    this.#tabController = controller;
  }

  get tabController(): OpenTabs {
    if (!this.#tabController) throw new Error('TabConfig is not registered to tabController.');
    return this.#tabController;
  }

  /** Opens the tab without focusing it. One that is already open keeps its props and state. */
  openTab(options: { props?: Props; initialState?: State } = {}): TabHandle<State> {
    return this.tabController.openTab(this.moduleType, options);
  }

  /** Opens the tab if necessary and focuses it in the given state. */
  showTab({ props, state }: { props?: Props; state: State }): void {
    const tab = this.openTab({ props, initialState: state });
    tab.replaceState(state);
    tab.focus();
  }

  findTabByProps(predicate: (props: Props) => boolean): OpenTab<Props> | undefined {
    const { tabInfos, focus } = this.tabController;
    const tab = tabInfos.find(
      // Tabs of this module type are opened and restored through this configuration only.
      ({ moduleType, props }) => moduleType === this.moduleType && predicate(props as Props),
    );
    if (!tab) return undefined;
    const { key, props, needsNotice } = tab;
    return { key, props: props as Props, needsNotice, focus: () => focus(key) };
  }
}

/** Indexes routes by module type; the first configuration of a type wins. */
export function mergeTabConfig(configs: readonly TabConfig[]): Map<string, TabRoute> {
  const routes = new Map<string, TabRoute>();
  for (const { moduleType, config } of configs) {
    if (!routes.has(moduleType)) routes.set(moduleType, config);
  }
  if (routes.size < configs.length) {
    const types = configs.map(({ moduleType }) => moduleType).join(', ');
    console.error(
      `Found multiple config of same module type. Only the first config of type will be used. [${types}]`,
    );
  }
  return routes;
}
