/*
 * Manages S/MIME certificates and the signing and encryption settings, stored separately for each
 * sender address. Importing takes two requests: the file is uploaded to a staging area, and the
 * returned tempId is then submitted with the password. The config refers to one of the stored
 * identities by activeIdentityId, and the import, removal and config handlers keep that reference
 * valid. Changes are logged through writeHandler, while reads and the upload are not.
 */
import { z } from 'zod';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { readSenders } from '../settings/senders.ts';
import { readPkcs12, smimeOf } from '../settings/smime.ts';
import { type Call, type Handlers, handler } from './Handler.ts';
import { writeHandler } from './settings/writeHandler.ts';

const write = writeHandler('SECURITY_CHANGED');

const email = z.string();
const identityKey = { email, identityId: z.string() };

/**
 * Searches only the identities of the given address, so an id stored under another address counts
 * as not found.
 */
function findIdentity(
  { mailbox }: Call,
  { email, identityId }: { email: string; identityId: string },
) {
  const identity = smimeOf(email)
    .read(mailbox)
    .identities.find(({ id }) => id === identityId);
  if (identity) return identity;
  throw new ServiceRefusal('smime.certNotFound', `${email} has no such certificate.`);
}

/**
 * Accepts the aliases, external accounts and mailboxes the user may write for, ignoring upper and
 * lower case in the address.
 */
function requireSender({ accounts, mailbox }: Call, email: string): void {
  const { alias, pop, mailBehalf } = readSenders(accounts, mailbox);
  if (
    ![...alias, ...pop, ...mailBehalf].some(
      (sender) => sender.email.toLowerCase() === email.toLowerCase(),
    )
  ) {
    throw new ServiceRefusal('mail.senderForbidden', 'You may not send mail as {0}.', email);
  }
}

export const smimeHandlers: Handlers = {
  SettingGetSMIMEConfig: handler(
    { email },
    ({ email }, { mailbox }) => smimeOf(email).read(mailbox).config,
  ),

  SettingGetSMIMEIdentities: handler({ email }, ({ email }, { mailbox }) => ({
    identities: smimeOf(email).read(mailbox).identities,
  })),

  SettingGetSMIMEIdentityDetail: handler(identityKey, (key, call) => ({
    identity: findIdentity(call, key),
  })),

  SettingUploadSMIMEIdentityToStagingArea: handler(
    { file: z.file().max(1024 * 1024) },
    async ({ file }, { mailbox }) => ({
      tempId: mailbox.files.upload(new Uint8Array(await file.arrayBuffer())),
    }),
  ),

  SettingSubmitSMIMEIdentity: write(
    'Import a certificate',
    { email, tempId: z.string(), password: z.string() },
    async ({ email, tempId, password }, call) => {
      const { mailbox } = call;
      // Refuses a foreign address before the upload is looked up or the file decrypted.
      requireSender(call, email);
      const fileId = mailbox.files.findUpload(tempId);
      if (fileId === undefined)
        throw new ServiceRefusal('smime.uploadExpired', 'Please choose the file again.');
      // Awaited before the update, because the update callback is synchronous. A failure here
      // leaves the stored identities as they were.
      const identity = await readPkcs12(mailbox.files.read(fileId), password, email);
      smimeOf(email).update(mailbox, ({ identities, config }) => {
        // Compares within the update, so the check sees the list as it is after the wait for
        // decryption.
        if (identities.some(({ id }) => id === identity.id))
          throw new ServiceRefusal('smime.exists', 'This certificate has been imported already.');
        // The stored config is spread last, so an active certificate stays active. With no
        // activeIdentityId yet, the imported one takes the role; if 'a' is active, importing 'b'
        // leaves 'a' in place.
        return {
          identities: [...identities, identity],
          config: { activeIdentityId: identity.id, ...config },
        };
      });
    },
  ),

  SettingRemoveSMIMEIdentity: write('Remove a certificate', identityKey, (key, call) => {
    const removed = findIdentity(call, key);
    // Removing the active certificate also drops the reference and switches signing and encryption
    // off, since neither can work without it. Removing another one leaves the config alone. No
    // sender check is made, so certificates of an address the user can no longer send from can
    // still be removed.
    smimeOf(key.email).update(call.mailbox, ({ identities, config }) => ({
      identities: identities.filter(({ id }) => id !== removed.id),
      config:
        config.activeIdentityId === removed.id
          ? { signatureEnabled: false, encryptEnabled: false }
          : config,
    }));
  }),

  SettingUpdateSMIMEConfig: write(
    'Change the S/MIME settings',
    {
      email,
      config: z.object({
        activeIdentityId: z.string().optional(),
        signatureEnabled: z.boolean(),
        encryptEnabled: z.boolean(),
      }),
    },
    ({ email, config }, call) => {
      requireSender(call, email);
      // Signing, encrypting or naming a certificate requires one that exists for this address. The
      // lookup is skipped only when both switches are off and no id is given.
      if (config.activeIdentityId || config.signatureEnabled || config.encryptEnabled) {
        findIdentity(call, { email, identityId: config.activeIdentityId ?? '' });
      }
      smimeOf(email).patch(call.mailbox, { config });
    },
  ),
};
