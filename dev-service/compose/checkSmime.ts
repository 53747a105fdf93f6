/*
 * Checks certificates before a mail is signed or encrypted. Either option needs an active identity
 * for the sender; encryption also needs a certificate for each recipient, and a mail merge takes
 * its recipients from the sheet's rows instead of the address fields.
 */
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { smimeOf } from '../settings/smime.ts';
import type { ComposedMail } from './composedMail.ts';
import { loadSheet, readRows } from './mailMerge.ts';

/** Refuses to sign or encrypt a mail for which a certificate is missing. */
export function checkSmime(
  mailbox: Mailbox,
  { smimeConfig, from, to, cc, bcc, mailMergeFileId }: ComposedMail,
  hasCertificate: (email: string) => boolean,
): void {
  if (!smimeConfig?.signatureEnabled && !smimeConfig?.encryptEnabled) return;
  const canSign = smimeOf(from.email).read(mailbox).config.activeIdentityId;
  const listed = mailMergeFileId
    ? readRows(loadSheet(mailbox, mailMergeFileId)).map(({ rcpt }) => ({ email: rcpt }))
    : [...to, ...cc, ...bcc];
  const readers = smimeConfig.encryptEnabled ? listed : [];
  // Without an identity the sender is the one reported, and recipients aren't looked at. For
  // signing alone `readers` is empty, so nobody is lacking.
  const lacking = canSign ? readers.find(({ email }) => !hasCertificate(email)) : from;
  if (lacking) {
    throw new ServiceRefusal('smime.certNotFound', '{0} has no certificate.', lacking.email);
  }
}
