import { NumericBoolean } from 'corvane-interface';
import type { MailIncrements, RequestClient } from 'corvane-request-routes';
import type { RequestRoutes } from 'corvane-request-routes/node';

/** Which folders have got new mail, and which have nothing unread any more. */
export interface MailFolderNotification {
  newMailFolderIds: string[];
  clearedNewMailFolderIds: string[];
}

/** The periodic refresh, which also brings the news of the folders. */
export function createRefreshRoutes(
  requestFromService: RequestClient['request'],
  onMailFolderNotification: (notification: MailFolderNotification) => void,
): Partial<RequestRoutes> {
  return {
    async NavigateGetTimerRefreshData(parameters) {
      const response = await requestFromService('NavigateGetTimerRefreshData', parameters);
      if (response.isErr() || parameters.reset === NumericBoolean.True) return response;
      const { mailIncrements } = response.value;
      const notification = mailIncrements && extractMailFolderNotificationUpdate(mailIncrements);
      if (notification) onMailFolderNotification(notification);
      return response;
    },
  };
}

/** Reads the news of the folders from what happened to the mailbox's mail, if there are any. */
export function extractMailFolderNotificationUpdate({
  affectedFolders = [],
  newStableIds = {},
}: MailIncrements): MailFolderNotification | undefined {
  const cleared = new Set(affectedFolders.filter(({ unread }) => unread <= 0).map(({ id }) => id));
  const newMailFolderIds = Object.entries(newStableIds)
    .filter(([folderId, ids]) => ids.length > 0 && !cleared.has(folderId))
    .map(([folderId]) => folderId);
  if (cleared.size === 0 && newMailFolderIds.length === 0) return undefined;
  return { newMailFolderIds, clearedNewMailFolderIds: [...cleared] };
}
