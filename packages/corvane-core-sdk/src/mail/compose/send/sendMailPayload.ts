import { type EitherResult, ok } from 'corvane-err-utils';
import { jsonStringify, type Person } from 'corvane-spec';
import type { MailTrackingConfig } from '../../../globalConfig/mailTracking.ts';
import {
  type AttachmentPayload,
  isExternalAttachment,
  MailAttachmentType,
} from '../attachments/mailAttachment.ts';
import type { HtmlParser } from '../body/htmlParser.ts';
import { resolveMailBodyMentionedEmails } from '../body/mentions.ts';
import { plainToHtml } from '../body/plainText.ts';
import { writeEncryption, writeSentCopyChoice, writeSmimeChoice } from '../drafts/draftHeaders.ts';
import type { EmbedExternalAttachmentsInMailBody } from '../external/externalAttachments.ts';
import {
  type SendMailData,
  type SendMailOption,
  SendMailType,
  type SmimeSendMailConfig,
} from '../sendMailData.ts';

export interface SendMailArgs {
  sendMailData: SendMailData;
  sendMailOption: SendMailOption;
  htmlParser: HtmlParser;
  embedExternalAttachmentsInMailBody: EmbedExternalAttachmentsInMailBody;
  /** Lets the service recognise a repeated save or send whose first response was lost. */
  composeKey?: string;
  /** The user has been told that a version of this mail has been sent. */
  isResend?: boolean;
  /** The mails whose attachments this one refers to. */
  referenceMailIds?: readonly string[];
  customExtendHeaders?: Readonly<Record<string, string>>;
  smimeConfig?: SmimeSendMailConfig;
  mailTrackingConfig?: MailTrackingConfig;
  mailMergeFileId?: string;
  /** The send can be recalled under `uuid` until the time has passed. */
  delaySend?: { uuid: string; timeInSeconds: number };
}

/**
 * Puts a text on one line. A received subject or name can hold an encoded line break, behind which
 * its sender could add headers of their own to the reply. Stored data can lack a name.
 */
const toHeaderText = (text: string) => text?.replace(/\p{Cc}+/gu, ' ');

const withSafeName = (user: Person): Person => ({
  ...user,
  name: toHeaderText(user.name),
});

/** The record that the service takes both for sending a mail and for saving a draft. */
export function convertSendMailDataToSendMailPayload(args: SendMailArgs) {
  const { sendMailData: mail, sendMailOption: option, mailTrackingConfig: tracking } = args;
  const { html, body } = resolveBody(args);
  const isAboutEvent =
    option.type === SendMailType.ForwardEvent || option.type === SendMailType.ReplyEvent;
  return {
    mailId: mail.draftMailId || undefined,
    composeKey: args.composeKey,
    isResend: args.isResend,
    from: withSafeName(mail.from),
    replyTo: mail.replyTo?.map(withSafeName),
    to: mail.toRecipients.map(withSafeName),
    cc: mail.ccRecipients.map(withSafeName),
    bcc: mail.bccRecipients.map(withSafeName),
    subject: toHeaderText(mail.subject),
    html,
    body,
    attachList: mail.attachments.flatMap(toNormalAttachment),
    bigAttachList: mail.attachments.flatMap(toBigAttachment),
    mentionedEmails: html ? resolveMailBodyMentionedEmails(args.htmlParser, body) : [],
    repliedMailId: 'replyMailId' in option ? option.replyMailId : undefined,
    forwardedMailId: 'forwardMailId' in option ? option.forwardMailId : undefined,
    referenceMailIds: args.referenceMailIds,
    reference: mail.reference,
    calendar: mail.calendar,
    requireReceipt: mail.requireReceipt,
    highPriority: mail.highPriority,
    separatedSend: mail.separatedSend,
    saveToSendFolder: mail.saveToSendFolder,
    sendToIM: mail.sendToIM && !mail.confidentialMailConfig,
    confidentiality: mail.confidentialMailConfig,
    extendHeaders: {
      ...args.customExtendHeaders,
      ...(isAboutEvent && { 'x-tervix-forwarded-cal': '1' }),
      ...(tracking && {
        'x-tervix-mailtrack': JSON.stringify({ 'foreign-track': tracking.mailTrackingEnableValue }),
      }),
      ...writeEncryption(mail.endToEndEncrypted),
      ...writeSmimeChoice(mail.smimeChoice),
      ...writeSentCopyChoice(mail.saveToSendFolder),
    },
    smimeConfig: args.smimeConfig,
    mailMergeFileId: args.mailMergeFileId,
    delaySend: args.delaySend,
  };
}

/** The parameters of `MailSendMail` and `MailSaveMail`. */
export function toMailRequest(args: SendMailArgs): EitherResult<{ mailJsonData: string }> {
  const json = jsonStringify(convertSendMailDataToSendMailPayload(args));
  return json.isErr() ? json : ok({ mailJsonData: json.value ?? '' });
}

/** Extension attachments exist only as markup, so they turn a plain-text mail into HTML. */
function resolveBody({ sendMailData, embedExternalAttachmentsInMailBody: embed }: SendMailArgs) {
  const { content, contentType } = sendMailData.body;
  const html = contentType === 'html';
  const attachments = sendMailData.attachments.filter(isExternalAttachment);
  if (attachments.length === 0) return { html, body: content };
  return {
    html: true,
    body: embed({ attachments, mailBody: html ? content : plainToHtml(content) }),
  };
}

export function toNormalAttachment(attachment: AttachmentPayload): object[] {
  const isNormal =
    attachment.type === MailAttachmentType.TemporaryNormalAttachment ||
    attachment.type === MailAttachmentType.ForwardedNormalAttachment;
  if (!isNormal) return [];
  const { type: _, filename: fileName, ...fields } = attachment;
  return [{ ...fields, fileName }];
}

export function toBigAttachment(attachment: AttachmentPayload): object[] {
  const { filename: fileName, size } = attachment;
  if (attachment.type === MailAttachmentType.ForwardedBigAttachment) {
    return [{ fileName, size, downloadUrl: attachment.downloadUrl }];
  }
  if (attachment.type !== MailAttachmentType.NetDriveAttachment) return [];
  const { attachmentId, owner, storageType: objectType } = attachment;
  return [{ fileName, size, attachmentId, owner, objectType }];
}
