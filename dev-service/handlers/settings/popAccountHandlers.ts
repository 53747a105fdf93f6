/*
 * Keeps the list of external mailboxes that a user has added to their own mailbox, with one local
 * folder for each newly added account. No remote server is contacted: one known password value
 * stands for a refused login, and collected mail is generated. Adding checks for a duplicate and
 * the password, creates the folder and stores the account with its folderId. Changing, switching
 * and deleting go through changeAccount, which finds the stored account by address and type, and
 * they use that folderId to reach the folder.
 */
import { PopAccountTypes, PopSendTypes } from 'corvane-interface';
import type { RpcPopAccount } from 'corvane-request-routes';
import { z } from 'zod';
import type { Mailbox } from '../../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { generateMails } from '../../sample/generateMails.ts';
import { changeOrRefuse } from '../../settings/findOrRefuse.ts';
import { popAccounts } from '../../settings/mailSettings.ts';
import { refusedPassword } from '../../settings/migrations.ts';
import { flag, type Handlers, handler, jsonText } from '../Handler.ts';
import { removeFolder } from '../navigationHandlers.ts';
import { numericFlag, writeHandler } from './writeHandler.ts';

const write = writeHandler('SETTINGS_CHANGED');

/**
 * Ports travel as strings of one to five digits, such as '995'. The field may be left out, but an
 * empty string is refused.
 */
const port = z
  .string()
  .regex(/^\d{1,5}$/)
  .optional();
/**
 * Address and type together identify an account, so one address can be stored once per type. A
 * request without a type means Normal, both when adding and when looking up.
 */
const accountKey = {
  popAccount: z.email(),
  accountType: z.enum(PopAccountTypes).default(PopAccountTypes.Normal),
};

/** The passwords are checked and then dropped: the service never really connects. */
const popAccountInfo = jsonText(
  z.object({
    ...accountKey,
    popUserName: z.string().default(''),
    popPassword: z.string().optional(),
    automatic: numericFlag,
    keepBackup: numericFlag,
    popServer: z.string().min(1),
    popServerPort: port,
    transMethod: numericFlag,
    sendType: z.enum(PopSendTypes),
    smtpServer: z.string().default(''),
    smtpPort: port,
    samePWDAsPopAccount: numericFlag,
    transMethodSmtp: numericFlag,
  }),
);

const loginRefused = () =>
  new ServiceRefusal('pop.loginFailed', 'The other server refused the user name or password.');

/**
 * Matches on both parts of the key and leaves refusing an unknown account to changeOrRefuse. The
 * callback returns the replacement, or undefined when the account is to go.
 */
function changeAccount(
  mailbox: Mailbox,
  key: Pick<RpcPopAccount, 'popAccount' | 'accountType'>,
  change: (account: RpcPopAccount) => RpcPopAccount | undefined,
): void {
  const matches = (account: RpcPopAccount) =>
    account.popAccount === key.popAccount && account.accountType === key.accountType;
  popAccounts.update(mailbox, (all) => changeOrRefuse(all, matches, 'mailbox', change));
}

/** Every external mailbox holds three mails. */
function collect(mailbox: Mailbox, { folderId = '', popAccount: email }: RpcPopAccount): void {
  // Fills only an existing folder that is still empty. A missing folder gives undefined, which
  // also differs from 0, and a second collection adds nothing while the first three mails are
  // there.
  if (mailbox.folders.find(folderId)?.total !== 0) return;
  // The generated mails get the external address as their recipient, so they look as if they had
  // been sent to that account.
  for (const mail of generateMails(mailbox, 3, folderId))
    mailbox.mails.add({ ...mail, to: [{ name: '', email }] });
}

export const popAccountHandlers: Handlers = {
  SettingGeneralGetPopAccounts: handler({ queryPop: flag }, (_, { mailbox }) => ({
    popAccounts: popAccounts.read(mailbox),
  })),

  SettingGeneralGetPopPreset: handler({}, () => ({
    presets: {
      'postbox.example': {
        pop: 'pop.postbox.example:110',
        pops: 'pop.postbox.example:995',
        smtps: 'out.postbox.example:465',
        hasGuide: true,
      },
      'portline.example': { pops: 'mail.portline.example:995', smtps: 'mail.portline.example:465' },
    },
  })),

  SettingGeneralAddPopAccount: write(
    'Add another mailbox',
    { popAccountInfo },
    ({ popAccountInfo: { popPassword, ...settings } }, { mailbox }) => {
      const known = popAccounts.read(mailbox);
      if (
        known.some(
          ({ popAccount, accountType }) =>
            popAccount === settings.popAccount && accountType === settings.accountType,
        )
      ) {
        throw new ServiceRefusal('pop.exists', 'This mailbox has been added already.');
      }
      // A missing password is refused here as well. The check comes before the folder is created,
      // so a refused login leaves no empty folder behind.
      if (!popPassword || popPassword === refusedPassword) throw loginRefused();
      const { id: folderId } = mailbox.folders.create(settings.popAccount, '', 1);
      const account = { ...settings, folderId };
      popAccounts.write(mailbox, [...known, account]);
      if (account.automatic === '1') collect(mailbox, account);
    },
  ),

  SettingGeneralUpdatePopAccount: write(
    'Change another mailbox',
    { popAccountInfo },
    ({ popAccountInfo: { popPassword, ...settings } }, { mailbox }) => {
      // Unlike adding, a change may omit the password; only the known refused value fails.
      if (popPassword === refusedPassword) throw loginRefused();
      // The form replaces the stored settings as a whole, so folderId has to be carried over or
      // the account would lose its folder. The form also supplies the lookup key, so address and
      // type can't be changed this way.
      changeAccount(mailbox, settings, ({ folderId }) => ({ ...settings, folderId }));
    },
  ),

  SettingGeneralUpdatePopRetrieval: write(
    'Switch the collection from another mailbox',
    { ...accountKey, automatic: numericFlag, receive: flag },
    ({ automatic, receive, ...key }, { mailbox }) =>
      changeAccount(mailbox, key, (account) => {
        // A request with receive set collects once even while automatic is '0'.
        if (receive || automatic === '1') collect(mailbox, account);
        return { ...account, automatic };
      }),
  ),

  SettingGeneralDeletePopAccount: write('Remove another mailbox', accountKey, (key, { mailbox }) =>
    changeAccount(mailbox, key, ({ folderId = '' }) => {
      removeFolder(mailbox, folderId);
      return undefined;
    }),
  ),
};
