import { useCurrentTab } from '#web/hooks/index.ts';
import type { TabViewProps } from '#web/service/tabs/index.ts';
import { MailDetailV2, SessionDetailV2, useMail, useSession } from '../reading/index.ts';
import type { StandaloneMailTabProps } from '../routes/standaloneMailTabConfig.ts';
import { useOnMailDelete } from '../shared/useOnMailDelete.ts';
import { useMailDetailTabTitle } from './useMailDetailTabTitle.tsx';

export function StandaloneMailTab({ tabProps }: TabViewProps<StandaloneMailTabProps>) {
  const { type, id, locatedId } = tabProps;
  const { close } = useCurrentTab();
  useOnMailDelete(({ ids, itemType }) => {
    if (itemType === type && ids.includes(id)) close();
  });
  return type === 'mail' ? (
    <MailDetailWithTitle mailId={id} />
  ) : (
    <SessionDetailWithTitle sessionId={id} locateMailId={locatedId} />
  );
}

function MailDetailWithTitle({ mailId }: { mailId: string }) {
  useMailDetailTabTitle(useMail({ mailId }).data?.subject);
  return <MailDetailV2 mailId={mailId} standalone />;
}

function SessionDetailWithTitle(props: { sessionId: string; locateMailId?: string }) {
  useMailDetailTabTitle(useSession(props).data?.subject);
  return <SessionDetailV2 {...props} standalone />;
}
