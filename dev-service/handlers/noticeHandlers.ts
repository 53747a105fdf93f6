import { QueryMimeItemsStorageTypes } from 'corvane-interface';
import { z } from 'zod';
import { issueTicket } from '../interfaces/servicePages.ts';
import { changeUserNotices, readUserNotices } from '../mailbox/userNotices.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { type Call, type Handlers, handler, jsonText } from './Handler.ts';

const calendarStore = {
  storageOwner: z.string(),
  storageType: z.literal(QueryMimeItemsStorageTypes.Calendar),
};
const opTarget = jsonText(z.object({ items: z.array(z.string()).min(1) }));

function readReminders({ mailbox }: Call, storageOwner: string) {
  if (storageOwner.toLowerCase() !== mailbox.account.email) {
    throw new ServiceRefusal('calendar.accessDenied', 'These reminders belong to someone else.');
  }
  return readUserNotices(mailbox).reminders ?? [];
}

function listQuarantines({ mailbox }: Call) {
  const managed = readUserNotices(mailbox).managedQuarantines ?? [];
  return [
    { email: mailbox.account.email, authorized: false },
    ...managed.map((email) => ({ email, authorized: true })),
  ];
}

function getTicket({ accounts, mailbox }: Call): string {
  const account = accounts.find(mailbox.account.email);
  if (!account) throw new ServiceRefusal('account.notFound', 'This account no longer exists.');
  return issueTicket(account);
}

/** Banners, reminders, quarantine, and tickets for the service's own pages. */
export const noticeHandlers: Handlers = {
  GetBannerNoticeList: handler({ sceneType: z.literal('USER_HOMEPAGE') }, (_, { mailbox }) => ({
    notices: (readUserNotices(mailbox).banners ?? []).map(({ message, placeholders }) => ({
      msg: { msg: message, msgParams: placeholders ? { msgPlaceHolder: placeholders } : undefined },
    })),
  })),

  GetBanStatus: handler({}, (_, { mailbox }) => ({
    isBanned: readUserNotices(mailbox).isBanned ?? false,
  })),

  GetWebMailNewFeatureInfo: handler({}, (_, { mailbox, origin }) => {
    const { newFeature } = readUserNotices(mailbox);
    return { newFeature: newFeature ? { ...newFeature, url: `${origin}/newFeatures` } : null };
  }),

  CalendarGetNotifyList: handler(calendarStore, ({ storageOwner }, call) => ({
    dataList: readReminders(call, storageOwner),
  })),

  CalendarNotifyClearList: handler(
    { ...calendarStore, op: z.literal('clear_notify'), opTarget },
    ({ storageOwner, opTarget: { items } }, call) => {
      const reminders = readReminders(call, storageOwner).filter(({ id }) => !items.includes(id));
      changeUserNotices(call.mailbox, { reminders });
      return {};
    },
  ),

  CalendarNotifySuspendList: handler(
    {
      ...calendarStore,
      op: z.literal('suspend_notify'),
      opTarget,
      opContext: jsonText(z.object({ suspendTime: z.number().positive() })),
    },
    ({ storageOwner, opTarget: { items }, opContext: { suspendTime } }, call) => {
      const current = readReminders(call, storageOwner);
      if (!items.every((item) => current.some(({ id }) => id === item))) {
        throw new ServiceRefusal('calendar.reminderNotFound', 'This reminder no longer exists.');
      }
      const notifyTime = Date.now() + suspendTime * 1000;
      changeUserNotices(call.mailbox, {
        reminders: current.map((each) =>
          items.includes(each.id) ? { ...each, notifyTime } : each,
        ),
      });
      return {};
    },
  ),

  GetQuarantineAccounts: handler({}, (_, call) => ({ accounts: listQuarantines(call) })),

  GetQuarantineBatchMailNumber: handler({ email: z.string() }, ({ email }, call) => {
    const mailbox = call.mailboxOf(email);
    if (!mailbox || !listQuarantines(call).some((each) => each.email === email)) {
      throw new ServiceRefusal('quarantine.accessDenied', `You do not manage ${email}.`);
    }
    return { total: readUserNotices(mailbox).quarantinedMails ?? 0 };
  }),

  GetSsoTicket: handler({ appId: z.literal('quarantine_web') }, (_, call) => ({
    ssoTicket: getTicket(call),
  })),

  GetVipCustomerServiceId: handler({}, (_, call) => ({ token: getTicket(call) })),
};
