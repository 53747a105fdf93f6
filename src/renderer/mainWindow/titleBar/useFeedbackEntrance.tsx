/*
 * Offers a header item that asks whether to attach diagnostic files, collects them on consent and
 * then opens the feedback page. Dismissing the question cancels the whole step, while skipping the
 * files or failing to collect them still opens the page without attachments.
 */
import { FeedbackIcon } from 'corvane-component';
import { useRef } from 'react';
import { useGlobalEnv, useLateOpening, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { toFileAttachments } from '#web/modules/compose/index.ts';
import { type FunctionalItem, useOpenFeedbackPage } from '#web/modules/shell/index.ts';
import { norvo } from '../../norvo.ts';

/** Starts a feedback mail, with the diagnostic files if the user agrees. */
export function useFeedbackEntrance(): FunctionalItem | undefined {
  const { t } = useTranslation();
  const { confirm, message } = useUserAgent();
  const { openFeedbackPage } = useOpenFeedbackPage();
  const limits = useGlobalEnv('longConfig');
  // A ref and not state, because the next click must see the change at once and nothing on screen
  // depends on it.
  const isCollecting = useRef(false);
  const startOpening = useLateOpening();
  // Has to come after the hooks above, whose order must be the same on each render.
  if (!openFeedbackPage) return undefined;

  async function collectAttachments() {
    isCollecting.current = true;
    try {
      // Asks for one byte less than the size limit: a limit of 1000 gives maxBytes 999. A missing
      // limit or one of 0 is passed on as it is.
      const { files } = await norvo.diagnostics.collect({
        maxBytes: limits?.attachSizeLimit && limits.attachSizeLimit - 1,
        maxFileCount: limits?.attachCountLimit,
      });
      return toFileAttachments(
        files.map(({ filename, content }) => ({ name: filename, data: new Uint8Array(content) })),
      );
    } catch {
      void message.warning(t('feedback.diagnostics.failed'));
      return undefined;
    } finally {
      // Runs after a failure too. Otherwise one failed collection would block the item for as long
      // as it is mounted.
      isCollecting.current = false;
    }
  }

  return {
    key: 'feedback',
    icon: <FeedbackIcon size={16} />,
    title: t('misctext.feedback'),
    async onClick() {
      if (isCollecting.current) return;
      const { isConfirmed, isDismissed } = await confirm({
        title: t('feedback.diagnostics.title'),
        content: t('feedback.diagnostics.prompt'),
        okText: t('feedback.diagnostics.attach'),
        cancelText: t('feedback.diagnostics.skip'),
      });
      if (isDismissed) return;
      // Called before the collection, and its result after it, so that the whole wait lies between
      // the two.
      const openWhenAwaited = startOpening();
      const attachments = isConfirmed ? await collectAttachments() : undefined;
      openWhenAwaited({
        name: t('misctext.feedback'),
        id: 'feedback',
        open: () => openFeedbackPage({ attachments }),
      });
    },
  };
}
