/*
 * Renders the status cell of one export task. An active task gets a progress bar and, if it is
 * stuck, a hint about what it waits for; a failed one gets a reason derived from its error code; a
 * finished one gets its mail counts and the subjects of skipped mail. The account list is
 * consulted as well, because an expired sign-in is known there and not from the task.
 */
import { Progress } from 'antd';
import { GlobalErrCode, isNetworkFailure } from 'corvane-err-utils';
import { isSameEmail } from 'corvane-spec';
import { isActiveMailExportTask } from '#common/bridge/mailExport.ts';
import { useAccountManagement } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { SettingsHint, SettingsStatusText } from '../frame/index.ts';
import type { ExportTask } from './createMailExportAdapter.ts';

/**
 * Returns the last part of a translation key, so each result needs a matching failure text. The
 * exact codes are compared before the "IO_" prefix; otherwise a code that fits both would get the
 * general file message. Whatever matches nothing ends as "other".
 */
function classifyFailure(code: string) {
  if (code === GlobalErrCode.MAIL_EXPORT_PROCESS_RESTARTED) return 'interrupted';
  if (code === GlobalErrCode.AUTH_REFRESH_TOKEN_EXPIRED) return 'signedOut';
  if (code === GlobalErrCode.IO_INSUFFICIENT_DISK_SPACE) return 'diskFull';
  if (code === GlobalErrCode.MAIL_EXPORT_INVALID_PARAMS) return 'folderGone';
  if (code.startsWith('IO_')) return 'file';
  return isNetworkFailure(code) ? 'network' : 'other';
}

export function TaskStatus({ task }: { task: ExportTask }) {
  const { t } = useTranslation();
  const { accounts } = useAccountManagement();
  const { status, progress, pause, error, completedMailCount, skippedMailCount, skippedSubjects } =
    task;
  const label = t(`setting.exportImport.export.status.${status}`);

  if (isActiveMailExportTask(task)) {
    // An expired sign-in takes precedence over a pause: its hint replaces the pause hint, so the
    // user sees one thing to do and not two. Emails are matched with isSameEmail instead of by
    // plain equality.
    const isSignInExpired = accounts.some(
      ({ email, status }) => status === 'reauth_required' && isSameEmail(email, task.accountEmail),
    );
    // Cuts a subject of more than 40 characters to the first 40 plus an ellipsis; one of exactly
    // 40 stays as it is. The u flag keeps a surrogate pair from being split, and the s flag lets
    // the match run across line breaks. Without a subject, the general pause text is used.
    const subject = pause?.subject?.replace(/^(.{40}).+/su, '$1…');
    return (
      <>
        <SettingsStatusText $type={pause ? 'warning' : 'normal'}>{label}</SettingsStatusText>
        <Progress
          size="small"
          status="normal"
          percent={progress.percent}
          // As a string, it would get a tooltip that repeats it.
          format={(percent) => <>{percent}%</>}
          aria-label={label}
        />
        {isSignInExpired && (
          <SettingsHint role="status">
            {t('desktop.mail.account.restore_failed.title')}
          </SettingsHint>
        )}
        {pause && !isSignInExpired && (
          <SettingsHint role="status">
            {subject
              ? t('setting.exportImport.export.paused.attachment', { subject })
              : t('setting.exportImport.export.paused.mail')}
          </SettingsHint>
        )}
      </>
    );
  }
  if (status === 'failed') {
    // A failure without an error yields an empty code, which still gets a text from
    // classifyFailure. The title shows the raw code.
    const code = error?.code ?? '';
    return (
      <>
        <SettingsStatusText $type="error">{label}</SettingsStatusText>
        <SettingsHint title={code}>
          {t(`setting.exportImport.export.failure.${classifyFailure(code)}`, { code })}
        </SettingsHint>
      </>
    );
  }
  if (status === 'cancelled')
    return <SettingsStatusText $type="normal">{label}</SettingsStatusText>;
  // Reached by a task that is neither active, failed nor cancelled. Skipped mail turns the success
  // into a warning. At most three subjects are spelled out: of five, three appear, followed by an
  // ellipsis, while the title lists them all, one per line.
  return (
    <>
      <SettingsStatusText $type={skippedMailCount ? 'warning' : 'success'}>
        {skippedMailCount
          ? t('setting.exportImport.export.status.leftOut', { count: skippedMailCount })
          : label}
      </SettingsStatusText>
      {completedMailCount !== undefined && (
        <SettingsHint>
          {t('setting.exportImport.export.mailCount', { count: completedMailCount })}
          {skippedMailCount && `. ${t('setting.exportImport.export.leftOut.hint')}`}
        </SettingsHint>
      )}
      {skippedSubjects && skippedSubjects.length > 0 && (
        <SettingsHint title={skippedSubjects.join('\n')}>
          {t('setting.exportImport.export.leftOut.subjects', {
            subjects: skippedSubjects
              .slice(0, 3)
              .map((subject) => `“${subject.replace(/^(.{40}).+/su, '$1…')}”`)
              .join(listSeparator()),
          })}
          {skippedSubjects.length > 3 && '…'}
        </SettingsHint>
      )}
    </>
  );
}
