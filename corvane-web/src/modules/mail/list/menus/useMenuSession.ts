import { useReactiveValue } from 'corvane-component';
import { useEffect, useMemo, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { getDiscardedTitleKey, isDraft } from '../../commands/actionTarget.ts';

/** Meanwhile the row is already marked as the one that the menu will act on. */
const maxWaitMs = 500;

/**
 * What the menu of a conversation needs to know of its mails, which the row doesn't tell. The menu
 * should wait while `isPending`; when loading takes long, it opens without.
 */
export function useMenuSession(sessionId: string | undefined) {
  const { mailSDK } = useCoreSDK();
  const model = useMemo(
    () => (sessionId ? mailSDK.getSessionDetailRM({ sessionId }) : undefined),
    [mailSDK, sessionId],
  );
  const { value } = useReactiveValue(model);
  const { detail, error } = (model && value) ?? {};

  const [overdueId, setOverdueId] = useState<string>();
  useEffect(() => {
    const timer = setTimeout(() => setOverdueId(sessionId), sessionId ? maxWaitMs : 0);
    return () => clearTimeout(timer);
  }, [sessionId]);

  const mails = detail?.mailList ?? [];
  const latestMail = mails
    .filter((mail) => !isDraft(mail) && !getDiscardedTitleKey(mail))
    .toSorted((a, b) => b.timestamp - a.timestamp)[0];
  return {
    isPending: sessionId !== undefined && !detail && !error && overdueId !== sessionId,
    latestMailId: latestMail?.mailId,
    restrictions: {
      isE2eEncryptedMail: mails.some((mail) => mail.endToEndEncrypted),
      confidentialMailForbidOperation: mails.some(
        (mail) => mail.confidentialityForSave?.operationForbidden,
      ),
    },
  };
}
