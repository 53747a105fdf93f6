/*
 * Defines the closable tab for mail approval and opens it in front, with the account carried in
 * the path.
 */
import { readAccountPath, TabConfig, writeAccountPath } from '#web/service/tabs/index.ts';

export type MailAuditTabProps = { accountId?: string };

export const mailAuditTabConfig = new TabConfig<MailAuditTabProps>('mail-audit', {
  serialize: ({ accountId }) => writeAccountPath(accountId),
  resolveProps: ({ pathname }) => ({ accountId: readAccountPath(pathname).accountId }),
  // One tab per account; without an account id the key is "mailAudit-main".
  generateKey: ({ accountId }) => `mailAudit-${accountId ?? 'main'}`,
  canClose: true,
});

export function openMailAuditTab(props: MailAuditTabProps = {}): void {
  mailAuditTabConfig.openTab({ props }).focus();
}
