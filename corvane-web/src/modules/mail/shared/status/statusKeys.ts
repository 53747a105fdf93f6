import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { CalendarEventMethod, MailSendStatus } from 'corvane-interface';

type CalendarStatusKey = 'CalendarRequest' | 'CalendarReply' | 'CalendarCancel';
type SendStatusKey = 'Sending' | 'SendPartial' | 'SendSuccess' | 'SendFail' | 'SendUnknown';

/** Which status icon a row shows. */
export type MailStatusKey =
  | CalendarStatusKey
  | SendStatusKey
  | 'Forwarded'
  | 'Replied'
  | 'TimingSend'
  | 'System'
  | 'Unread'
  | 'Read';

export interface SessionStatusFlags {
  isRead?: boolean;
  /** Shows the read state in place of any other status. */
  showReadStatus?: boolean;
  calendarMethod?: string;
  isReplied?: boolean;
  isForwarded?: boolean;
}

export interface MailStatusFlags extends SessionStatusFlags {
  folderId?: string;
  sendStatus?: number;
  isSystemMail?: boolean;
  isTimingSend?: boolean;
}

const calendarKeys = new Map<string, CalendarStatusKey>([
  [CalendarEventMethod.Request, 'CalendarRequest'],
  [CalendarEventMethod.Reply, 'CalendarReply'],
  [CalendarEventMethod.Cancel, 'CalendarCancel'],
]);

const sendKeys = new Map<number, SendStatusKey>([
  [MailSendStatus.Sending, 'Sending'],
  [MailSendStatus.SendPartial, 'SendPartial'],
  [MailSendStatus.SendSuccess, 'SendSuccess'],
  [MailSendStatus.SendFail, 'SendFail'],
  [MailSendStatus.SendUnknown, 'SendUnknown'],
]);

export const getCalendarStatusKey = (calendarMethod: string) => calendarKeys.get(calendarMethod);

export const getSendStatusKey = (sendStatus: number) => sendKeys.get(sendStatus);

export const isCalendarStatusKey = (key: MailStatusKey | undefined) =>
  key === 'CalendarRequest' || key === 'CalendarReply' || key === 'CalendarCancel';

/** The first rule that applies decides, even when it has no key for the value. */
export function getMailStatusKey(mail: MailStatusFlags): MailStatusKey | undefined {
  if (!mail.isRead) return 'Unread';
  if (mail.showReadStatus) return 'Read';
  if (mail.folderId === SystemFolderIds.sentitems && mail.sendStatus !== undefined) {
    return getSendStatusKey(mail.sendStatus);
  }
  if (mail.isSystemMail) return 'System';
  if (mail.isTimingSend && mail.folderId === SystemFolderIds.draft) return 'TimingSend';
  if (mail.calendarMethod) return getCalendarStatusKey(mail.calendarMethod);
  if (mail.isReplied) return 'Replied';
  return mail.isForwarded ? 'Forwarded' : 'Read';
}

export function getSessionStatusKey(session: SessionStatusFlags): MailStatusKey | undefined {
  const { isRead, showReadStatus, calendarMethod, isReplied, isForwarded } = session;
  return getMailStatusKey({ isRead, showReadStatus, calendarMethod, isReplied, isForwarded });
}
