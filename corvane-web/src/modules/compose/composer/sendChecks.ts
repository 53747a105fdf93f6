import {
  bodySpecialClassNames,
  type ComposeMailData,
  type MailAttachment,
  MailAttachmentType,
} from 'corvane-core-sdk';
import { isValidRecipientAddress } from 'corvane-spec';
import { parseInertHtml } from 'corvane-utils/dom';
import { getMatchedAllVariables } from '#web/modules/editor/index.ts';

const recipientFieldNames = ['to', 'cc', 'bcc'] as const;
export type RecipientFieldName = (typeof recipientFieldNames)[number];

export type RecipientLists = Pick<ComposeMailData, `${RecipientFieldName}Recipients`>;

export function getAllRecipients(lists: RecipientLists) {
  return [...lists.toRecipients, ...lists.ccRecipients, ...lists.bccRecipients];
}

/** Compares each field with itself, and addresses exactly. */
export function getNewAddedRecipients(
  initial: Partial<RecipientLists>,
  current: Partial<RecipientLists>,
): RecipientLists {
  function getAdded(field: keyof RecipientLists) {
    const known = new Set(initial[field]?.map(({ email }) => email));
    return (current[field] ?? []).filter(({ email }) => !known.has(email));
  }
  return {
    toRecipients: getAdded('toRecipients'),
    ccRecipients: getAdded('ccRecipients'),
    bccRecipients: getAdded('bccRecipients'),
  };
}

export function getFirstIncorrectlyFormattedRecipientField(
  mailData: RecipientLists,
): RecipientFieldName | undefined {
  return recipientFieldNames.find((field) =>
    mailData[`${field}Recipients`].some(({ email }) => !isValidRecipientAddress(email)),
  );
}

/** Identifies an attachment across two lists. A file that isn't uploaded yet has no key. */
export function getAttachmentKey(attachment: MailAttachment): string | undefined {
  switch (attachment.type) {
    case MailAttachmentType.NetDriveAttachment:
    case MailAttachmentType.ForwardedNormalAttachment:
      return attachment.attachmentId;
    case MailAttachmentType.ExternalAttachment:
      return attachment.id;
    case MailAttachmentType.TemporaryNormalAttachment:
      return attachment.tempUrl;
    case MailAttachmentType.ForwardedBigAttachment:
      return attachment.downloadUrl;
    case MailAttachmentType.FileAttachment:
      return undefined;
  }
}

/** Each current attachment accounts for at most one initial attachment with its key. */
export function getMissingAttachments<Attachment extends MailAttachment>(
  initial: readonly Attachment[] | undefined,
  current: readonly MailAttachment[] | undefined,
): Attachment[] {
  if (!initial || !current) return [];
  const unmatchedKeys = current.flatMap((attachment) => getAttachmentKey(attachment) ?? []);
  return initial.filter((attachment) => {
    const key = getAttachmentKey(attachment);
    const index = key === undefined ? -1 : unmatchedKeys.indexOf(key);
    if (index >= 0) unmatchedKeys.splice(index, 1);
    return index < 0;
  });
}

/** The fields of a mail merge in a mail, such as `${First name}`, but not in what it quotes. */
export function findMergeFields({ subject, body }: Pick<ComposeMailData, 'subject' | 'body'>) {
  let text = body.content;
  if (body.contentType === 'html') {
    const mail = parseInertHtml(body.content).body;
    const quotesAndCode = `.${bodySpecialClassNames.quote}, blockquote, pre, code`;
    for (const element of mail.querySelectorAll(quotesAndCode)) element.remove();
    text = mail.textContent;
  }
  return [subject, text].flatMap(getMatchedAllVariables).map((variable) => variable.text);
}
