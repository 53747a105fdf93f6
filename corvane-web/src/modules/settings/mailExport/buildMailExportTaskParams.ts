/*
 * Turns the form values into the request for an export, lacking just the email, or into an error
 * that names the first problem found. The dialog relies on the same checks to decide whether the
 * form can be submitted.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { MailExportRequest, MailExportSource } from '#common/bridge/mailExport.ts';
import type { ExportDestination } from './createMailExportAdapter.ts';
import {
  calculateMailExportEndTimeExclusive,
  type ExportTimeRange,
  isSupportedTime,
} from './exportTimeRange.ts';

export interface ExportFormValues {
  taskName: string;
  source: MailExportSource;
  destination: ExportDestination;
  timeRange: ExportTimeRange;
}

export function buildMailExportTaskParams({
  values: { source, destination, timeRange, ...values },
  now,
}: {
  values: ExportFormValues;
  now: number;
}): EitherResult<Omit<MailExportRequest, 'email'>> {
  const taskName = values.taskName.trim();
  if (!taskName) return invalid('task name is required');
  // Trimmed for the check alone; the directory is passed on exactly as given, unlike the task
  // name.
  if (!destination.directory.trim()) return invalid('storage directory is required');
  if (!isSupportedTime(now)) return invalid('current time is invalid');
  // The end is exclusive, so one millisecond more still takes in mail dated exactly now.
  let endTimeExclusive = now + 1;
  if (timeRange.type === 'olderThan') {
    // Also refuses the NaN that a blank amount field leaves behind.
    if (!Number.isSafeInteger(timeRange.amount) || timeRange.amount <= 0) {
      return invalid('time amount must be a positive integer');
    }
    endTimeExclusive = calculateMailExportEndTimeExclusive({ now, ...timeRange });
  }
  if (!isSupportedTime(endTimeExclusive)) return invalid('cutoff time is invalid');
  return ok({
    taskName,
    source,
    endTimeExclusive,
    storageDirectory: destination.directory,
    includesFutureMail: timeRange.type === 'all',
  });
}

function invalid(problem: string) {
  return err({ code: GlobalErrCode.MAIL_EXPORT_INVALID_PARAMS, reason: `mail-export ${problem}` });
}
