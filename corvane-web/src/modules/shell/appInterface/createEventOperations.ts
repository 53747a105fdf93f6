import type { CalendarInterface, ShowError } from '#web/hooks/index.ts';
import {
  createComposeEventRMFromMail,
  openCreateCalendarEventTab,
  openEditCalendarEventTab,
  openLocalEventTab,
} from '#web/modules/calendar/index.ts';
import type { PopupWindowApi } from '../popups/createPopupWindowController.ts';
import { openComposeEventInPopupWindow } from '../popups/openComposeEventInPopupWindow.tsx';
import type { RunWithAccountSdk } from './useRunWithAccountSdk.ts';

/** The operations that open the event editor for an account. */
export function createEventOperations({
  accountId,
  runWithAccountSdk,
  popupWindowApi,
  showError,
}: {
  accountId: string;
  runWithAccountSdk: RunWithAccountSdk;
  popupWindowApi: PopupWindowApi;
  showError: ShowError;
}) {
  const withSdk = runWithAccountSdk.bind(undefined, accountId);
  return {
    openComposeEvent: (defaults) =>
      withSdk(({ calendarSDK }) =>
        openCreateCalendarEventTab({ calendarSDK, accountId }, defaults),
      ),
    openEditEvent: (event) =>
      withSdk(({ calendarSDK }) => openEditCalendarEventTab({ calendarSDK, accountId }, event)),
    openLocalEvent: (event, ownerId = accountId) =>
      runWithAccountSdk(ownerId, ({ calendarSDK }) =>
        openLocalEventTab({ calendarSDK, accountId: ownerId }, event),
      ),
    composeEventInPopupWindow: (model) =>
      openComposeEventInPopupWindow(popupWindowApi, model, { accountId }),
    createEventFromMail: (source) =>
      withSdk(async (sdk) => {
        const model = await createComposeEventRMFromMail(sdk, source);
        if (model.isErr()) return showError(model.value, 'compose.prompt.get.mail.content.failed');
        const options = { accountId, defaultCollapsed: true };
        openComposeEventInPopupWindow(popupWindowApi, model.value, options);
      }),
  } satisfies Partial<CalendarInterface>;
}
