import type { RefObject } from 'react';
import { type PageDialogs, usePageDialogs } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { focusComposeWindow } from '../tabs/mailMergeTab.ts';

export type SendDialogs = PageDialogs;

/** The questions and failures of a send, which wait with their mail. */
export function useSendDialogs(
  composer: Composer,
  pageRef: RefObject<HTMLElement | null>,
): SendDialogs {
  const { t } = useTranslation();
  return usePageDialogs(pageRef, {
    id: composer.composeId,
    describe() {
      const subject = composer.value.mailData.subject.trim() || t('misctext.subject.none');
      return t('compose.send.waits', { subject });
    },
    show: () => focusComposeWindow(composer),
  });
}
