import { RightArrowOutlinedIcon } from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import { ok } from 'corvane-err-utils';
import { useEffect, useEffectEvent, useMemo, useRef } from 'react';
import { styled } from 'styled-components';
import { useFocusReturn } from '#web/components/index.ts';
import {
  useApp,
  useAsyncResult,
  useCoreSDK,
  useFeatureSet,
  useUserSetting,
} from '#web/hooks/index.ts';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useAccountAiPower } from '../feeds/useAccountAiPower.ts';
import { type AiPanelHandle, AiPowerEditPanel } from '../panel/AiPowerEditPanel.tsx';
import type { AiAnswer } from '../panel/types.ts';
import { useKeptPrompt } from '../panel/useKeptPrompt.ts';
import { ReplyRecipients } from './ReplyRecipients.tsx';
import { toInitialBody, useSendReply } from './useSendReply.tsx';

const OpenCompose = styled.span`
  display: inline-flex;
  align-items: center;
  gap: 4px;
`;

/** Room for most answers: the panel comes into view before there is any text in it. */
const Room = styled.div`
  min-height: 340px;

  > section {
    scroll-margin-bottom: 290px;
  }
`;

/** What the user picked. Each pick is a new object, and starts the panel afresh. */
export interface PanelSource {
  /** Of a reply kind. */
  key: string;
  /** Whether the user still waits for the panel, whose first use loads it. */
  isAwaited: () => boolean;
}

/** The assistant's panel under a mail, which writes a reply to its sender. */
export function ReplyAnswerPanel({
  mail,
  source,
  onClose,
}: {
  mail: MailDetail;
  source: PanelSource;
  onClose: () => void;
}) {
  useFocusReturn();
  const { t } = useTranslation();
  const { mailId, from } = mail;
  const aiPower = useAccountAiPower();
  // It is still there after a look at another mail.
  const { prompt: typedPrompt, isLoaded } = useKeptPrompt(() => [`below:${mailId}`]);
  const displayName = useUserSetting('displayName');
  const { quickReply, replyMail } = useApp().mail;
  const { enableReplyInPopupWindow = '' } = useFeatureSet();
  const room = useRef<HTMLDivElement>(null);
  const sendReply = useSendReply(mail, room);
  const { mailSDK } = useCoreSDK();
  const loadRecipients = useMemo(
    () => async () => ok(await mailSDK.loadReplyRecipients(mail)),
    [mailSDK, mail],
  );
  const { data: recipients } = useAsyncResult(loadRecipients);
  const panel = useRef<AiPanelHandle>(null);
  const option = aiPower?.mailReplyOptions.find(({ key }) => key === source.key);
  const isReady = option !== undefined && isLoaded;

  const start = useEffectEvent(() => {
    if (!isReady || !panel.current) return;
    const isAwaited = source.isAwaited();
    panel.current.clearFeeds();
    panel.current.addFeed({
      leavesFocus: !isAwaited,
      generator: ({ prompt }) =>
        option.generate({
          mail: {
            mailId,
            from: { name: from.displayName || from.name },
            currentUser: { name: displayName },
          },
          prompt,
        }),
      needUserPrompt: option.needUserPrompt && {
        defaultPrompt: { type: 'text', text: typedPrompt.read() },
      },
      placeholder: () => t('ai.panel.custom.reply.placeholder'),
      sceneIdentifier: 'reply',
    });
    if (!isAwaited) return;
    panel.current.scrollIntoView();
    panel.current.focus();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each pick starts afresh.
  useEffect(() => start(), [source, isReady]);

  function finish() {
    typedPrompt.write('');
    onClose();
  }

  const finishPick = useStableCallback((pick: PanelSource, typed: string) => {
    if (panel.current && source === pick && typedPrompt.read() === typed) finish();
  });
  async function sendDirectly(answer: AiAnswer) {
    const typed = typedPrompt.read();
    // Meanwhile the user may have begun another reply.
    if (await sendReply(answer)) finishPick(source, typed);
  }

  function openComposer(answer: AiAnswer) {
    const reply = { mailId, replyAll: false, initialBody: toInitialBody(answer) };
    const usesPopup = ['all', 'only-mail-detail-action-menu'].includes(enableReplyInPopupWindow);
    if (usesPopup && quickReply) void quickReply(reply);
    else replyMail({ ...reply, withAttachments: false });
    finish();
  }

  if (!aiPower) return null;
  return (
    <Room ref={room}>
      <AiPowerEditPanel
        ref={panel}
        rewriteOptions={aiPower.rewriteOptions}
        onClose={onClose}
        onPromptChange={typedPrompt.write}
        primaryActionConfig={{
          title: t('ai.reply.send', {
            name: recipients?.map(({ name, email }) => name || email).join(', '),
          }),
          isOffered: () => recipients !== undefined,
          onClick: sendDirectly,
          autoLogKey: 'mail-detail-ai-panel-send',
        }}
        actionNote={recipients && <ReplyRecipients people={recipients} />}
        secondaryActionConfig={{
          title: (
            <OpenCompose>
              {t('ai.panel.open.compose')}
              <RightArrowOutlinedIcon size={12} />
            </OpenCompose>
          ),
          onClick: openComposer,
          autoLogKey: 'mail-detail-ai-panel-open-compose',
        }}
      />
    </Room>
  );
}
