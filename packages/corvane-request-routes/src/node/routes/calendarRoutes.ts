import { requestEndpoints } from 'corvane-interface';
import type { RpcCalendarEvent } from '../../records/calendarRecords.ts';
import { fileForm } from '../calls/fileForm.ts';
import { escapeIllegalCharacters } from '../calls/fillPath.ts';
import { missingInResponse } from '../calls/missingInResponse.ts';
import { fillDownloadUrls } from '../downloadUrls.ts';
import { uploadFileTimeout } from '../timeouts.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** Calendar events. */
export const createCalendarRoutes: RouteFamily = ({ call, apiOrigin, openFile }) => ({
  async CalendarGetCalendarEventDetail(parameters) {
    const endpoint = requestEndpoints.CalendarGetCalendarEventDetail;
    const response = await call<{ data: RpcCalendarEvent }>(endpoint, parameters);
    if (response.isErr()) return response;
    if (!response.value.data) return missingInResponse(endpoint, 'data');
    fillDownloadUrls(response.value.data.attachList, apiOrigin);
    return response;
  },

  async CalendarImportCalendar({ calendarId, fileInfo }) {
    const file = await openFile(fileInfo);
    if (file.isErr()) return file;
    return call(requestEndpoints.CalendarImportCalendar, fileForm(file.value), {
      ids: { calendarId },
      escapeId: escapeIllegalCharacters,
      timeout: uploadFileTimeout,
    });
  },
});
