import { randomUUID } from 'node:crypto';
import { ClientPasswordOnOffSettings } from 'corvane-interface';
import { z } from 'zod';
import { createMigration, migrationQrCode, migrations } from '../settings/migrations.ts';
import { challenges, passCheck, security, wechatAccounts } from '../settings/security.ts';
import { account, mailboxOf, operation } from './operation.ts';

/** What happens outside the client: on a phone, at another provider, or in the admin console. */
export const settingsOperations = {
  /** The waiting text-message code, and the code that the verification image last showed. */
  readSecurityCodes: operation(account, (service, { email }) => {
    const { texted, image } = challenges.read(mailboxOf(service, email));
    return { textCode: texted?.code, mobile: texted?.mobile, imageCode: image?.code };
  }),

  /** Acts as if the user had just passed an identity check. */
  passIdentityCheck: operation(account, (service, { email }) =>
    passCheck(mailboxOf(service, email)),
  ),

  /** Sets what an administrator decides about an account's security. */
  setSecurityPolicy: operation(
    account.extend({
      mfaEnabled: z.boolean().optional(),
      allowDisableMfa: z.boolean().optional(),
      clientPasswordStatus: z.enum(ClientPasswordOnOffSettings).optional(),
    }),
    (service, { email, ...policy }) => security.patch(mailboxOf(service, email), policy),
  ),

  /** Forwarded mail, automatic replies and notices that went to addresses without a mailbox here. */
  readOutsideMails: operation(z.object({}), ({ postOffice }) => [...postOffice.outsideMails]),

  /** Scans the QR code that links a WeChat account. */
  bindWechat: operation(
    account.extend({ nickname: z.string() }),
    (service, { email, nickname }) => {
      wechatAccounts.update(mailboxOf(service, email), (all) => [
        ...all,
        { wechatOpenId: randomUUID(), nickname },
      ]);
      service.notices.announce(email, {
        kind: 'event',
        name: 'WechatOfficialAccountBindStateChange',
      });
    },
  ),

  /** Scans the QR code that signs in to the source of a migration. */
  scanMigrationQrCode: operation(account, (service, { email }) =>
    migrationQrCode.update(
      mailboxOf(service, email),
      (code) => code && { ...code, isScanned: true },
    ),
  ),

  /** Creates a second-generation migration task, and returns its id. */
  addMigrationTask: operation(
    account.extend({ sourceAccount: z.string(), statusCode: z.string().optional() }),
    (service, { email, sourceAccount, statusCode }) => {
      const task = createMigration(sourceAccount, statusCode);
      migrations.update(mailboxOf(service, email), (all) => [...all, task]);
      service.notices.announce(email, { kind: 'event', name: 'MigrationTaskListChanged' });
      return task.id;
    },
  ),
};
