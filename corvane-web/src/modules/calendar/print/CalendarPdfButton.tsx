/*
 * Downloads the shown part of the calendar as a PDF. A click reads the view's parameters, waits
 * until the folder list is there or has failed, and builds a URL from the view, the date and the
 * selected folders. The download is started before the wait and gets its URL after it.
 */
import { CorVaneTooltip, DownloadIcon, IconButton, useRunningFn } from 'corvane-component';
import { CalendarUserViewTypes } from 'corvane-interface';
import { convertTimeStampToCorvaneDate, getReactiveValueUntil } from 'corvane-utils';
import {
  useCoreSDK,
  useLateDownload,
  useShowError,
  useTimeZone,
  useWhileBusy,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { GetPrintParams } from './printParams.ts';

export function getCalendarPdfDownloadUrl({
  userViewType,
  beginDate: { y, m, d },
  folderIds,
  apiOrigin,
}: {
  userViewType: CalendarUserViewTypes;
  beginDate: { y: number; m: number; d: number };
  folderIds: readonly string[];
  apiOrigin: string;
}): string {
  // `URLSearchParams` escapes the values, so the ids "a" and "b" are sent as `folders=a%2Cb`. The
  // time of day is fixed at midnight.
  const query = new URLSearchParams({
    userView: `${userViewType}`,
    viewDate: JSON.stringify({ hr: 0, min: 0, sec: 0, y, m, d }),
    folders: folderIds.join(','),
  });
  return `${apiOrigin}/corvane/internalLinks/downloadCalendarPdf?${query}`;
}

export function CalendarPdfButton({ getParams }: { getParams: GetPrintParams }) {
  const title = useTranslation().t('calendar.print.download');
  const { accountId, accountEndpoint, calendarSDK } = useCoreSDK();
  const timeZone = useTimeZone();
  const startDownload = useLateDownload();
  const whileBusy = useWhileBusy();
  const showError = useShowError();

  const [, download] = useRunningFn(async () => {
    // Read at the click, before any wait, so the PDF shows the view that the user saw then.
    // Without parameters nothing happens.
    const params = getParams();
    if (!params) return;
    const downloadWhenAwaited = startDownload();
    const folderRM = calendarSDK.getCalendarFolderRM();
    // An empty folder list also ends the wait, since an empty array is truthy.
    const hasEnded = getReactiveValueUntil(folderRM, ({ folders, error }) =>
      Boolean(folders ?? error),
    );
    await whileBusy(title, hasEnded);
    const { folders, error } = folderRM.value;
    // Folders win over an error, so a list that is already there is used even if the model also
    // holds an error.
    if (!folders) return error && showError(error, 'calendar.prompt.get.events.failed');
    const { List, Month } = CalendarUserViewTypes;
    // The date is converted in the user's time zone, as the server gets a calendar day and no
    // timestamp.
    const url = getCalendarPdfDownloadUrl({
      // The service has no PDF of the list.
      userViewType: params.viewType === List ? Month : params.viewType,
      beginDate: convertTimeStampToCorvaneDate({ ...timeZone, timeStamp: params.beginDate }),
      folderIds: folders.filter(({ selected }) => selected).map(({ id }) => id),
      apiOrigin: accountEndpoint.apiOrigin,
    });
    downloadWhenAwaited(accountId, url, 'calendar.pdf');
  });

  return (
    <CorVaneTooltip title={title} placement="topRight">
      <IconButton hasTooltip title={title} icon={<DownloadIcon size={20} />} onClick={download} />
    </CorVaneTooltip>
  );
}
