export type { MailAuditError, MailAuditOperationType } from './auditOperations.ts';
export * from './MailAuditListReactiveModel.ts';
export * from './mailAuditInfo.ts';
