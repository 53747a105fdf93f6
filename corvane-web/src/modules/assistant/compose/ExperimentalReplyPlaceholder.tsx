import { useExperimentalReplyActions } from '#web/modules/mail/index.ts';
import {
  ComposeAiReplyPlaceholder,
  type ReplyPlaceholderProps,
} from './ComposeAiReplyPlaceholder.tsx';
import { ComposeQuickReplyActions } from './ComposeQuickReplyActions.tsx';

/** In an empty reply: ready answers to a mail of a known kind, and the assistant for all others. */
export function ExperimentalReplyPlaceholder({
  onQuickReply,
  mailData,
  ...assistant
}: ReplyPlaceholderProps & {
  onQuickReply: (text: string) => void;
}) {
  const result = useExperimentalReplyActions(mailData);
  if (!result) return null;
  if (result.unknown) return <ComposeAiReplyPlaceholder {...assistant} mailData={mailData} />;
  return (
    <ComposeQuickReplyActions
      options={result.options}
      sceneId={result.sceneId}
      onReply={onQuickReply}
      containerStyle={{ pointerEvents: 'auto' }}
    />
  );
}
