/*
 * Lists the export tasks in a table and offers the actions that suit the state of each one. Tasks,
 * loading flag and current operation all come in through the state prop, and the buttons call its
 * methods; no copy of a task is kept here. The columns turn a task into text, leaving the status
 * cell to TaskStatus and the path to StorageDirectory.
 */
import { textEllipsisCss, twoLinesCss } from 'corvane-component';
import type { ComponentProps } from 'react';
import { styled } from 'styled-components';
import { isActiveMailExportTask } from '#common/bridge/mailExport.ts';
import { CorVaneButton } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  actionsColumn,
  SettingsEmpty,
  SettingsHint,
  SettingsTable,
  type SettingsTableColumn,
  useSettingsFeedback,
} from '../frame/index.ts';
import type { ExportTask } from './createMailExportAdapter.ts';
import { getTaskEndTimeDisplay } from './exportTimeRange.ts';
import { StorageDirectory } from './StorageDirectory.tsx';
import { TaskStatus } from './TaskStatus.tsx';
import type { MailExportState } from './useMailExport.ts';

const Truncated = styled.div`
  ${textEllipsisCss}
`;

/** A date with a time is too wide for one line in a small window. */
const TwoLines = styled.div`
  ${twoLinesCss}
`;

/**
 * The title carries the full text, which the ellipsis may hide in a narrow column.
 */
const Line = ({ text }: { text: string }) => <Truncated title={text}>{text}</Truncated>;

/**
 * The props are spread after the type, so a caller can still override the link style.
 */
const Action = (props: ComponentProps<typeof CorVaneButton>) => (
  <CorVaneButton type="link" {...props} />
);

export function MailExportTaskList({ state }: { state: MailExportState }) {
  const { t } = useTranslation();
  const { confirm } = useSettingsFeedback();
  const { operation } = state;

  // Stopping an export needs the user's consent first; if the question is declined, the task is
  // left untouched. Deleting a finished task goes straight to state.deleteExportTask without this
  // step.
  async function cancel({ taskId, taskName: name }: ExportTask) {
    const question = t('setting.exportImport.export.cancel.confirm', { name });
    const isConfirmed = await confirm(
      question,
      t('setting.exportImport.export.cancel.stop'),
      t('setting.exportImport.export.cancel.keep'),
    );
    if (isConfirmed) await state.cancelExportTask(taskId);
  }

  // The second button has two roles: it cancels an active task and deletes one that is no longer
  // active, and its colour, label and handler all follow isActive. Continue appears only for a
  // task with a pause, and passes that pause's id along so that the request names the exact pause
  // being answered.
  function renderActions(task: ExportTask) {
    const { taskId, pause } = task;
    const isActive = isActiveMailExportTask(task);
    // Puts the spinner on the cancel or delete button of the task being worked on. While task A is
    // being deleted, A's button spins and the buttons of task B are disabled. While A is being
    // resumed, isBusy is false, so the buttons of both are disabled and none spins.
    const isBusy = operation?.taskId === taskId && operation.type !== 'resume';
    return (
      <>
        {pause && (
          <Action
            disabled={Boolean(operation)}
            onClick={() => state.resumeExportTask(taskId, pause.pauseId)}
          >
            {t('setting.exportImport.export.continue')}
          </Action>
        )}
        <Action
          danger={!isActive}
          loading={isBusy}
          disabled={Boolean(operation) && !isBusy}
          onClick={() => (isActive ? cancel(task) : state.deleteExportTask(taskId))}
        >
          {t(isActive ? 'misctext.cancel' : 'misctext.delete')}
        </Action>
      </>
    );
  }

  // The display type picks the translation, and just one of date and dateTime is set. An end at
  // local midnight on 2024-01-16 gives "before" with that date; an end in the middle of a day
  // gives "through" with a time. A task without a valid end time shows two dashes.
  function describeTimeRange(task: ExportTask) {
    const { type, date, dateTime } = getTaskEndTimeDisplay(task) ?? {};
    return type
      ? t(`setting.exportImport.export.list.timeRange.${type}`, { date, dateTime })
      : '--';
  }

  const columns: SettingsTableColumn<ExportTask>[] = [
    {
      key: 'name',
      title: t('setting.exportImport.export.list.name'),
      render: ({ taskName, destination }) => (
        <>
          <Line text={taskName} />
          {/* A long path makes no room for itself. */}
          <SettingsHint style={{ contain: 'inline-size' }}>
            <StorageDirectory directory={destination.directory} />
          </SettingsHint>
        </>
      ),
    },
    {
      key: 'scope',
      title: t('setting.exportImport.export.list.scope'),
      render: (task) => (
        <>
          <Line
            text={
              task.source.type === 'account'
                ? t('setting.exportImport.export.create.wholeMailbox')
                : task.source.folderName
            }
          />
          <SettingsHint>
            <Line text={task.accountEmail} />
          </SettingsHint>
        </>
      ),
    },
    {
      key: 'timeRange',
      title: t('setting.exportImport.export.list.timeRange'),
      width: '21%',
      // The text is clamped to two lines, so the title repeats it in full.
      render(task) {
        const text = describeTimeRange(task);
        return <TwoLines title={text}>{text}</TwoLines>;
      },
    },
    {
      key: 'status',
      title: t('setting.exportImport.export.list.status'),
      width: '25%',
      render: (task) => <TaskStatus task={task} />,
    },
    actionsColumn<ExportTask>(t, 190, renderActions),
  ];

  return (
    <SettingsTable
      aria-label={t('setting.exportImport.export.list')}
      rowKey={({ taskId }) => taskId}
      dataSource={state.tasks}
      columns={columns}
      loading={state.isLoading}
      emptyContent={
        <SettingsEmpty
          title={t('setting.exportImport.export.empty')}
          hint={t('setting.exportImport.export.empty.hint')}
        />
      }
    />
  );
}
