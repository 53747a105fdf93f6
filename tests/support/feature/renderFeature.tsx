import { MailLOutlinedIcon, useObservable } from 'corvane-component';
import { observable } from 'corvane-utils';
import { createContext, type ReactNode, use, useEffect, useMemo } from 'react';
import { flushSync } from 'react-dom';
import {
  type FeatureSet,
  FeatureSetProvider,
  useFeatureSet,
} from '../../../corvane-web/src/hooks/index.ts';
import { TabPane } from '../../../corvane-web/src/modules/shell/index.ts';
import {
  createMemoryHistory,
  createTabResolutionContext,
  TabConfig,
  TabController,
  type TabDefinition,
  type TabViewProps,
  useTabs,
} from '../../../corvane-web/src/service/tabs/index.ts';
import { AccountRoot } from '../../../src/renderer/mainWindow/App.tsx';
import { unwrap } from '../common/unwrap.ts';
import { openTestPage, type TestPageOptions, whenDefined } from './openTestPage.tsx';

export type RenderFeatureOptions = TestPageOptions & {
  /** Overrides switches of the feature set. */
  features?: Partial<FeatureSet>;
  /** With an `accountId`, the view renders for that account. */
  tabProps?: object;
  tabState?: object;
};

const ViewPropsContext = createContext<TabViewProps | undefined>(undefined);

/** What the shell passes to a tab's view, for tests that render one with `renderFeature`. */
export function useTabViewProps(): TabViewProps {
  const props = use(ViewPropsContext);
  if (!props) throw new Error('Only what renderFeature renders has the props of a view.');
  return props;
}

/**
 * Mounts a view in a tab of its own, inside the main window's real providers. Tabs that the view
 * opens appear in `tabController` but aren't rendered; `renderMainWindow` renders those, too.
 */
export async function renderFeature(view: ReactNode, options: RenderFeatureOptions = {}) {
  const content = observable(view);
  const mounted = Promise.withResolvers<void>();

  function View(props: TabViewProps) {
    const hostFeatures = useFeatureSet();
    const features = useMemo(
      // As if the user had agreed to use the assistant, unless the test is about that.
      () => ({ ...hostFeatures, confirmBeforeAi: undefined, ...options.features }),
      [hostFeatures],
    );
    useEffect(() => mounted.resolve(), []);
    return (
      <FeatureSetProvider value={features}>
        <ViewPropsContext value={props}>{useObservable(content)}</ViewPropsContext>
      </FeatureSetProvider>
    );
  }
  const config = new TabConfig('feature', { serialize: () => '', generateKey: () => 'test' });
  const definition: TabDefinition = {
    config,
    titleKey: 'shell.module.mail',
    Icon: MailLOutlinedIcon,
    getView: () => View,
    preload: async () => View,
  };
  const ownTabs = new TabController(
    createMemoryHistory(),
    { tabConfigs: [config] },
    createTabResolutionContext(() => {
      throw new Error('The tab of a feature test is never restored.');
    }),
  );
  const { key } = config.openTab({ props: options.tabProps, initialState: options.tabState });

  function OwnTab() {
    return useTabs(ownTabs).tabInfos.map((tab) => (
      <TabPane
        key={tab.key}
        controller={ownTabs}
        definition={definition}
        tabKey={tab.key}
        tabProps={tab.props}
        tabState={tab.state}
        isFocused
      />
    ));
  }

  const opened = await openTestPage(options, (runtime) => (
    <AccountRoot runtime={runtime}>{() => <OwnTab />}</AccountRoot>
  ));
  const tabController = await whenDefined(opened.runtime.tabs.controller);
  // A view that throws never mounts, and the tab shows its error instead.
  const crashed = new Promise<never>((_resolve, reject) => {
    const observer = new MutationObserver(() => {
      const failure = opened.container.querySelector('[data-tab-failure]');
      if (failure) reject(new Error(`The view failed to render: ${failure.textContent}`));
    });
    observer.observe(opened.container, { childList: true, subtree: true });
    void mounted.promise.then(() => observer.disconnect());
  });
  await Promise.race([mounted.promise, crashed]);

  return {
    ...opened,
    tabController,
    sdk: unwrap(await opened.runtime.getPrimaryAccountCoreSdk()),
    /** The view's own tab, with its `title` and `state`; undefined once it is closed. */
    getOwnTab: () => ownTabs.tabInfos[0],
    /** Closes the view's tab as the user would, so its remove listeners can object. */
    closeOwnTab: () => ownTabs.remove(key),
    rerender: (next: ReactNode) => flushSync(() => content.setValue(next)),
  };
}
