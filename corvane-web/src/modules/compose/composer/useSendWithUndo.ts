import type { RecallableSend, SendOptions } from 'corvane-core-sdk';
import type { ParseKeys } from 'i18next';
import { useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { Composer } from '../tabs/composeWindows.ts';
import { openRecalledMail } from '../tabs/mailMergeTab.ts';
import { getPageMemory } from './pageMemory.ts';
import { useRecallSendToast } from './useRecallSendToast.tsx';

/** Returns a function that sends a mail, and offers to undo that while the service holds it. */
export function useSendWithUndo() {
  const { t } = useTranslation();
  const { accountId, mailSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const { showRecallToast } = useRecallSendToast();

  function offerRecall(held: RecallableSend, caretOffset: number | undefined) {
    showRecallToast({
      recallDeadlineTimestamp: held.recallDeadlineTimestamp,
      onRecall() {
        const recalled = mailSDK.createRecalledMailRM(held);
        // The user goes on where they were.
        getPageMemory(recalled).caretOffset = caretOffset;
        openRecalledMail(recalled, { accountId, isMailMerge: held.isMailMerge });
      },
    });
  }

  return async (
    composer: Composer,
    options: SendOptions,
    {
      sendDelaySeconds,
      caretOffset,
      successKey = 'compose.send.success',
    }: { sendDelaySeconds: number; caretOffset?: number; successKey?: ParseKeys },
  ) => {
    function confirmSent({ failedRecipients }: { failedRecipients: readonly string[] }) {
      if (failedRecipients.length === 0) void message.success(t(successKey));
    }

    if (sendDelaySeconds > 0) {
      const held = await composer.sendWithRecall({ ...options, delayMs: sendDelaySeconds * 1000 });
      if (held.isErr()) return held;
      // On a slow connection, the mail has left before the response comes.
      if (held.value.recallDeadlineTimestamp > Date.now()) offerRecall(held.value, caretOffset);
      else confirmSent(held.value);
      return held;
    }
    const sent = await composer.send(options);
    if (sent.isOk()) confirmSent(sent.value);
    return sent;
  };
}
