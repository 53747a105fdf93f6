import type { MailAuditItem, MailAuditStatus } from 'corvane-request-routes';

/** A mail that the service holds, or held, for approval. */
export interface MailAuditInfo {
  mailId: string;
  subject: string;
  senderDisplayName: string;
  recipientDisplayNames: string[];
  sendDisplayTime?: string;
  sendFullDisplayTime?: string;
  auditType: string;
  auditor?: string;
  /** The service approved the mail by itself. */
  isAuditorSystem?: boolean;
  auditDisplayTime?: string;
  auditResult?: 'approved' | 'rejected';
}

const auditResults = { agreed: 'approved', rejected: 'rejected', doing: undefined } as const;

export function convertResponseMailAuditDataItemToMailAuditInfo({
  status,
  item,
}: {
  status: MailAuditStatus;
  item: MailAuditItem;
}): MailAuditInfo {
  const auditor = item.reviewer || undefined;
  return {
    mailId: item.mailId,
    subject: item.subject,
    senderDisplayName: item.from?.displayName ?? '',
    recipientDisplayNames: item.to?.map(({ displayName }) => displayName) ?? [],
    sendDisplayTime: item.clientExtraInfo?.encDisplayTime,
    sendFullDisplayTime: item.clientExtraInfo?.encFullDisplayTime,
    auditType: item.approveType,
    auditor,
    isAuditorSystem: auditor === undefined ? undefined : auditor === 'AutoApproval',
    // Pending items carry a time as well, but not that of a review.
    auditDisplayTime: status === 'resolved' ? item.approveTime : undefined,
    auditResult: auditResults[item.result],
  };
}
