import { useCallback } from 'react';
import { ErrorResult } from '#web/components/index.ts';
import { RouteAccount, useCoreSDK, useModel } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useTabTitle } from '#web/layout/index.ts';
import type { TabViewProps } from '#web/service/tabs/index.ts';
import type { CalendarTabState } from '../calendarTabConfig.ts';
import { CalendarView } from './CalendarView.tsx';

type CalendarModuleProps = TabViewProps<object, CalendarTabState>;

function AccountCalendar({ tabState, pushState }: CalendarModuleProps) {
  const { calendarSDK } = useCoreSDK();
  // The tab has a list of its own, so that its range never affects the reminders.
  const { model } = useModel(
    useCallback(() => calendarSDK.getCalendarEventListRM(), [calendarSDK]),
  );
  return (
    model && (
      <CalendarView
        eventListRM={model}
        tabState={tabState}
        onShowDetail={(eventId) => pushState({ eventId, accountId: tabState.accountId })}
      />
    )
  );
}

export function CalendarModule(props: CalendarModuleProps) {
  const title = useTranslation().t('shell.module.calendar');
  useTabTitle({ iconType: 'calendar', text: title });
  return (
    <section aria-label={title} style={{ height: '100%' }}>
      <RouteAccount
        routeAccountId={props.tabState.accountId}
        renderError={({ code, message }) => <ErrorResult errorCode={code} errorMessage={message} />}
      >
        <AccountCalendar {...props} />
      </RouteAccount>
    </section>
  );
}
