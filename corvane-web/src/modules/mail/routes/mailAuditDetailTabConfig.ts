import { readAccountPath, TabConfig, writeAccountPath } from '#web/service/tabs/index.ts';

export type MailAuditDetailTabProps = { id: string; accountId?: string };

/** One mail that waits for approval. */
export const mailAuditDetailTabConfig = new TabConfig<MailAuditDetailTabProps>(
  'mail-audit-detail',
  {
    serialize: ({ accountId, id }) => ({ pathname: writeAccountPath(accountId, id) }),
    resolveProps({ pathname }) {
      const { segments, ...account } = readAccountPath(pathname);
      return { id: segments[0] ?? 'not-found', ...account };
    },
    // Two approvers' accounts can hold the same mail, and each approves it for itself.
    generateKey: ({ accountId, id }) => (accountId ? `${accountId}/${id}` : id),
    canClose: true,
  },
);

export function openMailAuditDetailTab(props: MailAuditDetailTabProps): void {
  mailAuditDetailTabConfig.openTab({ props }).focus();
}
