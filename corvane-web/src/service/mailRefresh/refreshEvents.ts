/*
 * Translates what the server sends into events for the bus: timer refresh data, calendar changes
 * and the names in a long-poll reply. It also says which names to subscribe to and which events
 * count as mail changes. The push table serves both subscribing and translating, so a name added
 * there is covered on both sides.
 */
import { type GlobalEvent, PushEventName } from 'corvane-core-sdk/events';
import type { RequestResponse, StorageIncrement } from 'corvane-request-routes';

export type RefreshEvent = GlobalEvent<PushEventName>;

export function toTimerRefreshEvents({
  mailIncrements,
  mailboxQuota,
  taskList,
}: RequestResponse<'NavigateGetTimerRefreshData'>): RefreshEvent[] {
  const events: RefreshEvent[] = [];
  // Increments whose fields are all empty, such as `{ newStableIds: {} }`, cause no event.
  if (mailIncrements && Object.values(mailIncrements).some(hasContent)) {
    // Mails may come as bare ids or as objects; listeners get objects, so `{ f1: ['7'] }` becomes
    // `{ f1: [{ id: '7' }] }`. Without new mails the payload still has an empty `newStableIds`.
    const newMails = Object.entries(mailIncrements.newStableIds ?? {}).map(([folderId, mails]) => [
      folderId,
      mails.map((mail) => (typeof mail === 'string' ? { id: mail } : mail)),
    ]);
    const payload = { ...mailIncrements, newStableIds: Object.fromEntries(newMails) };
    events.push({ eventName: PushEventName.MailIncrementUpdate, payload });
  }
  if (mailboxQuota) {
    events.push({ eventName: PushEventName.MailboxQuotaUpdate, payload: mailboxQuota });
  }
  if (taskList) {
    events.push({ eventName: PushEventName.ServerTaskListUpdate, payload: { taskList } });
  }
  return events;
}

export function toCalendarEvents({
  affectedFolders = [],
  updatedItems = [],
}: Omit<StorageIncrement, 'maxIncrementId'>): RefreshEvent[] {
  if (affectedFolders.length === 0 && updatedItems.length === 0) return [];
  const payload = { affectedFolderIds: affectedFolders, updateEventIds: updatedItems };
  return [{ eventName: PushEventName.CalendarEventUpdate, payload }];
}

const eventsByPushName = new Map([
  ['QuarantineMessageChanged', PushEventName.QuarantineMailListUpdate],
  ['QuarantineAuthorizedListChanged', PushEventName.QuarantineAuthorizedListUpdate],
  ['MigrationTaskListChanged', PushEventName.MigrationTaskListUpdate],
  ['BusinessSignatureChanged', PushEventName.BusinessSignatureChanged],
  ['WechatOfficialAccountBindStateChange', PushEventName.WechatOfficialAccountBindStateChange],
] as const satisfies [string, PushEventName][]);

/** The events for the names in a long-poll response; other names only cause a refresh. */
export function toPushEvents(names: readonly string[]): RefreshEvent[] {
  // Goes through the table and not through the names, so a name that was pushed twice gives one
  // event, and the order is that of the table.
  return [...eventsByPushName]
    .filter(([name]) => names.includes(name))
    .map(([, eventName]) => ({ eventName, payload: {} }));
}

export function getEventSubscriptions(features: Readonly<Record<string, unknown>>): string[] {
  // The feature value is text: the boolean `true` does not switch the quarantine names on.
  const hasQuarantine = features.enableUserQuarantineEntrance === 'true';
  // `SystemAiTagUpdated` is missing from the table on purpose of translation: it is subscribed to,
  // gives no event and leads just to a refresh.
  return [...eventsByPushName.keys(), 'SystemAiTagUpdated'].filter(
    (name) => hasQuarantine || !name.startsWith('Quarantine'),
  );
}

const mailIncrementEvents: ReadonlySet<PushEventName> = new Set([
  PushEventName.MailIncrementUpdate,
  PushEventName.MailTagUpdate,
  PushEventName.MailFolderIdUpdate,
  PushEventName.MailReadStatusUpdate,
  PushEventName.MailNavigationUpdate,
  PushEventName.MailReplyStatusUpdate,
  PushEventName.MailForwardStatusUpdate,
]);

/** Whether the event reports what the desktop's main process synchronises itself. */
export function isMailIncrementEvent({ eventName }: RefreshEvent): boolean {
  return mailIncrementEvents.has(eventName);
}

/**
 * Counts the entries of arrays and objects; other values count when truthy, so `0`, `''` and
 * `null` are no content.
 */
function hasContent(value: unknown): boolean {
  return typeof value === 'object' && value ? Object.keys(value).length > 0 : Boolean(value);
}
