import { MessageContentWithAction } from 'corvane-component';
import { type RefObject, useEffect, useState } from 'react';
import { type UserAgent, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { isTextField } from '#web/utils/index.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { focusComposeWindow } from '../tabs/mailMergeTab.ts';

export interface SendDialogs extends Pick<UserAgent, 'confirm' | 'alert'> {
  /** Resolves once a dialog of the mail would find the user there. `isSilent` shows no toast. */
  whenInUse: (options?: { isSilent?: boolean }) => Promise<void>;
}

/** A dialog that was answered a moment ago may still hold the focus while it fades out. */
const toastDelayMs = 600;

/**
 * Whether a dialog about the page would find the user there, and not in the middle of another text. A
 * page that is gone can't wait for them.
 */
function isInUse(page: HTMLElement | null): boolean {
  if (!page) return true;
  const { activeElement: focused } = document;
  const isElsewhere = isTextField(focused) && !page.contains(focused);
  return !isElsewhere && page.checkVisibility({ visibilityProperty: true });
}

/**
 * The questions and failures of a send. Whoever has gone on with something else would answer them by
 * accident, so they wait with their mail. A toast tells that it hasn't left, and leads back to it.
 */
export function useSendDialogs(
  composer: Composer,
  pageRef: RefObject<HTMLElement | null>,
): SendDialogs {
  const { t } = useTranslation();
  const { confirm, alert, message } = useUserAgent();
  const [checks] = useState(() => new Set<() => void>());
  const runChecks = () => {
    for (const check of checks) check();
  };
  // The page renders when its tab comes to the front. At its end, nothing can wait for it.
  useEffect(() => {
    runChecks();
    return runChecks;
  });

  async function whenInUse({ isSilent = false } = {}): Promise<void> {
    if (isInUse(pageRef.current)) return;
    const key = `unsent-${composer.composeId}`;
    const showToast = () => {
      const subject = composer.value.mailData.subject.trim() || t('misctext.subject.none');
      const content = (
        <MessageContentWithAction
          content={t('compose.send.waits', { subject })}
          action={{ title: t('misctext.show'), onClick: () => focusComposeWindow(composer) }}
          onClose={() => message.destroy(key)}
        />
      );
      void message.warning({ key, duration: 0, content });
    };
    const timer = isSilent ? undefined : setTimeout(showToast, toastDelayMs);
    await new Promise<void>((resolve) => {
      const listening = new AbortController();
      function check() {
        if (!isInUse(pageRef.current)) return;
        listening.abort();
        checks.delete(check);
        resolve();
      }
      checks.add(check);
      // While the focus moves on, nothing has it.
      const checkSoon = () => setTimeout(check);
      for (const type of ['focusin', 'focusout', 'focus']) {
        window.addEventListener(type, checkSoon, { signal: listening.signal });
      }
    });
    if (isSilent) return;
    clearTimeout(timer);
    message.destroy(key);
  }

  return {
    whenInUse,
    async confirm(question) {
      await whenInUse();
      return confirm(question);
    },
    async alert(notice) {
      await whenInUse();
      return alert(notice);
    },
  };
}
