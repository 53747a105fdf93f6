/*
 * Builds the calendar operations that open an event editor, either in a tab or in a popup window.
 * The tab operations resolve the account's SDK first and hand its calendar part to the tab
 * together with the account id. The popup operations need a finished event model, which is either
 * passed in or made from a mail.
 */
import type { CalendarInterface } from '#web/hooks/index.ts';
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
}: {
  accountId: string;
  runWithAccountSdk: RunWithAccountSdk;
  popupWindowApi: PopupWindowApi;
}) {
  const withSdk = runWithAccountSdk.bind(undefined, accountId);
  return {
    openComposeEvent: (defaults) =>
      withSdk(({ calendarSDK }) =>
        openCreateCalendarEventTab({ calendarSDK, accountId }, defaults),
      ),
    openEditEvent: (event) =>
      withSdk(({ calendarSDK }) => openEditCalendarEventTab({ calendarSDK, accountId }, event)),
    // The owner's id selects the SDK and is also passed to the tab, so the two can't name
    // different accounts.
    openLocalEvent: (event, ownerId = accountId) =>
      runWithAccountSdk(ownerId, ({ calendarSDK }) =>
        openLocalEventTab({ calendarSDK, accountId: ownerId }, event),
      ),
    // The model already exists, so no SDK has to be resolved.
    composeEventInPopupWindow: (model) =>
      openComposeEventInPopupWindow(popupWindowApi, model, { accountId }),
    createEventFromMail: (source) =>
      withSdk((sdk) => {
        // Needs the whole SDK, not only its calendar part, as the event starts from a mail.
        const model = createComposeEventRMFromMail(sdk, source);
        openComposeEventInPopupWindow(popupWindowApi, model, { accountId, defaultCollapsed: true });
      }),
  } satisfies Partial<CalendarInterface>;
}
