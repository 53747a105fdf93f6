import type { MailDetail } from 'corvane-core-sdk';
import { isSameEmail, type Person } from 'corvane-spec';
import { convertPlainTextToHtml } from 'corvane-utils';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getReplyLabels, loadQuoteSettings, useDirectSend } from '#web/modules/compose/index.ts';
import type { AiAnswer } from '../panel/types.ts';
import { RecipientList } from './ReplyRecipients.tsx';

/** The body of a reply with that answer. It is always HTML, since a plain answer is converted. */
export const toInitialBody = (answer: AiAnswer | undefined) => {
  const { content = '', contentType = 'html' } = answer ?? {};
  return {
    content: contentType === 'html' ? content : convertPlainTextToHtml(content),
    html: true,
  };
};

type SDK = ReturnType<typeof useCoreSDK>;

interface UnsentReply {
  composer: ReturnType<SDK['mailSDK']['createComposeReplyRM']>;
  /** The answer in it. */
  text: string;
}

/**
 * Replies that could not be sent, or of which nobody knows it, by their mail. Only when the same
 * composer sends again does the service notice that the mail has left already.
 */
const unsentReplies = new WeakMap<SDK, Map<string, UnsentReply>>();

const sendingReplies = new Set<string>();

/** Those of them whom nobody sees as the mail's author or sender. */
function findOthers(people: readonly Person[], { from, sender }: MailDetail): Person[] {
  const known = [from, sender].flatMap((user) => (user ? [user.email, user.displayEmail] : []));
  return people.filter(({ email }) => !known.some((one) => isSameEmail(one, email)));
}

/** Returns a function that sends an answer as a reply, and resolves to whether it was sent. */
export function useSendReply(mail: MailDetail) {
  const { mailId } = mail;
  const { t } = useTranslation();
  const sdk = useCoreSDK();
  const { confirm } = useUserAgent();
  const sendDirectly = useDirectSend();
  const showError = useShowError();

  async function createReply(answer: AiAnswer | undefined) {
    const composer = sdk.mailSDK.createComposeReplyRM({
      replyMailId: mailId,
      replyLabels: getReplyLabels(await loadQuoteSettings(sdk, t)),
      replyOptions: { replyAll: false, withAttachments: false },
      initialBody: toInitialBody(answer),
    });
    const opened = await composer.init();
    if (opened.isOk()) return composer;
    composer.dispose();
    const { code, traceId, reason } = opened.value;
    showError({ code, traceId, reason }, 'compose.prompt.get.mail.content.failed');
    return undefined;
  }

  /** Another answer replaces the text of a reply that may have left already. */
  async function openReply(answer: AiAnswer | undefined, earlier: UnsentReply | undefined) {
    const text = toInitialBody(answer).content;
    if (earlier?.composer.isActive && earlier.text === text) return earlier;
    const composer = await createReply(answer);
    if (!composer || !earlier?.composer.isActive) return composer && { composer, text };
    earlier.composer.setBodyContent(composer.value.mailData.body.content);
    earlier.text = text;
    composer.dispose();
    return earlier;
  }

  async function send(answer: AiAnswer | undefined): Promise<boolean> {
    const unsent = unsentReplies.get(sdk) ?? new Map<string, UnsentReply>();
    unsentReplies.set(sdk, unsent);
    const reply = await openReply(answer, unsent.get(mailId));
    if (!reply) return false;
    const { composer } = reply;
    const others = findOthers(composer.value.mailData.toRecipients, mail);
    if (others.length > 0) {
      const { isConfirmed } = await confirm({
        title: t('ai.reply.recipients.title'),
        content: (
          <>
            {t('ai.reply.recipients')}
            <RecipientList people={others} />
          </>
        ),
        okText: t('compose.send'),
        isFinal: true,
      });
      if (!isConfirmed) {
        if (!unsent.has(mailId)) composer.dispose();
        return false;
      }
    }
    unsent.set(mailId, reply);
    const isSent = await sendDirectly(composer, 'ai.reply.sent');
    if (isSent) {
      unsent.delete(mailId);
      composer.dispose();
    }
    return isSent;
  }

  return async (answer: AiAnswer | undefined): Promise<boolean> => {
    // A double click would send the reply twice, and so would a panel that was opened again.
    if (sendingReplies.has(mailId)) return false;
    sendingReplies.add(mailId);
    try {
      return await send(answer);
    } finally {
      sendingReplies.delete(mailId);
    }
  };
}
