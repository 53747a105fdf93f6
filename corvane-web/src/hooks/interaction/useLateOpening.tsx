import { MessageContentWithAction } from 'corvane-component';
import { useCallback, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { watchUser } from '#web/utils/userInput.ts';
import { useUserAgent } from '../host/userAgent.ts';
import type { UserAgent } from '../host/userAgentTypes.ts';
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
 *
 * What changes the view that calls the hook, such as the text of a mail, passes `showView`: the toast
 * then shows the view first, and goes when it closes.
 */
export function useLateOpening({ showView }: { showView?: () => void } = {}) {
  return useLateOpeningWith(useUserAgent().message, showView);
}

/** For the host's own operations, which can't read the user agent that they are a part of. */
export function useLateOpeningWith(message: UserAgent['message'], showView?: () => void) {
  const { t } = useTranslation();
  const [view] = useState(() => ({ isClosed: false, toasts: new Set<string>() }));
  useEffect(() => {
    view.isClosed = false;
    return () => {
      view.isClosed = true;
      for (const key of view.toasts) message.destroy(key);
      view.toasts.clear();
    };
  }, [view, message]);

  return useCallback(() => {
    const isAwaited = watchUser();
    return ({ name, actionTitle = t('misctext.show'), open }: LateOpening): void => {
      if (showView && view.isClosed) return;
      if (isAwaited()) {
        open();
        return;
      }
      const key = crypto.randomUUID();
      if (showView) view.toasts.add(key);
      function close() {
        view.toasts.delete(key);
        message.destroy(key);
      }
      function openAndClose() {
        close();
        // What is hidden can't take the focus.
        if (showView) flushSync(showView);
        open();
      }
      const action = { title: actionTitle, onClick: openAndClose };
      const content = <MessageContentWithAction content={name} action={action} onClose={close} />;
      void message.info({ key, duration: 0, content });
    };
  }, [t, message, showView, view]);
}
