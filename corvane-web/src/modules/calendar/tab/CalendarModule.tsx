import { useObservable } from 'corvane-component';
import { useCallback } from 'react';
import { ErrorResult } from '#web/components/index.ts';
import { RouteAccount, useAccounts, useCoreSDK, useModel } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useTabTitle } from '#web/layout/index.ts';
import { AccountSelector } from '#web/modules/people/index.ts';
import type { TabViewProps } from '#web/service/tabs/index.ts';
import type { CalendarTabState } from '../calendarTabConfig.ts';
import { CalendarView } from './CalendarView.tsx';

type CalendarModuleProps = TabViewProps<object, CalendarTabState>;

function AccountCalendar({ tabState, pushState }: CalendarModuleProps) {
  const { t } = useTranslation();
  const { accountId, calendarSDK } = useCoreSDK();
  const accounts = useObservable(useAccounts().accountList);
  // The tab has a list of its own, so that its range never affects the reminders.
  const { model } = useModel(
    useCallback(() => calendarSDK.getCalendarEventListRM(), [calendarSDK]),
  );
  const accountSelector = accounts?.isOk() && accounts.value.length > 1 && (
    <AccountSelector
      aria-label={t('people.account')}
      accountId={accountId}
      accounts={accounts.value.map((one) => ({ accountId: one.accountId, label: one.email }))}
      onChange={(chosen) => pushState({ accountId: chosen })}
    />
  );
  return (
    model && (
      <CalendarView
        eventListRM={model}
        tabState={tabState}
        accountSelector={accountSelector}
        onShowDetail={(eventId) => pushState({ eventId, accountId: tabState.accountId })}
      />
    )
  );
}

export function CalendarModule(props: CalendarModuleProps) {
  const { t } = useTranslation();
  const title = t('shell.module.calendar');
  useTabTitle({ iconType: 'calendar', text: title });
  const defaultAccountId = useCoreSDK().accountId;
  const showDefault = {
    title: t('people.account.showDefault'),
    onClick: () => props.pushState({}),
  };
  return (
    <section aria-label={title} style={{ height: '100%' }}>
      <RouteAccount
        key={props.tabState.accountId ?? defaultAccountId}
        routeAccountId={props.tabState.accountId}
        renderError={({ code, message }, retry) => (
          <ErrorResult
            errorCode={code}
            errorMessage={message}
            reload={retry}
            extraActions={[showDefault]}
          />
        )}
      >
        <AccountCalendar {...props} />
      </RouteAccount>
    </section>
  );
}
