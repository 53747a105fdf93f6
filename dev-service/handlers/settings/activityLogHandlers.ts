/*
 * Presents one activity log in two forms: plain lists for a single kind of activity, and paged
 * reports over a time span and several kinds. The four list routes differ just in the activity
 * given to `listHandler`. `listRows` flattens an entry into display texts, while `toReportRecord`
 * keeps its fields and nests the mail data under `properties`.
 */
import type { UserActivity } from 'corvane-request-routes';
import { type Person, personToProfile } from 'corvane-spec';
import { z } from 'zod';
import type { Mailbox } from '../../mailbox/openMailbox.ts';
import { type Activity, activityLog, regionOf } from '../../settings/activityLog.ts';
import { type Handlers, handler, number } from '../Handler.ts';

/**
 * The backslashes are part of the text: Ann comes out as \"Ann\" followed by the address in angle
 * brackets. Without a name the bare address is used.
 */
const toHeaderText = ({ name, email }: Person) => (name ? `\\"${name}\\" <${email}>` : email);

/**
 * Entries without a mail, such as logins, get an empty subject and undefined `from` and `to`. The
 * Swedish locale gives times like "2024-05-01 13:45:00", in the server's time zone.
 */
function listRows(mailbox: Mailbox, wanted: UserActivity) {
  return activityLog
    .read(mailbox)
    .filter(({ activity }) => activity === wanted)
    .map(({ time, isSuccess, ip, summary = '', folderName = '', errorMessage, mail }) => ({
      ip,
      action: summary,
      folder: folderName,
      status: isSuccess ? 'success' : 'fail',
      deliveryStatus: isSuccess ? 'delivered' : 'rejected',
      subject: mail?.subject ?? '',
      from: mail && personToProfile(mail.from),
      to: mail?.to.map(personToProfile),
      clientExtraInfo: {
        city: regionOf(ip),
        deliveryStatus: errorMessage ?? 'Delivered',
        displayTime: new Date(time).toLocaleString('sv-SE'),
      },
    }));
}

/**
 * `time`, `mail` and `folderName` are taken out of the rest, so they appear just in their
 * converted form. The separator between recipients is literal backslash text, not a real line
 * break.
 */
function toReportRecord({ time, mail, folderName, ...entry }: Activity) {
  return {
    ...entry,
    timestamp: new Date(time).toISOString(),
    properties: mail && {
      folderName,
      subject: mail.subject,
      from: toHeaderText(mail.from),
      to: mail.to.map(toHeaderText).join('\\,\\r\\n '),
    },
  };
}

const listHandler = (activity: UserActivity) =>
  handler({}, (_, { mailbox }) => ({ dataList: listRows(mailbox, activity) }));
/**
 * Turns the ISO text into milliseconds, which compare directly with an entry's `time`.
 */
const instant = z.iso.datetime().transform(Date.parse);

export const activityLogHandlers: Handlers = {
  AccountGetHistoryLoginList: listHandler('USER_LOGIN'),
  AccountGetMailInList: listHandler('MAIL_RECEIVED'),
  AccountGetMailOutList: listHandler('MAIL_SENT'),
  AccountGetMailDeleteList: listHandler('MAIL_DELETED'),

  AccountGetUserReports: handler(
    {
      startTime: instant,
      endTime: instant,
      offset: number.int().min(0),
      length: number.int().min(1).max(100),
      activities: z.array(z.string()).min(1),
    },
    ({ startTime, endTime, offset, length, activities }, { mailbox }) => {
      // Both ends of the span are included.
      const found = activityLog
        .read(mailbox)
        .filter(
          ({ activity, time }) =>
            activities.includes(activity) && time >= startTime && time <= endTime,
        );
      // `hasMore` compares the end of the page with all matches: offset 20 and length 10 give
      // false for 30 matches and true for 31. An offset past the end yields no records and false.
      return {
        records: found.slice(offset, offset + length).map(toReportRecord),
        hasMore: offset + length < found.length,
      };
    },
  ),

  GetLocationByIp: handler({ ipAddress: z.union([z.ipv4(), z.ipv6()]) }, ({ ipAddress }) => ({
    region: regionOf(ipAddress),
  })),
};
