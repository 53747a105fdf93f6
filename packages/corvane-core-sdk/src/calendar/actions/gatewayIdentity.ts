import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { RequestClient } from 'corvane-request-routes';
import type { CalendarEventReference } from '../detail/eventReference.ts';

/** How the API gateway names an event. */
export interface GatewayEventIdentity {
  calendarId: string;
  eventId: string;
}

export async function convertGatewayEventIdentity({
  requestClient,
  reference,
  legacyEventId,
}: {
  requestClient: RequestClient;
  reference: CalendarEventReference;
  legacyEventId: string;
}): Promise<EitherResult<GatewayEventIdentity>> {
  const response = await requestClient.request('CalendarConvertLegacyEventId', {
    eventId: legacyEventId,
  });
  if (response.isErr()) return response;
  const { eventId } = response.value;
  const calendarId =
    response.value.calendarId || (reference.source === 'mms' ? reference.calendarId : undefined);
  if (calendarId && eventId) return ok({ calendarId, eventId });
  return err({
    code: GlobalErrCode.CALENDAR_CONVERT_LEGACY_EVENT_ID_RESPONSE_INVALID,
    reason: 'ConvertLegacyEventId response does not contain valid calendarId and eventId.',
  });
}
