import { fileForm } from '../calls/fileForm.ts';
import { escapeIllegalCharacters } from '../calls/fillPath.ts';
import { fillDownloadUrls } from '../downloadUrls.ts';
import { uploadFileTimeout } from '../timeouts.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** Calendar events. */
export const createCalendarRoutes: RouteFamily = ({ call, apiOrigin, openFile }) => ({
  async CalendarGetCalendarEventDetail(parameters) {
    const response = await call('CalendarGetCalendarEventDetail', parameters);
    if (response.isOk()) fillDownloadUrls(response.value.data.attachList, apiOrigin);
    return response;
  },

  async CalendarImportCalendar({ calendarId, fileInfo }) {
    const file = await openFile(fileInfo);
    if (file.isErr()) return file;
    return call('CalendarImportCalendar', fileForm(file.value), {
      ids: { calendarId },
      escapeId: escapeIllegalCharacters,
      timeout: uploadFileTimeout,
    });
  },
});
