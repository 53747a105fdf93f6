import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useMail, useSession } from '../reading/index.ts';
import type { StandaloneMailTabProps } from '../routes/index.ts';
import { RemovableMail, RemovableSession } from './RemovableDetail.tsx';

/** A mail or conversation in a popup window, which closes when the user removes it. */
export function PopupDetailCard({
  type,
  id,
  locatedId,
  listedFolderId,
  onClose,
}: StandaloneMailTabProps & { onClose: () => void }) {
  return type === 'mail' ? (
    <RemovableMail mailId={id} onClose={onClose} />
  ) : (
    <RemovableSession
      sessionId={id}
      locateMailId={locatedId}
      listedFolderId={listedFolderId}
      onClose={onClose}
    />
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
