/*
 * Remembers which upload is a mailbox's avatar. The record holds only its location and a file
 * name, and the content is read from the mailbox's files at each request, so there is no avatar
 * once the upload cannot be found.
 */
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { defineRecord } from './defineRecord.ts';

const avatar = defineRecord<{ location: string; name: string } | null>('avatar', null);

/**
 * The first bytes of each format in hexadecimal; the content decides, not the file's name.
 */
const signatures = { png: '89504e47', jpg: 'ffd8ff', gif: '47494638' };

/** Makes an upload the account's avatar and returns its path; nothing if it is not a picture. */
export function setAvatar(mailbox: Mailbox, location: string): string | undefined {
  const fileId = mailbox.files.findUpload(location);
  // Four bytes cover the longest signature. A missing upload gives an empty string, which matches
  // none.
  const start = fileId === undefined ? '' : mailbox.files.read(fileId).toString('hex', 0, 4);
  const [extension] =
    Object.entries(signatures).find(([, signature]) => start.startsWith(signature)) ?? [];
  if (!extension) return undefined;
  avatar.write(mailbox, { location, name: `avatar.${extension}` });
  return `avatar?${new URLSearchParams({ owner: mailbox.account.email, l: location })}`;
}

export function findUploadedAvatar(mailbox: Mailbox | undefined) {
  const stored = mailbox && avatar.read(mailbox);
  const fileId = stored ? mailbox.files.findUpload(stored.location) : undefined;
  return stored && fileId !== undefined
    ? { ...stored, content: mailbox.files.read(fileId) }
    : undefined;
}
