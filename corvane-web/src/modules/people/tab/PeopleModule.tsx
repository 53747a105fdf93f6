import { useObservable } from 'corvane-component';
import { ErrorResult, SpinLoading } from '#web/components/index.ts';
import {
  RouteAccount,
  useAccounts,
  useCoreSDK,
  useGlobalEnv,
  useIsOrgDirectoryEnable,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useTabTitle } from '#web/layout/index.ts';
import { type TabViewProps, useTabRemoveListener } from '#web/service/tabs/index.ts';
import { AccountSelector } from '../contactSelect/AccountSelector.tsx';
import type { PeopleTabState } from '../peopleTabConfig.ts';
import { PeopleColumns } from './PeopleColumns.tsx';
import { PeopleNavigation } from './PeopleNavigation.tsx';
import { type Navigate, toModuleRouterState } from './peopleRoute.ts';
import { hasSameDetail, UnsavedFormContext, useUnsavedFormGuard } from './unsavedForm.ts';
import { useMailgroupManagedListEnable, useValidTabState } from './useValidTabState.ts';

type PeopleModuleProps = Omit<TabViewProps<object, PeopleTabState>, 'tabProps'>;

export function PeopleModule({ tabState, pushState, replaceState }: PeopleModuleProps) {
  const { t } = useTranslation();
  const title = t('shell.module.people');
  useTabTitle({ iconType: 'people', text: title });
  const { accountId } = useCoreSDK();
  const showDefault = {
    title: t('people.account.showDefault'),
    onClick: () => pushState({ accountId }),
  };
  return (
    <section aria-label={title} style={{ height: '100%' }}>
      <RouteAccount
        key={tabState.accountId ?? accountId}
        routeAccountId={tabState.accountId}
        renderError={({ code }) => <ErrorResult errorCode={code} extraActions={[showDefault]} />}
      >
        <AccountPeople {...{ tabState, pushState, replaceState }} />
      </RouteAccount>
    </section>
  );
}

function AccountPeople({ pushState, ...tab }: PeopleModuleProps) {
  const { t } = useTranslation();
  const { accountId } = useCoreSDK();
  const accounts = useObservable(useAccounts().accountList);
  const isConfigLoaded = useGlobalEnv('booleanConfig') !== undefined;
  const guard = useUnsavedFormGuard(tab);
  const { shownState: tabState, unsavedForm, hasUnsavedForm, leaveForm } = guard;
  const moduleRouterState = toModuleRouterState(
    useValidTabState({
      tabState,
      isOrgDirectoryEnable: useIsOrgDirectoryEnable(),
      mailgroupManagedListEnable: useMailgroupManagedListEnable(),
    }),
  );
  useTabRemoveListener(({ tryPrevent }) => {
    if (!hasUnsavedForm()) return;
    tryPrevent(({ focus, forceRemove }) => {
      focus();
      leaveForm(forceRemove);
    });
  });
  if (!isConfigLoaded) return <SpinLoading />;

  const navigate: Navigate = (place) => {
    const leave = () => pushState({ ...place, accountId });
    if (hasSameDetail(place, tabState)) leave();
    else leaveForm(leave);
  };
  const accountSelector = accounts?.isOk() && accounts.value.length > 1 && (
    <AccountSelector
      aria-label={t('people.account')}
      accountId={accountId}
      accounts={accounts.value.map((one) => ({ accountId: one.accountId, label: one.email }))}
      onChange={(chosen) =>
        leaveForm(() => pushState({ accountId: chosen, navType: moduleRouterState.navType }))
      }
    />
  );
  const page = { route: moduleRouterState, navigate };
  return (
    <UnsavedFormContext value={unsavedForm}>
      <PeopleColumns
        {...page}
        navigation={<PeopleNavigation {...page} accountSelector={accountSelector} />}
      />
    </UnsavedFormContext>
  );
}
