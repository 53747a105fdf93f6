import type { IMailData, IUserProfile } from '../records/mailRecords.ts';

/** Reviewing mail that the service holds for approval. */
export interface MailAuditRequests {
  MailQueryAuditMailList(parameters: {
    /** The auditor's email address. */
    storageOwner: string;
    storageType: string;
    /** `{ status: MailAuditStatus }` as JSON. */
    query: string;
    offset: number;
    length: number;
  }): { dataList?: MailAuditItem[]; total: number };
  MailQueryAuditMailDetail(parameters: {
    /** The postmaster of the user's domain. */
    storageOwner: string;
    storageType: string;
    itemId: string;
    full: 1;
  }): { data: IMailData };
  MailOperateMailAuditItems(parameters: {
    storageOwner: string;
    storageType: string;
    /** `{ items: string[] }` as JSON. */
    opTarget: string;
    /** `{ action: 'approve' | 'reject' }` as JSON. */
    opContext?: string;
    op: string;
  }): { failTargetMap?: Readonly<Record<string, unknown>>; successTarget?: { items: string[] } };
}

export type MailAuditStatus = 'pending' | 'resolved';

export interface MailAuditItem {
  mailId: string;
  subject: string;
  from?: IUserProfile;
  to?: IUserProfile[];
  clientExtraInfo?: { encDisplayTime?: string; encFullDisplayTime?: string };
  /** The kind of audit that held the mail, as display text. */
  approveType: string;
  /** Empty while the mail is pending. */
  reviewer: string;
  approveTime: string;
  result: 'agreed' | 'rejected' | 'doing';
}
