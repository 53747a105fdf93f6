import type { ShownProfile } from '../records/mailRecords.ts';

type Empty = Record<string, never>;

/** `status` is "success" or "fail". */
type Row<Extra = unknown> = { status: string; clientExtraInfo: { displayTime: string } & Extra };

/** The account's own activity: four whole lists, or the newer paged reports. */
export interface ActivityLogRequests {
  AccountGetHistoryLoginList(parameters: Empty): {
    dataList?: (Row<{ city?: string }> & { action: string; ip: string })[];
  };
  AccountGetMailInList(parameters: Empty): {
    dataList?: (Row & { folder: string; from?: ShownProfile; subject: string })[];
  };
  AccountGetMailOutList(parameters: Empty): {
    dataList?: (Row<{ deliveryStatus?: string }> & {
      deliveryStatus: string;
      to?: ShownProfile[];
      subject: string;
    })[];
  };
  AccountGetMailDeleteList(parameters: Empty): {
    dataList?: (Row & { from?: ShownProfile; subject: string })[];
  };
  AccountGetUserReports(parameters: {
    /** ISO 8601 strings. */
    startTime: string;
    endTime: string;
    offset: number;
    length: number;
    activities: readonly UserActivity[];
  }): { records?: UserReportRecord[]; hasMore: boolean };
}

export type UserActivity =
  | 'USER_LOGIN'
  | 'MAIL_RECEIVED'
  | 'MAIL_SENT'
  | 'MAIL_DELETED'
  | 'QUARANTINE_MAIL_RECEIVED'
  | 'SECURITY_CHANGED'
  | 'SETTINGS_CHANGED'
  | 'RULE_CHANGED'
  | 'DELEGATION_CHANGED';

export interface UserReportRecord {
  activity: UserActivity;
  timestamp: string;
  ip: string;
  isSuccess: boolean;
  summary?: string;
  errorMessage?: string;
  properties?: { folderName?: string; from?: string; subject?: string; to?: string };
}
