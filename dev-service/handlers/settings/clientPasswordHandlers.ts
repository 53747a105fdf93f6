/*
 * Issues app passwords for a mailbox, then lists, changes and removes them and switches the
 * feature on or off. A generated password goes out as plain text once, while only its hash waits
 * among the mailbox's challenges; adding an entry must present that same text again. The saved
 * entry has an id, a description and times, but not the password. The older and the V2 requests
 * differ in field names and in the expiry time, and meet in the same two helpers.
 */
import { randomUUID } from 'node:crypto';
import { ClientPasswordOnOffSettings, SecurityOperationTypes } from 'corvane-interface';
import type { ClientPasswordEntry } from 'corvane-request-routes';
import { z } from 'zod';
import type { Mailbox } from '../../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { changeOrRefuse } from '../../settings/findOrRefuse.ts';
import {
  challenges,
  clientPasswords,
  hashSecret,
  randomCode,
  requireCheck,
  security,
} from '../../settings/security.ts';
import { type Handlers, handler } from '../Handler.ts';
import { numericFlag, writeHandler } from './writeHandler.ts';

const write = writeHandler('SECURITY_CHANGED', { isForOwner: true });

/**
 * Trimming comes before the length check, so a description of three spaces shrinks to nothing and
 * is refused.
 */
const description = z.string().trim().min(1).max(100);
/**
 * By default Zod accepts only UTC times ending in Z here, so a time with an offset such as +02:00
 * is refused.
 */
const expireTime = z.iso.datetime();

function add(
  mailbox: Mailbox,
  password: string,
  entry: Pick<ClientPasswordEntry, 'description' | 'expireTime'>,
): void {
  requireCheck(mailbox, SecurityOperationTypes.AddClientPassword);
  // When no password is pending the stored hash is undefined, which matches no hash, so adding
  // without generating first is refused as well.
  if (challenges.read(mailbox).generatedPasswordHash !== hashSecret(mailbox, password)) {
    throw new ServiceRefusal('clientPassword.unknown', 'Please generate a new password.');
  }
  // Clearing the hash makes each generated password good for one entry; sending the same text
  // again is refused until a new one is generated.
  challenges.patch(mailbox, { generatedPasswordHash: undefined });
  clientPasswords.update(mailbox, (all) => [
    ...all,
    { ...entry, id: randomUUID(), createTime: new Date().toISOString() },
  ]);
}

/**
 * Serves both edits and removals. Given changes are laid over the entry; without changes the
 * callback returns undefined, and the two removal handlers rely on that to drop the entry.
 */
function change(mailbox: Mailbox, itemId: string, changes?: Partial<ClientPasswordEntry>): void {
  clientPasswords.update(mailbox, (all) =>
    changeOrRefuse(
      all,
      ({ id }) => id === itemId,
      'password',
      (entry) => changes && { ...entry, ...changes },
    ),
  );
}

export const clientPasswordHandlers: Handlers = {
  SettingsGenerateClientPassword: handler({}, (_, { mailbox }) => {
    const dynamicPasswd = randomCode('abcdefghijkmnpqrstuvwxyz23456789', 16);
    // One hash is kept per mailbox, so generating again invalidates a password that was shown but
    // not yet added.
    challenges.patch(mailbox, { generatedPasswordHash: hashSecret(mailbox, dynamicPasswd) });
    return { dynamicPasswd };
  }),

  SettingsGetClientPasswordList: handler({}, (_, { mailbox }) => ({
    dataList: clientPasswords
      .read(mailbox)
      .map(({ id, description, createTime }) => ({ dpId: id, description, createTime })),
  })),

  SettingsV2GetClientPasswordList: handler({}, (_, { mailbox }) => ({
    items: clientPasswords.read(mailbox),
  })),

  SettingsAddClientPassword: write(
    'Add an app password',
    { description, dynamicPasswd: z.string() },
    ({ dynamicPasswd, ...entry }, { mailbox }) => add(mailbox, dynamicPasswd, entry),
  ),

  SettingsV2AddClientPassword: write(
    'Add an app password',
    { description, expireTime, password: z.string() },
    ({ password, ...entry }, { mailbox }) => add(mailbox, password, entry),
  ),

  SettingsV2UpdateClientPassword: write(
    'Change an app password',
    { itemId: z.string(), description, expireTime },
    ({ itemId, ...changes }, { mailbox }) => change(mailbox, itemId, changes),
  ),

  SettingsRemoveClientPassword: write(
    'Delete an app password',
    { dpId: z.string() },
    ({ dpId }, { mailbox }) => change(mailbox, dpId),
  ),

  SettingsV2RemoveClientPassword: write(
    'Delete an app password',
    { itemId: z.string() },
    ({ itemId }, { mailbox }) => change(mailbox, itemId),
  ),

  SettingsUpdateClientPasswordEnabledStatus: write(
    'Switch app passwords',
    { clientPasswdOnOffSettings: numericFlag },
    ({ clientPasswdOnOffSettings: clientPasswordStatus }, { mailbox }) => {
      // An enforced setting blocks the switch in both directions, and before any identity check is
      // asked for.
      if (
        security.read(mailbox).clientPasswordStatus === ClientPasswordOnOffSettings.ForceEnabled
      ) {
        throw new ServiceRefusal(
          'clientPassword.enforced',
          'Your organisation requires app passwords.',
        );
      }
      // Only switching off needs the identity check; switching on goes straight to the patch.
      if (clientPasswordStatus === '0')
        requireCheck(mailbox, SecurityOperationTypes.CloseClientPassword);
      security.patch(mailbox, { clientPasswordStatus });
    },
  ),
};
