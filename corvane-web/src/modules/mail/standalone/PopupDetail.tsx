import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  getMailInput,
  getSessionInput,
  MailDetailV2,
  SessionDetailV2,
  useMail,
  useSession,
} from '../reading/index.ts';
import type { StandaloneMailTabProps } from '../routes/index.ts';
import { useOnMailDelete } from '../shared/useOnMailDelete.ts';
import { DeletableItem } from './DeletableItem.tsx';

/** A mail or conversation in a popup window, which closes when the user removes it. */
export function PopupDetailCard({
  type,
  id,
  locatedId,
  onClose,
}: StandaloneMailTabProps & { onClose: () => void }) {
  useOnMailDelete(({ ids, itemType }) => {
    if (itemType === type && ids.includes(id)) onClose();
  });
  return type === 'mail' ? (
    <PopupMail mailId={id} />
  ) : (
    <PopupSession sessionId={id} locateMailId={locatedId} />
  );
}

function PopupMail(props: { mailId: string }) {
  const { data } = useMail(props);
  return (
    <DeletableItem input={data && getMailInput(data)}>
      <MailDetailV2 {...props} />
    </DeletableItem>
  );
}

function PopupSession(props: { sessionId: string; locateMailId?: string }) {
  const { data } = useSession(props);
  return (
    <DeletableItem input={data && getSessionInput(data)}>
      <SessionDetailV2 {...props} />
    </DeletableItem>
  );
}

export function PopupDetailSubject({ type, id }: StandaloneMailTabProps) {
  return type === 'mail' ? <MailSubjectOnly mailId={id} /> : <SessionSubjectOnly sessionId={id} />;
}

const MailSubjectOnly = (props: { mailId: string }) => useSubjectText(useMail(props));
const SessionSubjectOnly = (props: { sessionId: string }) => useSubjectText(useSession(props));

function useSubjectText({ data, error }: { data?: { subject?: string }; error?: unknown }) {
  const { t } = useTranslation();
  if (data) return data.subject || t('misctext.subject.none');
  return error ? t('misctext.loadFailed') : null;
}
