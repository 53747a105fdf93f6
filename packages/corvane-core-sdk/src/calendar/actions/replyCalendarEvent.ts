import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  CalendarEventMethod,
  type CalendarReplyEventActionType,
  NumericBoolean,
} from 'corvane-interface';
import { CreationGuard } from '../../base/CreationGuard.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getCalendarStore } from '../calendarStore.ts';
import { fetchRpcEvent } from '../detail/fetchEvent.ts';

/** Another reply would be another mail to the organizer. */
const replies = new CreationGuard<undefined>();

export async function operateCalendarEvent(
  deps: SdkDeps,
  eventId: string,
  operation: {
    method: CalendarEventMethod;
    parameters: Readonly<Record<string, string>>;
    /** Further fields of the user's attendee entry. */
    requiredExtralParams?: { partStat?: CalendarReplyEventActionType };
  },
): Promise<EitherResult<unknown>> {
  const { method, parameters, requiredExtralParams = {} } = operation;
  const [store, displayEmail, displayName] = await Promise.all([
    getCalendarStore(deps),
    deps.getUserSettingField('loginEmail'),
    deps.getUserSettingField('displayName'),
  ]);
  if (!store.storageOwner) {
    const code = GlobalErrCode.CALENDAR_EVENT_ACTION_ERR;
    return err({ code, reason: 'Current user email is undefined.' });
  }
  const user = { email: store.storageOwner, displayEmail, displayName, ...requiredExtralParams };
  const replyStatus = requiredExtralParams.partStat;
  const request = {
    ...store,
    itemData: JSON.stringify({ id: eventId, method, required: [user] }),
    parameters: JSON.stringify(parameters),
  };
  const result = await replies.create<unknown, true>(deps.globalEventBus, {
    content: JSON.stringify(request),
    sent: undefined,
    find: async () =>
      (await fetchRpcEvent(deps, eventId)).applyOnOk(
        (event) => (replyStatus !== undefined && event.replyStatus === replyStatus) || undefined,
      ),
    save: async (isSaved) =>
      isSaved ? ok() : deps.requestClient.request('MMSSaveMimeItem', request),
  });
  if (result.isOk() && replyStatus) {
    const update = { eventId, detail: { replyStatus } };
    deps.globalEventBus.emit('CalendarEventDetailPartialUpdate', update);
  }
  return result;
}

/** Responds to an invitation. With `needNotify`, the organizer also gets a mail. */
export function replyCalendarEvent(
  deps: SdkDeps,
  eventId: string,
  reply: { needNotify: boolean; replyActionType: CalendarReplyEventActionType },
): Promise<EitherResult<unknown>> {
  return operateCalendarEvent(deps, eventId, {
    method: CalendarEventMethod.Reply,
    parameters: { needNotify: reply.needNotify ? NumericBoolean.True : NumericBoolean.False },
    requiredExtralParams: { partStat: reply.replyActionType },
  });
}
