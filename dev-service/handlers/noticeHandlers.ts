/*
 * Serves banners, account notices, quarantine counts and tickets, mostly from the notices record
 * that `readUserNotices` gets from a mailbox. Absent notices turn into empty lists, `false`,
 * `null` or zero, so a mailbox without them still gets a complete answer. `listQuarantines` both
 * fills the account list and decides whose quarantine may be counted.
 */
import { z } from 'zod';
import { issueTicket } from '../interfaces/servicePages.ts';
import { readUserNotices } from '../mailbox/userNotices.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { type Call, type Handlers, handler } from './Handler.ts';

/**
 * The user's own address comes first with `authorized` false; the addresses managed for others
 * follow with true.
 */
function listQuarantines({ mailbox }: Call) {
  const managed = readUserNotices(mailbox).managedQuarantines ?? [];
  return [
    { email: mailbox.account.email, authorized: false },
    ...managed.map((email) => ({ email, authorized: true })),
  ];
}

function getTicket({ accounts, mailbox }: Call): string {
  const account = accounts.find(mailbox.account.email);
  // An open mailbox does not prove that its account is still listed, so the account is looked up
  // before a ticket is issued.
  if (!account) throw new ServiceRefusal('account.notFound', 'This account no longer exists.');
  return issueTicket(account);
}

/** Banners, quarantine, and tickets for the service's own pages. */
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

  GetQuarantineAccounts: handler({}, (_, call) => ({ accounts: listQuarantines(call) })),

  GetQuarantineBatchMailNumber: handler({ email: z.string() }, ({ email }, call) => {
    const mailbox = call.mailboxOf(email);
    // An address without a mailbox and one the user does not manage get the same refusal. The
    // user's own address passes, because the list contains it.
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
