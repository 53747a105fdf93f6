import { convertPlainTextToHtml } from 'corvane-utils';
import { useRef } from 'react';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  getReplyLabels,
  handleSendMailResult,
  loadQuoteSettings,
} from '#web/modules/compose/index.ts';
import type { AiAnswer } from '../panel/types.ts';

/** The body of a reply with that answer. It is always HTML, since a plain answer is converted. */
export const toInitialBody = (answer: AiAnswer | undefined) => {
  const { content = '', contentType = 'html' } = answer ?? {};
  return {
    content: contentType === 'html' ? content : convertPlainTextToHtml(content),
    html: true,
  };
};

/** Returns a function that sends an answer to the mail's sender, and resolves to whether it was sent. */
export function useSendReply(mailId: string) {
  const { t } = useTranslation();
  const sdk = useCoreSDK();
  const { message, alert } = useUserAgent();
  const showError = useShowError();
  const isSending = useRef(false);

  async function send(answer: AiAnswer | undefined): Promise<boolean> {
    const compose = sdk.mailSDK.createComposeReplyRM({
      replyMailId: mailId,
      replyLabels: getReplyLabels(await loadQuoteSettings(sdk, t)),
      replyOptions: { replyAll: false, withAttachments: false },
      initialBody: toInitialBody(answer),
    });
    try {
      const opened = await compose.init();
      if (opened.isErr()) {
        const { code, traceId, reason } = opened.value;
        showError({ code, traceId, reason }, 'compose.prompt.get.mail.content.failed');
        return false;
      }
      const sendResult = await compose.send();
      const isSent = await handleSendMailResult({ sendResult, t, message, alert });
      if (isSent) void message.success(t('ai.reply.sent'));
      return isSent;
    } finally {
      compose.dispose();
    }
  }

  return async (answer: AiAnswer | undefined): Promise<boolean> => {
    // A double click would send the reply twice.
    if (isSending.current) return false;
    isSending.current = true;
    try {
      return await send(answer);
    } finally {
      isSending.current = false;
    }
  };
}
