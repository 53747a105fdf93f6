import type { MailAttachment } from '../mailbox/Mail.ts';
import { parseMailId } from '../mailbox/mailId.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { ComposedAttachment, ComposedMail } from './composedMail.ts';

/** A file in its mail, with the name that the client gave it. */
export interface TakenAttachment extends MailAttachment {
  clientId?: string;
}

/** Finds every file that a composed mail names; a file that is gone refuses the mail. */
export function takeAttachments(mailbox: Mailbox, mail: ComposedMail): TakenAttachment[] {
  return [...mail.attachList, ...(mail.resourceList ?? [])].map((asked, index) => {
    const fileId = findFile(mailbox, asked);
    if (fileId === undefined) {
      throw new ServiceRefusal('attachment.notFound', `The file “${asked.fileName}” is gone.`);
    }
    const { clientId, contentId, fileName: name } = asked;
    const size = mailbox.files.read(fileId).length;
    return { id: `${index + 1}`, name, size, fileId, contentId, clientId };
  });
}

function findFile({ files, mails }: Mailbox, asked: ComposedAttachment): number | undefined {
  if (asked.tempUrl) return files.findUpload(asked.tempUrl);
  const holder = parseMailId(asked.objectId ?? '');
  const held = holder && mails.byId(holder.id)?.attachments;
  return held?.find(({ id }) => id === asked.attachmentId)?.fileId;
}
