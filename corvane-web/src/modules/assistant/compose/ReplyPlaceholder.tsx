import { convertPlainTextToHtml } from 'corvane-utils';
import { useFeatureSet } from '#web/hooks/index.ts';
import { getReplyOptionType } from '#web/modules/mail/index.ts';
import { startWithAssistant } from '#web/service/assistant/index.ts';
import type { ComposeAssistantPlaceProps } from '#web/service/contributions/index.ts';
import { useAccountAiPower } from '../feeds/useAccountAiPower.ts';
import {
  ComposeAiReplyPlaceholder,
  type ReplyPlaceholderProps,
} from './ComposeAiReplyPlaceholder.tsx';
import { ExperimentalReplyPlaceholder } from './ExperimentalReplyPlaceholder.tsx';

export interface ReplyPlaceholderHost
  extends Pick<ComposeAssistantPlaceProps, 'composer' | 'editor'> {
  /** Opens the assistant, which then takes up what `startWithAssistant` has noted. */
  onStart: () => void;
}

/** What an empty reply offers beside its placeholder. */
export function ReplyPlaceholder({ composer, editor, onStart }: ReplyPlaceholderHost) {
  const aiPower = useAccountAiPower();
  const type = getReplyOptionType(useFeatureSet());
  const mail = composer.getRepliedMailDetail();
  // The text of an encrypted mail must not reach the service.
  if (!aiPower || !mail || mail.endToEndEncrypted) return null;

  const { subject = '', body = '', html, from } = mail;
  const mailData = {
    subject,
    body,
    html,
    from: { name: from.name ?? undefined, displayName: from.displayName ?? '' },
  };
  const showAiPanel: ReplyPlaceholderProps['showAiPanel'] = ({
    aiFeedGenerator,
    needUserPrompt,
    placeholder,
  }) => {
    startWithAssistant(composer, {
      feed: aiFeedGenerator,
      needUserPrompt: Boolean(needUserPrompt),
      placeholder: placeholder?.(),
      sceneIdentifier: 'reply',
    });
    onStart();
  };
  const props = { mailData, aiPower, showAiPanel };
  if (type !== 'experimental') return <ComposeAiReplyPlaceholder {...props} />;
  return (
    <ExperimentalReplyPlaceholder
      {...props}
      onQuickReply={(text) => void editor.insertHtml(convertPlainTextToHtml(text))}
    />
  );
}
