/*
 * Runs the people tab: it sets the title, guards unsaved edits and shows the people of the account
 * that the tab state names. `useTabEdits` supplies the state to show, and `RouteAccount` wraps the
 * content for that account. Inside, `AccountPeople` turns the state into a valid route for the
 * panes. Their navigation comes back through `navigate`, which pushes a new tab state once open
 * edits allow it.
 */
import { useObservable } from 'corvane-component';
import { use } from 'react';
import { ErrorResult, SpinLoading } from '#web/components/index.ts';
import {
  RouteAccount,
  startFormTypeAhead,
  stopFormTypeAhead,
  UnsavedEditsContext,
  useAccounts,
  useCoreSDK,
  useGlobalEnv,
  useIsOrgDirectoryEnable,
  useTabEdits,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useTabTitle } from '#web/layout/index.ts';
import type { TabViewProps } from '#web/service/tabs/index.ts';
import { AccountSelector } from '../contactSelect/AccountSelector.tsx';
import type { PeopleTabState } from '../peopleTabConfig.ts';
import { PeopleNavigation } from './PeopleNavigation.tsx';
import { PeoplePanes } from './PeoplePanes.tsx';
import { isCreation, type Navigate, toModuleRouterState } from './peopleRoute.ts';
import { useMailgroupManagedListEnable, useValidTabState } from './useValidTabState.ts';

interface PeopleModuleProps {
  tabState: PeopleTabState;
  pushState: (state: PeopleTabState) => void;
}

/** Whether the detail column, and with it a form, stays as it is. */
function hasSameDetail(one: PeopleTabState, other: PeopleTabState): boolean {
  const fields = ['navType', 'detailId', 'extraInfo'] as const;
  return fields.every((field) => one[field] === other[field]);
}

export function PeopleModule(tab: TabViewProps<object, PeopleTabState>) {
  const { t } = useTranslation();
  const title = t('shell.module.people');
  useTabTitle({ iconType: 'people', text: title });
  const { accountId } = useCoreSDK();
  const { pushState } = tab;
  // A state without an account means the current one, so it equals a state that names that account
  // explicitly.
  const accountOf = (state: PeopleTabState) => state.accountId ?? accountId;
  const { edits, shownState } = useTabEdits({
    ...tab,
    hasSameForm: (one, other) => accountOf(one) === accountOf(other) && hasSameDetail(one, other),
  });
  const showDefault = {
    title: t('people.account.showDefault'),
    // Pushes the account alone, which drops the list and detail of the account that failed.
    onClick: () => pushState({ accountId }),
  };
  return (
    <section aria-label={title} style={{ height: '100%' }}>
      <UnsavedEditsContext value={edits}>
        <RouteAccount
          key={accountOf(shownState)}
          routeAccountId={shownState.accountId}
          renderError={({ code }, retry) => (
            <ErrorResult errorCode={code} reload={retry} extraActions={[showDefault]} />
          )}
        >
          <AccountPeople tabState={shownState} pushState={pushState} />
        </RouteAccount>
      </UnsavedEditsContext>
    </section>
  );
}

function AccountPeople({ tabState, pushState }: PeopleModuleProps) {
  const { t } = useTranslation();
  const { accountId } = useCoreSDK();
  const { confirmLeave, whenSaved } = use(UnsavedEditsContext);
  const accounts = useObservable(useAccounts().accountList);
  const isConfigLoaded = useGlobalEnv('booleanConfig') !== undefined;
  const moduleRouterState = toModuleRouterState(
    useValidTabState({
      tabState,
      isOrgDirectoryEnable: useIsOrgDirectoryEnable(),
      mailgroupManagedListEnable: useMailgroupManagedListEnable(),
    }),
  );
  // Comes after the hooks, as React needs them called in the same order on each render.
  if (!isConfigLoaded) return <SpinLoading />;

  // Three cases. A place with the same detail is pushed directly. Another detail goes through
  // `confirmLeave` first. A creation form also starts type-ahead; if the same creation form is
  // already open, the push waits for its pending save.
  const navigate: Navigate = (place) => {
    const leave = () => pushState({ ...place, accountId });
    const isFormOpen = hasSameDetail(place, tabState);
    const { detailId } = place;
    if (!detailId || !isCreation(detailId)) {
      if (isFormOpen) leave();
      else void confirmLeave(leave);
      return;
    }
    if (!isFormOpen) void confirmLeave(leave, stopFormTypeAhead);
    else {
      // Who adds one contact after another doesn't wait for the service.
      const saved = whenSaved();
      // With no save pending there is nothing to wait for, so it leaves at once and skips
      // type-ahead.
      if (!saved) return leave();
      void saved.then((isSaved) => (isSaved ? leave() : stopFormTypeAhead()));
    }
    // Runs before a pending save settles, since promise callbacks run later; a failed save then
    // stops the type-ahead that was started here.
    startFormTypeAhead(detailId);
  };
  // Shown only when the accounts have loaded and there is a choice. Switching keeps the kind of
  // list but drops list and detail ids, which belong to the previous account.
  const accountSelector = accounts?.isOk() && accounts.value.length > 1 && (
    <AccountSelector
      aria-label={t('people.account')}
      accountId={accountId}
      accounts={accounts.value.map((one) => ({ accountId: one.accountId, label: one.email }))}
      onChange={(chosen) =>
        confirmLeave(() => pushState({ accountId: chosen, navType: moduleRouterState.navType }))
      }
    />
  );
  const page = { route: moduleRouterState, navigate };
  return (
    <PeoplePanes
      {...page}
      navigation={<PeopleNavigation {...page} accountSelector={accountSelector} />}
    />
  );
}
