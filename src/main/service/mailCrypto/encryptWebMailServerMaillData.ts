/*
 * Encrypts outgoing mails, and adapts the encrypted files of those that stay plain. A random key
 * encrypts the body, and an envelope for the user ids of the author and the recipients protects
 * that key; the attachments' keys get an envelope of their own, and both travel as JSON in
 * `extData`. The mail and its recipients are checked before the capability is requested, so that a
 * hopeless mail fails early. For plain mails, one function swaps encrypted files for decrypted
 * uploads and another stores their keys readably in the draft.
 */
import { type BasicError, type EitherResult, err, ok } from 'corvane-err-utils';
import type { ApiGatewayHttpClient } from 'corvane-httpclient';
import { KeyFailureCode } from 'corvane-olym-crypto-sdk';
import { emailKey } from 'corvane-spec';
import { convertPlainTextToHtml } from 'corvane-utils';
import { z } from 'zod';
import { smimeBodyCryptoKey } from '../mailCache/index.ts';
import type { OutgoingMail } from '../outgoingMail/index.ts';
import { smimeAttachmentCryptoKey } from './attachmentCrypto.ts';
import { batchGetEmailInfo } from './batchGetEmailInfo.ts';
import type { MailCryptoCapability } from './createMailCryptoCapability.ts';
import { generateRandomBytes } from './generateRandomBytes.ts';
import { unsupportedEncryptionError } from './mailBodyCrypto.ts';
import {
  modifyAttachmentKeyInfo,
  type OutgoingAttachment,
  outgoingAttachment,
} from './outgoingAttachmentKeys.ts';

/** Set to "1" on a mail whose author wants it encrypted. */
const encryptionHeader = 'x-tervix-p2p-encryption';

/**
 * Both the key of the capability's cipher tables and the name written into the mail, by which a
 * reader finds the cipher again.
 */
export const contentCipher = 'sm4-cbc';
const keyCipher = 'pkcs7';
/**
 * In bytes: SM4 has keys of 128 bits.
 */
export const contentKeyLength = 16;

const MailEncryptionErrorCode = {
  TooManyRecipients: 'mail_crypto_too_many_recipients',
  PlainContent: 'mail_crypto_plain_content',
  InvalidMail: 'mail_crypto_invalid_mail',
} as const;

/** A failure that names the recipients who caused it. */
export interface RecipientFailure extends BasicError {
  emails: string[];
}

/**
 * A missing list counts as empty, but an entry without an email address makes the whole mail
 * invalid.
 */
const people = z.array(z.looseObject({ email: z.string() })).default([]);
/**
 * Describes just the fields that encryption changes or has to check. Unknown fields are allowed,
 * and a default only replaces a missing field: a `body` of null is an error.
 */
const protectedMail = z.looseObject({
  html: z.boolean().optional(),
  body: z.string().default(''),
  to: people,
  cc: people,
  bcc: people,
  attachList: z.array(outgoingAttachment).default([]),
  resourceList: z.array(outgoingAttachment).default([]),
  bigAttachList: z.array(z.looseObject({ fileName: z.string().optional() })).default([]),
  calendar: z.unknown().optional(),
  mailMergeFileId: z.string().optional(),
  extData: z.record(z.string(), z.unknown()).default({}),
});
type ProtectedMail = z.output<typeof protectedMail>;

export interface EncryptionDependencies {
  /** Unlocks the account's key when it is first needed. */
  getCapability(): Promise<EitherResult<MailCryptoCapability>>;
  getUid(): Promise<EitherResult<string>>;
  apiGatewayHttpClient: Pick<ApiGatewayHttpClient, 'post'>;
  /**
   * Counts different addresses, without the author.
   */
  encryptRecipientLimit: number;
}

export function isMailToEncrypt({ extendHeaders }: OutgoingMail): boolean {
  // Only the string "1" counts. Missing headers or a number 1 leave the mail unencrypted.
  return z.looseObject({ [encryptionHeader]: z.literal('1') }).safeParse(extendHeaders).success;
}

/** For accounts without encryption, which must not send such a mail as it is. */
export const refuseToEncrypt = (mail: OutgoingMail): EitherResult<OutgoingMail> =>
  isMailToEncrypt(mail) ? err(unsupportedEncryptionError) : ok(mail);

/** Uploads an encrypted file of a mail again, as everybody can read it. */
export type UploadDecrypted = (file: {
  objectId?: string;
  attachmentId?: string;
}) => Promise<EitherResult<{ tempUrl: string; size: number }>>;

/**
 * Replaces the encrypted files of a mail that leaves unencrypted, such as a forwarded one: outside the
 * organisation, nothing could open them.
 */
export async function decryptAttachments(
  mail: OutgoingMail,
  uploadDecrypted: UploadDecrypted,
): Promise<EitherResult<OutgoingMail>> {
  const files = z.array(outgoingAttachment).safeParse(mail.attachList).data ?? [];
  if (!files.some(({ encryptKey }) => encryptKey)) return ok(mail);
  const attachList: OutgoingAttachment[] = [];
  for (const file of files) {
    // The key, the headers and the ids belong to the encrypted upload, so the replaced file must
    // not keep them. The name and other details stay in `rest`.
    const { encryptKey, extHeaders: _, objectId, objectType: _type, attachmentId, ...rest } = file;
    const uploaded = encryptKey ? await uploadDecrypted({ objectId, attachmentId }) : undefined;
    if (uploaded?.isErr()) return uploaded;
    // The new size has to come after `rest` to replace the old one. Files without a key stay
    // unchanged, and all keep their order.
    attachList.push(uploaded ? { ...rest, ...uploaded.value } : file);
  }
  return ok({ ...mail, attachList });
}

/** The draft of an unencrypted mail keeps its encrypted files as they are, with their keys. */
export function addPlainAttachmentKeys(mail: OutgoingMail): OutgoingMail {
  const files = z.array(outgoingAttachment).safeParse(mail.attachList).data ?? [];
  const { processedAttachmentList, keyIdToKeyMap } = modifyAttachmentKeyInfo(files);
  if (!keyIdToKeyMap) return mail;
  // The type `plain` tells that `keys` is readable JSON, where an encrypted mail has an envelope.
  const keyInfo = { type: 'plain', keys: JSON.stringify(keyIdToKeyMap) };
  const attachmentCrypto = JSON.stringify({ algorithm: contentCipher, keyInfo });
  return {
    ...mail,
    attachList: processedAttachmentList,
    extData: { [smimeAttachmentCryptoKey]: attachmentCrypto },
  };
}

/**
 * Encrypts a mail for its recipients and its author, or a draft for its author alone. A mail that
 * can't be encrypted whole is not sent at all.
 */
export async function encryptWebMailServerMaillData(
  mail: OutgoingMail,
  purpose: 'save' | 'send',
  dependencies: EncryptionDependencies,
): Promise<EitherResult<OutgoingMail>> {
  const parsed = protectedMail.safeParse(mail);
  if (!parsed.success) {
    const reason = "a mail that is to be encrypted can't be read";
    return err({ code: MailEncryptionErrorCode.InvalidMail, reason });
  }
  const source = parsed.data;
  const uid = await dependencies.getUid();
  if (uid.isErr()) return uid;
  // A draft skips the lookup, so it can be saved while it still has plain files or recipients
  // without a key.
  const recipients =
    purpose === 'send' ? await findRecipients(source, dependencies) : ok(new Map<string, string>());
  if (recipients.isErr()) return recipients;

  const capability = await dependencies.getCapability();
  if (capability.isErr()) return capability;
  const symmetric = capability.value.symmetric[contentCipher];
  const asymmetric = capability.value.asymmetric[keyCipher];
  if (!symmetric || !asymmetric) {
    const reason = 'the security middleware lacks an algorithm';
    return err({ code: KeyFailureCode.Other, reason });
  }
  // The author is included to be able to read the mail later. The set matters when authors also
  // write to themselves: `u1` sending to `u1` and `u2` gives `u1`, `u2`.
  const recipientList = [...new Set([uid.value, ...recipients.value.keys()])];
  // Puts a key into an envelope for everyone on the list. A failure gets the email addresses
  // added, as user ids mean nothing to the author.
  const wrap = async (key: Uint8Array) => {
    const wrapped = await asymmetric.encrypt(key, recipientList);
    return wrapped.isErr() ? err(nameRecipients(wrapped.value, recipients.value)) : wrapped;
  };

  // Drawn anew on every call, so two saves of a draft never depend on the same body key.
  const key = await generateRandomBytes(contentKeyLength);
  if (key.isErr()) return key;
  // The result is always marked as HTML, so plain text has to be converted before it is encrypted.
  // A missing `html` counts as true.
  const html = source.html === false ? convertPlainTextToHtml(source.body) : source.body;
  const body = symmetric.encrypt(key.value, html);
  if (body.isErr()) return body;
  const encryptedKey = await wrap(key.value);
  if (encryptedKey.isErr()) return encryptedKey;
  const bodyCrypto = {
    algorithm: contentCipher,
    keyInfo: { type: keyCipher, encryptedKey: encryptedKey.value },
  };

  // One list, so that pictures and attachments get different key ids.
  const files = [...source.attachList, ...source.resourceList];
  // The list is cut apart again below, which relies on the same order and length: with 2
  // attachments and 3 pictures, entries 0 and 1 are attachments and 2 to 4 are pictures.
  const { processedAttachmentList, keyIdToKeyMap } = modifyAttachmentKeyInfo(files);
  // Without a key map there is nothing to wrap, and the mail gets no attachment entry in
  // `extData`.
  const keys = keyIdToKeyMap && (await wrap(Buffer.from(JSON.stringify(keyIdToKeyMap))));
  if (keys?.isErr()) return keys;
  const attachmentCrypto = keys && {
    algorithm: contentCipher,
    keyInfo: { type: keyCipher, keys: keys.value },
  };

  // Keys from an earlier save are dropped, since they would otherwise remain when the mail no
  // longer has any encrypted files.
  const { [smimeAttachmentCryptoKey]: _earlierKeys, ...extData } = source.extData;
  return ok({
    ...mail,
    html: true,
    body: body.value,
    attachList: processedAttachmentList.slice(0, source.attachList.length),
    resourceList: processedAttachmentList.slice(source.attachList.length),
    extData: {
      ...extData,
      [smimeBodyCryptoKey]: JSON.stringify(bodyCrypto),
      ...(attachmentCrypto && { [smimeAttachmentCryptoKey]: JSON.stringify(attachmentCrypto) }),
    },
  });
}

/** The recipients' email addresses by user id. Fails if the mail can't go to them encrypted. */
async function findRecipients(
  mail: ProtectedMail,
  { apiGatewayHttpClient, encryptRecipientLimit }: EncryptionDependencies,
): Promise<EitherResult<Map<string, string>>> {
  // A file with an `encryptKey` was encrypted before its upload. Big attachments have no such
  // exception and always stop the mail.
  const files = [...mail.attachList, ...mail.resourceList].filter((file) => !file.encryptKey);
  const plainFiles = [...files, ...mail.bigAttachList];
  // The recipients of a mail merge are in its sheet, which only the service reads.
  if (plainFiles.length > 0 || mail.calendar || mail.mailMergeFileId !== undefined) {
    const reason = 'a file, an event or a mail merge is not encrypted';
    const fileNames = plainFiles.flatMap(({ fileName }) => fileName ?? []);
    return err({ code: MailEncryptionErrorCode.PlainContent, reason, fileNames });
  }
  // An address that is in both `to` and `cc` counts once towards the limit.
  const emails = [
    ...new Set([...mail.to, ...mail.cc, ...mail.bcc].map(({ email }) => emailKey(email))),
  ];
  // The limit itself is allowed: with a limit of 3, 3 addresses pass and 4 fail.
  if (emails.length > encryptRecipientLimit) {
    const reason = `an encrypted mail can have ${encryptRecipientLimit} recipients, not ${emails.length}`;
    return err({ code: MailEncryptionErrorCode.TooManyRecipients, reason });
  }
  const infos = await batchGetEmailInfo(apiGatewayHttpClient, emails);
  if (infos.isErr()) return infos;
  // Keyed like `emails`, or the search for unknown addresses would miss matches. Entries without a
  // user id are left out and so count as unknown.
  const userIds = new Map(
    infos.value.flatMap(({ email, uid }) => (uid ? [[emailKey(email), uid] as const] : [])),
  );
  // A single unknown address stops the mail for everyone, and the error lists all of them.
  const unknown = emails.filter((email) => !userIds.has(email));
  if (unknown.length > 0) {
    const reason = 'mail groups and people outside the organisation have no key';
    return err<RecipientFailure>({ code: KeyFailureCode.NoKey, reason, emails: unknown });
  }
  // Turned round, because envelopes are made for user ids and their failures name these. If two
  // addresses belong to one user, the later one is kept.
  return ok(new Map(userIds.entries().map(([email, uid]) => [uid, email])));
}

function nameRecipients(
  failure: BasicError & { userIds?: string[] },
  recipients: ReadonlyMap<string, string>,
): RecipientFailure {
  // Ids that aren't among the recipients, such as the author's, are skipped, so the list can be
  // empty.
  const emails = (failure.userIds ?? []).flatMap((userId) => recipients.get(userId) ?? []);
  return { ...failure, emails };
}
