import { useObservable } from 'corvane-component';
import { Suspense, use, useState } from 'react';
import { styled } from 'styled-components';
import {
  UnsavedEditsContext,
  useAccounts,
  useCoreSDK,
  useCurrentTab,
  useTabEdits,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ModuleLayout } from '#web/layout/index.ts';
import type { TabViewProps } from '#web/service/tabs/index.ts';
import {
  SelectSettingsAccountContext,
  SettingsAccountScope,
} from './frame/MultiAccountSettings.tsx';
import {
  IntegratedAppsContext,
  useIntegratedAppsFeature,
  useIntegratedAppsPage,
} from './integratedApps/useIntegratedAppsPage.ts';
import { getPages, resolveActiveMenu } from './menu/menuTree.ts';
import { PageLoader } from './menu/PageLoader.tsx';
import { EntryMenu, GroupMenu, narrowSettings } from './menu/SettingsMenu.tsx';
import { useShownMenus } from './menu/useShownMenus.ts';

type SettingsTabProps = TabViewProps<object, { menuId?: string; accountId?: string }>;

const Columns = styled.div`
  display: flex;
  height: 100%;

  > section {
    flex: 1;
    min-width: 0;
    min-height: 0;
  }

  ${narrowSettings} {
    flex-direction: column;
  }
`;

function SettingsView({ tabState, pushState }: SettingsTabProps) {
  const { t } = useTranslation();
  const isAppsPageRequested = tabState.menuId === 'integrated-apps';
  const apps = useIntegratedAppsPage({
    featureState: useIntegratedAppsFeature(),
    isFocused: useCurrentTab().isFocused,
    isPageSelected: isAppsPageRequested,
  });
  const groups = useShownMenus({
    hasIntegratedApps:
      apps.status === 'visible' || (apps.status === 'pending' && isAppsPageRequested),
  });
  const active = resolveActiveMenu(groups, tabState.menuId);
  const page = groups.flatMap(getPages).find(({ id }) => id === active?.menuId);
  const { confirmLeave } = use(UnsavedEditsContext);

  function selectPage(menuId: string) {
    const select = () => pushState({ ...tabState, menuId });
    if (menuId === active?.menuId) select();
    else void confirmLeave(select);
  }
  const menu = { groups, active, onSelect: selectPage };
  return (
    <ModuleLayout
      navigationWidth={240}
      navigation={<GroupMenu {...menu} />}
      list={
        <Columns>
          <EntryMenu {...menu} />
          {page && (
            <section key={page.id} aria-label={t(page.nameI18Key)}>
              <IntegratedAppsContext value={apps}>
                <Suspense>
                  <PageLoader menuId={page.id} title={t(page.nameI18Key)} />
                </Suspense>
              </IntegratedAppsContext>
            </section>
          )}
        </Columns>
      }
    />
  );
}

/** Starts on the account that the settings were opened for, while it is signed in. */
export function SettingsTab(props: SettingsTabProps) {
  const accounts = useObservable(useAccounts().accountList);
  const primaryAccountId = useCoreSDK().accountId;
  const accountOf = (state: SettingsTabProps['tabState']) => {
    const isSignedIn =
      accounts?.isOk() && accounts.value.some(({ accountId }) => accountId === state.accountId);
    return isSignedIn && state.accountId ? state.accountId : primaryAccountId;
  };
  const { edits, shownState } = useTabEdits({
    ...props,
    hasSameForm: (one, other) => one.menuId === other.menuId && accountOf(one) === accountOf(other),
  });
  const accountId = accountOf(shownState);
  const hasEdits = useObservable(edits.exist);
  // Edits stay even if their account has to sign in again.
  const [shownAccountId, setShownAccountId] = useState(accountId);
  if (shownAccountId !== accountId && !hasEdits) setShownAccountId(accountId);
  const selectAccount = (picked: string) => props.pushState({ ...shownState, accountId: picked });
  return (
    <SettingsAccountScope accountId={shownAccountId}>
      <UnsavedEditsContext value={edits}>
        <SelectSettingsAccountContext value={selectAccount}>
          <SettingsView {...props} tabState={shownState} />
        </SelectSettingsAccountContext>
      </UnsavedEditsContext>
    </SettingsAccountScope>
  );
}
