import { type EitherResult, ok } from 'corvane-err-utils';
import { convertToEnvironmentRelatedFileType } from 'corvane-request-routes';
import type { SdkDeps } from '../../base/sdkDeps.ts';

/** Imports an .ics file. "waitForNotify" means that the service reports the outcome by mail. */
export async function importCalendar(
  { requestClient, globalEventBus }: SdkDeps,
  { calendarId, file }: { calendarId: string; file: File },
): Promise<EitherResult<{ importResult: 'success' | 'waitForNotify' }>> {
  const converted = await convertToEnvironmentRelatedFileType(file);
  if (converted.isErr()) return converted;
  const fileInfo = converted.value;
  const response = await requestClient.request('CalendarImportCalendar', { calendarId, fileInfo });
  if (response.isErr()) return response;
  if (response.value.asyncNotify) return ok({ importResult: 'waitForNotify' });
  globalEventBus.emit('CalendarEventUpdate', { affectedFolderIds: [calendarId] });
  return ok({ importResult: 'success' });
}
