import type { BaseDeps } from '../../base/baseDeps.ts';
import type { ExternalAttachment } from '../compose/attachments/mailAttachment.ts';
import type { AttachmentEntry, IMailData } from '../records.ts';
import {
  convertReceiveMailEventDataToMailCalendarData,
  type MailCalendarData,
} from './mailCalendarData.ts';

/** A mail as the reading pane and compose use it. */
export interface MailDetail extends IMailData {
  attachList: AttachmentEntry[];
  /** Files of integrated applications, whose links were taken out of the body. */
  externalAttachments: ExternalAttachment[];
  calendar?: MailCalendarData;
  /** The content of a confidential mail, which the user has opened with its password. */
  isOpenedWithPassword?: boolean;
  /** The meeting in the service's own format, for sending it on. */
  serviceCalendar?: IMailData['calendar'];
}

export function convertRPCMailDataToMailDetailData(
  {
    extractExternalAttachmentsFromMailBody,
  }: Pick<BaseDeps, 'extractExternalAttachmentsFromMailBody'>,
  data: IMailData,
): MailDetail {
  const extracted =
    data.html && data.body ? extractExternalAttachmentsFromMailBody(data.body) : undefined;
  return {
    ...data,
    body: extracted?.mailBody ?? data.body,
    attachList: data.attachList ?? [],
    externalAttachments: extracted?.attachments ?? [],
    calendar: convertReceiveMailEventDataToMailCalendarData(data.calendar),
    serviceCalendar: data.calendar,
  };
}
