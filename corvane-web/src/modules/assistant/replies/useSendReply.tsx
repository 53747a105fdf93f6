import type { MailDetail } from 'corvane-core-sdk';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { isSameEmail, type Person } from 'corvane-spec';
import { convertPlainTextToHtml } from 'corvane-utils';
import { type RefObject, useRef } from 'react';
import {
  finishBeforeQuit,
  type PageDialogs,
  useCoreSDK,
  useOptionalCurrentTab,
  usePageDialogs,
  useShowError,
  useUserAgent,
} from '#web/hooks/index.ts';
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

type Composer = ReturnType<SDK['mailSDK']['createComposeReplyRM']>;

interface UnsentReply {
  composer: Composer;
  /** The answer in it. */
  text: string;
}

/**
 * Replies that were not sent, or of which nobody knows it, by their mail. Only when the same
 * composer sends again does the service notice that the mail has left already.
 */
const unsentReplies = new WeakMap<SDK, Map<string, UnsentReply>>();

interface RunningSend extends Pick<PageDialogs, 'showWaiting' | 'callOff'> {
  text: string;
  isSent: Promise<boolean>;
}

const runningSends = new Map<string, RunningSend>();

/** Those of them whom nobody sees as the mail's author or sender, or has written to before. */
function findOthers(people: readonly Person[], { from, sender, to, folderId }: MailDetail) {
  const recipients = folderId === SystemFolderIds.sentitems ? (to ?? []) : [];
  const known = [from, sender, ...recipients].flatMap((user) =>
    user ? [user.email, user.displayEmail] : [],
  );
  return people.filter(({ email }) => !known.some((one) => isSameEmail(one, email)));
}

/**
 * Returns a function that sends an answer as a reply, and resolves to whether it was sent. Its questions
 * wait for a user who has left the panel.
 */
export function useSendReply(mail: MailDetail, panelRef: RefObject<HTMLElement | null>) {
  const { mailId } = mail;
  const { t } = useTranslation();
  const sdk = useCoreSDK();
  const tab = useOptionalCurrentTab();
  const running = useRef<Composer>(undefined);
  /** The panel that the send began in, also once another mail has taken its place. */
  const place = useRef<HTMLElement>(null);
  const dialogs = usePageDialogs(place, {
    id: `reply-${mailId}`,
    describe() {
      const subject = running.current?.value.mailData.subject || t('misctext.subject.none');
      return t('compose.send.waits', { subject });
    },
    show() {
      tab?.focus();
      const isReachable = tab ? place.current?.isConnected : place.current?.checkVisibility();
      // The question then comes over whatever the user has before them.
      if (!isReachable) place.current = null;
    },
  });
  const sendDirectly = useDirectSend(dialogs);
  const showError = useShowError();
  const { markUnsavedDraft, beforeQuit } = useUserAgent();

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
    earlier.composer.replaceUntouchedBody(composer.value.mailData.body.content);
    earlier.text = text;
    composer.dispose();
    return earlier;
  }

  async function confirmRecipients({ value }: Composer): Promise<boolean> {
    const others = findOthers(value.mailData.toRecipients, mail);
    if (others.length === 0) return true;
    const { isConfirmed } = await dialogs.confirm({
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
    return isConfirmed;
  }

  async function send(answer: AiAnswer | undefined): Promise<boolean> {
    place.current = panelRef.current;
    const unsent = unsentReplies.get(sdk) ?? new Map<string, UnsentReply>();
    unsentReplies.set(sdk, unsent);
    const reply = await openReply(answer, unsent.get(mailId));
    if (!reply) return false;
    const { composer } = reply;
    running.current = composer;
    // A question may wait until the application ends.
    void composer.backUpAtOnce();
    unsent.set(mailId, reply);
    const isSent =
      (await confirmRecipients(composer)) && (await sendDirectly(composer, 'ai.reply.sent'));
    if (isSent) {
      unsent.delete(mailId);
      composer.dispose();
      return true;
    }
    // Once the panel has closed, nothing else has the answer.
    if (!panelRef.current || composer.hasUnsavedChanges()) await composer.saveDraft();
    void composer.removeNeedlessBackup();
    return false;
  }

  /** The host asks before it quits, and then waits for a reply that is leaving. */
  async function sendGuarded(answer: AiAnswer | undefined): Promise<boolean> {
    const releases = [
      markUnsavedDraft?.(),
      beforeQuit?.(() => finishBeforeQuit(running.current?.whenIdle())),
    ];
    try {
      return await send(answer);
    } finally {
      runningSends.delete(mailId);
      for (const release of releases) release?.();
    }
  }

  return async (answer: AiAnswer | undefined): Promise<boolean> => {
    const { content: text } = toInitialBody(answer);
    // A panel that was opened again would send the reply twice.
    for (let earlier = runningSends.get(mailId); earlier; earlier = runningSends.get(mailId)) {
      if (earlier.text === text) {
        earlier.showWaiting();
        return earlier.isSent;
      }
      // Its question would seem to be about the new answer. It can only be answered in a tab that is open.
      earlier.callOff();
      earlier.showWaiting();
      if (await earlier.isSent) return false;
    }
    const isSent = sendGuarded(answer);
    const { showWaiting, callOff } = dialogs;
    runningSends.set(mailId, { text, isSent, showWaiting, callOff });
    return isSent;
  };
}
