/*
 * Packs the reply mailboxes into one binary value: the number of entries, the byte length of the
 * list, then the entries. Each entry is an SMTP entry id behind its own length.
 */
import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';
import { getMailboxDisplayName, type MailboxIdentity } from './mailboxIdentity.ts';
import { encodeSmtpEntryId } from './smtpEntryId.ts';

/** Encodes the mailboxes to which a reply goes: a count, a length and an entry id for each. */
export function encodeReplyRecipients(mailboxes: readonly MailboxIdentity[]): Uint8Array {
  const entries = mailboxes.map((mailbox) => {
    const name = getMailboxDisplayName(mailbox);
    const entryId = encodeSmtpEntryId({ name, emailAddress: mailbox.emailAddress });
    // Room is rounded up to four bytes, but the length written is the unpadded one: name "A" with
    // "b@c" gives 46 bytes in a space of 48.
    const paddedByteLength = Math.ceil(entryId.length / 4) * 4;
    const writer = new LittleEndianBufferWriter(4 + paddedByteLength);
    writer.writeUint32(entryId.length);
    writer.writeBytes(entryId);
    return writer.finish();
  });
  const list = Buffer.concat(entries);
  const writer = new LittleEndianBufferWriter(8 + list.length);
  writer.writeUint32(entries.length);
  writer.writeUint32(list.length);
  writer.writeBytes(list);
  return writer.finish();
}
