/*
 * Converts one mail record into the message that the PST writer takes. The HTML body is chosen
 * first, then goes with the resources through `prepareInlineResources`, which settles the
 * references in the body and the Content-IDs of the images together. Attachment contents are not
 * read here; `createSource` supplies a source for each.
 */
import type { CoreApiAttachment, CoreApiMail, CoreApiRecipient } from 'corvane-incremental-sync';
import {
  type AttachmentSource,
  isStorableTime,
  type PstAttachment,
  type PstMailbox,
  type PstMessage,
} from 'pst-file-writer';
import { prepareInlineResources } from './prepareInlineResources.ts';

const HIGH_PRIORITY = 1;

type CreateSource = (mail: CoreApiMail, attachment: CoreApiAttachment) => AttachmentSource;

export function toPstMessage(mail: CoreApiMail, createSource: CreateSource): PstMessage {
  // An empty HTML body counts as missing. The invitation's body stands in only when there is no
  // plain text either.
  const bodyHTML = mail.bodyHTML || (mail.bodyPlain ? undefined : getInvitationBody(mail));
  // Some servers send a list of senders.
  const [sender] = [mail.sender ?? []].flat();
  const time = typeof mail.date === 'number' ? new Date(mail.date) : undefined;
  // Some programs date mail to the year 1. It must not be left out for that.
  const date = time && isStorableTime(time) ? time : undefined;
  return {
    subject: mail.subject ?? '',
    textBody: mail.bodyPlain?.replaceAll('\0', ''),
    ...buildPstAttachments({ ...mail, bodyHTML }, createSource),
    from: mail.from ? toMailbox(mail.from) : undefined,
    sender: sender && toMailbox(sender),
    to: mail.to?.map(toMailbox),
    cc: mail.cc?.map(toMailbox),
    bcc: mail.bcc?.map(toMailbox),
    replyTo: mail.replyTos?.map(toMailbox),
    internetMessageId: mail.messageId,
    sentAt: date,
    receivedAt: date,
    isRead: mail.read,
    importance: mail.priority === HIGH_PRIORITY ? 'high' : 'normal',
  };
}

function getInvitationBody({ calendar }: CoreApiMail): string | undefined {
  // Sorting is stable, so of the sequences 1, 3, 3 the first 3 is taken.
  const [latest] = calendar?.eventList?.toSorted((a, b) => b.sequence - a.sequence) ?? [];
  return latest?.body || undefined;
}

function buildPstAttachments(mail: CoreApiMail, createSource: CreateSource) {
  const resources = mail.resourceList ?? [];
  const { htmlBody, images } = prepareInlineResources(mail.bodyHTML, resources);
  const toFile = (attachment: CoreApiAttachment) => ({
    filename: attachment.name ?? undefined,
    source: createSource(mail, attachment),
  });
  const attachments: PstAttachment[] = [
    ...(mail.attachList ?? []).map((file) => ({ kind: 'ordinary' as const, ...toFile(file) })),
    ...resources.map((resource, position): PstAttachment => {
      // Images are found by position, so `resources` must stay the same list, in the same order,
      // that `prepareInlineResources` received.
      const image = images.get(position);
      const file = toFile(resource);
      return image ? { kind: 'inline-image', ...file, ...image } : { kind: 'ordinary', ...file };
    }),
  ];
  // The first group keeps all up to the value, an opening quote included: `charset="gb2312"`
  // becomes `charset="utf-8"`.
  return { htmlBody: htmlBody?.replace(declaredCharset, '$1utf-8'), attachments };
}

/** The file holds the HTML in UTF-8, whatever it came in. */
const declaredCharset = /(<meta\s[^<>]{0,1000}?\bcharset\s*=\s*["']?)[\w:.-]+/gi;

/**
 * A null alias becomes undefined, and a missing address an empty string.
 */
function toMailbox({ alias, address }: CoreApiRecipient): PstMailbox {
  return { name: alias ?? undefined, emailAddress: address ?? '' };
}
