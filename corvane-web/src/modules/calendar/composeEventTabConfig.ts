import type {
  CalendarEventTarget,
  CalendarSDK,
  ComposeEventReactiveModel,
  ComposeEventTime,
} from 'corvane-core-sdk';
import {
  readAccountPath,
  readSingleParameter,
  TabConfig,
  writeAccountPath,
  writeQuery,
} from '#web/service/tabs/index.ts';
import { getDefaultEventTimeFromNow } from './buildDefaultEventTime.ts';

export type ComposeEventTabProps = {
  composeEventRM: ComposeEventReactiveModel;
  accountId?: string;
  /** Absent for a new event. */
  editEvent?: CalendarEventTarget;
};

function readEditedEvent(search: string): CalendarEventTarget | undefined {
  const eventId = readSingleParameter(search, 'eventId');
  if (eventId) return { eventId };
  const primaryId = readSingleParameter(search, 'primaryId');
  return primaryId ? { primaryId } : undefined;
}

/** The editor of one calendar event. */
export const composeCalendarEventTabConfig = new TabConfig<ComposeEventTabProps>('compose-event', {
  serialize: ({ accountId, editEvent = {} }) => ({
    pathname: writeAccountPath(accountId),
    search: writeQuery(editEvent),
  }),
  resolveProps({ pathname, search }, { getCalendarSDK }) {
    const { accountId } = readAccountPath(pathname);
    const editEvent = readEditedEvent(search);
    // The URL's account, or an event of one account would be saved into another.
    const composeEventRM = getCalendarSDK(accountId).getComposeEventRM({ editEvent });
    if (!editEvent) composeEventRM.setEventTime(getDefaultEventTimeFromNow());
    return { composeEventRM, accountId, editEvent };
  },
  generateKey: ({ composeEventRM }) => composeEventRM.composeId,
  canClose: true,
  canRestore: ({ editEvent }) => editEvent !== undefined,
});

interface EventAccount {
  calendarSDK: CalendarSDK;
  accountId?: string;
}

export function openComposeEventTabUsingRM(
  composeEventRM: ComposeEventReactiveModel,
  accountId?: string,
): void {
  const props = { composeEventRM, accountId, editEvent: composeEventRM.editEvent };
  composeCalendarEventTabConfig.openTab({ props }).focus();
}

/** Opens and focuses the editor of a new event. */
export function openCreateCalendarEventTab(
  { calendarSDK, accountId }: EventAccount,
  { eventTime, folderId }: { eventTime?: ComposeEventTime; folderId?: string } = {},
): void {
  const composeEventRM = calendarSDK.getComposeEventRM();
  composeEventRM.setEventTime(eventTime ?? getDefaultEventTimeFromNow());
  if (folderId) composeEventRM.setFolderId(folderId);
  openComposeEventTabUsingRM(composeEventRM, accountId);
}

/** An event that is being edited already comes to the front, so that two saves can't collide. */
export function openEditCalendarEventTab(
  { calendarSDK, accountId }: EventAccount,
  editEvent: CalendarEventTarget,
): void {
  const idOf = (event?: CalendarEventTarget) => event?.eventId ?? event?.primaryId;
  const open = composeCalendarEventTabConfig.findTabByProps(
    (props) => props.accountId === accountId && idOf(props.editEvent) === idOf(editEvent),
  );
  const model = open?.props.composeEventRM ?? calendarSDK.getComposeEventRM({ editEvent });
  openComposeEventTabUsingRM(model, accountId);
}
