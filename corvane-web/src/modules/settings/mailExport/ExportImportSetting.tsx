/*
 * Shows the mail export settings page, provided that the feature set offers a mail export bridge.
 * MailExportPage wraps that bridge in an adapter, ExportImportSetting waits for the account list,
 * and ExportImportSettingContent draws the toolbar, the tasks and the dialog. The state from
 * useMailExport is created once, in the middle component, and shared by the button, the list and
 * the dialog.
 */
import { useObservable } from 'corvane-component';
import { useMemo, useState } from 'react';
import { AccountListStatus, CorVaneButton } from '#web/components/index.ts';
import { type SignedInAccount, useAccounts, useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsDescription,
  SettingsHint,
  SettingsLoadError,
  SettingsPage,
  SettingsToolbar,
} from '../frame/index.ts';
import { CreateExportDialog } from './CreateExportDialog.tsx';
import { createMailExportAdapter, type MailExportApi } from './createMailExportAdapter.ts';
import { MailExportTaskList } from './MailExportTaskList.tsx';
import { type MailExportState, useMailExport } from './useMailExport.ts';

export function MailExportPage() {
  const mailExport = useFeatureSet().localData?.mailExport;
  const { accountId } = useCoreSDK();
  // Memoised so that useMailExport gets the same api object until the bridge itself changes.
  // Without a bridge the result is undefined, and the page renders nothing.
  const api = useMemo(() => mailExport && createMailExportAdapter({ mailExport }), [mailExport]);
  return api && <ExportImportSetting api={api} accountEmail={accountId} />;
}

function ExportImportSetting({ api, accountEmail }: { api: MailExportApi; accountEmail: string }) {
  const accounts = useObservable(useAccounts().accountList);
  // Called before the account check below, since a hook must not sit behind an early return. It
  // therefore runs while the accounts are still loading or have failed to load.
  const state = useMailExport(api, accountEmail);
  if (!accounts?.isOk()) return <AccountListStatus result={accounts} />;
  return <ExportImportSettingContent api={api} accounts={accounts.value} state={state} />;
}

function ExportImportSettingContent({
  api,
  accounts,
  state,
}: {
  api: MailExportApi;
  accounts: readonly SignedInAccount[];
  state: MailExportState;
}) {
  const { t } = useTranslation();
  // Goes back to false on cancel, or once startExport resolves to a truthy value. After a falsy
  // result the dialog stays mounted, so the user's entries are kept for another try.
  const [isCreating, setIsCreating] = useState(false);
  // The dialog is mounted only while isCreating is set, so each opening starts from fresh
  // defaults. The directory is taken from the first task in the list, which spares the user from
  // browsing again for a second export.
  const content = (
    <>
      <SettingsDescription>{t('setting.exportImport.export.description')}</SettingsDescription>
      <SettingsToolbar>
        <CorVaneButton
          type="primary"
          disabled={state.isRunning}
          onClick={() => setIsCreating(true)}
        >
          {t('setting.exportImport.export.create')}
        </CorVaneButton>
        {state.isRunning && <SettingsHint>{t('setting.exportImport.export.running')}</SettingsHint>}
      </SettingsToolbar>
      {state.error ? (
        <SettingsLoadError error={state.error} reload={state.reload} />
      ) : (
        <MailExportTaskList state={state} />
      )}
      {isCreating && (
        <CreateExportDialog
          output={api.output}
          accounts={accounts}
          initialEmail={state.accountEmail}
          initialDirectory={state.tasks[0]?.destination.directory ?? ''}
          onSubmit={async (values, email) =>
            setIsCreating(!(await state.startExport(values, email)))
          }
          onCancel={() => setIsCreating(false)}
        />
      )}
    </>
  );
  return <SettingsPage title={t('setting.menu.localData.mailExport')} content={content} />;
}
