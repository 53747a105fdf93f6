/*
 * Types the raw replies to mail-reading requests under the same names as the routes' converted
 * results. Each top-level payload is optional, so a route must allow for its absence.
 */
import type { IMailData, IUserProfile, MailPerson } from '../records/mailRecords.ts';

type EncodedMail = Omit<IMailData, 'summary'> & { encSummary: string };

export interface RecipientStatus {
  status: number;
  recipient: IUserProfile & { type?: string };
  clientExtraInfo?: { encDisplayTime?: string };
}

/** What the service sends for single mails and conversations, before their routes convert it. */
export type MailReadingBodies = {
  MailLoadMail: { data?: EncodedMail };
  MailGetMailDownloadUrl: { data?: { mailId: string; owner: string } };
  MailLoadConfidentialMail: { data?: EncodedMail; errorMessage?: string };
  MailLoadSession: { session?: { mailList: EncodedMail[]; read: boolean; encSummary?: string } };
  MailGetMailIdByStableMimeId: { message?: { mailId: string } };
  MailGetReplyAllReceipients: {
    message?: Record<'toRecipients' | 'ccRecipients' | 'bccRecipients', MailPerson[]>;
  };
  MailGetEnvMailSendStatus: {
    /**
     * Paging is told by `eof` and `nextMailId` here, but by `hasMore` and `nextCursor` in the
     * route's result.
     */
    dataMap?: Record<
      string,
      { eof: boolean; nextMailId?: string; sendStatusList: RecipientStatus[] }
    >;
  };
};
