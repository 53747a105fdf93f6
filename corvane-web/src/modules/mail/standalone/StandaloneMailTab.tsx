import { useReactiveValue } from 'corvane-component';
import { useMemo } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { TabPlaceholder, type TabViewProps } from '#web/service/tabs/index.ts';
import type { StandaloneMailTabProps } from '../routes/standaloneMailTabConfig.ts';
import { useMailDetailTabTitle } from './useMailDetailTabTitle.tsx';

export function StandaloneMailTab({ tabProps }: TabViewProps<StandaloneMailTabProps>) {
  return tabProps.type === 'mail' ? (
    <MailDetailWithTitle mailId={tabProps.id} />
  ) : (
    <SessionDetailWithTitle sessionId={tabProps.id} locateMailId={tabProps.locatedId} />
  );
}

function MailDetailWithTitle({ mailId }: { mailId: string }) {
  const { mailSDK } = useCoreSDK();
  const model = useMemo(() => mailSDK.getMailDetailRM({ mailId }), [mailSDK, mailId]);
  useMailDetailTabTitle(useReactiveValue(model).value.detail?.subject);
  return <TabPlaceholder />;
}

function SessionDetailWithTitle({ sessionId }: { sessionId: string; locateMailId?: string }) {
  const { mailSDK } = useCoreSDK();
  const model = useMemo(() => mailSDK.getSessionDetailRM({ sessionId }), [mailSDK, sessionId]);
  useMailDetailTabTitle(useReactiveValue(model).value.detail?.subject);
  return <TabPlaceholder />;
}
