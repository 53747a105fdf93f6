/*
 * Shows the account's migration tasks and lets the user start them, log in again or look at their
 * folders. The status code steers this: WAIT_FOR_PASSWORD adds a login form below the table,
 * AUTH_FAILED allows the login dialog, and INPROGRESS keeps the list refreshing. Both login paths
 * send their data through the same start function. The tasks come in as props and are reloaded
 * through the SDK; the state held here is just which dialog is open.
 */
import { CorVaneButton } from 'corvane-component';
import type { SettingsSDK } from 'corvane-core-sdk';
import type { MigrationTask } from 'corvane-request-routes';
import { useCallback, useState } from 'react';
import { CorVaneModal } from '#web/components/index.ts';
import { useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  type AccountPageProps,
  actionsColumn,
  SettingsBlockTitleV2,
  SettingsDescription,
  SettingsEmpty,
  SettingsFormDialog,
  SettingsLoadError,
  SettingsPage,
  SettingsTable,
  useSettingsFeedback,
} from '../frame/index.ts';
import {
  MigrateTips,
  MigrationProgress,
  MigrationStatusTag,
  type SourceLogin,
} from './migrationParts.tsx';
import { UnstartedMigration, useMigrationTaskForm } from './UnstartedMigration.tsx';
import type { useMigrationTaskListV2 } from './useMigrationTaskListV2.ts';
import { usePolledResult } from './usePolledResult.ts';

/**
 * In milliseconds, for the task list and for the folder dialog.
 */
const progressIntervalMs = 3000;

/** Returns a function that starts a task with a login and tells whether the service took it. */
function useStartTask() {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const { check } = useSettingsFeedback();
  return async ({ id }: MigrationTask, login: SourceLogin) => {
    const isStarted = check(
      await settingsSDK.updateMigrationTaskV2({ id, ...login }),
      'admin.migration.authFailed',
    );
    // Callers rely on the returned boolean as well: the login dialog closes on true and stays open
    // on false, so the user can correct the login.
    if (isStarted) void message.success(t('settings.migration.start.success'));
    return isStarted;
  };
}

type TaskDialogProps = { task: MigrationTask; onClose: () => void };

function ReauthMigrationTaskModal({ task, onClose }: TaskDialogProps) {
  const { t } = useTranslation();
  const startTask = useStartTask();
  // The callback gets the login from the form. `onClose` runs just after the service has accepted
  // it.
  const { form, submit, switchButton, usesQrCode } = useMigrationTaskForm(
    task,
    async (login) => (await startTask(task, login)) && onClose(),
  );
  return (
    <SettingsFormDialog
      title={t('admin.migration.reAuth')}
      okDisabled={usesQrCode}
      footerLeading={switchButton}
      onSubmit={submit}
      onCancel={onClose}
    >
      {form}
    </SettingsFormDialog>
  );
}

function useReauthMigrationTask(tasks: readonly MigrationTask[]) {
  // Holds the id, not the task, so the dialog gets the current task after each reload of the list.
  const [taskId, setTaskId] = useState<string>();
  // The dialog lives as long as the task is in the list and still AUTH_FAILED. Once that ends, the
  // id is cleared during render, which React follows with another render at once; the condition is
  // then false, so this can't loop. Clearing it also keeps the dialog from reopening by itself if
  // the same task fails again later.
  const task = tasks.find(({ id, statusCode }) => id === taskId && statusCode === 'AUTH_FAILED');
  // A scanned QR code restarts the task behind the dialog's back.
  if (taskId && !task) setTaskId(undefined);
  return {
    reauth: ({ id }: MigrationTask) => setTaskId(id),
    ctxHolder: task && (
      <ReauthMigrationTaskModal task={task} onClose={() => setTaskId(undefined)} />
    ),
  };
}

/**
 * Keeps the folder poll going. A folder at 3 of 10 is incomplete; with all folders at their
 * totals, or no folders, it ends. An error counts as incomplete, so the next attempt can replace
 * the error message.
 */
const isIncomplete = (result: Awaited<ReturnType<SettingsSDK['getMigrationFoldersV2']>>) =>
  result.isErr() || result.value.folders.some((folder) => folder.finishedCount < folder.totalCount);

function FolderProgressModal({ task: { id, sourceAccount }, onClose }: TaskDialogProps) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  // Stays the same function for the same task, so `usePolledResult` isn't handed a new loader on
  // each render.
  const load = useCallback(() => settingsSDK.getMigrationFoldersV2({ id }), [settingsSDK, id]);
  const result = usePolledResult(load, isIncomplete, progressIntervalMs);
  return (
    <CorVaneModal
      open
      hideFooter
      titleOption={{ title: sourceAccount, closable: true }}
      onCancel={onClose}
    >
      {result?.isErr() ? (
        <SettingsLoadError error={result.value} />
      ) : (
        <SettingsTable
          rowKey={({ name }) => name}
          dataSource={result?.isOk() ? result.value.folders : []}
          loading={!result}
          columns={[
            {
              key: 'name',
              title: t('settings.migration.folder'),
              ellipsis: true,
              render: ({ name }) => name,
            },
            {
              key: 'progress',
              title: t('settings.migration.progress.label'),
              render: (folder) => (
                <MigrationProgress finished={folder.finishedCount} total={folder.totalCount} />
              ),
            },
          ]}
        />
      )}
    </CorVaneModal>
  );
}

/** The tasks that the organisation has set up for the account. */
export function MailMigrationV2({
  list: { tasks, loadError },
  ...page
}: AccountPageProps & { list: ReturnType<typeof useMigrationTaskListV2> }) {
  const { t } = useTranslation();
  const { settingsSDK } = useCoreSDK();
  const startTask = useStartTask();
  const { reauth, ctxHolder } = useReauthMigrationTask(tasks);
  // A copy from the moment of the click is enough: the dialog reads just the id and the source
  // account from it and polls the counts itself.
  const [detailedTask, setDetailedTask] = useState<MigrationTask>();

  const isRunning = tasks.some(({ statusCode }) => statusCode === 'INPROGRESS');
  // The returned value is the polling condition, not data: `Boolean` passes it on, so false means
  // that nothing is left to wait for. Without a running task no request is made. When the first
  // task starts or the last one ends, `isRunning` changes and the hook receives a new function.
  const refresh = useCallback(async () => {
    if (isRunning) await settingsSDK.getMigrationListV2RM().reload({ isSilence: true });
    return isRunning;
  }, [isRunning, settingsSDK]);
  usePolledResult(refresh, Boolean, progressIntervalMs);

  // The error takes over the page just when there is nothing else to show. With tasks at hand, a
  // failed refresh leaves the table in place.
  if (loadError && tasks.length === 0) {
    const reload = () => settingsSDK.getMigrationListV2RM().reload();
    return (
      <SettingsPage {...page} content={<SettingsLoadError error={loadError} reload={reload} />} />
    );
  }

  // Tasks that wait for a password each get a form of their own below the table. It is keyed by
  // task id, so what the user has typed survives a reload of the list, and it goes away when the
  // task's status changes.
  const content = (
    <>
      <SettingsDescription>{t('settings.migration.description')}</SettingsDescription>
      <SettingsTable
        rowKey={({ id }) => id}
        dataSource={tasks}
        emptyContent={
          <SettingsEmpty
            title={t('settings.migration.empty')}
            hint={t('settings.migration.empty.hint')}
          />
        }
        columns={[
          {
            key: 'account',
            title: t('settings.migration.sourceAccount'),
            ellipsis: true,
            render: ({ sourceAccount }) => sourceAccount,
          },
          {
            key: 'status',
            title: t('setting.table.status'),
            width: 180,
            // The callback is passed for each row, but the dialog opens just for a task that is
            // AUTH_FAILED; for others the id is cleared again.
            render: (task) => (
              <MigrationStatusTag statusCode={task.statusCode} onReauthTask={() => reauth(task)} />
            ),
          },
          {
            key: 'progress',
            title: t('settings.migration.progress.label'),
            width: 170,
            // Counts can be missing and then count as 0. With a total of 0 the cell is false,
            // which React renders as nothing, so no bar is drawn for 0 of 0; 3 of 12 gets one.
            render: ({ finishedCount = 0, totalCount = 0 }) =>
              totalCount > 0 && <MigrationProgress finished={finishedCount} total={totalCount} />,
          },
          actionsColumn<MigrationTask>(t, 130, (task) => (
            <CorVaneButton
              type="link"
              disabled={!task.totalCount}
              onClick={() => setDetailedTask(task)}
            >
              {t('misctext.viewDetail')}
            </CorVaneButton>
          )),
        ]}
      />
      {tasks
        .filter(({ statusCode }) => statusCode === 'WAIT_FOR_PASSWORD')
        .map((task) => (
          <UnstartedMigration
            key={task.id}
            task={task}
            title={<SettingsBlockTitleV2>{task.sourceAccount}</SettingsBlockTitleV2>}
            updateTaskInfo={(login) => startTask(task, login)}
          />
        ))}
      <MigrateTips />
      {ctxHolder}
      {detailedTask && (
        <FolderProgressModal task={detailedTask} onClose={() => setDetailedTask(undefined)} />
      )}
    </>
  );
  return <SettingsPage {...page} content={content} />;
}
