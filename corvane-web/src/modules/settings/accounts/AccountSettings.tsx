import { CorVaneButton } from 'corvane-component';
import { useState } from 'react';
import { useAccountManagement } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { buildSettingsAccountRows, type SettingsAccountRow } from '#web/modules/accounts/index.ts';
import {
  actionsColumn,
  SettingsDescription,
  SettingsHint,
  SettingsPage,
  SettingsStatusText,
  SettingsTable,
  SettingsTag,
  SettingsToolbar,
} from '../frame/index.ts';

/** Runs one action at a time. */
function useActionRunner() {
  const [activeRunId, setActiveRunId] = useState<string>();
  async function run(runId: string, action: () => unknown) {
    setActiveRunId(runId);
    try {
      await action();
    } finally {
      setActiveRunId(undefined);
    }
  }
  return (runId: string, action: () => unknown) => ({
    loading: activeRunId === runId,
    disabled: activeRunId !== undefined,
    onClick: () => run(runId, action),
  });
}

export function AccountSettings({
  rows,
  onAddAccount,
}: {
  rows: readonly SettingsAccountRow[];
  onAddAccount?: () => unknown;
}) {
  const { t } = useTranslation();
  const getRunProps = useActionRunner();

  const renderAccount = ({ email, description, isPrimary }: SettingsAccountRow) => (
    <>
      {email}
      {isPrimary && <SettingsTag>{t('mail.account.primary')}</SettingsTag>}
      {description && <SettingsHint>{description}</SettingsHint>}
    </>
  );
  const renderStatus = ({ status, settingsAccountId }: SettingsAccountRow) => (
    <SettingsStatusText $type={settingsAccountId ? 'normal' : 'warning'}>
      {status}
    </SettingsStatusText>
  );
  const renderActions = (row: SettingsAccountRow) =>
    row.actions.map(({ id, label, danger, onClick }) => (
      <CorVaneButton
        key={id}
        type="link"
        aria-label={label}
        danger={danger}
        {...getRunProps(`${row.id}:${id}`, onClick)}
      >
        {label}
      </CorVaneButton>
    ));

  const content = (
    <>
      <SettingsDescription>{t('setting.accounts.description')}</SettingsDescription>
      {onAddAccount && (
        <SettingsToolbar>
          <CorVaneButton type="primary" {...getRunProps('add', onAddAccount)}>
            {t('mail.account.add')}
          </CorVaneButton>
        </SettingsToolbar>
      )}
      <SettingsTable
        rowKey={({ id }) => id}
        dataSource={rows}
        columns={[
          { key: 'account', title: t('setting.accounts.account'), render: renderAccount },
          { key: 'status', title: t('setting.table.status'), width: 150, render: renderStatus },
          actionsColumn(t, 220, renderActions),
        ]}
      />
    </>
  );
  return <SettingsPage title={t('mail.account.title')} content={content} />;
}

export function AccountsPage() {
  const { t } = useTranslation();
  const management = useAccountManagement();
  return (
    <AccountSettings
      rows={buildSettingsAccountRows({ ...management, t })}
      onAddAccount={management.isMultiAccount ? management.accountActions.onAddAccount : undefined}
    />
  );
}
