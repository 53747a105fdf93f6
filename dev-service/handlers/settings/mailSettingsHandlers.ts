/*
 * Reads and changes how a mailbox treats its mail: spam filter, automatic reply, forwarding,
 * published calendar and access by POP and IMAP. Most settings sit in stores of their own, but
 * client access is kept with the account's settings. Forwarding is the involved part, because a
 * target's switch and the consent of its address are tracked separately, and adding an address
 * needs an identity check.
 */
import { randomUUID } from 'node:crypto';
import {
  AntiSpamLevel,
  AutoForwardAction,
  AutoForwardStatus,
  SecurityOperationTypes,
  SpamAction,
} from 'corvane-interface';
import { z } from 'zod';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { findOrRefuse } from '../../settings/findOrRefuse.ts';
import { hasConsented, requestConsent } from '../../settings/forwardConsent.ts';
import {
  antiSpam,
  autoForward,
  autoRepliedSenders,
  autoReply,
  internetCalendarId,
} from '../../settings/mailSettings.ts';
import { requireCheck } from '../../settings/security.ts';
import { flag, type Handlers, handler, jsonText } from '../Handler.ts';
import { numericFlag, writeHandler } from './writeHandler.ts';

const write = writeHandler('SETTINGS_CHANGED');

/**
 * Switching off needs nothing but the flag, and other keys are dropped, so patching it in leaves
 * the saved text and times untouched. Switching on needs a full reply whose beginning lies before
 * its end; equal times are refused.
 */
const autoReplyChange = z.union([
  z.object({ enabled: z.literal(false) }),
  z
    .object({
      enabled: z.literal(true),
      autoReplyContent: z.string().min(1).max(2000),
      autoReplyBegin: z.number(),
      autoReplyEnd: z.number(),
      onlyReplyToContacts: z.boolean().default(false),
    })
    .refine(({ autoReplyBegin, autoReplyEnd }) => autoReplyBegin < autoReplyEnd),
]);

/**
 * At most 20 addresses are accepted. An empty list is valid and clears the forwarding.
 */
const forwardList = z.object({
  autoForwards: z
    .array(z.object({ email: z.email(), action: z.enum(AutoForwardAction), enabled: numericFlag }))
    .max(20),
});

/**
 * Fills in defaults when the account's settings are read, so POP and IMAP count as enabled until a
 * value has been saved.
 */
const clientAccess = z.object({
  popSetting: z.string().default('{"0":""}'),
  onOffConfigMap: z.record(z.string(), z.string()).default({}),
  popImapEnabled: numericFlag.default('1'),
});

export const mailSettingsHandlers: Handlers = {
  SettingsAntiSpamGetAntiSpamSettings: handler({}, (_, { mailbox }) => ({
    data: antiSpam.read(mailbox),
  })),

  SettingsAntiSpamSetAntiSpamSettings: write(
    'Change the spam filter',
    { antiSpamLevel: z.enum(AntiSpamLevel), actionForSpam: z.enum(SpamAction), spamReport: flag },
    (settings, { mailbox }) => antiSpam.write(mailbox, settings),
  ),

  SettingGeneralGetAutoReply: handler({}, (_, { mailbox }) => ({ data: autoReply.read(mailbox) })),

  SettingGeneralSetAutoReply: write(
    'Change the automatic reply',
    { requestJson: jsonText(autoReplyChange) },
    ({ requestJson }, { mailbox }) => {
      autoReply.patch(mailbox, requestJson);
      // Forgetting who has been answered lets the changed reply reach senders who already received
      // the earlier one.
      autoRepliedSenders.write(mailbox, []);
      return { data: autoReply.read(mailbox) };
    },
  ),

  SettingGeneralGetAutoForwardSettings: handler({}, (_, { mailbox }) => {
    const { action, targets } = autoForward.read(mailbox);
    return {
      dataList: targets.map(({ itemId, email, isOn }) => {
        // Joins two independent facts into one status name: an address that has consented and is
        // on gives ValidatedAndEnableAuto, one that has not and is off gives
        // ToBeVerifiedAndDisableAuto.
        const consent = hasConsented(mailbox, email) ? 'Validated' : 'ToBeVerified';
        return {
          itemId,
          email,
          action,
          enabled: AutoForwardStatus[`${consent}And${isOn ? 'Enable' : 'Disable'}Auto`],
        };
      }),
    };
  }),

  SettingGeneralSetAutoForwardSettings: write(
    'Change automatic forwarding',
    { requestJson: jsonText(forwardList) },
    ({ requestJson: { autoForwards } }, call) => {
      const { mailbox } = call;
      // The client sends the whole list without ids, so the saved ones are found again by address.
      // The match is exact, including upper and lower case.
      const known = new Map(
        autoForward.read(mailbox).targets.map(({ email, itemId }) => [email, itemId]),
      );
      const added = autoForwards.filter(({ email }) => !known.has(email));
      // Only new addresses call for the identity check; removing or switching existing ones does
      // not.
      if (added.length > 0) requireCheck(mailbox, SecurityOperationTypes.ModifySensitiveOption);
      // Comparing main addresses also catches an alias of this mailbox, which would otherwise send
      // its mail back to itself.
      if (
        added.some(({ email }) => call.postOffice.mainAddressOf(email) === mailbox.account.email)
      ) {
        throw new ServiceRefusal(
          'forward.toSelf',
          'Mail cannot be forwarded to this mailbox itself.',
        );
      }
      // Replaces the whole list. If A and B are saved and B and C arrive, A is dropped, B keeps
      // its id and C gets a new one. The action applies to the mailbox as a whole and is taken
      // from the first entry, or is Reserve when the list is empty.
      autoForward.write(mailbox, {
        action: autoForwards[0]?.action ?? AutoForwardAction.Reserve,
        targets: autoForwards.map(({ email, enabled }) => ({
          email,
          itemId: known.get(email) ?? randomUUID(),
          isOn: enabled === '1',
        })),
      });
      // Consent is requested only from added addresses, and after the write, so the target exists
      // by the time anyone answers.
      for (const { email } of added) requestConsent(call, mailbox, email);
    },
  ),

  SettingGeneralValidateAutoForwardAccount: handler(
    { id: z.string(), toEmail: z.email() },
    ({ id, toEmail }, call) => {
      const { targets } = autoForward.read(call.mailbox);
      // Id and address must belong to the same saved target, so this request cannot be used to
      // send consent mail to arbitrary addresses.
      findOrRefuse(
        targets,
        ({ itemId, email }) => itemId === id && email === toEmail,
        'forwarding address',
      );
      requestConsent(call, call.mailbox, toEmail);
      return {};
    },
  ),

  SettingGeneralGetInternetCalendar: handler(
    { isCreateNew: flag },
    ({ isCreateNew }, { mailbox }) => {
      // Creating replaces an id that is already stored; without the flag the handler only reads.
      if (isCreateNew) internetCalendarId.write(mailbox, randomUUID());
      return {
        email: mailbox.account.email,
        internetCalId: internetCalendarId.read(mailbox) || undefined,
      };
    },
  ),

  SettingGeneralCloseInternetCalendar: write('Stop publishing the calendar', {}, (_, { mailbox }) =>
    internetCalendarId.write(mailbox, ''),
  ),

  SettingGeneralGetConfigSetting: handler({}, (_, { accounts, mailbox }) => ({
    allSettings: clientAccess.parse(accounts.find(mailbox.account.email)?.settings),
  })),

  SettingGeneralUpdateClientAllowance: write(
    'Change POP and IMAP access',
    { popImapEnabled: numericFlag, pushmailEnabled: numericFlag },
    (allowance, { accounts, mailbox }) => accounts.changeSettings(mailbox.account.email, allowance),
  ),
};
