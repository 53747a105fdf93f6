import { type EitherResult, ok } from 'corvane-err-utils';
import { convertToEnvironmentRelatedFileType } from 'corvane-request-routes';
import { resendIfLost } from 'corvane-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';

/** Events that have a UID are updated when they are imported again; others would be there twice. */
async function hasOnlyNamedEvents(file: File): Promise<boolean> {
  const text = await file.text();
  const count = (pattern: RegExp) => text.match(pattern)?.length ?? 0;
  return count(/^UID[:;]/gim) >= count(/^BEGIN:VEVENT/gim);
}

/** Imports an .ics file. "waitForNotify" means that the service reports the outcome by mail. */
export async function importCalendar(
  { requestClient, globalEventBus }: SdkDeps,
  { calendarId, file }: { calendarId: string; file: File },
): Promise<EitherResult<{ importResult: 'success' | 'waitForNotify' }>> {
  const converted = await convertToEnvironmentRelatedFileType(file);
  if (converted.isErr()) return converted;
  const fileInfo = converted.value;
  const send = () => requestClient.request('CalendarImportCalendar', { calendarId, fileInfo });
  const response = (await hasOnlyNamedEvents(file)) ? await resendIfLost(send) : await send();
  if (response.isErr()) return response;
  if (response.value.asyncNotify) return ok({ importResult: 'waitForNotify' });
  globalEventBus.emit('CalendarEventUpdate', { affectedFolderIds: [calendarId] });
  return ok({ importResult: 'success' });
}
