import type { WritingFunction } from 'corvane-interface';
import type { ParseKeys } from 'i18next';

/** A reply that the assistant can write. */
export interface ReplyKind {
  key: string;
  fn: WritingFunction;
  titles: { v1: ParseKeys; v2: ParseKeys };
  tip: ParseKeys;
  placeholder: ParseKeys;
  /** Otherwise the assistant needs only the mail. */
  needUserPrompt: boolean;
}

export const customReplyKey = 'custom';

export const replyKinds: readonly ReplyKind[] = [
  {
    key: 'agree',
    fn: 'replyAgree',
    titles: { v1: 'ai.reply.agree', v2: 'ai.reply.agree.v2' },
    tip: 'ai.reply.agree.tip',
    placeholder: 'ai.reply.placeholder.short',
    needUserPrompt: false,
  },
  {
    key: 'decline',
    fn: 'replyDecline',
    titles: { v1: 'ai.reply.decline', v2: 'ai.reply.decline.v2' },
    tip: 'ai.reply.decline.tip',
    placeholder: 'ai.reply.placeholder.short',
    needUserPrompt: false,
  },
  {
    key: 'thank',
    fn: 'replyThank',
    titles: { v1: 'ai.reply.thank', v2: 'ai.reply.thank.v2' },
    tip: 'ai.reply.thank.tip',
    placeholder: 'ai.reply.placeholder.short',
    needUserPrompt: false,
  },
  {
    key: 'askForDetails',
    fn: 'replyAskForDetails',
    titles: { v1: 'ai.reply.ask', v2: 'ai.reply.ask.v2' },
    tip: 'ai.reply.ask.tip',
    placeholder: 'ai.reply.placeholder.short',
    needUserPrompt: false,
  },
  {
    key: customReplyKey,
    fn: 'replyCustom',
    titles: { v1: 'ai.reply.custom', v2: 'ai.reply.custom.v2' },
    tip: 'ai.reply.custom.tip',
    placeholder: 'ai.panel.custom.reply.placeholder',
    needUserPrompt: true,
  },
];
