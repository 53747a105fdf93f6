/*
 * Builds the set of writing actions, whose entries pair translated texts with a function that
 * starts a feed when it is called. Compose, rewrite and reply turn their input into one command
 * shape through toCommand, and open hands it to createWritingFeed with the shared connection.
 * Titles are translated once, while the object is built, so a new language or title version needs
 * a new call. Replies come in two forms: one sends the mail's text, the other its id.
 */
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
import { type ReplyKind, replyKinds } from '../replies/replyKinds.ts';
import { createWritingFeed, type FeedConnection } from './createWritingFeed.ts';

/**
 * A pair is the key of a name and the key of its text; as const keeps them as literal keys instead
 * of plain strings.
 */
const templates = [
  ['ai.template.invite', 'ai.template.invite.text'],
  ['ai.template.request', 'ai.template.request.text'],
  ['ai.template.followUp', 'ai.template.followUp.text'],
  ['ai.template.thanks', 'ai.template.thanks.text'],
  ['ai.template.apology', 'ai.template.apology.text'],
  ['ai.template.announcement', 'ai.template.announcement.text'],
] as const;

const examples = ['ai.example.visit', 'ai.example.delay', 'ai.example.introduction'] as const;

/**
 * Compositions and rewrites pass no mail, so context.mail is undefined for them.
 */
const toCommand = (
  fn: WritingFunction,
  user: WritingCommand['context']['user'],
  mail?: WritingCommand['context']['mail'],
): WritingCommand => ({ prompt: { type: 'DEFAULT', fn }, context: { user, mail } });

/**
 * A missing mail, person or name becomes an empty string, so a reply command has both names as
 * strings.
 */
const namesOf = (mail: FeedMail | undefined) => ({
  senderName: mail?.from?.name ?? '',
  receiverName: mail?.currentUser?.name ?? '',
});

export function createAiPower(
  connection: FeedConnection,
  { t, useV2ReplyTitle }: { t: TFunction; useV2ReplyTitle: boolean },
): AiPower {
  // Each call makes a feed of its own, with its own request and state.
  const open = (displayPrompt: string, command: WritingCommand) =>
    createWritingFeed({ displayPrompt, command }, connection);

  // The mail's body is the text to change and goes into quotation; input stays empty, as no words
  // of the user are passed on.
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
      needUserPrompt: kind.needUserPrompt,
      generate({ mail, prompt }) {
        const subject = mail?.subject?.trim() ?? '';
        // Runs of white space become one space, so a greeting, two line breaks and a name end up
        // on one line behind the subject.
        const body = mail?.body?.replace(/\s+/g, ' ').trim() ?? '';
        // With an empty prompt the title is displayed instead, but the command still gets the
        // empty prompt, and fn tells what to write.
        return open(
          t('ai.reply.display.prompt', { prompt: prompt || title }),
          toCommand(kind.fn, { quotation: `${subject}\n${body}`, input: prompt }, namesOf(mail)),
        );
      },
    };
  }

  function replyToMail(kind: ReplyKind): ReplyOption {
    const title = t(kind.titles[useV2ReplyTitle ? 'v2' : 'v1']);
    return {
      title,
      key: kind.key,
      needUserPrompt: kind.needUserPrompt,
      // Sends the mail's id and names with an empty quotation, where replyWithText sends subject
      // and body.
      generate: ({ mail, prompt }) =>
        open(
          t('ai.reply.display.prompt', { prompt: prompt || title }),
          toCommand(
            kind.fn,
            { quotation: '', input: prompt },
            { ...namesOf(mail), mailId: mail?.mailId ?? '' },
          ),
        ),
    };
  }

  // The tone entry is an option and a group at once: its own generate makes the text formal, like
  // the first of its items.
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
