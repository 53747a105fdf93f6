import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { LoadMimeItemStorageTypes } from 'corvane-interface';
import type { RpcCalendarEvent } from 'corvane-request-routes';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { getCalendarStore } from '../calendarStore.ts';
import type { CalendarEventDetail } from '../records.ts';
import { convertRpcEventDetailToCalendarEventDetail } from '../utils/event.ts';

export async function fetchRpcEvent(
  deps: SdkDeps,
  itemId: string,
): Promise<EitherResult<RpcCalendarEvent>> {
  const key = 'CalendarGetCalendarEventDetail';
  const parameters = { ...(await getCalendarStore(deps)), itemId, full: '1' } as const;
  const response = await deps.requestClient.request(key, parameters);
  return response.applyOnOk(({ data }) => data);
}

export async function fetchCalendarEventDetailByEventId(
  deps: SdkDeps,
  eventId: string,
): Promise<EitherResult<CalendarEventDetail>> {
  const event = await fetchRpcEvent(deps, eventId);
  return event.applyOnOk((data) => convertRpcEventDetailToCalendarEventDetail(deps, data));
}

/** The id of the event, series or occurrence that an invitation mail is about. */
export async function fetchCalendarEventIdFromMail(
  deps: SdkDeps,
  { mailId, owner, uid }: { mailId: string; owner?: string; uid: string },
): Promise<EitherResult<string>> {
  const response = await deps.requestClient.request('CalendarGetMailEvent', {
    storageType: LoadMimeItemStorageTypes.Mail,
    storageOwner: owner ?? (await deps.getUserSettingField('email')),
    itemId: mailId,
    full: '1',
  });
  if (response.isErr()) return response;
  const calendar = response.value.data?.calendar;
  if (calendar?.id && calendar.primaryId === uid && !calendar.hasSubEvents) return ok(calendar.id);
  return err({
    code: GlobalErrCode.CALENDAR_MAIL_EVENT_IDENTITY_UNAVAILABLE,
    reason: 'Mail calendar identity does not identify a unique event matching the UID',
  });
}
