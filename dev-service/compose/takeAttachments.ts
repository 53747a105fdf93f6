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
  return [...mail.attachList, ...(mail.resourceList ?? [])].map((requested, index) => {
    const fileId = findFile(mailbox, requested);
    if (fileId === undefined) {
      throw new ServiceRefusal('attachment.notFound', `The file “${requested.fileName}” is gone.`);
    }
    const { clientId, contentId, fileName: name } = requested;
    const size = mailbox.files.read(fileId).length;
    return { id: `${index + 1}`, name, size, fileId, contentId, clientId };
  });
}

function findFile({ files, mails }: Mailbox, requested: ComposedAttachment): number | undefined {
  if (requested.tempUrl) return files.findUpload(requested.tempUrl);
  const holder = parseMailId(requested.objectId ?? '');
  const held = holder && mails.byId(holder.id)?.attachments;
  return held?.find(({ id }) => id === requested.attachmentId)?.fileId;
}
