import { MessageContentWithAction } from 'corvane-component';
import { useCallback } from 'react';
import { watchUser } from '#web/utils/userInput.ts';
import { useUserAgent } from '../host/userAgent.ts';
import { useTranslation } from '../useTranslation.ts';

interface LateOpening {
  /** Names what opens, in a toast. */
  name: string;
  actionTitle?: string;
  open: () => void;
}

/**
 * For windows that a click can open only after a request. Call the returned function at the click, and
 * its result with what opens: it would cover what a user does who has gone on, who gets a toast that
 * offers it.
 */
export function useLateOpening() {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  return useCallback(() => {
    const isAwaited = watchUser();
    return ({ name, actionTitle = t('misctext.show'), open }: LateOpening): void => {
      if (isAwaited()) {
        open();
        return;
      }
      const key = crypto.randomUUID();
      const close = () => message.destroy(key);
      function openAndClose() {
        close();
        open();
      }
      const action = { title: actionTitle, onClick: openAndClose };
      const content = <MessageContentWithAction content={name} action={action} onClose={close} />;
      void message.info({ key, duration: 0, content });
    };
  }, [t, message]);
}
