import type { Readable } from 'node:stream';
import { AttachMethod, type PstMessage } from 'corvane-pst-file-parser';
import type { Person } from 'corvane-spec';
import MailComposer from 'nodemailer/lib/mail-composer';
import {
  ATTACH_METHOD_WEB_REFERENCE,
  describeFile,
  UNSUPPORTED_FILE_REFERENCE_ATTACH_METHODS,
} from './attachmentKinds.ts';

/** Stops a damaged file in which a mail contains itself. */
const MAX_NESTED_MAILS = 200;

const toAddress = ({ name, email }: Person) => ({ name, address: email || 'unknown@invalid' });

/** Someone without an address becomes an empty group, since a reply would go to a made-up one. */
const toAuthor = (author: Person) =>
  author.email ? toAddress(author) : { name: author.name, group: [] };

/** Writes a mail of the file, with all that is attached to it, in the Internet message format. */
export function composeEml(message: PstMessage, nested = { count: 0 }): Readable {
  if (++nested.count > MAX_NESTED_MAILS) throw new Error('Too many mails are nested in one mail');
  const { html, text } = message.body;
  const { to, cc, bcc } = message.readRecipients();
  const { sentAt, receivedAt, internetMessageId } = message.details;

  const attachments = Array.from({ length: message.attachmentCount }, (_, position) =>
    message.getAttachment(position),
  ).flatMap((attachment) => {
    const { method, contentId, pathName } = attachment;
    if (UNSUPPORTED_FILE_REFERENCE_ATTACH_METHODS.has(method)) return [];
    const { fileName, mimeType } = describeFile(attachment);
    if (method === ATTACH_METHOD_WEB_REFERENCE) {
      return { filename: `${fileName}.txt`, content: pathName };
    }
    const inner = method === AttachMethod.EmbeddedMessage && attachment.openEmbeddedMessage();
    return {
      filename: fileName,
      contentType: mimeType || undefined,
      cid: contentId && html.includes(`cid:${contentId}`) ? contentId : undefined,
      content: inner ? composeEml(inner, nested) : attachment.readContent(),
    };
  });

  // An incomplete copy would pass for the whole mail.
  if (message.damage) throw message.damage;

  const mail = new MailComposer({
    subject: message.subject,
    from: toAuthor(message.from),
    to: to.map(toAddress),
    cc: cc.map(toAddress),
    bcc: bcc.map(toAddress),
    replyTo: message.replyTo.map(toAddress),
    // Without a date, it would get today's. A draft has at least that of its creation.
    date: sentAt ?? receivedAt,
    messageId: internetMessageId || undefined,
    text,
    html,
    attachments,
    disableFileAccess: true,
    disableUrlAccess: true,
  }).compile();
  mail.keepBcc = true;
  return mail.createReadStream();
}
