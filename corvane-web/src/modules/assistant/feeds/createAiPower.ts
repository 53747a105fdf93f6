import {
  CheckCircleLOutlinedIcon,
  EmojiLOutlinedIcon,
  HighlightLOutlinedIcon,
  IncreaseIndentLOutlinedIcon,
  ReduceIndentLOutlinedIcon,
} from 'corvane-component';
import type { WritingCommand, WritingFunction } from 'corvane-interface';
import type { ParseKeys, TFunction } from 'i18next';
import type {
  AiPower,
  FeedGenerator,
  FeedMail,
  ReplyOption,
  ReplyTextOption,
  RewriteOption,
} from '#web/service/assistant/index.ts';
import { createWritingFeed, type FeedConnection } from './createWritingFeed.ts';

const templates = [
  ['ai.template.invite', 'ai.template.invite.text'],
  ['ai.template.request', 'ai.template.request.text'],
  ['ai.template.followUp', 'ai.template.followUp.text'],
  ['ai.template.thanks', 'ai.template.thanks.text'],
  ['ai.template.apology', 'ai.template.apology.text'],
  ['ai.template.announcement', 'ai.template.announcement.text'],
] as const;

const examples = ['ai.example.visit', 'ai.example.delay', 'ai.example.introduction'] as const;

interface ReplyKind {
  key: string;
  fn: WritingFunction;
  titles: { v1: ParseKeys; v2: ParseKeys };
  tip: ParseKeys;
  placeholder: ParseKeys;
  needUserPrompt?: boolean;
}

const replyKinds: readonly ReplyKind[] = [
  {
    key: 'agree',
    fn: 'replyAgree',
    titles: { v1: 'ai.reply.agree', v2: 'ai.reply.agree.v2' },
    tip: 'ai.reply.agree.tip',
    placeholder: 'ai.reply.placeholder.short',
  },
  {
    key: 'decline',
    fn: 'replyDecline',
    titles: { v1: 'ai.reply.decline', v2: 'ai.reply.decline.v2' },
    tip: 'ai.reply.decline.tip',
    placeholder: 'ai.reply.placeholder.short',
  },
  {
    key: 'thank',
    fn: 'replyThank',
    titles: { v1: 'ai.reply.thank', v2: 'ai.reply.thank.v2' },
    tip: 'ai.reply.thank.tip',
    placeholder: 'ai.reply.placeholder.short',
  },
  {
    key: 'askForDetails',
    fn: 'replyAskForDetails',
    titles: { v1: 'ai.reply.ask', v2: 'ai.reply.ask.v2' },
    tip: 'ai.reply.ask.tip',
    placeholder: 'ai.reply.placeholder.short',
  },
  {
    key: 'custom',
    fn: 'replyCustom',
    titles: { v1: 'ai.reply.custom', v2: 'ai.reply.custom.v2' },
    tip: 'ai.reply.custom.tip',
    placeholder: 'ai.panel.custom.reply.placeholder',
    needUserPrompt: true,
  },
];

const toCommand = (
  fn: WritingFunction,
  user: WritingCommand['context']['user'],
  mail?: WritingCommand['context']['mail'],
): WritingCommand => ({ prompt: { type: 'DEFAULT', fn }, context: { user, mail } });

const namesOf = (mail: FeedMail | undefined) => ({
  senderName: mail?.from?.name ?? '',
  receiverName: mail?.currentUser?.name ?? '',
});

export function createAiPower(
  connection: FeedConnection,
  { t, useV2ReplyTitle }: { t: TFunction; useV2ReplyTitle: boolean },
): AiPower {
  const open = (displayPrompt: string, command: WritingCommand) =>
    createWritingFeed({ displayPrompt, command }, connection);

  const rewriteWith =
    (title: string, fn: WritingFunction): FeedGenerator =>
    ({ mail }) =>
      open(title, toCommand(fn, { quotation: mail?.body?.trim() ?? '', input: '' }));

  function rewrite(
    titleKey: ParseKeys,
    fn: WritingFunction,
    icon?: RewriteOption['icon'],
  ): RewriteOption {
    const title = t(titleKey);
    return { title, icon, generate: rewriteWith(title, fn) };
  }

  function replyWithText(kind: ReplyKind): ReplyTextOption {
    const title = t(kind.titles[useV2ReplyTitle ? 'v2' : 'v1']);
    return {
      title,
      key: kind.key,
      tip: t(kind.tip),
      placeholder: t(kind.placeholder),
      needUserPrompt: kind.needUserPrompt ?? false,
      generate({ mail, prompt }) {
        const subject = mail?.subject?.trim() ?? '';
        const body = mail?.body?.replace(/\s+/g, ' ').trim() ?? '';
        return open(
          t('ai.reply.display.prompt', { prompt: prompt || title }),
          toCommand(kind.fn, { quotation: `${subject}\n${body}`, input: prompt }, namesOf(mail)),
        );
      },
    };
  }

  const replyToMail = (kind: ReplyKind): ReplyOption => ({
    title: t(kind.titles[useV2ReplyTitle ? 'v2' : 'v1']),
    key: kind.key,
    needUserPrompt: kind.needUserPrompt ?? false,
    generate: ({ mail, prompt }) =>
      open(
        t('ai.reply.display.prompt', { prompt }),
        toCommand(
          kind.fn,
          { quotation: '', input: prompt },
          { ...namesOf(mail), mailId: mail?.mailId ?? '' },
        ),
      ),
  });

  return {
    compose: ({ prompt }) =>
      open(prompt, toCommand('composeMail', { quotation: '', input: prompt })),
    composePromptExamples: examples.map((key) => t(key)),
    composePromptTemplates: templates.map(([name, text]) => ({
      name: t(name),
      template: t(text),
    })),
    rewriteOptions: [
      rewrite('ai.rewrite.polish', 'polish', HighlightLOutlinedIcon),
      rewrite('ai.rewrite.correct', 'correct', CheckCircleLOutlinedIcon),
      rewrite('ai.rewrite.shorten', 'shorten', ReduceIndentLOutlinedIcon),
      rewrite('ai.rewrite.expand', 'expand', IncreaseIndentLOutlinedIcon),
      {
        ...rewrite('ai.rewrite.tone', 'makeFormal', EmojiLOutlinedIcon),
        items: [
          rewrite('ai.rewrite.tone.formal', 'makeFormal'),
          rewrite('ai.rewrite.tone.friendly', 'makeFriendly'),
          rewrite('ai.rewrite.tone.confident', 'makeConfident'),
        ],
      },
    ],
    replyOptions: replyKinds.map(replyWithText),
    mailReplyOptions: replyKinds.map(replyToMail),
  };
}
