import type {
  ComposeEventModel,
  ComposeEventSource,
  EditedEvent,
  EventTime,
} from '#web/service/tabs/index.ts';
import {
  readAccountPath,
  readSingleParameter,
  TabConfig,
  writeAccountPath,
  writeQuery,
} from '#web/service/tabs/index.ts';
import { getDefaultEventTimeFromNow } from './buildDefaultEventTime.ts';

export type ComposeEventTabProps = {
  composeEventRM: ComposeEventModel;
  accountId?: string;
  /** Absent for a new event. */
  editEvent?: EditedEvent;
};

const modelKeys = new WeakMap<ComposeEventModel, string>();

function getModelKey(model: ComposeEventModel): string {
  const key = modelKeys.get(model) ?? crypto.randomUUID();
  modelKeys.set(model, key);
  return key;
}

function readEditedEvent(search: string): EditedEvent | undefined {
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
    if (!getCalendarSDK) throw new Error('This host has no calendar.');
    const { accountId } = readAccountPath(pathname);
    const editEvent = readEditedEvent(search);
    // The URL's account, or an event of one account would be saved into another.
    const composeEventRM = getCalendarSDK(accountId).getComposeEventRM(editEvent && { editEvent });
    if (!editEvent) composeEventRM.setEventTime(getDefaultEventTimeFromNow());
    return { composeEventRM, accountId, editEvent };
  },
  generateKey: ({ composeEventRM }) => getModelKey(composeEventRM),
  canClose: true,
  canRestore: ({ editEvent }) => editEvent !== undefined,
});

/** Opens and focuses the editor of a new event. */
export function openCreateCalendarEventTab(
  { calendarSDK, accountId }: { calendarSDK: ComposeEventSource; accountId?: string },
  { eventTime, folderId }: { eventTime?: EventTime; folderId?: string } = {},
): void {
  const composeEventRM = calendarSDK.getComposeEventRM();
  composeEventRM.setEventTime(eventTime ?? getDefaultEventTimeFromNow());
  if (folderId) composeEventRM.setFolderId(folderId);
  composeCalendarEventTabConfig.openTab({ props: { composeEventRM, accountId } }).focus();
}
